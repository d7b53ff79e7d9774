#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "core/value.h"
#include "sim/battle/modifier_schema.h"
#include "sim/rng/xoshiro128ss.h"

// Makes battles up. Among a few thousand of them every event, effect, status, passive and target
// rule takes part. The same seed always gives the same battle.
class BattleGenerator {
 public:
  explicit BattleGenerator(int64_t seed);

  // One hash of all that comes of so many battles, sound ones and damaged ones.
  static std::string hash_battles(int64_t first_seed, int64_t count);

  // An input that the simulator accepts.
  Value battle();
  // The same input with something in it lost, replaced or far too large.
  Value damage(Value document);

 private:
  int64_t number(int64_t lowest, int64_t highest);
  bool chance(int64_t percent) { return number(1, 100) <= percent; }
  template <class List>
  auto pick(const List& list) {
    return std::begin(list)[number(0, static_cast<int64_t>(std::size(list)) - 1)];
  }
  Value some_of(std::initializer_list<Value> words);
  std::string name(std::string_view kind) { return std::string(kind) + std::to_string(++names_); }

  Value formula(int depth = 0);
  Value condition();
  Value status_effect();
  Value battle_effect();
  Value skill(const std::string& id);
  Value modifier_field(const ModifierSchema::Type& type, std::string_view field);
  Value modifier(const ModifierSchema::Type& type, const std::string& id);
  Value build_effect(const std::string& id);
  Value native_passive();
  Value passives();
  Value statuses(int64_t max_hp);
  Value initial(const Value& unit);
  Value unit(const std::string& role);
  Value team(const std::string& name, int64_t size);
  Value phase_rule(const Value& enemies);

  Xoshiro128SS rng_;
  int64_t rules_version_ = 5;
  int64_t names_ = 0;
  std::string last_skill_id_ = "skill/none";
};
