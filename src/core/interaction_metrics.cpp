#include "core/interaction_metrics.h"

#include "core/host.h"
#include "core/json.h"

// Does nothing where nobody records.
void InteractionMetrics::mark(const std::string& key, const Value& detail) {
  if (!enabled) return;
  host().page->evaluate("window.__phase6Metrics?.mark(" + Json::write(key) + "," +
                        Json::write(detail) + ")");
}
