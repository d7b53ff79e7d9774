#include "sim/rng/rng_service.h"

#include <algorithm>
#include <unordered_set>

#include "core/failure.h"
#include "core/host.h"
#include "core/log.h"
#include "core/memo.h"
#include "core/sha256.h"
#include "core/text_format.h"

namespace {

using Status = RngService::Status;

constexpr size_t kLongestContextId = 1024;

// A letter in lowercase, a digit, or one of "-./:=_".
constexpr bool is_stable_character(char c) {
  return (c >= 'a' && c <= 'z') || (c >= '-' && c <= ':') || c == '=' || c == '_';
}

// The name of a stream within its service.
std::string stream_key(const std::string& name, const std::string& context_id) {
  return TextFormat::concat({name, RngService::STREAM_KEY_SEPARATOR, context_id});
}

// What a stream is derived from, each field behind its length, so that no two lists of fields give
// the same bytes.
std::string derivation_payload(const std::string& seed, int64_t rules_version,
                               const std::string& stream_name, const std::string& context_id) {
  const std::string version = std::to_string(rules_version);
  std::string payload;
  payload.reserve(16 + seed.size() + version.size() + stream_name.size() + context_id.size());
  for (const std::string* field : {&seed, &version, &stream_name, &context_id}) {
    const size_t size = field->size();
    const char length[] = {static_cast<char>(size >> 24), static_cast<char>(size >> 16),
                           static_cast<char>(size >> 8), static_cast<char>(size)};
    payload.append(length, sizeof length).append(*field);
  }
  return payload;
}

// The state in which a stream begins.
Xoshiro128SS::State derive_state(const std::string& seed, int64_t rules_version,
                                 const std::string& stream_name, const std::string& context_id) {
  const auto digest =
      Sha256::digest(derivation_payload(seed, rules_version, stream_name, context_id));
  Xoshiro128SS::State words = {};
  for (size_t i = 0; i < 16; ++i) words[i / 4] |= uint32_t{digest[i]} << (8 * (i % 4));
  if (words == Xoshiro128SS::State{}) words[0] = 1;
  return words;
}

// Checks the candidates of a draw and sorts them by id: {ok, candidates}.
Value normalize_candidates(const Value& candidates, const std::string& id_field,
                           const std::string& weight_field) {
  if (candidates.empty() || id_field.empty()) {
    return failure("candidate set and stable ID field are required");
  }
  std::unordered_set<std::string> seen;
  for (const Value& candidate : candidates) {
    if (!candidate.is_object()) return failure("each candidate must be an object");
    const std::string& id = candidate.text(id_field);
    if (!RngService::is_valid_context_id(id)) return failure("candidate has an invalid stable ID");
    if (!seen.insert(id).second) return failure("candidate stable IDs must be unique");
    if (!weight_field.empty() && candidate.integer(weight_field, -1) < 0) {
      return failure("candidate weight must be a non-negative integer");
    }
  }
  Value sorted = candidates;
  sorted.sort([&](const Value& a, const Value& b) { return a.text(id_field) < b.text(id_field); });
  return Object{{"ok", true}, {"candidates", sorted}};
}

// The answer of a draw that picked a candidate.
Value chosen(const Value& candidates, int64_t index, const std::string& id_field) {
  const Value candidate = candidates[index];
  return Object{{"ok", true}, {"stable_id", candidate.text(id_field)}, {"candidate", candidate}};
}

// A record is what a checkpoint keeps of a stream: its generator, its name and its context.
Value record_of(const std::string& stream_name, const std::string& context_id, Value generator) {
  generator.set("stream_name", stream_name);
  generator.set("stable_context_id", context_id);
  return generator;
}

// Records stand in the order of their streams' keys.
bool comes_before(const Value& record, const Value& other) {
  const std::string& name = record.text("stream_name");
  const std::string& other_name = other.text("stream_name");
  if (name == other_name) return record.text("stable_context_id") < other.text("stable_context_id");
  return stream_key(name, "") < stream_key(other_name, "");
}

// Where the record of a stream stands among others, or would stand.
size_t place_of(const Value& record, const Value& records) {
  return static_cast<size_t>(
      std::lower_bound(records.begin(), records.end(), record, comes_before) - records.begin());
}

bool is_at(const Value& record, const Value& records, size_t place) {
  return place < records.size() && !comes_before(record, records[place]);
}

// What a checkpoint's streams are worth: their records in order, if every one is sound.
struct Checkpoint {
  Status status = Status::kOk;
  Value records;
};

// There can be thousands of streams, and each checkpoint is read again and again.
Memo<Checkpoint, 16>& known_checkpoints() {
  static auto& known = *new Memo<Checkpoint, 16>;
  return known;
}

Checkpoint read_records(const Value& streams) {
  Value records = Value::array();
  records.reserve(streams.size());
  for (const Value& stream : streams) {
    const std::string& name = stream.text("stream_name");
    const std::string& context = stream.text("stable_context_id");
    if (!RngService::is_valid_stream_name(name) || !RngService::is_valid_context_id(context)) {
      return {Status::kCorrupt, {}};
    }
    if (stream.text("algorithm") != Xoshiro128SS::ALGORITHM_ID) return {Status::kUnrecognised, {}};
    const Value state = stream["state"];
    const int64_t draws = stream.integer("raw_draw_count", -1);
    if (!state.is_array() || !Xoshiro128SS().restore_state_hex(state, draws)) {
      return {Status::kCorrupt, {}};
    }
    const bool is_record = stream.size() == 5;  // all that was asked for, and nothing else
    records.push(is_record ? stream
                           : record_of(name, context,
                                       Object{{"algorithm", Xoshiro128SS::ALGORITHM_ID},
                                              {"raw_draw_count", draws},
                                              {"state", state}}));
  }
  if (!std::is_sorted(records.begin(), records.end(), comes_before)) records.sort(comes_before);
  const auto is_same_stream = [](const Value& one, const Value& next) {
    return !comes_before(one, next);
  };
  if (std::adjacent_find(records.begin(), records.end(), is_same_stream) != records.end()) {
    return {Status::kCorrupt, {}};
  }
  return {Status::kOk, records};
}

}  // namespace

