#pragma once

#include <string>

#include "core/task.h"
#include "core/value.h"
#include "services/saves/save_service.h"

// Begins runs outside of a profile.
struct RunBootstrapService {
  // Makes a run with a fresh seed and saves it before anybody plays it: {ok, step, run_seed,
  // generation, document, sync, persistence_gate}, the document being the saved one. What the
  // saving refuses is answered as it comes.
  static Task<Value> create_and_persist(SaveService* save_service, std::string run_id,
                                        std::string content_version, std::string content_hash,
                                        std::string development_seed = "",
                                        bool session_only_risk_confirmed = false,
                                        int64_t meta_time_level = 0,
                                        Value meta_attribute_levels = Object{});
};
