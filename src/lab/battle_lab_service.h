#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "services/content/fighter_words.h"
#include "services/content/word_list.h"
#include "services/documents/chapter1_state.h"

// The battle laboratory: fights trial battles with any build of the prince, outside of every run.
//
// A build is written down as a preset, a plain document with exactly the fields of PRESET_FIELDS.
// In the mode "formal" it must be a build that a player could have; in "free" the attributes are
// set by hand and everything experimental is allowed.
class BattleLabService {
 public:
  static constexpr const char* VERSION = "phase6b-lab-builds-v2";
  static constexpr auto& ATTRIBUTES = FighterWords::ATTRIBUTE_TAGS;
  static constexpr auto& SLOTS = Chapter1State::EQUIPMENT_SLOTS;
  // Where battles are fought: a dungeon, or the day on which a pursuer has caught up.
  static constexpr WordList AREAS = {"dungeon_ch1_wilderness_depths", "dungeon_ch1_goblin_camp",
                                     "dungeon_ch1_bone_catacomb", "pursuer"};
  static constexpr WordList CAMPAIGN_AREAS = {
      "dungeon_ch1_wilderness_depths", "dungeon_ch1_goblin_camp",
      "dungeon_ch1_bone_catacomb",     "pursuer",
      "dungeon_ch2_corrupted_abbey",   "dungeon_ch2_ogre_fortress",
      "dungeon_ch3_archive",           "dungeon_ch3_forge"};
  static constexpr WordList PRESET_FIELDS = {"schema_version",
                                             "mode",
                                             "level",
                                             "day",
                                             "equipment",
                                             "learned_skill_ids",
                                             "equipped_skill_ids",
                                             "upgrade_levels",
                                             "artifact_ids",
                                             "endpoint_passive_ids",
                                             "partner_id",
                                             "partner_enhanced",
                                             "hireling_id",
                                             "formation",
                                             "training",
                                             "current_hp",
                                             "free_attributes",
                                             "first_pursuer_prepared",
                                             "seed",
                                             "content_version",
                                             "content_hash",
                                             "lab_version"};
  static constexpr const char* SEED = "70686173-6536622d-62617474-6c656c61";

  explicit BattleLabService(const ContentDB& content) : content_(content) {}

  // The prince as a run begins.
  Value default_preset() const;
  // {ok, chapter1, profile, trace, budget, mode, natural_obtained}, or {ok: false, errors, error}
  // with everything that is wrong with the preset, in a fixed order.
  Value resolve(const Value& preset) const;
  // Which of the three versions in a preset are not the current ones.
  Value metadata_mismatches(const Value& preset) const;
  // Takes an older preset over into the current content, if it still holds there: {ok, preset,
  // changed_metadata}.
  Value migrate_preset(const Value& preset) const;

  // The battles that a floor of an area can bring.
  Value encounters(const std::string& area, int64_t floor) const;
  // {ok, battle_input, input_hash, source_trace, budget, encounter}. Sample and step choose the
  // dice, whatever the build. `carry` holds the health that units (by id) bring along from an
  // earlier battle.
  Value build_input(const Value& preset, const Value& encounter, int64_t sample = 0,
                    int64_t step = 0, const Value& carry = Object{}) const;
  // Fights one battle: {ok, record, summary, error}.
  Value fight(const Value& preset, const Value& encounter, int64_t sample = 0, int64_t step = 0,
              const Value& carry = Object{}) const;

  // What came of a fought battle, as one row of a table.
  static Value summarize(const Value& record);
  // {sample_count, counts, all_mean_hp, winning_mean_hp, median_hp} of many such rows.
  static Value aggregate(const Value& rows);

  static Value _failure(const Value& errors);

 private:
  // Of which content and laboratory a preset is.
  Value metadata() const;
  Value with_metadata(Value preset) const;

  const ContentDB& content_;
};