const std::vector<std::string> RngService::KNOWN_STREAM_NAMES = {
    STREAM_EVENT,
    STREAM_ATTRIBUTE_CHECK,
    STREAM_EXPLORATION,
    STREAM_REWARD,
    STREAM_UPGRADE,
    STREAM_BATTLE,
    STREAM_SHOP,
    STREAM_EXPLORATION_LAYOUT,
    STREAM_EXPLORATION_ROOM_CONTENT,
    STREAM_EXPLORATION_SPECIAL_SLOT,
    STREAM_EXPLORATION_ENCOUNTER,
    STREAM_EXPLORATION_REWARD,
    STREAM_LEVEL_UP,
    STREAM_STARTING_ARTIFACTS,
    STREAM_AD_UPGRADE,
};

// Begins a service, of a run if there is a seed.
RngService::RngService(const std::string& run_seed) {
  if (!run_seed.empty() && configure_run_seed(run_seed) != Status::kOk) {
    Log::error("RngService received an invalid run seed.");
  }
}

// Sets the run, as long as nothing was drawn for another one.
RngService::Status RngService::configure_run_seed(const std::string& run_seed) {
  if (!live_.empty() || !imported_.empty()) return Status::kAlreadyInUse;
  const std::string canonical = canonicalize_run_seed(run_seed);
  if (canonical.empty()) return Status::kInvalidParameter;
  run_seed_ = canonical;
  return Status::kOk;
}

