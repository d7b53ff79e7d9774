/*
 * Records which rooms of an exploration floor are ways out, words them for the player and checks
 * the stored record. One table, reached through texts_of, defines the known kinds with their texts
 * and prices. initialize_floor reads the exit_point rooms of the floor graph and stores them in
 * exit_points with the floor number, and summaries and current_exit answer only while that number
 * is the current floor. migrate_chapter adds the record to explorations that lack it, and validate
 * holds the record to the same table.
 */
#include "services/rooms/exploration_exit_rules.h"

#include <algorithm>
#include <set>
#include <vector>

#include "core/failure.h"
#include "core/faults.h"
#include "core/is.h"
#include "core/text_format.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/exploration_state.h"
#include "services/documents/stamina_rules.h"
#include "services/rooms/exit_texts.h"
#include "services/text/player_text.h"

namespace {

using Rules = ExplorationExitRules;

constexpr char kSlope[] = "text_code_service_exploration_exit_rules_slope";

// Turns hundredths of a percent into whole percent for display: 2500 gives 25, and 1250 gives 12
// because the division drops the rest.
constexpr int64_t percent(int64_t basis_points) {
  return basis_points / 100;
}

// The texts of one kind; the price is filled in.
struct ExitTexts {
  std::string_view kind;
  const char* title;
  const char* sight;
  const char* cost;
  // Values for the places in the cost text, in the order the text names them; stairs give stamina
  // first and then the percentage of health.
  std::vector<Value> price;
};

// What is told of a kind of exit; null for an unknown one.
const ExitTexts* texts_of(std::string_view kind) {
  // Built once, on the first call, and never changed afterwards, so the pointers handed out stay
  // valid for the rest of the program.
  static const std::vector<ExitTexts> kTexts = {
      {"camp",
       "text_code_service_exploration_exit_rules_b28a21235ec3",
       "text_code_ui_withdraw_dialog_camp",
       "text_code_service_exploration_exit_rules_7a8ef84908ff",
       {}},
      {"tunnel",
       "text_code_service_exploration_exit_rules_555f6ea29d36",
       "text_code_ui_withdraw_dialog_tunnel",
       "text_code_service_exploration_exit_rules_d04e94231a9b",
       {Rules::TUNNEL_STAMINA}},
      {"stairs",
       "text_code_service_exploration_exit_rules_16a6cf07a8a6",
       "text_code_ui_withdraw_dialog_stairs",
       "text_code_service_exploration_exit_rules_8c07209570b4",
       {Rules::STAIRS_STAMINA, percent(Rules::STAIRS_HP_BP)}},
      {"cliff",
       "text_code_service_exploration_exit_rules_e77f60edde3e",
       "text_code_ui_withdraw_dialog_cliff",
       "text_code_service_exploration_exit_rules_36c81397df68",
       {percent(Rules::CLIFF_HP_BP)}},
      {"rune",
       "text_code_service_exploration_exit_rules_f60c4569014a",
       "text_code_ui_withdraw_dialog_rune",
       "text_code_service_exploration_exit_rules_2b69f35e6817",
       {}},
      {"caravan",
       "text_code_service_exploration_exit_rules_91c374822a8a",
       "text_code_ui_withdraw_dialog_caravan",
       "text_code_service_exploration_exit_rules_399fbe6726c8",
       {Rules::CARAVAN_GOLD}},
  };
  const auto found = std::ranges::find(kTexts, kind, &ExitTexts::kind);
  return found == kTexts.end() ? nullptr : &*found;
}

// Examines one exit of the floor.
void check_point(const Value& point, const Value& exploration, const Faults& faults,
                 std::set<std::string>& seen) {
  // Nothing below can be read from a point that is not an object, so the check of this point ends
  // here. The other faults are collected side by side.
  if (!faults.require(point.is_object(), "exit point must be an object")) return;
  const std::string& node_id = point.text("node_id");
  const std::string& kind = point.text("kind");
  // Ids of rooms hold a "/", so they never meet a kind.
  faults.require(!node_id.empty() && seen.insert(node_id).second && Rules::is_kind(point["kind"]) &&
                     seen.insert(kind).second,
                 "exit point identity/kind invalid");
  // The stored wording must equal what the table yields now. A changed price constant or player
  // text therefore also affects points that are already stored.
  faults.require(
      point["title"] == Rules::title(kind) && point["cost_text"] == Rules::_cost_text(kind),
      "exit point cost description invalid");
  const Value exits = exploration["exit_points"];
  const Value node = exploration["current_floor_graph"]["nodes"][node_id];
  // The room is looked up only if the record belongs to the current floor. With exits of floor 2
  // and the prince on floor 3, the graph no longer has to contain the node, and the point passes.
  faults.require(!exits.flag("installed") ||
                     exits.integer("floor") != exploration.integer("current_floor", 1) ||
                     node.text("room_kind") == "exit_point",
                 "exit point must reference an independent exit_point node");
}

// What the prince carried when he came to the floor, which a camp leaves him.
void check_baseline(const Value& baseline, const Faults& faults) {
  faults.require(Is::not_negative(baseline["gold"]), "exit_points baseline gold invalid");
  faults.require_each(
      baseline,
      {"equipment_instances", "artifact_ids", "story_item_ids", "crystal_ids", "herb_ids"},
      Is::array, "exit_points baseline.%s must be an array");
  // Collects instance ids across the baseline, so that one piece of equipment cannot be listed
  // twice.
  std::set<std::string> seen;
  for (const Value& instance : baseline["equipment_instances"]) {
    if (!faults.require(instance.is_object(), "exit_points baseline equipment instance invalid")) {
      // Goes on with the next instance, so one malformed entry does not hide faults in the others.
      continue;
    }
    const std::string& id = instance.text("instance_id");
    faults.require(!id.empty() && seen.insert(id).second && !instance.text("definition_id").empty(),
                   "exit_points baseline equipment identity invalid");
  }
  for (const char* list : Rules::PENDING_ID_BUCKETS) {
    for (const Value& id : baseline[list]) {
      if (!Is::filled_text(id)) {
        faults.report("exit_points baseline." + std::string(list) + " contains invalid ID");
      }
    }
  }
}

}  // namespace

