#include <algorithm>
#include <set>

#include "check_content/lint/content_lint.h"
#include "services/builds/modifier_checks.h"
#include "services/builds/runtime_build_resolver.h"

namespace {

// Up to this level the modifier changes from one level to the next.
int64_t last_level(const Value& modifier) {
  size_t last = 1;
  for (const auto& [name, values] : modifier.members()) {
    if (name.ends_with("_by_level")) last = std::max(last, values.size());
  }
  return static_cast<int64_t>(last);
}

// Judges a source's modifiers as the builder of battles will, at each level that it can reach.
void check_source(const ContentPlace& source) {
  const ContentPlace modifiers = source["combat_modifiers"];
  const int64_t highest = std::max<int64_t>(1, source->integer("max_level", 1));
  for (const ContentPlace& modifier : modifiers) {
    std::set<std::string> told;
    for (int64_t level = 1; level <= std::min(highest, last_level(*modifier)); ++level) {
      Value resolved = RuntimeBuildResolver::_runtime_modifier(*modifier, level);
      if (resolved.is_object()) {
        resolved.set("instance_id", "runtime/modifier/0000");
        resolved.set("source_id", source->text("id"));
      }
      const RuleResult result = ModifierChecks::_validate_modifier(resolved, "");
      if (result.ok || !told.insert(result.path + result.error).second) continue;
      modifier.fault("broken_modifier", "At level %d%s: %s", {level, result.path, result.error});
    }
  }
}

// What somebody has taught a partner. With anything but these no battle begins beside him.
void check_profile(const ContentPlace& profile) {
  constexpr WordList kStats = {"max_hp", "attack",       "defense",  "agility",
                               "might",  "constitution", "willpower"};
  const ContentPlace additions = profile["integer_additions"];
  for (const ContentPlace& addition : additions) {
    if (kStats.contains(addition.name()) && addition->is_int()) continue;
    addition.fault("broken_modifier", "No partner can gain '%s': no battle would begin with him.",
                   {addition.name()});
  }
}

}  // namespace

// Artifacts were judged when the content was loaded.
void ContentLint::find_broken_modifiers(const ContentDB& content, Value& errors) {
  for_each(content, "equipment", errors, check_source);
  for_each(content, "upgrades", errors, check_source);
  for_each(content, "services", errors,
           [](const ContentPlace& service) { check_profile(service["partner_profile"]); });
  const Value dialogues = content.export_bundle()["chapter_dialogues"];
  const ContentPlace chapters("chapter_dialogues", dialogues, errors);
  for (const ContentPlace& chapter : chapters) {
    const ContentPlace profiles = chapter["partner_profiles"];
    for (const ContentPlace& profile : profiles) check_profile(profile);
  }
}
