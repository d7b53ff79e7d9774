/*
 * Sets up stamina and supplies for a floor, and puts the effects of supplies and the loss of loot
 * into words. initialize_floor works out the maximum from the prince's resolved stats, fills a new
 * stamina value, has place_supplies add the supplies and stores it in the expedition once that has
 * succeeded. How many there are comes from supply_budget, and the draws use streams keyed by
 * expedition and floor. available_supplies later reads the same lists, kept by room, and leaves
 * out what is used.
 */
#include "services/exploration/stamina_supplies.h"

#include <algorithm>
#include <vector>

#include "core/failure.h"
#include "core/is.h"
#include "core/text_format.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/documents/receipt_lines.h"
#include "services/documents/stamina_rules.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"

namespace {

constexpr char kSuppliesIncomplete[] = "text_code_service_stamina_rules_712b472457ac";
constexpr char kNoMoss[] = "text_code_service_stamina_rules_1b314dff74dd";
constexpr char kGuarded[] = "text_code_service_stamina_rules_199d5b328648";
constexpr char kLostEquipment[] = "text_code_service_stamina_rules_9b2bb3932209";
constexpr char kLostArtifact[] = "text_code_service_stamina_rules_b09c14b2cab0";
constexpr char kLostGold[] = "text_code_service_stamina_rules_c10d3e61ea11";
constexpr char kLostItem[] = "text_code_service_stamina_rules_b50e76fd4aff";

// What the effects of supplies say of themselves, and how their amounts are written.
struct EffectLine {
  const char* type;
  const char* text;
  // The field of the effect from which the amount is read.
  const char* amount;
  // Divides the amount before it is shown, dropping any remainder: with a unit of 100, an
  // amount_bp of 2550 reads 25.
  int64_t unit;
};
constexpr EffectLine kEffectLines[] = {
    {"recover_stamina", "text_code_service_stamina_rules_5966ba5aefcc", "amount", 1},
    {"fill_stamina", "text_code_service_stamina_rules_af71aa8a1d16", "", 1},
    {"heal_prince_bp", "text_code_service_stamina_rules_3e15267abde4", "amount_bp", 100},
    {"set_party_next_battle_weakness", "text_code_service_stamina_rules_8f054e2642b7", "", 1},
    {"set_stamina_move_cost", "text_code_service_stamina_rules_ad2a5233dbd0", "amount", 1},
    {"grant_dry_ration", "text_code_service_stamina_rules_27a6658157dd", "amount", 1}};

// Adds up four attributes, so 4, 3, 5 and 2 give 14. The floor of 1 also keeps the range valid to
// which initialize_floor clamps the stamina.
int64_t maximum_of(const Value& profile) {
  int64_t sum = 0;
  for (const char* const attribute : {"might", "dexterity", "constitution", "willpower"}) {
    sum += profile.integer(attribute);
  }
  return std::max<int64_t>(1, sum);
}

// The rooms apart from the entry where nobody fights, by id.
std::vector<std::string> safe_rooms(const Value& exploration) {
  std::vector<std::string> ids;
  for (const auto& [id, room] : exploration["current_floor_graph"]["nodes"].members()) {
    if (id != exploration.text("entry_node_id") &&
        Is::one_of(room["room_kind"],
                   {"empty", "event", "recovery", "preparation", "stairs", "deeper_exit"})) {
      ids.push_back(id);
    }
  }
  // Sorted as text, so the last room does not depend on the order of the graph's nodes. A name
  // ending in `_10` comes before one ending in `_2`.
  std::ranges::sort(ids);
  return ids;
}

// Puts the floor's supplies into its rooms: moss at the entry where there are two, and another kind
// as far from it as the names of the rooms go.
Value place_supplies(const ContentDB& content, RngService& rng, const Value& exploration,
                     Value& stamina) {
  const Value ids = content.get_definition(
      "dungeons", StaminaRules::definition_id(exploration))["stamina_room_ids"];
  // The dungeon has to list as many supply rooms as there are kinds. Just the number is compared
  // here; whether one of them is moss shows below.
  if (ids.size() != StaminaRules::KINDS.size()) {
    return refusal("stamina_supply_definition", kSuppliesIncomplete);
  }
  Value moss;
  Value others = Value::array();
  for (const Value& id : ids) {
    const Value room = content.get_definition("rooms", id.as_text());
    if (room.text("stamina_kind") == "moss") {
      moss = id;
    } else {
      // Wrapped in an object with an id, the form in which candidates go to the shuffle.
      others.push(Object{{"id", id}});
    }
  }
  if (moss.is_null()) return refusal("stamina_supply_definition", kNoMoss);

  const int64_t floor = exploration.integer("current_floor", 1);
  // The floor is part of the context, so that floors draw from streams of their own: floor 3 of
  // expedition `x` gives `x/floor/3/`.
  const std::string context =
      exploration.text("exploration_id") + "/floor/" + std::to_string(floor) + "/";
  const Value budget = StaminaSupplies::supply_budget(floor);
  int64_t count = budget.integer("guaranteed");
  if (budget.integer("extra_chance_bp") > 0) {
    Xoshiro128SS* const stream =
        rng.get_stream(RngService::STREAM_EXPLORATION_ROOM_CONTENT, context + "stamina-density-v2");
    if (!stream) return failure("stamina_density_rng", "");
    // The draw adds one at most: depth 2 ends up with 1 or 2 supplies, depth 6 with 0 or 1.
    count += stream->chance_fixed(budget.integer("extra_chance_bp"));
  }
  const std::string entry = exploration.text("entry_node_id");
  // Moss is the first of two supplies. With a count of 1 the entry gets none, and just the other
  // kind is placed below.
  if (count >= 2) stamina.push("supplies", entry, moss);
  if (count == 0 || others.empty()) return Object{{"ok", true}};
  const Value shuffled = rng.shuffle_stable_candidates(RngService::STREAM_EXPLORATION_ROOM_CONTENT,
                                                       context + "stamina-supply", others);
  if (!shuffled.flag("ok")) return shuffled;
  const std::vector<std::string> rooms = safe_rooms(exploration);
  // The first shuffled candidate is laid in the last safe room. Where no room is safe the entry
  // takes it as well, possibly beside the moss, so a room holds a list of supplies.
  stamina.push("supplies", rooms.empty() ? entry : rooms.back(), shuffled["candidates"][0]["id"]);
  return Object{{"ok", true}};
}

}  // namespace

