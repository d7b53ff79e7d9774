/*
 * Finds answers in the chapters' conversations that would lead nowhere, start no battle or change
 * nothing. For each chapter the nodes met in the world and those met in rooms are walked
 * separately, because the two places know different targets, actions and prices. Answers carries
 * that difference in one flag and checks the choices of one node at a time. Problems are reported
 * at the place in the content where they stand, and checking goes on after each.
 */
#include <string>

#include "check_content/lint/chapter_talks.h"
#include "check_content/lint/content_lint.h"
#include "check_content/lint/trial_fight.h"
#include "core/text_format.h"
#include "services/world/world_talks.h"
#include "sim/rng/rng_service.h"

namespace {

constexpr char kBroken[] = "broken_answer";

// Where a talk can go on, beside its nodes.
constexpr WordList kWorldTargets = {"", "$close", "$topics", "$day_end", "$exploration_defeat"};
// Rooms have fewer ways out than the world: a target such as $topics is fine there and a fault
// here.
constexpr WordList kRoomTargets = {"$close", "$exploration_defeat"};
constexpr WordList kRoomActions = {"", "attribute_check", "battle"};

// What the screen opens after an answer.
struct Opened {
  std::string_view action;
  const char* field;
  const char* category;
};
// If an action has the type on the left, its field must name a definition of the category on the
// right: a "service" needs a service_id found among the services.
constexpr Opened kOpened[] = {{"service", "service_id", "services"},
                              {"exploration_entry", "dungeon_id", "dungeons"},
                              {"legacy_partner_upgrade_topic", "event_id", "events"}};

// The answers of a chapter's conversations, as they are given in the world or in a room.
class Answers {
 public:
  // Keeps only a reference, so the talks must outlive this object.
  Answers(const ChapterTalks& talks, bool in_room) : talks_(talks), in_room_(in_room) {}

  void check(const ContentPlace& node) const {
    const ContentPlace choices = node["choices"];
    for (const ContentPlace& choice : choices) {
      check_prices(choice);
      check_targets(choice);
      const ContentPlace action = choice["action"];
      if (ChapterTalks::is_battle(*choice)) {
        check_name(choice["choice_id"]);
        check_opponents(action);
      } else if (action->text("type") == "attribute_check") {
        check_name(choice["choice_id"]);
        // In the world the node's own id has to serve as a name for the dice as well.
        if (!in_room_) check_name(node["id"]);
        action.require(
            {"difficulty"}, {"easy", "normal", "hard", "extreme"}, kBroken,
            "An attribute is tested here, so '%s' must be \"easy\", \"normal\", \"hard\" "
            "or \"extreme\".");
      }
      // Rooms are checked by the few actions they know, the world by whether what an answer opens
      // exists.
      in_room_ ? check_in_room(choice) : check_opened(action);
    }
  }

 private:
  // Battles and dice are named after the answers that lead to them.
  static void check_name(const ContentPlace& id) {
    // Lowercased before the test, so capital letters in an id are no fault.
    if (RngService::is_valid_context_id(TextFormat::lowercase(id->as_text()))) return;
    id.fault(kBroken,
             "Nothing can be fought or tested under '%s': write it with A to Z, digits, - and _.",
             {*id});
  }

  void check_prices(const ContentPlace& choice) const {
    if (!in_room_) {
      choice.require_if_given({"time_cost", "gold_cost"}, Is::not_negative, kBroken,
                              "'%s' must be an integer from 0 on.");
      return;
    }
    // In a room the mere presence of a price is a fault, whatever its value.
    for (const char* const price : {"time_cost", "gold_cost", "source_claim_id"}) {
      if (!choice->has(price)) continue;
      choice[price].fault(kBroken, "Rooms know no '%s', so it changes nothing.", {price});
    }
  }

