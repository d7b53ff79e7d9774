/*
 * Foretells which attribute a meal will raise, without touching the chapter or the caller's
 * streams. preview checks the service, names the draw by day, service and number of use, and picks
 * from the pool with a copy of the generator. When the day's meals are used up it repeats the last
 * draw instead.
 */
#include "services/world/cook_meal_rules.h"

#include <algorithm>

#include "core/is.h"
#include "core/text_format.h"
#include "services/rooms/event_resolver.h"
#include "services/text/refusal.h"

namespace {

constexpr char kNoMeal[] = "text_code_service_cook_meal_rules_199644a873fa";
constexpr char kNoDish[] = "text_code_service_cook_meal_rules_49fdf12eb08d";
constexpr char kNotToday[] = "text_code_service_cook_meal_rules_936edffc5082";
constexpr char kDish[] = "text_cook_dish_";  // unless the cook has words of his own
constexpr char kNoStreams[] = "text_code_service_cook_meal_rules_1e01dba41e38";

// An empty pool passes too, so preview tests for that first.
bool are_different_attributes(const Value& pool) {
  return std::ranges::all_of(pool, [&](const Value& attribute) {
    return Is::one_of(attribute, EventResolver::ATTRIBUTE_KEYS) &&
           std::ranges::count(pool, attribute) == 1;
  });
}

}  // namespace

Value CookMealRules::preview(const Value& service, const Value& chapter, const RngService& rng) {
  const Value pool = service["random_attribute_pool"];
  if (service.text("service_kind") != "meal" || pool.empty() ||
      service.integer("attribute_gain") != 1) {
    return refusal("invalid_meal", kNoMeal);
  }
  if (!are_different_attributes(pool)) return refusal("invalid_meal", kNoDish);
  const std::string& id = service.text("id");
  // Services with the same usage_group share one count; without a group, a service counts under
  // its own id.
  const int64_t used = chapter["daily_service_usage"].integer(service.text_or("usage_group", id));
  const int64_t limit = service.integer("usage_limit");
  const bool is_eaten = limit > 0 && used >= limit;
  // With a limit of 2, one use gives index 1, the coming meal; two uses also give index 1, the
  // meal already eaten. A limit of 0 or less means no limit.
  const int64_t index = is_eaten ? std::min(used, limit - 1) : used;
  const int64_t day = chapter.integer("day", 1);
  if (index < 0 || day < 1) {
    return refusal("invalid_meal_context", kNotToday);
  }
  // Day 3, service "stew" and index 1 give "service/day-03/stew/use-001".
  const std::string context = TextFormat::fill("service/day-%02d/%s/use-%03d", {day, id, index});
  // The run's own stream has moved on since the meal; the seed still knows what it was.
  RngService streams = is_eaten ? RngService(rng.get_run_seed()) : rng;
  Xoshiro128SS* const stream = streams.get_stream(RngService::STREAM_EVENT, context);
  if (!stream) return refusal("rng_unavailable", kNoStreams);
  const std::string attribute = pool[stream->next_bounded(pool.size())].as_text();
  // After an eaten meal rng_after is the caller's unchanged state, since the repeated draw must
  // not move the run's streams.
  return Object{{"ok", true},
                {"attribute", attribute},
                {"dish_text_id", dish_text_id(service, attribute)},
                {"service_id", id},
                {"rng_context", context},
                {"already_eaten", is_eaten},
                {"rng_after", is_eaten ? rng.export_state() : streams.export_state()}};
}

std::string CookMealRules::dish_text_id(const Value& service, const std::string& attribute) {
  return service.text_or("dish_text_prefix", kDish) + attribute;
}
