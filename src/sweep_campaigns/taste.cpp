#include "sweep_campaigns/taste.h"

#include <algorithm>
#include <iterator>
#include <string_view>

namespace {

// What each way begins with, and grows by.
struct Way {
  std::string_view name;
  const char* skill;
  const char* attribute;
};
constexpr Way kWays[] = {{"physical", "", "might"},
                         {"bleed", "skill_ch1_prince_lacerate", "might"},
                         {"defense", "", "constitution"},
                         {"magic", "skill_ch1_prince_magic_bolt", "willpower"},
                         {"summon", "skill_ch1_prince_summon_hound", "willpower"},
                         {"speed", "", "dexterity"},
                         {"survival", "", "constitution"}};

// What equipment is worth to anybody, for each point that it gives.
struct Point {
  std::string_view name;
  int64_t worth;
};
constexpr Point kPoints[] = {{"defense", 360},   {"weapon_attack", 240}, {"max_hp", 30},
                             {"might", 200},     {"dexterity", 100},     {"constitution", 200},
                             {"willpower", 100}, {"magic_power", 240}};

constexpr int64_t kFirst = 1000;
constexpr int64_t kOwnWay = 400;
constexpr int64_t kOwnAttribute = 200;
constexpr int64_t kAnyWay = 150;
constexpr std::initializer_list<const char*> kUsefulToAll = {
    "survival", "defense", "physical", "speed", "critical", "might", "dexterity", "constitution"};
constexpr const char* kRarities[] = {"common", "uncommon", "rare", "miracle"};

const Way& way_of(std::string_view name) {
  const Way* const found = std::ranges::find(kWays, name, &Way::name);
  return found == std::end(kWays) ? kWays[0] : *found;
}

int64_t rarity_of(const Value& definition) {
  return std::ranges::find(kRarities, definition.text("rarity")) - std::begin(kRarities);
}

}  // namespace

int64_t Taste::of(const std::string& id) const {
  const Value thing = content_.get_definition(id);
  const Value tags = thing[thing.flag("core_attribute_growth") ? "attribute_tags" : "build_tags"];
  const int64_t rarity = rarity_of(thing);
  if (way_.empty()) return rarity;
  if (tags.contains(way_)) return kOwnWay + rarity;
  if (thing["attribute_tags"].contains(attribute())) return kOwnAttribute + rarity;
  return std::ranges::any_of(kUsefulToAll, [&](const char* tag) { return tags.contains(tag); })
             ? kAnyWay + rarity
             : rarity;
}

int64_t Taste::of_equipment(const std::string& id) const {
  const Value piece = content_.get_definition("equipment", id);
  int64_t worth = piece["build_tags"].contains(way_) ? kOwnWay : 0;
  for (const auto& [name, worth_of_one] : kPoints) {
    worth += worth_of_one * piece["integer_modifiers"].integer(name);
  }
  return worth;
}

// What waits for its moment goes before what can always be done.
Value Taste::in_order(Value skill_ids) const {
  const auto place = [&](const Value& id) {
    const Value rule = content_.get_definition("skills", id.as_text())["trigger_rule"];
    return rule["op"] == "always" ? -of(id.as_text()) : -kFirst;
  };
  skill_ids.sort([&](const Value& one, const Value& other) { return place(one) < place(other); });
  return skill_ids;
}

std::string Taste::first_skill() const {
  return way_of(way_).skill;
}

std::string Taste::attribute() const {
  return way_of(way_).attribute;
}