// Finds a stream: live, as the checkpoint left it, or derived anew.
Xoshiro128SS* RngService::get_stream(const std::string& stream_name,
                                     const std::string& context_id) {
  const char* refusal = nullptr;
  if (run_seed_.empty())
    refusal = "RngService must be configured with a run seed first.";
  else if (!is_valid_stream_name(stream_name))
    refusal = "RngService stream name is not a canonical stable ID.";
  else if (!is_valid_context_id(context_id))
    refusal = "RngService context ID is not canonical or is empty.";
  if (refusal) {
    Log::error(refusal);
    return nullptr;
  }
  const auto [known, is_new] = live_.try_emplace(stream_key(stream_name, context_id));
  Xoshiro128SS& stream = known->second;
  if (!is_new) return &stream;
  const Value record = record_of(stream_name, context_id, Object{});
  const size_t place = place_of(record, imported_);
  if (is_at(record, imported_, place)) {
    const Value saved = imported_[place];
    stream.restore_state_hex(saved["state"], saved.integer("raw_draw_count"));
  } else {
    stream = Xoshiro128SS(derive_state(run_seed_, RNG_RULES_VERSION, stream_name, context_id));
  }
  return &stream;
}

// Tells whether a stream was ever asked for.
bool RngService::has_stream(const std::string& stream_name, const std::string& context_id) const {
  const Value record = record_of(stream_name, context_id, Object{});
  return live_.contains(stream_key(stream_name, context_id)) ||
         is_at(record, imported_, place_of(record, imported_));
}

// Picks one of several candidates, each as likely as the others.
Value RngService::choose_stable_candidate(const std::string& stream_name,
                                          const std::string& context_id, const Value& candidates,
                                          const std::string& id_field) {
  const Value normal = normalize_candidates(candidates, id_field, "");
  if (!normal.flag("ok")) return normal;
  Xoshiro128SS* stream = get_stream(stream_name, context_id);
  if (!stream) return failure("RNG stream is unavailable");
  const Value sorted = normal["candidates"];
  return chosen(sorted, stream->choose_index(static_cast<int64_t>(sorted.size())), id_field);
}

// Picks one of several candidates by weight.
Value RngService::choose_weighted_stable_candidate(const std::string& stream_name,
                                                   const std::string& context_id,
                                                   const Value& candidates,
                                                   const std::string& id_field,
                                                   const std::string& weight_field) {
  const Value normal = normalize_candidates(candidates, id_field, weight_field);
  if (!normal.flag("ok")) return normal;
  Xoshiro128SS* stream = get_stream(stream_name, context_id);
  if (!stream) return failure("RNG stream is unavailable");
  const Value sorted = normal["candidates"];
  Value weights = Value::array();
  for (const Value& candidate : sorted) weights.push(candidate[weight_field]);
  const int64_t index = stream->weighted_index(weights);
  if (index < 0) return failure("weighted candidate draw failed");
  return chosen(sorted, index, id_field);
}

// Puts candidates into a random order.
Value RngService::shuffle_stable_candidates(const std::string& stream_name,
                                            const std::string& context_id, const Value& candidates,
                                            const std::string& id_field) {
  Value normal = normalize_candidates(candidates, id_field, "");
  if (!normal.flag("ok")) return normal;
  Xoshiro128SS* stream = get_stream(stream_name, context_id);
  if (!stream) return failure("RNG stream is unavailable");
  Value shuffled = normal["candidates"];
  stream->shuffle_in_place(shuffled);
  normal.set("candidates", std::move(shuffled));
  return normal;
}

// Writes down where every stream stands.
Value RngService::export_state() const {
  Value streams = imported_;
  for (const auto& [key, stream] : live_) {
    const size_t separator = key.find(STREAM_KEY_SEPARATOR);
    const Value record =
        record_of(key.substr(0, separator), key.substr(separator + 1), stream.snapshot());
    const size_t place = place_of(record, streams);
    if (is_at(record, streams, place)) {
      streams.set(place, record);
    } else {
      streams.insert(place, record);
    }
  }
  if (!streams.same(imported_)) known_checkpoints().remember(streams, {Status::kOk, streams});
  return Object{{"derivation_id", DERIVATION_ID},
                {"rng_rules_version", RNG_RULES_VERSION},
                {"run_seed", run_seed_},
                {"streams", std::move(streams)}};
}

