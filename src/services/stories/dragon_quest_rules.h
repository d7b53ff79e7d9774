#pragma once

#include <string>

#include "core/value.h"
#include "sim/rng/rng_service.h"

// The dragon's story. In the first two chapters an artifact on offer may turn out to be one of her
// relics. In the third, whoever holds one is asked for help, finds her valley, faces her guardian
// and gives the relics back for a gift that lasts.
//
// All rules answer {ok, chapter1, …}, and may be asked again: `duplicate` tells that nothing new
// has happened. Those that draw leave the streams alone and answer in `rng_after` where they would
// stand. A failure is {ok: false, code, error}.
struct DragonQuestRules {
  static constexpr const char* QUEST_KEY = "dragon_quest";
  static constexpr const char* TOOTH = "artifact_ch1_dragon_tooth";
  static constexpr const char* SCALE = "artifact_ch2_dragon_scale";
  static constexpr const char* KOBOLD = "encounter_ch3_dragon_blood_kobold";
  static constexpr const char* GUARDIAN = "encounter_ch3_dragon_guardian";
  static constexpr const char* VALLEY = "map_ch3_dragon_valley";
  static constexpr const char* PRAISE = "upgrade_ch3_dragon_praise";
  static constexpr const char* BLESSING = "upgrade_ch3_dragon_blessing";
  static constexpr int64_t RELIC_REPLACE_BP = 1000;
  static constexpr int64_t KOBOLD_SPAWN_BP = 2000;
  static constexpr int64_t GUARANTEED_ELIGIBLE_FLOOR = 3;

  // What the player can do for the dragon now: {ok, stage, held_relic_ids, can_offer_help,
  // valley_unlocked, can_face_guardian, can_offer_relics, reward_id}.
  static Value preview(const Value& chapter, const std::string& run_id);

  // The artifacts that are really on offer: {…, replaced, artifact_ids, rng_after}. The source
  // names the offer; asked again for the same one, it gives the same.
  static Value replace_artifact_option(const Value& chapter, const std::string& run_id,
                                       const RngService& rng, const std::string& source_id,
                                       const Value& artifact_ids);

  // Whether somebody waits for the prince where he has just arrived: {…, triggered}.
  static Value arrival(const Value& chapter, const std::string& run_id);
  // Who has declined may think better of it.
  static Value answer_help(const Value& chapter, const std::string& run_id, bool accept);

  // In which of a floor's rooms a kobold of the dragon's blood sits, if any: {…, spawned,
  // selected_room_id, encounter_id, floor_key, forced, rng_after}.
  static Value plan_kobold(const Value& chapter, const std::string& run_id, const RngService& rng,
                           const std::string& exploration_id, int64_t floor_index,
                           const Value& eligible_room_ids);
  // {…, victory}
  static Value record_kobold_result(const Value& chapter, const std::string& run_id,
                                    const Value& record, const std::string& floor_key);

  // The next battle with the guardian: {ok, battle_id, encounter_id, map_id}.
  static Value guardian_request(const Value& chapter, const std::string& run_id);
  // {…, victory}
  static Value record_guardian_result(const Value& chapter, const std::string& run_id,
                                      const Value& record);
  // Gives back the relics: {…, consumed_artifact_ids, passive_id}.
  static Value offer_relics(const Value& chapter, const std::string& run_id,
                            const std::string& operation_id);

  // {ok, quest}: the story as the chapter has it, or as it begins.
  static Value _state(const Value& chapter, const std::string& run_id);
};
