#pragma once

#include <cstdint>

#include "core/value.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/builds/unit_snapshots.h"
#include "services/content/content_db.h"
#include "services/content/fighter_words.h"
#include "services/content/word_list.h"
#include "services/documents/chapter1_state.h"

// Proves that the builds with which the balance is measured are ones that players can have: every
// piece is in the game, is found on the route that the build declares, and fits its class. No
// number of a build is written by hand; all come from the content, and each tells from where.
struct Phase3BuildResolver {
  static constexpr auto& PRINCE_ID = UnitSnapshots::PRINCE_ID;
  static constexpr const char* FORBIDDEN_STANDARD_A_UPGRADE = "upgrade_ch1_desperate_last_stand";
  // What is said of it, and of a deep cut without the wound that it deepens; each follows the
  // build's id.
  static constexpr char NO_DESPERATION[] = "text_code_sim_phase3_build_resolver_e936df0cc56b";
  static constexpr char NO_WOUND_TO_DEEPEN[] = "text_code_sim_phase3_build_resolver_d276451abf4c";
  static constexpr auto& ATTRIBUTE_KEYS = FighterWords::ATTRIBUTE_TAGS;
  static constexpr auto& EQUIPMENT_SLOTS = Chapter1State::EQUIPMENT_SLOTS;
  static constexpr int64_t BATTLE_RULES_VERSION = 1;
  static constexpr auto& CANONICAL_STATS = RuntimeBuildResolver::CANONICAL_STATS;

  // How a piece is acquired, and the places of a route of which any one will do. Without places it
  // can be had on every route.
  static constexpr NamedWords ROUTE_REQUIREMENTS[] = {
      {"merchant_ruins", {"wilderness"}},
      {"goblin_event", {"goblin"}},
      {"goblin_boss", {"goblin"}},
      {"bone_event", {"bone"}},
      {"wilderness_elite", {"wilderness"}},
      {"goblin_bone_boss", {"goblin", "bone"}},
      {"c_dungeon_boss", {"goblin", "bone"}},
      {"magic_investigation", {"wilderness"}},
      {"goblin_endpoint", {"goblin"}},
      {"bone_endpoint", {"bone"}},
      {"initial_prince_skill", {"initial"}},
      {"guild_training", {"guild"}},
      {"guild_training_level_3", {"guild"}},
      {"goblin_prisoner_special_room", {"goblin"}},
      {"goblin_skill_special_room", {"goblin"}},
      {"goblin_centurion_special_room_requires_lacerate", {"goblin"}},
      {"goblin_boss_fixed_skill_reward", {"goblin"}},
      {"bone_mage_special_room", {"bone"}},
      {"bone_curse_altar_special_room", {"bone"}},
      {"bone_mirror_special_room", {"bone"}},
      {"bone_coffin_special_room", {"bone"}},
      {"hearn_partner_upgrade", {"hearn"}},
      {"ailin_partner_upgrade", {"ailin"}},
      {"hearn_partner_route", {"hearn"}},
      {"ailin_partner_route", {"ailin"}},
      {"guild_hire", {"guild"}},
      {"level_up", {}}};

  // {ok, errors, rows, build}: the rows tell of every piece and every number where it comes from;
  // the build, present only when it is sound, has the units that take the field.
  static Value resolve_build(const ContentDB& content, const Value& build);
  // {ok, status, errors, rows, source_trace_hash, bundle}: the same for all builds of a bundle.
  static Value resolve_bundle(const ContentDB& content, const Value& bundle);
};
