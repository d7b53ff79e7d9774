/*
 * Checks the two tag lists of a definition and, on request, whether its growth flag agrees with
 * them. Both lists take the same path through check_tags and differ only in the predicate handed
 * to it: a build tag may come from any of three word lists, an attribute tag from one. Faults are
 * put on the place they concern, and the checks go on after them.
 */
#include "services/content_checks/tag_checks.h"

#include <vector>

namespace {

constexpr WordList kChapter3BuildTags = {
    "skill_ch3_prince_armor_cleave", "skill_ch3_prince_wound_cut",
    "skill_ch3_prince_flank_blade",  "skill_ch3_prince_rift_light",
    "skill_ch3_prince_restore",      "skill_ch3_prince_summon_falcon"};

bool is_build_tag(std::string_view tag) {
  return ContentVocabulary::BUILD_TAGS.contains(tag) ||
         ContentVocabulary::CHAPTER2_BUILD_TAGS.contains(tag) || kChapter3BuildTags.contains(tag);
}

bool is_attribute_tag(std::string_view tag) {
  return ContentVocabulary::ATTRIBUTE_TAGS.contains(tag);
}

void check_tags(const ContentPlace& tags, bool (*is_known)(std::string_view tag)) {
  std::vector<std::string_view> seen;
  // Only known tags enter `seen`, so an unknown tag is reported as unknown each time and never as
  // a repeat. A known tag given three times yields two faults.
  for (const ContentPlace& tag : tags) {
    if (!is_known(tag->as_text())) {
      tag.fault("illegal_enum", "Unknown level-up weighting tag '%s'.", {tag->to_text()});
    } else if (std::find(seen.begin(), seen.end(), tag->as_text()) != seen.end()) {
      tag.fault("duplicate_stable_candidate", "Level-up weighting tags cannot repeat.");
    } else {
      seen.push_back(tag->as_text());
    }
  }
}

}  // namespace

void TagChecks::_validate_content_tags(const ContentPlace& definition, bool with_growth) {
  require_presence(definition, {"build_tags", "attribute_tags"},
                   "Level-up weighting tag field '%s' must be explicit.");
  definition.require_if_given({"build_tags", "attribute_tags"}, Is::array, "invalid_structure",
                              "Level-up weighting tags must be an array.");
  const ContentPlace build_tags = definition["build_tags"];
  const ContentPlace attribute_tags = definition["attribute_tags"];
  if (build_tags->is_array()) check_tags(build_tags, is_build_tag);
  if (attribute_tags->is_array()) check_tags(attribute_tags, is_attribute_tag);
  if (!with_growth) return;

  const ContentPlace growth = definition["core_attribute_growth"];
  if (!growth->is_bool()) {
    growth.fault("missing_required_field",
                 "Level upgrades must explicitly classify core attribute growth.");
  } else if (growth->as_bool()) {
    // A missing list counts as empty: without "build_tags" the count of 0 holds, without
    // "attribute_tags" the count of 1 doesn't. A list that is no array fits no count.
    const auto holds = [&](const char* field, size_t count) {
      const Value* tags = definition->find(field);
      return tags ? tags->is_array() && tags->size() == count : count == 0;
    };
    if (!holds("build_tags", 0) || !holds("attribute_tags", 1)) {
      growth.fault("invalid_value",
                   "Core attribute growth must use no build tag and exactly one attribute tag.");
    }
  }
}