bool ExplorationExitRules::is_kind(const Value& kind) {
  // The type is tested first, so as_text is only asked of a text. Numbers, null and unknown words
  // all count as no kind.
  return kind.is_text() && texts_of(kind.as_text());
}

std::string ExplorationExitRules::title(std::string_view kind) {
  const ExitTexts* texts = texts_of(kind);
  // An unknown kind gives an empty text instead of a failure; callers that must tell the
  // difference ask is_kind first.
  return texts ? PlayerText::text(texts->title) : "";
}

std::string ExplorationExitRules::sight(std::string_view kind) {
  const ExitTexts* texts = texts_of(kind);
  return texts ? PlayerText::text(texts->sight) : "";
}

std::string ExplorationExitRules::title_there(const Value& exploration, const Value& point) {
  // Stairs in the wilderness are shown as a slope. The swap happens only on display: the stored
  // title stays that of the table, as check_point demands.
  const bool is_slope =
      exploration.text("exploration_type") == "wilderness" && point.text("kind") == "stairs";
  return is_slope ? PlayerText::text(kSlope) : point.text("title");
}

std::string ExplorationExitRules::_cost_text(std::string_view kind) {
  const ExitTexts* texts = texts_of(kind);
  return texts ? TextFormat::fill(PlayerText::text(texts->cost), texts->price) : "";
}

Value ExplorationExitRules::unavailable(const std::string& text_key,
                                        const std::vector<Value>& words) {
  // Each refusal shares the code "exit_unavailable"; only the message tells the reasons apart.
  return failure("exit_unavailable", TextFormat::fill(PlayerText::text(text_key), words));
}

// Installs the exits of the current floor once. The record is built aside and stored at the end,
// so a refusal on the way leaves the exploration as it was. Nothing is drawn: the exits come from
// the floor graph.
Value ExplorationExitRules::initialize_floor(const ContentDB&, RngService&, const Value&,
                                             Value& exploration) {
  const int64_t floor = exploration.integer("current_floor", 1);
  const Value installed = exploration["exit_points"];
  // Repeated calls on one floor change nothing, which keeps the baseline taken at the first call
  // and a payment already noted. The record is replaced only when the floor number differs or
  // nothing is installed.
  if (!StaminaRules::enabled(exploration) ||
      (installed.flag("installed") && installed.integer("floor") == floor)) {
    return Object{{"ok", true}, {"changed", false}};
  }
  const Value nodes = exploration["current_floor_graph"]["nodes"];
  if (nodes.empty()) return unavailable(exit_texts::kNoFloorYet);
  Value exits = ExplorationState::no_exits();
  std::vector<std::string> ids = nodes.names();
  // Sorted ids give the points a fixed order that does not depend on how the graph stores its
  // nodes.
  std::ranges::sort(ids);
  for (const std::string& id : ids) {
    if (nodes[id].text("room_kind") != "exit_point") continue;
    const Value kind = nodes[id]["exit_point"]["kind"];
    if (!is_kind(kind)) {
      return unavailable(exit_texts::kLeadsNowhere);
    }
    exits.push("points", Object{{"node_id", id},
                                {"kind", kind},
                                {"title", title(kind.as_text())},
                                {"cost_text", _cost_text(kind.as_text())}});
  }
  exits.set("installed", true);
  exits.set("floor", floor);
  // Keeps the loot as it stands when the floor's exits are installed; later finds are not part of
  // this baseline. Without a loot object the empty record's own baseline remains.
  if (exploration["pending_loot"].is_object()) {
    exits.set("pending_baseline", exploration["pending_loot"]);
  }
  // For exploration "x1" on floor 2 this gives "x1/floor/2/exit-points".
  exits.set("rng_context",
            TextFormat::fill("%s/floor/%d/exit-points", {exploration["exploration_id"], floor}));
  exploration.set("exit_points", exits);
  return Object{{"ok", true}, {"changed", true}, {"points", exits["points"].size()}};
}

