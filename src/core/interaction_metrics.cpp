#include "core/interaction_metrics.h"

#include "core/host.h"
#include "core/json.h"
#include "core/loop.h"

void InteractionMetrics::install() {
  enabled = has_tag("web") && host().page->query_parameter("phase6_metrics") == "1";
  if (!enabled) return;
  host().page->evaluate(host().resources->read("src/platform/metrics_page.js").text.as_text());
  // A frame is drawn after the loop has gone through it, so the next one tells of it.
  frames_ = loop().each_frame([](double) { _frame(); });
}

void InteractionMetrics::_frame() {
  if (enabled) host().page->evaluate("window.__phase6Metrics?.frame()");
}

// Does nothing where nobody records.
void InteractionMetrics::mark(const std::string& key, const Value& detail) {
  if (!enabled) return;
  host().page->evaluate("window.__phase6Metrics?.mark(" + Json::write(key) + "," +
                        Json::write(detail) + ")");
}