  void check_targets(const ContentPlace& choice) const {
    const WordList& known = in_room_ ? kRoomTargets : kWorldTargets;
    // Answers that start a battle are left out here; their opponents are examined instead.
    if (ChapterTalks::is_battle(*choice)) return;
    const std::vector<std::string> ways = ChapterTalks::ways(*choice, in_room_);
    for (const std::string& way : ChapterTalks::Ids(ways.begin(), ways.end())) {
      // A way is good if it is a node of this chapter's talks or one of the words known in this
      // place.
      if (talks_.nodes.has(way) || known.contains(way)) continue;
      choice.fault(
          kBroken,
          in_room_ ? "In a room no talk goes on at '%s'." : "In the world no talk goes on at '%s'.",
          {way});
    }
  }

  // Whoever could be met must be one to fight by the rules of the chapter, and in the way that the
  // answer says.
  void check_opponents(const ContentPlace& action) const {
    // Rooms take no notice of this flag, so there encounter_id is used even if it is set.
    const bool is_saved = !in_room_ && action->flag("use_saved_opponent");
    // The later line wins: one encounter_id at first, the choices in its place for a saved
    // opponent, and the cycle in place of either for a daily commission.
    Value ids = Value::array({(*action)["encounter_id"]});
    if (is_saved) ids = (*action)["encounter_choices"];
    if (action->text("type") == "daily_commission") ids = (*action)["encounter_cycle"];
    // A single encounter_id always makes a list of one, so this can only catch an empty list of
    // choices or an empty cycle.
    if (ids.empty()) action.fault(kBroken, "There is nobody to fight.");
    for (const Value& id : ids) {
      const std::string reason = TrialFight::why_refused(
          talks_.content, id.as_text(), TrialFight::rules_of(std::string(talks_.catalog.name())));
      const std::string mode =
          WorldTalks::battle_mode(talks_.content.get_definition("encounters", id.as_text()));
      // An opponent who is refused gets only that fault. The mode is compared just for those who
      // can be fought, and only in the world of a chapter marked is_third. An answer without a
      // battle_mode counts as "standard", so it is a fault if the encounter is fought in another
      // way.
      if (!reason.empty()) {
        action.fault(kBroken, "No battle begins here with '%s': %s", {id, reason});
      } else if (talks_.is_third && !in_room_ &&
                 action->text_or("battle_mode", "standard") != mode) {
        action["battle_mode"].fault(kBroken, "'%s' is fought as \"%s\", so this must say so.",
                                    {id, mode});
      }
    }
  }

  void check_opened(const ContentPlace& action) const {
    for (const Opened& opened : kOpened) {
      const ContentPlace id = action[opened.field];
      // An action has one type and the rows all differ, so at most one row can report a fault.
      if (action->text("type") != opened.action ||
          !talks_.content.get_definition(opened.category, id->as_text()).empty()) {
        continue;
      }
      id.fault(kBroken, "'%s' is no definition of %s.", {*id, opened.category});
    }
  }

  void check_in_room(const ContentPlace& choice) const {
    const ContentPlace action = choice["action"];
    if (!kRoomActions.contains(action->text("type"))) {
      action["type"].fault(kBroken, "Rooms know no '%s', so it changes nothing.",
                           {(*action)["type"]});
    }
    const std::string& ally = choice->text("temporary_ally");
    // No ally at all is fine; a named one must be a unit with the tag "partner".
    if (ally.empty() || talks_.content.get_definition("units", ally)["tags"].contains("partner")) {
      return;
    }
    choice["temporary_ally"].fault(kBroken, "'%s' is no partner, so the battle never begins.",
                                   {ally});
  }

  const ChapterTalks& talks_;
  const bool in_room_;
};

}  // namespace

void ContentLint::find_broken_answers(const ContentDB& content, Value& errors) {
  // Both checkers look at the same talks and live only as long as this call for one chapter.
  ChapterTalks::for_each(content, errors, [](const ChapterTalks& talks) {
    const Answers in_world(talks, false);
    talks.for_each_node(talks.in_world, [&](const ContentPlace& node) { in_world.check(node); });
    const Answers in_room(talks, true);
    talks.for_each_node(talks.in_rooms, [&](const ContentPlace& node) { in_room.check(node); });
  });
}
