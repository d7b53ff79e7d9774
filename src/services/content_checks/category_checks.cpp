/*
 * Judges a definition's chapter and whether it is enabled, then passes it to the check of its
 * category through a table of names and functions. CatalogChecks calls this last for a definition,
 * and a fault found here does not hold back the category's own check.
 */
#include "services/content_checks/category_checks.h"

#include "services/content_checks/dungeon_checks.h"
#include "services/content_checks/encounter_checks.h"
#include "services/content_checks/event_checks.h"
#include "services/content_checks/item_checks.h"
#include "services/content_checks/map_checks.h"
#include "services/content_checks/room_checks.h"
#include "services/content_checks/service_checks.h"
#include "services/content_checks/skill_checks.h"
#include "services/content_checks/unit_checks.h"

namespace {

struct CategoryCheck {
  std::string_view category;
  void (*check)(const ContentPlace& definition);
};
// A new category needs a row here, since the loop that reads the table passes over an unknown name
// without a fault.
constexpr CategoryCheck kChecks[] = {
    {"artifacts", ItemChecks::check_artifact},
    {"dungeons", DungeonChecks::check_dungeon},
    {"encounters", EncounterChecks::check_encounter},
    {"equipment", ItemChecks::check_equipment},
    {"events", EventChecks::check_event},
    {"maps", MapChecks::check_map},
    {"rooms", RoomChecks::check_room},
    {"services", ServiceChecks::check_service},
    {"skills", SkillChecks::check_skill},
    {"units", UnitChecks::check_unit},
    {"upgrades", ItemChecks::check_upgrade},
};

// Whether a text is "chapter_" with a number from 1 on.
bool is_chapter(std::string_view chapter) {
  constexpr std::string_view kChapter = "chapter_";
  if (!chapter.starts_with(kChapter)) return false;
  const std::string_view number = chapter.substr(kChapter.size());
  // "chapter_3" and "chapter_10" pass; "chapter_", "chapter_0" and "chapter_02" do not.
  return !number.empty() && number[0] != '0' &&
         number.find_first_not_of("0123456789") == number.npos;
}

}  // namespace

void CategoryChecks::_validate_category_schema(std::string_view category,
                                               const ContentPlace& definition) {
  constexpr WordList kPlayableChapters = {"chapter_1", "chapter_2", "chapter_3"};
  const bool formal = definition->text("coverage") == "formal";
  const std::string& chapter = definition->text("chapter");
  // Form and reach are separate questions: "chapter_4" is well formed, so it is faulted only when
  // the definition is formal.
  if (!is_chapter(chapter)) {
    definition["chapter"].fault("illegal_enum", "Chapter must use chapter_N with N >= 1.");
  } else if (formal && !kPlayableChapters.contains(chapter)) {
    definition["chapter"].fault("illegal_enum", "Formal content stops at chapter3.");
  }
  if (formal && (*definition)["enabled"] == false) {
    definition["enabled"].fault("unreachable_content", "Formal content cannot be disabled.");
  }
  for (const CategoryCheck& row : kChecks) {
    if (row.category == category) row.check(definition);
  }
}
