/*
 * Opens a floor's hidden room and gives out what it holds, working from the `hidden_room` record
 * of the expedition. `reveal` needs the prince in the anchor room and adds the hidden node to the
 * floor graph in place; `claim` needs him inside that node, so it comes second. `claim` puts the
 * expedition into a working chapter held by `Find`, lets one of three outcomes change it, and runs
 * the equipment health rule before answering. The `revealed` and `claimed` marks keep either step
 * from happening twice.
 */
#include "services/rooms/hidden_rooms.h"

#include <algorithm>
#include <vector>

#include "core/sorted_ids.h"
#include "core/text_format.h"
#include "services/builds/level_up_service.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/documents/receipt_lines.h"
#include "services/documents/stamina_rules.h"
#include "services/economy/artifact_acquisition_rules.h"
#include "services/rooms/room_texts.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"

namespace {

using namespace room_texts;

constexpr int64_t kRest = 8;
constexpr int64_t kTrapEffort = 4;
constexpr int64_t kTrapDamage = 5;

// What the prince finds in the room, and how it is told. The expedition is kept in the chapter.
struct Find {
  const ContentDB& content;
  Value chapter;
  Value feedback = Value::array();
  std::string text = "";

  void tell(const char* text_key, const std::vector<Value>& words = {}) {
    text += TextFormat::fill(PlayerText::text(text_key), words);
  }
  int64_t rest() {
    const int64_t gained = chapter.change("exploration", [](Value& exploration) {
      return StaminaRules::recover(exploration, kRest);
    });
    // The amount told is what `recover` answers, which need not be the whole of kRest.
    feedback.push(Object{{"type", "recover_stamina"}, {"amount", gained}});
    return gained;
  }
  void take_leftovers() { tell(kHiddenLeftovers, {rest()}); }

  void take_artifact(const std::string& id) {
    const Value artifact = content.get_definition("artifacts", id);
    const bool is_owned = ArtifactAcquisitionRules::owned_count(chapter, id) > 0;
    // An artifact without a definition, or one already owned outside tier "c", turns into
    // leftovers, so the room still gives some stamina.
    if (artifact.empty() || (is_owned && artifact.text("acquisition_tier") != "c")) {
      take_leftovers();
      return;
    }
    chapter.change("exploration", "pending_loot", "artifact_ids",
                   [&](Value& ids) { SortedIds::add(ids, id); });
    feedback.push(Object{{"kind", "artifact"}, {"id", id}, {"pending", true}});
    tell(kHiddenArtifact, {ReceiptLines::definition_name(content, "artifacts", id)});
  }

  // Offers what the prince can still learn of what was planned: {ok}.
  Value offer_passives(const Value& hidden) {
    // The passives were planned with the floor, and what he can learn may have changed since. With
    // a, b and c planned and b and d as candidates now, b alone is offered.
    const Value known = LevelUpService::bonus_passive_candidates(content, chapter);
    if (!known.flag("ok")) return known;
    Value ids = Value::array();
    for (const Value& id : hidden["passive_ids"]) {
      const auto is_it = [&](const Value& candidate) { return candidate["id"] == id; };
      if (std::ranges::any_of(known["candidates"], is_it)) ids.push(id);
    }
    // A blocking choice without candidates would leave nothing to pick, so a rest stands in for
    // it. The answer is still ok, and `claim` goes on as usual.
    if (ids.empty()) {
      take_leftovers();
      return known;
    }
    chapter.set("exploration", "blocking_choice",
                Object{{"schema_version", 1},
                       {"type", "hidden_passive"},
                       {"choice_id", hidden["node"].text("instance_id") + "/passive"},
                       {"candidate_ids", ids},
                       {"selected_id", ""}});
    tell(kHiddenPassives);
    return known;
  }

  void rest_in_bed(const std::string& trap) {
    const int64_t stamina = chapter["exploration"]["stamina"].integer("current");
    // The trap takes its effort before the rest, and no more than there is: with 3 stamina it
    // takes 3 instead of 4, and the rest then starts from 0.
    const int64_t effort = trap == "stamina" ? std::min(kTrapEffort, stamina) : 0;
    chapter.set("exploration", "stamina", "current", stamina - effort);
    const int64_t gained = rest();
    if (trap == "stamina") {
      tell(kRestTires, {effort, gained});
      return;
    }
    tell(kHiddenRest, {gained});
    if (trap == "hp") {
      const int64_t health = chapter["prince"].integer("current_hp", 1);
      // The trap leaves at least 1 health: 20 loses 5, 4 loses 3, and 1 loses nothing.
      const int64_t loss = std::clamp<int64_t>(health - 1, 0, kTrapDamage);
      chapter.set("prince", "current_hp", health - loss);
      tell(kRestHurts, {loss});
    } else if (trap == "weakness") {
      chapter.set("flags", "party_next_battle_weakness", true);
      tell(kRestWeakens);
    }
  }
};

}  // namespace

// The graph keeps telling how the floor was made: only its rooms and ways grow.
bool HiddenRooms::reveal(Value& exploration) {
  const Value hidden = exploration["hidden_room"];
  const Value node = hidden["node"];
  const std::string anchor = hidden.text("anchor_id");
  if (hidden.flag("revealed") || node.empty() ||
      anchor != exploration.text("current_room_instance_id")) {
    return false;
  }
  exploration.change("current_floor_graph", [&](Value& graph) {
    graph.set("nodes", node.text("instance_id"), node);
    graph.push("edges", Object{{"from", anchor}, {"to", node["instance_id"]}});
    // Counted anew from the nodes instead of raised by one, so that it agrees with the graph even
    // if the node was already there.
    graph.set("node_count", graph["nodes"].size());
  });
  exploration.set("hidden_room", "revealed", true);
  return true;
}

Value HiddenRooms::claim(const ContentDB& content, const Value& chapter, const Value& exploration) {
  const Value hidden = exploration["hidden_room"];
  if (!hidden.flag("revealed") || hidden.flag("claimed") ||
      hidden["node"].text("instance_id") != exploration.text("current_room_instance_id")) {
    return refusal(kNothingToClaim);
  }
  Find find{content, chapter};
  find.chapter.set("exploration", exploration);
  // The mark goes into the working chapter before the outcome is known. A failure further down
  // returns the error alone, without this chapter, so the caller's room stays unclaimed.
  find.chapter.set("exploration", "hidden_room", "claimed", true);
  const std::string outcome = hidden.text("outcome");
  if (outcome == "artifact") {
    find.take_artifact(hidden.text("artifact_id"));
  } else if (outcome == "passive") {
    const Value offered = find.offer_passives(hidden);
    if (!offered.flag("ok")) return offered;
  } else {
    find.rest_in_bed(hidden.text("trap"));
  }
  for (const Value& entry : find.feedback)
    find.chapter.push("exploration", "reward_feedback", entry);
  const Value healthy = RuntimeBuildResolver::apply_equipment_health_rule(content, find.chapter);
  if (!healthy.flag("ok")) return healthy;
  return Object{{"ok", true},
                {"chapter1", healthy["chapter1"]},
                {"exploration", healthy["chapter1"]["exploration"]},
                {"feedback", find.feedback},
                {"player_text", find.text}};
}
