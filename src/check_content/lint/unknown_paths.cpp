#include "check_content/lint/chapter_talks.h"
#include "check_content/lint/content_lint.h"
#include "check_content/lint/first_week.h"
#include "core/dotted_path.h"
#include "services/documents/chapter1_state.h"
#include "services/stories/beggar_quest_rules.h"
#include "sim/battle/stats.h"

namespace {

constexpr WordList kComparisons = {"eq", "neq", "gt", "gt_path", "gte",
                                   "lt", "lte", "in", "has",     "lacks"};

// Puts into a chapter's domain what its answers set there for the first time.
void add_set_places(const Value& value, Value& domain) {
  const std::string& path = value.text("path");
  if (value["type"] == "set" && path.starts_with("Q.") &&
      DottedPath::get(domain, path.substr(2)).is_null()) {
    DottedPath::set(domain, path.substr(2), value["value"]);
  }
  for (const Value& element : value) add_set_places(element, domain);
  for (const auto& [name, member] : value.members()) add_set_places(member, domain);
}

// The first week as it can lie behind the prince: with everybody who may have joined him, and all
// that may have been noted since.
Value weeks_behind(const ContentDB& content) {
  const RngService dice("00000000-00000000-00000000-00000001");
  Value chapter = BeggarQuestRules::initialize(FirstWeek::begun(content), "lint", dice)["chapter1"];
  for (const Value& unit : content.get_definitions("units")) {
    if (!unit["tags"].contains("partner")) continue;
    chapter.set("party", "recruited_partners", unit.text("id"), Chapter1State::_partner_record(1));
  }
  FirstWeek::Names flags = FirstWeek::noted_flags(content);
  for (const char* const talks : {"chapter_2", "chapter_3"}) {
    for (const std::string& id : content.get_chapter_dialogue_nodes(talks).names()) {
      flags.insert("completed_task/" + id);
    }
  }
  for (const std::string& flag : flags) chapter.set("flags", flag, true);
  return chapter;
}

// Whether something can stand at a path. What is still empty may hold anything later.
bool can_hold(const Value& document, std::string_view path) {
  if (document.is_null() || (document.is_object() && document.empty())) return true;
  const size_t dot = path.find('.');
  const Value* const member = document.find(path.substr(0, dot));
  return member && (dot == path.npos || can_hold(*member, path.substr(dot + 1)));
}

// The dialogues of the later chapters compare what stands at a path within the run.
void check_comparison(const ContentPlace& condition, const Value& known) {
  const auto check_path = [&](const char* field) {
    const std::string& path = condition->text(field);
    if (can_hold(known, path)) return;
    condition[field].fault("unknown_path", "No condition finds anything at '%s'.", {path});
  };
  check_path("path");
  if (condition->text("op") == "gt_path") check_path("value");
  if (!kComparisons.contains(condition->text("op"))) {
    condition["op"].fault("unknown_path", "Conditions cannot compare by '%s'.",
                          {(*condition)["op"]});
  }
}

void check_comparisons(const ContentPlace& place, const Value& known) {
  const bool are_conditions = place.name() == "conditions";
  if (are_conditions && !place->is_array()) {
    place.fault("unknown_path", "Conditions stand in a list: without \"[\" and \"]\" none counts.");
    return;
  }
  for (const ContentPlace& inner : place) {
    are_conditions ? check_comparison(inner, known) : check_comparisons(inner, known);
  }
}

}  // namespace

void ContentLint::find_unknown_paths(const ContentDB& content, Value& errors) {
  const Value behind = weeks_behind(content);
  ChapterTalks::for_each(content, errors, [&](const ChapterTalks& talks) {
    Value domain = talks.domain();
    domain.set_all({{"last_talks", talks.nodes}, {"met_day", talks.first_day()}});
    add_set_places(*talks.catalog, domain);
    Value stats = Object{};
    for (const std::string_view stat : battles::Stats::kCanonical) stats.set(stat, 1);
    check_comparisons(talks.catalog, Object{{"R", behind}, {"Q", domain}, {"BUILD", stats}});
  });
}
