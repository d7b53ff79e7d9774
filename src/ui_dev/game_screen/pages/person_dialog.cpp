/*
 * Builds the dialog for the object in game.state.npc, which is a person where it has a speaker_id
 * and a thing where it has none. person_dialog first hands special objects to dialogs of their
 * own, then finds the node where the talk stands and lets a Talk fill the dialog with text,
 * answers, topics and a way out. The chapter is only read here: a press changes game.state and
 * then sends a command, turns to another page or redraws. State has to be set before that call,
 * since the next page is built from it.
 */
#include <algorithm>

#include "services/content/content_db.h"
#include "services/documents/chapter_context.h"
#include "services/rooms/dialogue_data.h"
#include "services/text/player_text.h"
#include "services/world/journey_guide.h"
#include "services/world/location_service.h"
#include "services/world/player_interaction_projection.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/daily_chat.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/place_words.h"
#include "ui_dev/ui_dialogue_options.h"

namespace {

using button_texts::kBack;
using button_texts::kLeave;

// This is compared with the name of the object itself, so the table is found only as long as its
// name in the content reads exactly so.
constexpr char kTacticsTable[] = "战术桌";
constexpr char kBackFromTraining[] = "text_code_ui_person_dialog_6de354f5f7cd";
// A pattern, not a whole sentence: add_text fills the prince's last answer into it.
constexpr char kSaid[] = "text_code_ui_person_dialog_ca8d109567d2";
constexpr char kAskFirst[] = "text_person_ask_first";
constexpr char kHire[] = "text_code_ui_person_dialog_96c4db7e33f7";
constexpr char kSell[] = "text_code_ui_person_dialog_c9c3c63ff7fc";
constexpr char kExplore[] = "text_code_ui_person_dialog_07c58d3990db";

// Whether somebody is here in person, and not only his table.
bool is_here(const GameView& game, const std::string& speaker_id) {
  // The objects are worked out anew from the chapter as it is now. An empty speaker_id matches
  // nothing, so a thing without a speaker never counts as a person who is here.
  for (const Value& object : PlayerInteractionProjection::objects(
           game.content, game.chapter(), Value::array(), ChapterContext::domain(game.run()))) {
    if (!speaker_id.empty() && object.text("speaker_id") == speaker_id) return true;
  }
  return false;
}

// Whether somebody has only come to tell of something, and will have gone after that.
bool has_come_for_it(const GameView& game, const Value& person) {
  // Whoever offers a service has a reason to stay. Of the others, somebody counts as a passing
  // visitor when no placement in the catalog puts him at this location under a condition that
  // holds now. A placement elsewhere, or one whose condition fails, doesn't keep him.
  if (person.text("speaker_id").empty() || !person["services"].empty()) return false;
  const Value placements = DialogueData::catalog(game.content)["placements"];
  return std::none_of(placements.begin(), placements.end(), [&](const Value& placement) {
    return placement["speaker_id"] == person["speaker_id"] &&
           placement["location_id"] == game.chapter()["location_id"] &&
           DialogueData::matches(game.chapter(), placement["condition"]);
  });
}

// A talk with somebody, or a closer look at something, at the node where it is now.
class Talk {
 public:
  // Members are initialised in the order of their declaration: speaker_id_ reads object_, and
  // node_ reads node_id_. The lookup must use the member, as the parameter has been moved from by
  // then.
  Talk(GameView& game, Dialog& dialog, std::string node_id)
      : game_(game),
        dialog_(dialog),
        object_(game.state.npc),
        speaker_id_(object_.text("speaker_id")),
        node_id_(std::move(node_id)),
        node_(DialogueData::node(game.content, node_id_)) {}

  void add_text();
  void add_answers();
  void add_topics();
  void add_way_out();
  // A thing shows its topics at any node. A person shows them unless the node sets show_topics to
  // false.
  bool has_topics() const { return speaker_id_.empty() || node_.flag("show_topics", true); }

 private:
  void add_service(const std::string& service_id);
  void add_training(const std::string& service_id, const Value& service);

