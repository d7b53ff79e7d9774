#include <utility>

#include "check_content/lint/content_lint.h"
#include "check_content/lint/source_words.h"
#include "services/content/content_errors.h"

namespace {

constexpr std::pair<std::string_view, std::string_view> kFields[] = {
    {"hire_unit_id", "units"},
    {"early_growth_room_id", "rooms"},
    {"standard_recovery_room_id", "rooms"},
    {"neutral_room_id", "rooms"},
    {"entry_location_id", "maps"},
};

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

// Finds what the program counts on by name in the chapters that the content reaches. A category
// without definitions is still to be written.
void look_into_sources(const ContentDB& content, Value& errors) {
  const std::string scope = content.get_manifest()["scope"].text("chapter");
  for (const auto& [id, path] : source_words()) {
    const std::string category(ContentDB::category_for_id(id));
    const size_t chapter = id.find("_ch");
    if (chapter == id.npos || scope.find("_" + id.substr(chapter + 3, 1)) == scope.npos ||
        content.get_definitions(category).empty() || !content.get_definition(id).empty()) {
      continue;
    }
    errors.push(ContentErrors::_make_error(
        "lost_id", id, path + " names this, but it is no definition of " + category + "."));
  }
}

}  // namespace

void ContentLint::find_lost_ids(const ContentDB& content, Value& errors) {
  look_into_sources(content, errors);
  for (const std::string_view category : ContentDB::REQUIRED_CATEGORIES) {
    for_each(content, category, errors, [&](const ContentPlace& definition) {
      look_into(definition, content);
      if (definition->text("service_kind") == "hire" && definition->text("hire_unit_id").empty()) {
        definition["hire_unit_id"].fault("lost_id", "There is nobody to hire.");
      }
    });
  }
}
