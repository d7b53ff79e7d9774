#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The player goes to somebody who offers a service.
struct ServiceVisit {
  // Uses it, and tells him what it has brought: {ok}.
  static Value use_service(const ContentDB& content, RngService& rng, Value& run,
                           const std::string& service_id, const std::string& option_id);
};
