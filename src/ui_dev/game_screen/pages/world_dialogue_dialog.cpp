#include <vector>

#include "core/is.h"
#include "services/content/content_db.h"
#include "services/descriptions/answer_outlook.h"
#include "services/documents/chapter_context.h"
#include "services/text/player_text.h"
#include "services/text/text_tools.h"
#include "services/world/chapter2_world_dialogue_runtime.h"
#include "services/world/player_interaction_projection.h"
#include "services/world/world_talks.h"
#include "ui_dev/art/phase8_cast.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/daily_chat.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/place_words.h"
#include "ui_dev/ui_dialogue_options.h"

namespace {

using button_texts::kLeave;

constexpr char kSomebody[] = "text_code_ui_world_dialogue_dialog_96bb374912d3";
constexpr char kTest[] = "text_code_ui_world_dialogue_dialog_9719f0e5c8a3";
constexpr char kOneOfThese[] = "text_answer_one_of_these";

// What an answer takes, in a line, and what comes of it.
std::string detail_of(const GameView& game, const Value& choice, const Value& choices) {
  Value parts = Value::array();
  const std::string costs = TextTools::replace_all(PlaceWords::costs(game, choice), "\n", "  ");
  if (!costs.empty()) parts.push(costs);
  const Value action = choice["action"];
  if (action.text("type") == "attribute_check") {
    const Value check = Object{{"check_type", action.text_or("attribute", "willpower")},
                               {"check_difficulty", action["difficulty"]}};
    parts.push(TextFormat::fill(PlayerText::text(kTest), {PlaceWords::check(check)}));
  }
  if (Is::one_of(action["type"], {"battle", "daily_commission"})) {
    const Value opponent = Chapter2WorldDialogueRuntime::find_opponent(
        game.chapter(), ChapterContext::domain(game.run()), action);
    parts.push(PlaceWords::fight(game, opponent.text("id")));
  }
  std::string outlook = AnswerOutlook::of_talk(game.content, game.run(), choice);
  if (outlook.empty()) {
    outlook = AnswerOutlook::of_later(game.content, game.run(), choice, choices);
  }
  const std::string shortage = PlaceWords::shortage(game, choice);
  return PlaceWords::with_outlook(parts, outlook) + (shortage.empty() ? "" : "\n" + shortage);
}

// What stands under an answer, and whether it can be given.
ServiceOffer offer_of(const GameView& game, const Value& choice, const Value& choices) {
  const Value action = choice["action"];
  if (action["type"] == "service") return service_offer(game, action.text("service_id"));
  return {detail_of(game, choice, choices), true};
}

// Whether the tag of an answer says already what it is for: a shop, a way out, or the end of a talk
// that the player has sought.
bool is_told_by_tag(const Value& talk, const Value& choice) {
  if (!choice["action"].empty()) return true;
  return !talk.flag("mandatory") && choice["effects"].empty() &&
         Is::one_of(choice["next"], {"$close", "$topics"});
}

// What can be said now, each answer with its offer.
std::vector<std::pair<Value, ServiceOffer>> answers_of(const GameView& game, const Value& talk,
                                                       const Value& node) {
  Value choices = Value::array();
  for (const Value& choice : node["choices"]) {
    if (choice.is_object() && Chapter2WorldDialogueRuntime::conditions_match(
                                  game.content, choice["conditions"], game.chapter(),
                                  ChapterContext::domain(game.run()))) {
      choices.push(choice);
    }
  }
  std::vector<std::pair<Value, ServiceOffer>> answers;
  Value details = Value::array();
  for (const Value& choice : choices) {
    answers.emplace_back(choice, offer_of(game, choice, choices));
    details.push(answers.back().second.detail);
  }
  AnswerOutlook::fill_gaps(details);
  for (size_t i = 0; i < answers.size(); ++i) {
    auto& [choice, offer] = answers[i];
    if (!is_told_by_tag(talk, choice)) offer.detail = details[i].as_text();
  }
  return answers;
}

// The person behind a talk, if one can also just chat with him: at the beginning of a talk that the
// player has sought.
ChatPartner partner_of(const GameView& game, const Value& talk, const std::string& portrait) {
  const Value chapter = game.chapter();
  const std::string root = talk.text("root_id");
  if (talk.flag("mandatory") || root != talk.text("node_id") || root == "C2-N-PATROL" ||
      root == "C2-P01" || talk["day"] != chapter["day"] ||
      talk["location_id"] != chapter["location_id"]) {
    return {};
  }
  for (const Value& object : PlayerInteractionProjection::objects(
           game.content, chapter, Value::array(), ChapterContext::domain(game.run()))) {
    if (object.text_or("kind", "object") != "object" &&
        object.text("chapter2_dialogue_root") == root) {
      return {root, portrait, object.text("name"), root};
    }
  }
  return {};
}

void answer(GameView& game, const Value& choice_id) {
  game.state.page.clear();
  game.send({"Chapter1Service.advance_chapter2_dialogue", {choice_id}});
}

// Adds an answer. Tells whether it is a way out.
bool add_answer(GameView& game, Dialog& dialog, const Value& talk, const Value& choice,
                const ServiceOffer& offer, bool is_only_one) {
  const Value chapter = game.chapter();
  const bool is_open = offer.is_open &&
                       choice.integer("time_cost") <= chapter.integer("time_current") &&
                       choice.integer("gold_cost") <= chapter.integer("gold");
  const std::string label = game.content.get_text(choice.text("label_text_id"));
  auto& card = dialog.add_card(
      label, offer.detail, [&game, id = choice["choice_id"]] { answer(game, id); }, is_open);
  const char* const catalog =
      ChapterContext::chapter_for_state(chapter) == 3 ? "chapter_3" : "chapter_2";
  UiDialogueOptions::mark(card,
                          UiDialogueOptions::chapter_choice(choice, game.content, catalog, talk));
  // Who was stopped on his way decides something also by walking on.
  if (talk.flag("mandatory") && !is_only_one) card.set_note("confirm_while_revealing", false);
  const std::string& claim = choice.text("source_claim_id");
  const bool was_given =
      !claim.empty() && ChapterContext::domain(game.run())["source_claims"].has(claim);
  return is_open && !was_given &&
         (Is::one_of(choice["next"], {"$close", "$day_end"}) || label == "离开");
}

}  // namespace