  GameView& game_;
  Dialog& dialog_;
  const Value object_;
  const std::string speaker_id_;
  const std::string node_id_;
  const Value node_;
};

// Whatever the prince has just answered stands above what he hears now, unless the talk begins
// anew.
void Talk::add_text() {
  if (speaker_id_.empty()) {
    dialog_.add_text(PlaceWords::about(game_, object_.text("name")));
    return;
  }
  const Value talk = game_.chapter()["interaction_feedback"]["dialogue"];
  const bool is_open = talk.text("speaker_id") == speaker_id_;
  const bool begins =
      node_id_ == DialogueData::entry_node(game_.content, speaker_id_, game_.chapter());
  // The echo needs three things: the stored talk is with this speaker, it has left its entry node,
  // and an answer was recorded. An answer given to somebody else is thus not repeated here.
  if (is_open && !begins && !talk.text("last_choice_text_id").empty()) {
    const std::string said = game_.content.get_text(talk.text("last_choice_text_id"));
    dialog_.add_text(TextFormat::fill(PlayerText::text(kSaid), {said}), 28, UiDesign::MUTED);
  }
  // A node without words of its own falls back on the speaker's introduction.
  std::string text_id = node_.text("text_id");
  if (text_id.empty()) {
    text_id = DialogueData::speaker(game_.content, speaker_id_).text("intro_text_id");
  }
  // The words for a meal replace the text only while the stored talk stands at this very node.
  // Without a meal_text_id the text found above stays.
  if (node_id_ == "dialogue_cook_food" && is_open && talk.text("node_id") == node_id_) {
    text_id = talk.text_or("meal_text_id", text_id);
  }
  dialog_.add_speech(game_.content.get_text(text_id));
}

void Talk::add_answers() {
  for (const Value& choice : node_["choices"]) {
    // An answer whose condition fails is left out altogether, not shown as closed.
    if (!DialogueData::matches(game_.chapter(), choice["condition"])) continue;
    const bool ends = choice.flag("close_dialogue");
    dialog_.add_option(
        ends ? "leave" : "talk", game_.content.get_text(choice.text("choice_text_id")), "",
        [&game = game_, ends, speaker = speaker_id_, node = node_id_, id = choice["choice_id"]] {
          if (ends) game.state.page.clear();
          game.send({"Chapter1Service.advance_dialogue", {speaker, node, id}});
        });
  }
}

// All that can be done here: quests, hirelings, trade, lessons and whatever else is offered, and
// the ways out of the world.
void Talk::add_topics() {
  GameView& game = game_;
  // Each event becomes a topic that clears the page and starts its quest. For a passing visitor a
  // hint is added, because he won't be there later for the rest.
  for (const Value& id : object_["events"]) {
    const std::string event = id.as_text();
    dialog_.add_option(
        "task", DialogueData::topic_text(game.content, event, game.name_of("events", event)),
        has_come_for_it(game, object_) ? PlayerText::text(kAskFirst) : "", [&game, event] {
          game.state.page.clear();
          game.send({"Chapter1Service.start_side_quest", {event}});
        });
  }
  const auto offers = [&](const char* kind) {
    for (const Value& id : object_["services"]) {
      const Value service = game.content.get_definition("services", id.as_text());
      if (service.text("service_kind") == kind) return true;
    }
    return false;
  };
  // However many hirelings there are, one button leads to them all. It only sets hire_menu and
  // redraws, and person_dialog then opens hire_dialog instead.
  if (offers("hire")) {
    dialog_.add_option("hire", kHire, "", [&game] {
      game.state.hire_menu = true;
      game.redraw();
    });
  }
  if (offers("artifact_shop")) {
    dialog_.add_option("trade", kSell, "", [&game] { game.turn_to("equipment_sale"); });
  }
  for (const Value& id : object_["services"]) add_service(id.as_text());
  for (const Value& entry : object_["entries"]) {
    dialog_.add_option("explore", kExplore, game.content.get_text(entry.text("text_id")),
                       [&game, entry] {
                         game.state.entry = entry;
                         game.turn_to("entry");
                       });
  }
}

void Talk::add_service(const std::string& service_id) {
  const Value service = game_.content.get_definition("services", service_id);
  const std::string kind = service.text("service_kind");
  // These kinds get no button of their own here. Somebody with two "hire" services and one
  // "artifact_shop" shows three: one for hiring, one for selling, and one for the shop itself.
  for (const char* const elsewhere : {"hire", "formation", "switch_partner", "equipment_sell"}) {
    if (kind == elsewhere) return;
  }
  if (kind == "attribute_training") {
    add_training(service_id, service);
    return;
  }
  // Other services open a page of their own. One that can't be had is still listed, but closed,
  // with its reasons in the detail.
  const ServiceOffer offer = service_offer(game_, service_id);
  dialog_.add_option(
      UiDialogueOptions::service_kind(service),
      DialogueData::topic_text(game_.content, service_id, game_.name_of("services", service_id)),
      offer.detail,
      [&game = game_, service_id] {
        game.state.service_id = service_id;
        game.turn_to("service");
      },
      offer.is_open);
}

// A lesson says at once what it brings and takes.
void Talk::add_training(const std::string& service_id, const Value& service) {
  // The detail grows line by line: what the lesson brings, then its cost with the limit behind it,
  // then the reasons if it is closed. A press uses the service at once, with no page between.
  const Value gate = LocationService::availability(game_.content, game_.chapter(), service_id);
  std::string detail = JourneyGuide::training_preview(game_.content, game_.chapter(),
                                                      service.text("training_attribute"));
  detail += "\n" + service_cost(game_, gate);
  const std::string limit = limit_of(service, gate);
  if (!limit.empty()) detail += "  " + limit;
  if (!gate.flag("enabled")) detail += "\n" + PlaceWords::present_reasons(gate["reasons"]);
  dialog_.add_option(
      "train", game_.name_of("services", service_id), detail,
      [&game = game_, service_id] { use_service(game, service_id); }, gate.flag("enabled"));
}

void Talk::add_way_out() {
  GameView& game = game_;
  // To turn from a thing is only a change of page. To leave a person also sends "leave" with the
  // node, so that the chapter learns that the talk has ended.
  if (speaker_id_.empty()) {
    const bool is_training = object_.text("name") == "训练空地";
    dialog_.add_way_back(is_training ? kBackFromTraining : kBack, [&game] { game.turn_to(""); });
    return;
  }
  dialog_.add_way_back(kLeave, [&game, speaker = speaker_id_, node = node_id_] {
    game.state.page.clear();
    game.send({"Chapter1Service.advance_dialogue", {speaker, node, "leave"}});
  });
}

// Where the talk with somebody stands: where it was left today, or at its beginning.
std::string node_of(const GameView& game, const std::string& speaker_id) {
  const Value talk = game.chapter()["interaction_feedback"]["dialogue"];
  const std::string entry = DialogueData::entry_node(game.content, speaker_id, game.chapter());
  // The chapter keeps one talk, so whoever isn't its speaker starts at his entry node, as does a
  // stored talk without a node_id.
  return talk.text("speaker_id") == speaker_id ? talk.text_or("node_id", entry) : entry;
}

}  // namespace