// Depth 1 has two sure supplies, and so does anything below 1. Depths 2 to 5 have one, with an
// extra chance of 5000 at 2 and 2500 at 3. From 6 on none is sure: the chance is 5000 at 6 and 7
// and 2500 beyond.
Value StaminaSupplies::supply_budget(int64_t depth) {
  const auto budget = [](int64_t guaranteed, int64_t extra_chance_bp) {
    return Object{{"guaranteed", guaranteed}, {"extra_chance_bp", extra_chance_bp}};
  };
  if (depth <= 1) return budget(2, 0);
  if (depth <= 5) return budget(1, depth == 2 ? 5000 : depth == 3 ? 2500 : 0);
  return budget(0, depth <= 7 ? 5000 : 2500);
}

// What is left of the prince's stamina goes down with him; only the first floor fills it.
Value StaminaSupplies::initialize_floor(const ContentDB& content, RngService& rng,
                                        const Value& chapter, Value& exploration) {
  const Value before = exploration["stamina"];
  const int64_t floor = exploration.integer("current_floor", 1);
  // A floor that is set up already is left alone. Doing it again would start from an empty stamina
  // value and lose track of what the prince has spent and used there.
  if (!StaminaRules::enabled(exploration) ||
      (before.flag("initialized") && before.integer("floor") == floor)) {
    return Object{{"ok", true}};
  }
  const Value prince = RuntimeBuildResolver::resolve_prince(content, chapter);
  if (!prince.flag("ok")) return prince;
  const int64_t maximum = maximum_of(prince["profile"]["final_stats"]);
  Value stamina = StaminaRules::empty();
  // The first setup starts full. Later the old amount is carried over and cut to the new maximum:
  // 12 left with a maximum of 10 becomes 10, while 7 stays 7.
  stamina.set_all({{"initialized", true},
                   {"maximum", maximum},
                   {"current", before.flag("initialized")
                                   ? std::clamp<int64_t>(before.integer("current"), 0, maximum)
                                   : maximum},
                   {"floor", floor}});
  const Value placed = place_supplies(content, rng, exploration, stamina);
  // Stored only if the supplies could be placed. After a failure the expedition keeps its former
  // stamina, and the floor still counts as not set up.
  if (placed.flag("ok")) exploration.set("stamina", stamina);
  return placed;
}

Value StaminaSupplies::available_supplies(const Value& exploration) {
  Value available = Value::array();
  if (!StaminaRules::enabled(exploration)) return available;
  const Value stamina = exploration["stamina"];
  for (const Value& id : stamina["supplies"][exploration.text("current_room_instance_id")]) {
    // Use is remembered by the supply's id, not by the room it lay in.
    if (!stamina["used"].contains(id)) available.push(id);
  }
  return available;
}

// An option with a battle encounter counts as guarded. Its text begins with the guard's line, and
// what a victory brings follows the effects of the room itself.
std::string StaminaSupplies::option_summary(const Value& option) {
  const bool is_guarded = !option.text("battle_encounter_id").empty();
  Value lines = Value::array();
  const auto add = [&](const Value& effects) {
    for (const Value& effect : effects) {
      const auto* const line =
          std::ranges::find(kEffectLines, effect.text("type"), &EffectLine::type);
      // An effect that the table does not know adds no line, so a new type stays unmentioned until
      // it gets an entry there.
      if (line == std::end(kEffectLines)) continue;
      lines.push(TextFormat::fill(PlayerText::text(line->text),
                                  {effect.integer(line->amount) / line->unit}));
    }
  };
  add(option["room_success_effects"]);
  if (is_guarded) add(option["victory_effects"]);
  return (is_guarded ? PlayerText::text(kGuarded) : "") + TextFormat::joined(lines, "\n");
}

// The lines keep a fixed order: equipment, artifacts, gold, story items, herbs, crystals. The kept
// piece is recognised by its instance, so another piece of the same definition is still listed as
// lost.
Value StaminaSupplies::loss_lines(const ContentDB& content, const Value& pending_loot,
                                  const std::string& kept_instance_id) {
  Value lines = Value::array();
  const auto add = [&](const char* text, const char* category, const Value& id) {
    lines.push(PlayerText::text(text) +
               ReceiptLines::definition_name(content, category, id.as_text()));
  };
  for (const Value& instance : pending_loot["equipment_instances"]) {
    if (instance.text("instance_id") != kept_instance_id) {
      add(kLostEquipment, "equipment", instance["definition_id"]);
    }
  }
  for (const Value& id : pending_loot["artifact_ids"]) add(kLostArtifact, "artifacts", id);
  if (pending_loot.integer("gold") > 0) {
    lines.push(TextFormat::fill(PlayerText::text(kLostGold), {pending_loot["gold"]}));
  }
  for (const char* const list : {"story_item_ids", "herb_ids", "crystal_ids"}) {
    for (const Value& id : pending_loot[list]) add(kLostItem, "", id);
  }
  return lines;
}
