#pragma once

#include <string>

#include "core/value.h"
#include "sim/rng/rng_service.h"

// Where the dragon's story reaches into the dungeons: her relics among the artifacts of the first
// two chapters, and the kobold that carries her blood in the third. These change the documents that
// they are given.
struct DragonExplorationBridge {
  // What is really on offer: {ok, artifact_ids}. The source names the offer, and asked again for
  // the same one, it gives the same. Streams that were got before are no longer valid.
  static Value artifact_options(Value& chapter, const Value& exploration, RngService& rng,
                                const std::string& source_id, const Value& artifact_ids);
  // Tells the story how a room's battle went, if it was the kobold's: {ok}.
  static Value complete_battle(Value& chapter, const std::string& run_id, const Value& record);
};