// Somebody or something at the place, with all that can be said and done there.
void person_dialog(GameView& game) {
  const Value object = game.state.npc;
  const std::string kind = object.text("kind");
  const std::string name = object.text("name");
  // The order matters: a half dragon or a beggar gets his own dialog even while hire_menu is set,
  // and hire_menu goes before the tactics table.
  if (kind == "half_dragon") return half_dragon_dialog(game);
  if (kind == "beggar") return beggar_dialog(game);
  if (game.state.hire_menu) return hire_dialog(game);
  if (name == kTacticsTable) return tactics_table_dialog(game);

  const std::string speaker = object.text("speaker_id");
  const std::string portrait = object.text_or("portrait_id", speaker);
  const std::string node_id = speaker.empty() ? "" : node_of(game, speaker);
  // The entry node allows a chat even where it hides the topics. Talk::has_topics knows no such
  // exception, so the two can differ there.
  const bool is_entry = node_id == DialogueData::entry_node(game.content, speaker, game.chapter());
  const bool has_topics =
      DialogueData::node(game.content, node_id).flag("show_topics", true) || is_entry;
  const bool chats = (kind == "person" || kind == "npc") && has_topics && is_here(game, speaker);
  const ChatPartner partner{speaker, portrait, name, node_id};
  // When an answer is being shown, it takes the place of the whole talk, and nothing more may be
  // built.
  if (chats && partner.show_answer(game)) return;

  Dialog& dialog = portrait.empty() ? game.open_dialog(name) : game.open_person(portrait, name);
  Talk talk(game, dialog, node_id);
  talk.add_text();
  talk.add_answers();
  if (talk.has_topics()) talk.add_topics();
  if (chats) partner.add_question(game, dialog);
  // Arranging comes after the last option, the chat's question included, so that it sees them all.
  // The way out is added after that.
  UiDialogueOptions::arrange(dialog.body);
  talk.add_way_out();
}