// Goes on where a checkpoint stands, if every part of it is sound.
RngService::Status RngService::import_state(const Value& checkpoint) {
  if (checkpoint.text("derivation_id") != DERIVATION_ID ||
      checkpoint.integer("rng_rules_version", -1) != RNG_RULES_VERSION) {
    return Status::kUnrecognised;
  }
  const std::string seed = canonicalize_run_seed(checkpoint.text("run_seed"));
  const Value streams = checkpoint["streams"];
  if (seed.empty() || !streams.is_array()) return Status::kCorrupt;
  const auto [status, records] =
      known_checkpoints().of(streams, [&] { return read_records(streams); });
  if (status != Status::kOk) return status;
  run_seed_ = seed;
  live_.clear();
  imported_ = records;
  return Status::kOk;
}

// Shows in which state a stream begins.
Value RngService::derive_state_words(const std::string& run_seed, int64_t rules_version,
                                     const std::string& stream_name,
                                     const std::string& context_id) {
  const std::string seed = canonicalize_run_seed(run_seed);
  if (seed.empty() || rules_version <= 0) {
    Log::error("Cannot derive RNG state from an invalid seed or rules version.");
    return Value::array();
  }
  if (!is_valid_stream_name(stream_name) || !is_valid_context_id(context_id)) {
    Log::error("Cannot derive RNG state from a non-canonical stream/context ID.");
    return Value::array();
  }
  const auto words = derive_state(seed, rules_version, stream_name, context_id);
  return Value::array({words[0], words[1], words[2], words[3]});
}

// Shows the whole hash that a stream is derived from.
std::string RngService::derive_digest_hex(const std::string& run_seed, int64_t rules_version,
                                          const std::string& stream_name,
                                          const std::string& context_id) {
  const std::string seed = canonicalize_run_seed(run_seed);
  if (seed.empty() || rules_version <= 0 || !is_valid_stream_name(stream_name) ||
      !is_valid_context_id(context_id)) {
    return "";
  }
  return Sha256::hex(derivation_payload(seed, rules_version, stream_name, context_id));
}

// Brings a seed into its one form, whoever typed it.
std::string RngService::canonicalize_run_seed(const std::string& seed) {
  std::string digits = TextFormat::lowercase(seed);
  if (digits.size() == 35) {
    if (digits[8] != '-' || digits[17] != '-' || digits[26] != '-') return "";
    std::erase(digits, '-');
  }
  if (digits.size() != 32 || digits.find_first_not_of("0123456789abcdef") != digits.npos) return "";
  return digits.substr(0, 8) + "-" + digits.substr(8, 8) + "-" + digits.substr(16, 8) + "-" +
         digits.substr(24, 8);
}

// Makes the seed of a new run, which nobody can guess.
std::string RngService::generate_secure_run_seed() {
  const std::vector<uint8_t> bytes = host().random->bytes(16);
  if (bytes.size() != 16) {
    Log::error("Platform secure random source did not return 128 bits.");
    return "";
  }
  static constexpr char kHex[] = "0123456789abcdef";
  std::string digits;
  for (const uint8_t byte : bytes) {
    digits += kHex[byte >> 4];
    digits += kHex[byte & 15];
  }
  return canonicalize_run_seed(digits);
}

// Tells whether a stream of this name exists.
bool RngService::is_valid_stream_name(const std::string& name) {
  return std::find(KNOWN_STREAM_NAMES.begin(), KNOWN_STREAM_NAMES.end(), name) !=
         KNOWN_STREAM_NAMES.end();
}

// Tells whether an id may stand in documents and name a stream.
bool RngService::is_valid_context_id(const std::string& id) {
  if (id.empty() || id.size() > kLongestContextId) return false;
  // Documents hold thousands of ids: without a way out in between, many characters are looked at in
  // one step.
  bool is_stable = true;
  for (const char c : id) is_stable &= is_stable_character(c);
  return is_stable;
}
