#include <utility>

#include "check_content/lint/content_lint.h"
#include "check_content/lint/source_words.h"
#include "services/content/content_errors.h"
#include "services/content/content_vocabulary.h"

namespace {

constexpr std::pair<std::string_view, std::string_view> kFields[] = {
    {"hire_unit_id", "units"},
    {"early_growth_room_id", "rooms"},
    {"standard_recovery_room_id", "rooms"},
    {"neutral_room_id", "rooms"},
    {"entry_location_id", "maps"},
    {"required_skill_id", "skills"},
    {"required_upgrade_id", "upgrades"},
};

// The program does without these when they are not there.
constexpr WordList kOptionalIds = {"dungeon_ch1_validation_hall", "event_ch3_dragon_guardian",
                                   "room_ch1_wilderness_hunter_camp"};

// Finds such fields at any depth.
void look_into(const ContentPlace& place, const ContentDB& content) {
  for (const auto& [field, category] : kFields) {
    const std::string& id = place->as_text();
    if (place.name() != field || id.empty() || !content.get_definition(category, id).empty()) {
      continue;
    }
    place.fault("lost_id", "'%s' is no definition of %s.", {id, category});
  }
  for (const ContentPlace& inner : place) look_into(inner, content);
}

// Whether a run in the chapters of a scope counts on an id that a source of the program names. The
// checks of content only know what an id stands for.
bool is_needed(const std::string& id, const std::string& source, const std::string& scope) {
  const size_t chapter = id.find("_ch");
  return chapter != id.npos && scope.find("_" + id.substr(chapter + 3, 1)) != scope.npos &&
         !source.starts_with("src/services/content/") && !kOptionalIds.contains(id);
}

// Finds what the program misses. A category without definitions is still to be written.
void look_into_sources(const ContentDB& content, Value& errors) {
  const std::string scope = content.get_manifest()["scope"].text("chapter");
  for (const auto& [id, source] : source_words()) {
    const std::string category(ContentVocabulary::_category_for_id(id));
    if (!is_needed(id, source, scope) || content.get_definitions(category).empty() ||
        !content.get_definition(id).empty()) {
      continue;
    }
    errors.push(ContentErrors::_make_error(
        "lost_id", id, source + " names this, but it is no definition of " + category + "."));
  }
}

}  // namespace

void ContentLint::find_lost_ids(const ContentDB& content, Value& errors) {
  look_into_sources(content, errors);
  for (const std::string_view category : ContentVocabulary::REQUIRED_CATEGORIES) {
    for_each(content, category, errors, [&](const ContentPlace& definition) {
      look_into(definition, content);
      if (definition->text("service_kind") == "hire" && definition->text("hire_unit_id").empty()) {
        definition["hire_unit_id"].fault("lost_id", "There is nobody to hire.");
      }
    });
  }
}
