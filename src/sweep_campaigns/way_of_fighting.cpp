#include "sweep_campaigns/way_of_fighting.h"

#include <algorithm>

#include "sweep_battles/sample_company.h"

namespace {

constexpr const char* kCategories[] = {"equipment", "skills", "artifacts", "upgrades"};

int64_t things_for(const ContentDB& content, std::string_view way) {
  int64_t count = 0;
  for (const char* const category : kCategories) {
    for (const Value& thing : content.get_definitions(category)) {
      count += thing["build_tags"].contains(way);
    }
  }
  return count;
}

// What he fights with, by id; an upgrade counts once for each level.
Value arms_of(const Value& chapter) {
  const Value prince = chapter["prince"];
  Value arms = Value::array();
  for (const auto& [slot, id] : prince["equipment"].members()) arms.push(id);
  for (const Value& ids : {prince["equipped_skill_ids"], prince["endpoint_passive_ids"],
                           chapter["inventory"]["artifact_ids"]}) {
    for (const Value& id : ids) arms.push(id);
  }
  for (const auto& [id, level] : prince["upgrade_levels"].members()) {
    for (int64_t i = 0; i < level.as_int(); ++i) arms.push(id);
  }
  return arms;
}

}  // namespace

std::string WayOfFighting::of(const ContentDB& content, const Value& chapter) {
  constexpr int64_t kShare = 10'000;
  const Value arms = arms_of(chapter);
  std::string_view best = SampleCompany::kWays[0];
  int64_t most = 0;
  for (const std::string_view way : SampleCompany::kWays) {
    int64_t served = 0;
    for (const Value& id : arms) {
      served += content.get_definition(id.as_text())["build_tags"].contains(way);
    }
    const int64_t share = served == 0 ? 0 : kShare * served / things_for(content, way);
    if (share > most) best = way;
    most = std::max(most, share);
  }
  return std::string(best);
}
