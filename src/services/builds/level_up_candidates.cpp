/*
 * Gathers the upgrades that the prince could learn now and gives each a weight for the offer.
 * First the tags of what he has are collected into a context, with equipped things apart from
 * skills that he has learned but not equipped. Then each eligible upgrade is checked, and its own
 * tags and his last two choices are held against that context. A fault in the content ends the
 * work and is returned in place of the list, so callers must look at ok first.
 */
#include "services/builds/level_up_candidates.h"

#include <algorithm>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "core/failure.h"
#include "core/is.h"
#include "services/documents/chapter_context.h"

using std::string_view;

namespace {

using Tags = std::set<std::string>;

// The texts in their order, as documents hold them.
Value as_array(const Tags& tags) {
  return Value::array(std::vector<Value>(tags.begin(), tags.end()));
}

// Each id once.
Tags distinct(const Value& ids) {
  // The set drops repeats and sorts the ids, so that what is built from it does not depend on
  // their order in the documents.
  Tags texts;
  for (const Value& id : ids) texts.insert(id.to_text());
  return texts;
}

// What stands in both.
Value common(const Tags& tags, const Value& others) {
  Value both = Value::array();
  for (const std::string& tag : tags) {
    if (others.contains(tag)) both.push(tag);
  }
  return both;
}

// The tags by which things of a build belong together.
struct BuildTags {
  Tags build;
  Tags attribute;
  Value fault;  // null when they are sound

  // Reads them from a definition, and judges them on the way.
  BuildTags(const Value& definition, const std::string& path) {
    // The build tags are read before the attribute tags. The first fault ends the reading and may
    // leave the sets half filled, so they mean something only while fault is null.
    for (auto [field, tags] :
         {std::pair("build_tags", &build), std::pair("attribute_tags", &attribute)}) {
      const std::string place = path + "." + field;
      // A missing list is a fault as well: something without tags has to say so with an empty
      // list.
      if (!definition[field].is_array()) {
        fault = failure("invalid_build_tags", place + " must be an explicit array");
        return;
      }
      size_t index = 0;
      for (const Value& tag : definition[field]) {
        const std::string element = place + "[" + std::to_string(index++) + "]";
        // The second value of insert tells whether the tag was new, so one step both stores it and
        // finds a repeat.
        if (tag.as_text().empty() || !tags->insert(tag.as_text()).second) {
          fault = failure("invalid_build_tags", element + " must be a unique non-empty string");
          return;
        }
        // Only attribute tags have a fixed vocabulary; a build tag may be any filled text.
        if (tags == &attribute && !Is::one_of(tag, LevelUpCandidates::ATTRIBUTE_TAGS)) {
          fault = failure("invalid_build_tags", element + " is not a supported attribute tag");
          return;
        }
      }
    }
  }
};

// Things of one kind that the prince has, with all their tags.
class Sources {
 public:
  // Only a reference to the content is kept, so the content must outlive this object.
  explicit Sources(const ContentDB& content) : content_(content) {}

  // Adds one thing with its tags. After a fault, nothing more is added.
  void add(const char* catalog, const std::string& id) {
    // An empty id means that there is nothing to add, as when the prince has no weapon, and is no
    // fault.
    if (id.empty() || !fault_.is_null()) return;
    const Value definition = content_.get_definition(catalog, id);
    if (definition.empty()) {
      fault_ =
          failure("invalid_build_source", std::string(catalog) + " source " + id + " is missing");
      return;
    }
    const BuildTags tags(definition, std::string(catalog) + "." + id);
    fault_ = tags.fault;
    build_.insert(tags.build.begin(), tags.build.end());
    attribute_.insert(tags.attribute.begin(), tags.attribute.end());
    records_.push(Object{{"catalog", catalog},
                         {"id", id},
                         {"build_tags", as_array(tags.build)},
                         {"attribute_tags", as_array(tags.attribute)}});
  }
  // Adds several of a kind.
  void add_all(const char* catalog, const Tags& ids) {
    for (const std::string& id : ids) add(catalog, id);
  }

  const Value& fault() const { return fault_; }
  const Value& records() const { return records_; }
  Value build_tags() const { return as_array(build_); }
  Value attribute_tags() const { return as_array(attribute_); }

