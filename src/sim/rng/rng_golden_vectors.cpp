#include "sim/rng/rng_golden_vectors.h"

#include "sim/rng/rng_service.h"

namespace {

const Value kCoreGolden =
    Value::array({"00002d00", "00000000", "005a7080", "04389d80", "79199d9b", "61963b24",
                  "4cb9b57a", "de9d7431", "de458f35", "fdce1a54", "1422dcbd", "7fb4d43b",
                  "d5334125", "7792b516", "e6af25fc", "3bb2f7d2"});
const Value kDerivedWords = Value::array({1332438235, 2724154350, 3174012458, 1416142218});
const Value kDerivedGolden =
    Value::array({"602c6bbd", "6fc53c08", "85479f85", "db88bf41", "2d6b4ab4", "bb15f5e2",
                  "793f3225", "32b10028", "6b3be558", "ff538025", "1db80778", "7eead59c",
                  "2e705588", "807f2f8b", "e6f40fdf", "03dde7f6"});

// The first 16 outputs from a state, as hexadecimal words.
Value outputs_from(const Value& words) {
  Xoshiro128SS generator(words);
  Value outputs = Value::array();
  for (int i = 0; i < 16; ++i) outputs.push(Xoshiro128SS::hex_word(generator.next_u32()));
  return outputs;
}

}  // namespace

// Draws what is known, from a plain state and from a derived one, and compares.
Value RngGoldenVectors::verify() {
  const int64_t rules = RngService::RNG_RULES_VERSION;
  const Value core = outputs_from(Value::array({1, 2, 3, 4}));
  const std::string digest =
      RngService::derive_digest_hex(FIXED_SEED, rules, DERIVED_STREAM, DERIVED_CONTEXT);
  const Value words =
      RngService::derive_state_words(FIXED_SEED, rules, DERIVED_STREAM, DERIVED_CONTEXT);
  const Value derived = outputs_from(words);
  const bool core_ok = core == kCoreGolden;
  const bool derivation_ok =
      digest == DERIVED_DIGEST && words == kDerivedWords && derived == kDerivedGolden;
  return Object{{"ok", core_ok && derivation_ok}, {"core_ok", core_ok},
                {"derivation_ok", derivation_ok}, {"core_actual", core},
                {"derived_digest", digest},       {"derived_words", words},
                {"derived_actual", derived}};
}