Value ExplorationExitRules::summaries(const Value& exploration) {
  const Value exits = exploration["exit_points"];
  // After a descent the record still holds the floor above until initialize_floor runs again.
  // Comparing the floors keeps those old exits from being offered.
  const bool is_current =
      exits.flag("installed") && exits.integer("floor") == exploration.integer("current_floor", 1);
  return is_current ? exits["points"] : Value::array();
}

Value ExplorationExitRules::current_exit(const Value& exploration) {
  for (const Value& point : summaries(exploration)) {
    if (point["node_id"] == exploration["current_room_instance_id"]) return point;
  }
  // An empty object means that the prince's room is no exit of this floor.
  return Object{};
}

// Puts the prince's equipment back to the baseline, slot by slot, leaving out protected_slot,
// which keeps what it has now.
void ExplorationExitRules::_restore_formal_equipment(Value& chapter, const Value& exploration,
                                                     const std::string& protected_slot) {
  const Value baseline = exploration["formal_equipment_baseline"];
  const Value owned = chapter["inventory"]["equipment_instances"];
  for (const std::string_view slot : Chapter1State::EQUIPMENT_SLOTS) {
    if (slot == protected_slot) continue;
    std::string instance = baseline["equipped_instance_ids"].text(slot);
    std::string definition = baseline["equipment"].text(slot);
    // Both ids must match a piece in the inventory as it is now, since a piece from the baseline
    // may have been lost meanwhile.
    const bool is_owned = std::any_of(owned.begin(), owned.end(), [&](const Value& record) {
      return record.text("instance_id") == instance && record.text("definition_id") == definition;
    });
    // A lost piece leaves the slot empty in both maps, so neither names a thing the prince no
    // longer owns. A baseline slot without an instance id skips this test and keeps its
    // definition.
    if (!instance.empty() && !is_owned) instance = definition = "";
    chapter.set("prince", "equipment", slot, definition);
    chapter.set("prince", "equipped_instance_ids", slot, instance);
  }
}

void ExplorationExitRules::migrate_chapter(Value& chapter) {
  const Value exploration = chapter["exploration"];
  // An existing record is never overwritten, so the migration can be run again without effect.
  if (!exploration.is_object() || exploration.has("exit_points")) return;
  Value exits = ExplorationState::no_exits();
  if (!exploration["current_floor_graph"].empty()) {
    // A floor already under way is marked as installed without points. initialize_floor then
    // leaves it alone, and exits first appear on the next floor.
    exits.set("installed", true);
    exits.set("floor", exploration.integer("current_floor", 1));
    exits.set("legacy_skipped", true);
  }
  chapter.set("exploration", "exit_points", exits);
}

// Gathers faults in errors rather than stopping at the first; it returns early only where the
// later checks need an object or an array.
void ExplorationExitRules::validate(const Value& exploration, Value& errors) {
  const Faults faults(errors);
  const Value exits = exploration["exit_points"];
  if (!faults.require(exits.is_object(), "exploration.exit_points must be an object")) return;
  faults.require(
      exits["version"] == 1 && exits["installed"].is_bool() && exits["legacy_skipped"].is_bool(),
      "exit_points version or installation flags invalid");
  // The record may lag behind the current floor but never run ahead of it: on floor 3, values 0 to
  // 3 pass.
  faults.require(Is::not_negative(exits["floor"]) &&
                     exits.integer("floor") <= exploration.integer("current_floor", 1),
                 "exit_points floor invalid");
  const Value points = exits["points"];
  if (!faults.require(points.is_array() && exits["pending_baseline"].is_object(),
                      "exit_points points/baseline invalid")) {
    return;
  }
  faults.require_each(exits, {"rng_before", "rng_after", "receipt"}, Is::object,
                      "exit_points.%s must be an object");
  faults.require_each(exits, {"rng_context", "paid_node_id"}, Is::text,
                      "exit_points.%s must be a string");
  faults.require(points.size() <= 1,
                 "exit_points may contain at most one independent exit-point per floor");
  // Matches migrate_chapter, which sets legacy_skipped on a floor that was begun without exits.
  faults.require(points.empty() || !exits.flag("legacy_skipped"),
                 "legacy floor cannot gain exit points");
  faults.require(exits.flag("installed") || (points.empty() && exits.integer("floor") == 0),
                 "uninstalled exits cannot contain floor offers");
  std::set<std::string> seen;
  for (const Value& point : points) check_point(point, exploration, faults, seen);
  const std::string& paid = exits.text("paid_node_id");
  // An empty id means nothing has been paid. Otherwise it must be one of the stored points, so a
  // payment cannot outlast the exit it was made for.
  faults.require(paid.empty() ||
                     std::ranges::any_of(
                         points, [&](const Value& point) { return point.text("node_id") == paid; }),
                 "exit_points payment must name an installed point");
  check_baseline(exits["pending_baseline"], faults);
}
