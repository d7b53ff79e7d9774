#pragma once

#include "core/value.h"

// Known answers of the generator and of the derivation of its streams: a build or a machine that
// draws anything else would replay no saved run.
struct RngGoldenVectors {
  static constexpr const char* FIXED_SEED = "01234567-89abcdef-fedcba98-76543210";
  static constexpr const char* DERIVED_STREAM = "battle";
  static constexpr const char* DERIVED_CONTEXT = "battle/day-07/first-pursuer/0001";
  static constexpr const char* DERIVED_DIGEST =
      "db646b4fee4b5fa22a962fbd8a9d685434de6a628a04c4290fb7e7a33b2d5f16";

  // {ok, core_ok, derivation_ok, core_actual, derived_digest, derived_words, derived_actual}
  static Value verify();
};
