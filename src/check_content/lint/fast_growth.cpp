#include <map>
#include <set>

#include "check_content/lint/content_lint.h"

namespace {

// How many points a service gives the prince each time.
int64_t growth_of(const Value& service) {
  const std::string& kind = service.text("service_kind");
  if (kind == "attribute_training") return 1;
  const bool is_growing_meal = kind == "meal" && !service["random_attribute_pool"].empty();
  return is_growing_meal ? service.integer("attribute_gain", 1) : 0;
}

}  // namespace

// A saved run has at most one trained point for each of its days, and one from meals. Services of a
// group share their uses.
void ContentLint::find_fast_growth(const ContentDB& content, Value& errors) {
  std::map<std::string, int64_t> points_a_day;  // by chapter and kind
  std::set<std::string> counted;
  for_each(content, "services", errors, [&](const ContentPlace& service) {
    const int64_t growth = growth_of(*service);
    const std::string uses = service->text_or("usage_group", service->text("id"));
    if (growth == 0 || !counted.insert(uses).second) return;
    const int64_t limit = service->integer("usage_limit");
    int64_t& points = points_a_day[service->text("chapter") + service->text("service_kind")];
    points += growth * (limit > 0 ? limit : 2);  // two stand for as many as one likes
    if (points <= 1) return;
    service.fault("fast_growth",
                  "The prince could grow more than once a day, and his run not be saved.");
  });
}
