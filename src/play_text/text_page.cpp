/*
 * Writes one page of text from a run and its steps. Page gathers lines in text_: the prince's
 * state, the expedition, the opening, one piece of story and last the numbered steps. The numbers
 * are positions in the given list plus one, so whoever reads one must pick from that same list.
 * Page serves for a single write(), because text_ is never emptied.
 */
#include "play_text/text_page.h"

#include "core/text_format.h"
#include "play_text/next_steps.h"
#include "play_text/world_steps.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/receipt_lines.h"
#include "services/documents/stamina_rules.h"
#include "services/exploration/stamina_supplies.h"
#include "services/rooms/dialogue_data.h"
#include "services/text/player_text.h"
#include "services/world/chapter2_world_dialogue_runtime.h"
#include "services/world/player_interaction_projection.h"

namespace {

constexpr char kGuard[] = "speaker_shadow_guard";
constexpr char kBoon[] = "text_code_ui_choice_dialog_716716987c2e";

// Puts the parts of one page together.
class Page {
 public:
  Page(const ContentDB& content, const Value& run)
      : content_(content), run_(run), chapter_(run["chapter1"]) {}

  std::string write(const Value& steps) {
    // Before the first run there is no chapter; the page then has no state line, but the steps are
    // still written.
    if (chapter_.is_object()) add_state();
    add_expedition();
    if (NextSteps::is_opening(run_)) add_opening();
    add_story();
    add_steps(steps);
    return text_;
  }

 private:
  void add(const std::string& line) {
    // Empty lines are dropped, so a definition without a text leaves no gap in the page.
    if (!line.empty()) text_ += line + "\n";
  }
  std::string text_of(const Value& definition, const char* field) const {
    return PlayerText::resolve(content_.get_text(definition.text(field)));
  }

  // The way into a new chapter is nowhere on the map.
  std::string place() const {
    const std::string talk = ChapterContext::domain(run_)["world_dialogue"].text("root_id");
    return Chapter2WorldDialogueRuntime::begins_chapter(content_, chapter_, talk)
               ? "On the way"
               : text_of(content_.get_definition("maps", chapter_.text("location_id")), "text_id");
  }

  void add_state() {
    const Value prince = chapter_["prince"];
    add(TextFormat::fill(
        "== Day %d, %d of %d time, %d gold. Level %d, %d of %d health. %s",
        {chapter_["day"], chapter_["time_current"], chapter_["time_max"], chapter_["gold"],
         prince["level"], prince["current_hp"], prince["max_hp"], place()}));
  }

  void add_expedition() {
    const Value trip = chapter_["exploration"];
    if (!trip.is_object()) return;
    // The floor's nodes are found by the id of the room's instance, while its texts belong to the
    // definition that room_id names.
    const std::string& here = trip.text("current_room_instance_id");
    const Value room = trip["current_floor_graph"]["nodes"][here];
    const Value dungeon = content_.get_definition("dungeons", StaminaRules::definition_id(trip));
    add(TextFormat::fill("== %s, floor %d, %d of %d stamina. %s",
                         {text_of(dungeon, "text_id"), trip["current_floor"],
                          trip["stamina"]["current"], trip["stamina"]["maximum"],
                          PlayerText::resolve(PlayerInteractionProjection::visible_room_name(
                              content_, room, trip, here))}));
    // The blocking choice names a room of its own, which may differ from the one the prince stands
    // in. Without such a definition this part is skipped. Only the first option is summed up.
    const Value supply = content_.get_definition("rooms", trip["blocking_choice"].text("room_id"));
    if (!supply.empty()) {
      add(text_of(supply, "description_text_id"));
      add(PlayerText::resolve(StaminaSupplies::option_summary(supply["options"][0])));
    }
    if (trip["blocking_choice"].text("type") == "survivor_boon") {
      add(PlayerText::resolve(PlayerText::text(kBoon)));
    }
    // A text that the resolution brings along takes the place of the room's general description,
    // which is shown only while a resolution is there without one.
    if (const Value told = trip["room_resolution"]["player_text"]; !told.to_text().empty()) {
      add(PlayerText::resolve(told.as_text()));
    } else if (trip["room_resolution"].is_object()) {
      add(text_of(content_.get_definition("rooms", room.text("room_id")), "description_text_id"));
    }
  }

  // The talk before a journey's first morning, with the first answer each time.
  void add_opening() {
    // Starts at the guard's entry node and follows choices[0] from node to node until an answer
    // names no next one. The first answers in the content must therefore lead to an end: if they
    // formed a circle, this loop would not stop.
    std::string id = DialogueData::speaker(content_, kGuard).text("entry_node");
    while (!id.empty()) {
      const Value node = DialogueData::node(content_, id);
      const Value answer = node["choices"][0];
      add(text_of(node, "text_id"));
      add("> " + text_of(answer, "choice_text_id"));
      id = answer.text("next_dialogue_id");
    }
  }