// A talk of the later chapters.
void world_dialogue_dialog(GameView& game) {
  const Value chapter = game.chapter();
  const Value domain = ChapterContext::domain(game.run());
  const Value talk = domain["world_dialogue"];
  const Value node =
      Chapter2WorldDialogueRuntime::find_node(game.content, chapter, talk.text("node_id"));
  const std::string speaker = node.text_or("speaker", PlayerText::text(kSomebody));
  const std::string portrait = Phase8Cast::speaker_id(speaker);
  const ChatPartner partner = partner_of(game, talk, portrait);
  const bool chats = !partner.actor_id.empty();
  if (chats && partner.show_answer(game)) return;

  Dialog& dialog =
      portrait.empty() ? game.open_dialog(speaker) : game.open_person(portrait, speaker);
  dialog.add_speech(
      Chapter2WorldDialogueRuntime::opening_text(game.content, node, talk, chapter, domain));
  add_changes_of_answer(game, dialog);
  bool has_way_out = talk.flag("mandatory");
  const auto answers = answers_of(game, talk, node);
  if (WorldTalks::allows_one(game.content, game.run())) {
    dialog.add_text(kOneOfThese, UiDesign::META, UiDesign::GOLD);
  }
  for (const auto& [choice, offer] : answers) {
    has_way_out |= add_answer(game, dialog, talk, choice, offer, answers.size() == 1);
  }
  if (chats) partner.add_question(game, dialog);
  if (!has_way_out || WorldTalks::is_stuck(game.content, game.run())) {
    dialog.add_option("leave", kLeave, "", [&game] { answer(game, WorldTalks::LEAVE); });
  }
  UiDialogueOptions::arrange(dialog.body);
}