 private:
  const ContentDB& content_;
  Value records_ = Value::array();
  Tags build_;
  Tags attribute_;
  Value fault_;
};

// The same without the skills that the content no longer has, which the prince can't use either.
Tags known_skills(const ContentDB& content, const Value& ids) {
  Tags skills = distinct(ids);
  // These have to go before Sources sees them, because there an id without a definition is a fault
  // and would stop the whole offer.
  std::erase_if(
      skills, [&](const std::string& id) { return content.get_definition("skills", id).empty(); });
  return skills;
}

// What the prince has and what he has chosen lately: {ok, context}.
Value build_weight_context(const ContentDB& content, const Value& chapter) {
  const Value prince = chapter["prince"];
  const std::string weapon = prince["equipment"]["weapon"].to_text();
  const Tags equipped_skills = known_skills(content, prince["equipped_skill_ids"]);
  Tags learned_skills = known_skills(content, prince["learned_skill_ids"]);
  // A skill counts on one side only: with a and b learned and b equipped, only a stays here.
  for (const std::string& id : equipped_skills) learned_skills.erase(id);
  Tags artifacts = distinct(chapter["inventory"]["artifact_ids"]);
  // Artifacts in the pending loot count like those in the inventory, and one that stands in both
  // counts once.
  artifacts.merge(distinct(chapter["exploration"]["pending_loot"]["artifact_ids"]));
  Tags upgrades = distinct(prince["endpoint_passive_ids"]);
  for (const auto& [id, level] : prince["upgrade_levels"].members()) {
    // An entry at level 0 is not an upgrade that he has.
    if (level.as_int() > 0) upgrades.insert(id);
  }

  Sources equipped(content);
  equipped.add("equipment", weapon);
  equipped.add_all("skills", equipped_skills);
  equipped.add_all("artifacts", artifacts);
  equipped.add_all("upgrades", upgrades);
  // The fault takes the place of the whole answer, so no weights are ever worked out from half a
  // build.
  if (!equipped.fault().is_null()) return equipped.fault();
  Sources learned(content);
  learned.add_all("skills", learned_skills);
  if (!learned.fault().is_null()) return learned.fault();

  const Value history = prince["level_up_choice_history"];
  const size_t count = history.is_array() ? history.size() : 0;
  Value recent = Value::array();
  // Keeps the last two choices, the older one first: of 5 entries those at 3 and 4, of 1 entry the
  // one at 0. Without the test, count - 2 would wrap around for fewer than two, as the number is
  // unsigned.
  for (size_t i = count > 2 ? count - 2 : 0; i < count; ++i) recent.push(history[i]);
  return Object{{"ok", true},
                {"context", Object{{"equipped_weapon_id", weapon},
                                   {"equipped_skill_ids", as_array(equipped_skills)},
                                   {"acquired_upgrade_ids", as_array(upgrades)},
                                   {"learned_unequipped_skill_ids", as_array(learned_skills)},
                                   {"equipped_sources", equipped.records()},
                                   {"learned_unequipped_sources", learned.records()},
                                   {"equipped_build_tags", equipped.build_tags()},
                                   {"equipped_attribute_tags", equipped.attribute_tags()},
                                   {"learned_unequipped_build_tags", learned.build_tags()},
                                   {"learned_unequipped_attribute_tags", learned.attribute_tags()},
                                   {"recent_history", recent},
                                   {"history_count", count}}}};
}

// Why an upgrade is as likely as it is.
struct Weight {
  int64_t weight;
  const char* rule;
  Value reason;
};

// The first reason that holds decides how likely an upgrade is offered.
Weight resolve_dynamic_weight(const Value& definition, const BuildTags& tags,
                              const Value& context) {
  const Value id = definition["id"];
  const Value history = context["recent_history"];
  // The newest choice stands last. The test for an empty history keeps size() - 1 from wrapping
  // around.
  const Value last = history[history.empty() ? 0 : history.size() - 1];
  // Only the very last choice counts, and only if it was core attribute growth. Once something
  // else has been chosen, the upgrade is judged by the rules below again.
  if (last.flag("selected_core_attribute_growth") && last["selected_id"] == id) {
    return {LevelUpCandidates::WEIGHT_RECENT_CORE, "recent_core_50",
            Object{{"previous_choice_id", last["choice_id"]}}};
  }
  // Takes two full choices: the upgrade was a candidate in both and was taken in neither. This
  // stands before the synergies, so such an upgrade gets 60 even if it suits the equipment.
  const bool passed_over =
      history.size() == 2 && std::ranges::all_of(history, [&](const Value& choice) {
        return choice["candidate_ids"].contains(id) && choice["selected_id"] != id;
      });
  if (passed_over) {
    return {
        LevelUpCandidates::WEIGHT_CONSECUTIVE_UNSELECTED, "consecutive_unselected_60",
        Object{{"choice_ids", Value::array({history[0]["choice_id"], history[1]["choice_id"]})}}};
  }
  const std::tuple<const char*, int64_t, const char*> synergies[] = {
      {"equipped", LevelUpCandidates::WEIGHT_EQUIPPED_SYNERGY, "equipped_synergy_150"},
      {"learned_unequipped", LevelUpCandidates::WEIGHT_LEARNED_SYNERGY,
       "learned_unequipped_synergy_120"}};
  // The equipped side comes first and the first match returns, so an upgrade that suits both sides
  // gets 150, neither 120 nor a sum.
  for (const auto& [side, weight, rule] : synergies) {
    const Value build = common(tags.build, context[std::string(side) + "_build_tags"]);
    const Value attribute = common(tags.attribute, context[std::string(side) + "_attribute_tags"]);
    // One shared tag of either kind is enough, and further ones do not raise the weight.
    if (build.empty() && attribute.empty()) continue;
    return {weight, rule,
            Object{{"build_tag_matches", build}, {"attribute_tag_matches", attribute}}};
  }
  // The weight is 100 here whatever the definition's selection_weight says; an authored 250 shows
  // up in the reason only.
  return {LevelUpCandidates::DEFAULT_WEIGHT, "default_100",
          Object{{"authored_base_weight",
                  definition.integer("selection_weight", LevelUpCandidates::DEFAULT_WEIGHT)}}};
}

// Whether the prince could learn an upgrade now.
bool is_eligible(const ContentDB& content, const Value& definition, const Value& chapter) {
  const Value prince = chapter["prince"];
  const std::string& skill = definition.text("required_skill_id");
  const int64_t level = prince["upgrade_levels"].integer(definition.text("id"));
  // All of these must hold. With a max_level of 3, level 2 still lets the upgrade through and
  // level 3 does not; without a max_level, one level is all there is. The evolution gate comes
  // last, which spares its lookups for upgrades that are refused already.
  return definition.text("coverage") == "formal" &&
         definition.text("source_kind") == "level_upgrade" &&
         ChapterContext::definition_available(definition, chapter) &&
         !definition.flag("retired_from_new_pool") &&
         (skill.empty() || prince["learned_skill_ids"].contains(skill)) &&
         level < definition.integer("max_level", 1) &&
         !(definition.flag("unique_per_run") && level > 0) &&
         LevelUpCandidates::_evolution_gate(content, definition, prince["upgrade_levels"]).empty();
}

}  // namespace