  // What somebody says or what has happened, the latest first.
  void add_story() {
    const Value receipt = InteractionFeedback::pending(chapter_);
    const Value event = chapter_["current_event"];
    const Value talk = ChapterContext::domain(run_)["world_dialogue"];
    const Value battle = run_["battle_in_progress"];
    const Value chat = world_steps::small_talk(chapter_);
    // The first of these that fits is told alone, in the order battle, receipt, event, chapter
    // dialogue, small talk. A battle counts only once it is resolved; until then the page goes on
    // to what comes after it.
    if (battle.text("status") == "resolved") {
      add("The battle is over: " + battle["result"].text("code") + ".");
    } else if (!receipt.empty()) {
      add_receipt(receipt);
    } else if (event.is_object()) {
      const Value definition = content_.get_definition("events", event.text("event_id"));
      add(text_of(definition, "text_id") + "\n" + text_of(definition, "description_text_id"));
    } else if (talk.is_object()) {
      const Value node =
          Chapter2WorldDialogueRuntime::find_node(content_, chapter_, talk.text("node_id"));
      add(PlayerText::resolve(node.text("speaker")) + ":");
      add(PlayerText::resolve(Chapter2WorldDialogueRuntime::opening_text(
          content_, node, talk, chapter_, ChapterContext::domain(run_))));
    } else if (chat.is_object() && !chapter_["exploration"].is_object()) {
      // Small talk is told only outside an expedition. Its answers are listed by add_place(),
      // which isn't reached while a trip is on, so the words would stand there without a reply.
      const Value node = content_.get_dialogue_item("nodes", chat.text("node_id"));
      add(text_of(DialogueData::speaker(content_, chat.text("speaker_id")), "name_text_id") + ":");
      // A talk that carries a meal text shows it instead of the node's own text.
      add(chat.has("meal_text_id") ? text_of(chat, "meal_text_id") : text_of(node, "text_id"));
    }
  }

  void add_receipt(const Value& receipt) {
    add(PlayerText::resolve(receipt.text("title")) + ": " +
        PlayerText::resolve(receipt.text("body")));
    // The changes are resolved one by one and then joined, so all of them share a single line
    // below the title and body. A receipt without changes gets no such line.
    Value changes = Value::array();
    for (const Value& line : ReceiptLines::typed_lines(receipt, content_)) {
      changes.push(PlayerText::resolve(line.text("text")));
    }
    if (!changes.empty()) add(TextFormat::joined(changes, ", "));
  }

  // Those of one group share a line.
  void add_steps(const Value& steps) {
    std::string group;
    for (size_t i = 0; i < steps.size(); ++i) {
      const Value step = steps[i];
      // Only neighbours with the same name share a line, so steps of one group must be added one
      // after another. Steps without a group each get their own line. Two steps in "Go to" and an
      // ungrouped third give "Go to: [1] ... [2] ..." on one line and "[3] ..." on the next.
      if (i == 0 || step.text("group") != group || group.empty()) {
        group = step.text("group");
        text_ += (i == 0 ? "" : "\n") + std::string("  ") + (group.empty() ? "" : group + ":");
      }
      text_ += " [" + std::to_string(i + 1) + "] " + step.text("text") + price_of(step);
    }
    text_ += steps.empty() ? "  Nothing can be done here.\n" : "\n";
  }

  static std::string price_of(const Value& step) {
    // A negative gold_cost is money that the player gets. A time_cost of 2 with a gold_cost of 5
    // gives " (2 time, 5 gold)", and a gold_cost of -12 alone gives " (for 12 gold)". Zero costs
    // are not mentioned, and a step with nothing to mention gets no brackets.
    const int64_t gold = step.integer("gold_cost");
    Value parts = Value::array();
    if (step.integer("time_cost") != 0) parts.push(step["time_cost"].to_text() + " time");
    if (gold > 0) parts.push(std::to_string(gold) + " gold");
    if (gold < 0) parts.push("for " + std::to_string(-gold) + " gold");
    if (!step.text("test").empty()) parts.push("a test: " + step.text("test"));
    return parts.empty() ? "" : " (" + TextFormat::joined(parts, ", ") + ")";
  }

  // The content and the run are only referred to, so both must outlive the page. TextPage::of
  // makes it and drops it within one call.
  const ContentDB& content_;
  const Value& run_;
  const Value chapter_;
  std::string text_;
};

}  // namespace

std::string TextPage::of(const ContentDB& content, const Value& run, const Value& steps) {
  return Page(content, run).write(steps);
}
