#include "check_content/published_ids.h"

#include <algorithm>
#include <string_view>

#include "core/host.h"
#include "core/json.h"

namespace {

// What a run can't be played on without.
constexpr std::string_view kCategories[] = {"artifacts", "equipment", "events",  "maps",
                                            "skills",    "units",     "upgrades"};

// Nobody has an enemy or his skills. Whatever comes to a prince tells from where.
bool can_be_held(std::string_view category, const Value& definition) {
  return (category != "skills" && category != "units") || definition.has("source_kind");
}

}  // namespace

Value PublishedIds::read() {
  return Json::parse(host().resources->read(PATH).text.as_text()).value.as_object();
}

Value PublishedIds::with_todays(const ContentDB& content) {
  Value all = read();
  for (const std::string_view category : kCategories) {
    Value ids = all[category].as_array();
    for (const Value& definition : content.get_definitions(category)) {
      const Value id = definition["id"];
      if (can_be_held(category, definition) && !ids.contains(id)) ids.push(id);
    }
    ids.sort([](const Value& one, const Value& other) { return one.as_text() < other.as_text(); });
    all.set(category, ids);
  }
  return all;
}