Value LevelUpCandidates::_eligible_candidates(const ContentDB& content, const Value& chapter) {
  // Built once before the loop, so that all candidates are weighed against the same build and
  // history.
  const Value built = build_weight_context(content, chapter);
  if (!built.flag("ok")) return built;
  const Value context = built["context"];
  Value candidates = Value::array();
  for (const Value& definition : content.get_definitions("upgrades")) {
    // Upgrades that cannot be offered drop out before the checks below, so a mistake in one of
    // them does not spoil the offer.
    if (!is_eligible(content, definition, chapter)) continue;
    const std::string& id = definition.text("id");
    if (!Is::one_of(definition["rarity"], QUALITY_ORDER)) {
      return failure("invalid_upgrade_content", "upgrade " + id + " has an invalid rarity");
    }
    const BuildTags tags(definition, "upgrades." + id);
    if (!tags.fault.is_null()) return tags.fault;
    // The raw value is taken, not a number read with a default, so that a wrong kind of value
    // reaches the check below. Only a missing field becomes 100.
    const Value authored =
        definition.has("selection_weight") ? definition["selection_weight"] : DEFAULT_WEIGHT;
    if (!Is::positive(authored)) {
      return failure("invalid_upgrade_content",
                     "upgrade " + id + " selection_weight must be a positive integer");
    }
    const Weight weight = resolve_dynamic_weight(definition, tags, context);
    candidates.push(Object{{"id", id},
                           {"rarity", definition["rarity"]},
                           {"weight", weight.weight},
                           {"weight_rule", weight.rule},
                           {"weight_reason", weight.reason},
                           {"authored_base_weight", authored},
                           {"build_tags", as_array(tags.build)},
                           {"attribute_tags", as_array(tags.attribute)},
                           {"core_attribute_growth", definition.flag("core_attribute_growth")},
                           {"current_level", chapter["prince"]["upgrade_levels"].integer(id)},
                           {"max_level", definition.integer("max_level", 1)}});
  }
  return Object{{"ok", true}, {"candidates", candidates}, {"weight_context", context}};
}

string_view LevelUpCandidates::_evolution_gate(const ContentDB& content, const Value& definition,
                                               const Value& levels) {
  const std::string& required = definition.text("required_upgrade_id");
  // One level of the required upgrade is enough. This is asked first, so where both reasons hold,
  // the missing upgrade is the one told.
  if (!required.empty() && levels.integer(required) < 1) return "required_upgrade_missing";
  const std::string& group = definition.text("exclusive_group");
  // An upgrade without a group shuts nothing out and is not shut out itself.
  if (group.empty()) return {};
  for (const auto& [id, level] : levels.members()) {
    // The upgrade's own level does not bar it, so a route once taken can be raised further. Others
    // in the group bar it from level 1 on.
    if (level.as_int() > 0 && id != definition.text("id") &&
        content.get_definition("upgrades", id).text("exclusive_group") == group) {
      return "exclusive_group_taken";
    }
  }
  return {};
}
