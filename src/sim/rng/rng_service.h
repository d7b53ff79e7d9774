#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "core/value.h"
#include "sim/rng/xoshiro128ss.h"

// The random streams of one run. Each decision of the game draws from a stream of its own, named by
// what is decided and by a stable context, and derived from the run's seed. So the same decision
// always falls the same way, whatever else was drawn before it.
class RngService {
 public:
  static constexpr int64_t RNG_RULES_VERSION = 1;
  static constexpr const char* DERIVATION_ID = "sha256-len32be-utf8-trunc128-le-v1";
  static constexpr const char* STREAM_KEY_SEPARATOR = "|";

  static constexpr const char* STREAM_EVENT = "event";
  static constexpr const char* STREAM_ATTRIBUTE_CHECK = "attribute_check";
  static constexpr const char* STREAM_EXPLORATION = "exploration";
  static constexpr const char* STREAM_REWARD = "reward";
  static constexpr const char* STREAM_UPGRADE = "upgrade";
  static constexpr const char* STREAM_BATTLE = "battle";
  static constexpr const char* STREAM_SHOP = "shop";
  static constexpr const char* STREAM_EXPLORATION_LAYOUT = "exploration_layout";
  static constexpr const char* STREAM_EXPLORATION_ROOM_CONTENT = "exploration_room_content";
  static constexpr const char* STREAM_EXPLORATION_SPECIAL_SLOT = "exploration_special_slot";
  static constexpr const char* STREAM_EXPLORATION_ENCOUNTER = "exploration_encounter";
  static constexpr const char* STREAM_EXPLORATION_REWARD = "exploration_reward";
  static constexpr const char* STREAM_LEVEL_UP = "level_up";
  static constexpr const char* STREAM_STARTING_ARTIFACTS = "starting_artifacts";
  static constexpr const char* STREAM_AD_UPGRADE = "ad_upgrade";
  static const std::vector<std::string> KNOWN_STREAM_NAMES;

  enum class Status { kOk, kInvalidParameter, kAlreadyInUse, kUnrecognised, kCorrupt };

  explicit RngService(const std::string& run_seed = "");

  Status configure_run_seed(const std::string& run_seed);
  const std::string& get_run_seed() const { return run_seed_; }

  // The stream's one generator, which all its callers share; null when the name, the context or the
  // service itself is not valid.
  Xoshiro128SS* get_stream(const std::string& stream_name, const std::string& context_id);
  bool has_stream(const std::string& stream_name, const std::string& context_id) const;

  // Draws among objects with stable ids; the order in which they are given never matters.
  // {ok, stable_id, candidate}
  Value choose_stable_candidate(const std::string& stream_name, const std::string& context_id,
                                const Value& candidates,
                                const std::string& id_field = "stable_instance_id");
  // {ok, stable_id, candidate}
  Value choose_weighted_stable_candidate(const std::string& stream_name,
                                         const std::string& context_id, const Value& candidates,
                                         const std::string& id_field = "id",
                                         const std::string& weight_field = "weight");
  // {ok, candidates}
  Value shuffle_stable_candidates(const std::string& stream_name, const std::string& context_id,
                                  const Value& candidates, const std::string& id_field = "id");

  // The checkpoint that a run document keeps, and the way back. A refused import changes nothing.
  Value export_state() const;
  Status import_state(const Value& checkpoint);

  // Four words, or an empty array for invalid arguments.
  static Value derive_state_words(const std::string& run_seed, int64_t rules_version,
                                  const std::string& stream_name, const std::string& context_id);
  static std::string derive_digest_hex(const std::string& run_seed, int64_t rules_version,
                                       const std::string& stream_name,
                                       const std::string& context_id);
  // Four groups of eight lowercase digits; empty for anything that is no seed.
  static std::string canonicalize_run_seed(const std::string& seed);
  static std::string generate_secure_run_seed();
  static bool is_valid_stream_name(const std::string& name);
  // The game-wide test of stable ids.
  static bool is_valid_context_id(const std::string& id);

 private:
  std::string run_seed_;
  // The records of a checkpoint, in order. Whoever asks for one of its streams gets it live, and
  // that one counts from then on.
  Value imported_ = Value::array();
  std::unordered_map<std::string, Xoshiro128SS> live_;  // by name, separator and context
};
