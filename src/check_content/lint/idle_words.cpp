#include <algorithm>
#include <set>
#include <string>

#include "check_content/lint/content_lint.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/content/content_vocabulary.h"

namespace {

// What a definition of a category can be, as the program asks for it.
constexpr NamedWords kSourceKinds[] = {
    {"skills", {"basic_skill", "learnable_skill", "expedition_skill", "partner_skill"}},
    {"units", {"prince", "partner", "hireling", "blessing"}},
    {"upgrades", {"level_upgrade", "endpoint_passive", "demon_blessing"}},
};
// The ways on which builds can come to their equipment. Rooms may draw from pools of their own too.
constexpr WordList kRoutes = {"initial", "guild", "wilderness", "goblin", "bone", "hearn", "ailin"};
// These follow from others, so a share in them is left out.
constexpr WordList kDerivedStats = {"hp", "attack", "agility"};
// No stats, but of use: more health by a share, and equipment that is kept in a defeat.
constexpr WordList kOtherModifiers = {"max_hp_bonus_bp", "exploration_loss_keep_equipment"};

using Names = std::set<std::string, std::less<>>;

// Whether the prince has any use for such a modifier.
bool is_modifier(std::string_view name) {
  constexpr auto& kStats = RuntimeBuildResolver::CANONICAL_STATS;
  const bool is_stat = std::ranges::find(kStats, name) != std::end(kStats);
  return kOtherModifiers.contains(name) || (is_stat && !kDerivedStats.contains(name));
}

// Collects what the fields of one name hold, at any depth.
void add_words(const Value& value, std::string_view field, Names& words) {
  if (value.has(field)) words.insert(value.text(field));
  for (const Value& element : value) add_words(element, field, words);
  for (const auto& [name, member] : value.members()) add_words(member, field, words);
}

// Reports a word that is none of those that somebody asks for.
void check_word(const ContentPlace& place, const Names& known) {
  if (!Is::filled_text(*place) || known.contains(place->as_text())) return;
  place.fault("idle_word", "Nobody asks for '%s', so it counts for nothing.", {*place});
}

// Reports the members of an object that are no modifiers.
void check_modifiers(const ContentPlace& modifiers) {
  for (const auto& [name, amount] : modifiers->members()) {
    if (is_modifier(name)) continue;
    modifiers[name].fault("idle_word", "The prince has no '%s', so it counts for nothing.", {name});
  }
}

// Looks for tags that no unit has.
void check_tags(const ContentPlace& place, const Names& tags) {
  if (place.name() == "other_tag") check_word(place, tags);
  if (place.name() == "target_tags_any") {
    for (const ContentPlace& tag : place) check_word(tag, tags);
  }
  for (const ContentPlace& inner : place) check_tags(inner, tags);
}

}  // namespace

void ContentLint::find_idle_words(const ContentDB& content, Value& errors) {
  for (const auto& [category, kinds] : kSourceKinds) {
    const Names known(kinds.begin(), kinds.end());
    for_each(content, category, errors,
             [&](const ContentPlace& definition) { check_word(definition["source_kind"], known); });
  }
  for (const char* const category : {"equipment", "upgrades"}) {
    for_each(content, category, errors, [](const ContentPlace& definition) {
      check_modifiers(definition["integer_modifiers"]);
      const ContentPlace levels = definition["integer_modifiers_by_level"];
      for (const ContentPlace& level : levels) check_modifiers(level);
    });
  }

  Names pools(kRoutes.begin(), kRoutes.end());
  for (const Value& room : content.get_definitions("rooms")) {
    add_words(room, "equipment_pool_tag", pools);
  }
  for_each(content, "equipment", errors, [&](const ContentPlace& piece) {
    const ContentPlace own = piece["acquisition_pools"];
    for (const ContentPlace& pool : own) check_word(pool, pools);
  });

  Names tags = {"boss"};
  for (const Value& unit : content.get_definitions("units")) {
    tags.insert(unit.text("id"));
    for (const Value& tag : unit["tags"]) tags.insert(tag.as_text());
  }
  for (const std::string_view category : ContentVocabulary::REQUIRED_CATEGORIES) {
    for_each(content, category, errors,
             [&](const ContentPlace& definition) { check_tags(definition, tags); });
  }
}
