#include "lab/balance/build_audit.h"

#include <algorithm>

#include "core/text_format.h"
#include "lab/balance/phase3_build_resolver.h"
#include "services/text/player_text.h"

using TextFormat::fill;

// What all pieces of one kind have in common.
struct BuildAudit::Kind {
  const char* category;
  const char* row;          // its name in the rows
  const char* name;         // and in messages
  const char* source_kind;  // "" when the category has only one
  const char* description;  // what a piece of another kind is not
  bool adds_to_stats = true;
};

// Examines everything at once.
BuildAudit::BuildAudit(const ContentDB& content, const Value& build)
    : content_(content), build_(build), build_id_(build.text("build_id")) {
  check_head();
  check_equipment();
  check_upgrades();
  check_found({"artifacts", "artifact", "artifact", "", ""}, build["artifact_ids"]);
  check_found({"upgrades", "endpoint_passive", "endpoint passive", "endpoint_passive",
               "a C-dungeon endpoint passive"},
              build["endpoint_passive_ids"]);
  check_skills();
  check_companion("partner");
  check_companion("hireling");
  const std::string misshapen = _validate_build_shape(build);
  if (!misshapen.empty()) fault(misshapen);
}

// Examines what the build says of itself, and that nothing in it was made up.
void BuildAudit::check_head() {
  if (build_id_.empty()) errors_.push("build_id is required");
  if (build_.has("player_units") || build_.has("combat_profile") || build_.has("stat_overrides")) {
    fault("hand-authored player units/stats/modifiers are forbidden");
  }
  if (build_.integer("level") < 1) fault("level must be positive");
  if (build_["route_access"].empty()) fault("route_access is required");
  for (const std::string_view attribute : Phase3BuildResolver::ATTRIBUTE_KEYS) {
    const Value levels = build_["meta_attribute_levels"];
    if (levels.has(attribute) && levels[attribute] != Value(0)) {
      fault(
          fill("standard Phase 3 builds require zero %s meta level because no formal ContentDB "
               "source ID was declared",
               {attribute}));
    }
  }
  prince_ = content_.get_definition("units", build_.text("attribute_base_unit_id"));
  if (prince_.text("id") != Phase3BuildResolver::PRINCE_ID) {
    fault("attribute_base_unit_id must resolve to formal unit_ch1_prince");
  }
}

// Wants one piece for every slot.
void BuildAudit::check_equipment() {
  Ids slots;
  for (const Value& id : build_["equipment_ids"]) {
    const Value equipment = _require_definition("equipment", id.to_text());
    if (equipment.is_null()) continue;
    const std::string& slot = equipment.text("equipment_slot");
    if (!slots.insert(slot).second) fault("duplicate equipment slot " + slot);
    const Value pools = equipment["acquisition_pools"];
    if (std::none_of(pools.begin(), pools.end(),
                     [&](const Value& place) { return build_["route_access"].contains(place); })) {
      fault(id.to_text() + " is not obtainable on declared route");
    }
    pieces_.push_back({equipment});
    add_row("equipment", equipment, slot);
  }
  for (const std::string_view slot : Phase3BuildResolver::EQUIPMENT_SLOTS) {
    if (!slots.contains(std::string(slot))) fault(fill("missing %s equipment", {slot}));
  }
}

// Wants as many choices as the prince had when he reached his level.
void BuildAudit::check_upgrades() {
  static constexpr Kind kUpgrade = {"upgrades", "upgrade", "upgrade", "level_upgrade",
                                    "a level upgrade"};
  Ids known;
  int64_t selections = 0;
  for (const Value& entry : build_["upgrades"]) {
    if (!entry.is_object()) {
      fault("upgrade entry must be an object");
      continue;
    }
    const std::string id = entry["id"].to_text();
    const int64_t level = entry.integer("level");
    const Value upgrade = require_once(kUpgrade, id, known);
    if (upgrade.is_null()) continue;
    if (level < 1 || level > upgrade.integer("max_level")) {
      fault(fill("illegal level %d for %s", {level, id}));
    }
    selections += level;
    pieces_.push_back({upgrade, level});
    add_row("upgrade", upgrade, "level_up", level);
  }
  const int64_t level = build_.integer("level");
  const int64_t required = std::max<int64_t>(0, level - 1);
  if (selections != required) {
    fault(fill("level %d requires exactly %d level-up selections, got %d",
               {level, required, selections}));
  }
  if (build_id_.starts_with("build_a_") &&
      known.contains(Phase3BuildResolver::FORBIDDEN_STANDARD_A_UPGRADE)) {
    errors_.push(build_id_ + PlayerText::text(Phase3BuildResolver::NO_DESPERATION));
  }
}

// Notes a piece also when it is out of reach, so that its row can be looked at.
BuildAudit::Ids BuildAudit::check_found(const Kind& kind, const Value& ids) {
  Ids known;
  for (const Value& id : ids) {
    const Value piece = require_once(kind, id.to_text(), known);
    if (piece.is_null()) continue;
    if (!is_obtainable(piece)) fault(id.to_text() + " is not obtainable on declared route");
    if (kind.adds_to_stats) pieces_.push_back({piece});
    add_row(kind.row, piece, piece["acquisition"]);
  }
  return known;
}

// Wants three, and none without the one that it builds upon.
void BuildAudit::check_skills() {
  const Value ids = build_["prince_skill_ids"];
  if (ids.size() != 3) fault("exactly three prince skills are required");
  const Ids known = check_found(
      {"skills", "skill", "skill", "learnable_skill", "a formally sourced prince skill", false},
      ids);
  if (known.contains("skill_ch1_prince_deep_cut") && !known.contains("skill_ch1_prince_lacerate")) {
    errors_.push(build_id_ + PlayerText::text(Phase3BuildResolver::NO_WOUND_TO_DEEPEN));
  }
}

// Examines the partner or the hireling, if there is one.
void BuildAudit::check_companion(const std::string& kind) {
  const std::string id = build_[kind + "_id"].to_text();
  if (id.empty()) return;
  const Value unit = _require_definition("units", id);
  if (unit.is_null()) return;
  if (!unit["tags"].contains(kind)) fault(fill("%s_id is not a formal %s", {kind, kind}));
  if (unit.text("source_kind") != kind) {
    fault(fill("%s_id has no formal %s source declaration", {kind, kind}));
  }
  if (!is_obtainable(unit)) fault(kind + " is not obtainable on declared route");
  add_row(kind.c_str(), unit, unit["acquisition"]);
}

// Counts what is written, whether or not it is sound.
std::string BuildAudit::_validate_build_shape(const Value& build) {
  const size_t passives = build["endpoint_passive_ids"].size();
  const size_t artifacts = build["artifact_ids"].size();
  const std::string partner = build["partner_id"].to_text();
  const bool has_partner = !partner.empty();
  const bool has_hireling = !build["hireling_id"].to_text().empty();
  const bool has_one_route = passives == 1 && artifacts >= 1 && artifacts <= 3;
  const std::string& build_class = build.text("build_class");
  if (build_class == "A") {
    return passives == 0 && artifacts <= 1 && !has_partner && !has_hireling
               ? ""
               : "A must have 0 endpoints, 0-1 artifacts, and no fixed companion";
  }
  if (build_class == "B") {
    return has_one_route && has_partner != has_hireling
               ? ""
               : "B requires 1 endpoint, 1-3 artifacts, and exactly one companion type";
  }
  if (build_class == "C") {
    return has_one_route && partner == RuntimeBuildResolver::AILIN_ID
               ? ""
               : "C requires 1 endpoint, 1-3 artifacts, and Ailin";
  }
  if (build_class == "D") {
    return passives == 2 && artifacts >= 3 && artifacts <= 5 && has_partner && has_hireling
               ? ""
               : "D requires 2 endpoints, 3-5 artifacts, one partner, and one hireling";
  }
  return "build_class must be A, B, C, or D";
}

// Tells apart what is missing and what is not finished.
Value BuildAudit::_require_definition(const char* category, const std::string& id) {
  const Value definition = content_.get_definition(category, id);
  if (definition.empty()) {
    fault(fill("missing formal %s ID %s", {category, id}));
    return {};
  }
  if (definition.text("chapter") != "chapter_1" || definition.text("coverage") != "formal" ||
      !definition.flag("enabled")) {
    fault(id + " is not enabled formal Chapter 1 content");
    return {};
  }
  return definition;
}

// Answers the piece also when it is of another kind or stands there twice.
Value BuildAudit::require_once(const Kind& kind, const std::string& id, Ids& known) {
  const Value definition = _require_definition(kind.category, id);
  if (definition.is_null()) return {};
  const std::string_view source_kind = kind.source_kind;
  if (!source_kind.empty() && definition.text("source_kind") != source_kind) {
    fault(fill("%s is not %s", {id, kind.description}));
  }
  if (!known.insert(id).second) fault(fill("duplicate %s %s", {kind.name, id}));
  return definition;
}

// Whether the route leads past any place where the piece can be had.
bool BuildAudit::is_obtainable(const Value& definition) const {
  const std::string& acquisition = definition.text("acquisition");
  const Value route = build_["route_access"];
  for (const auto& [code, places] : Phase3BuildResolver::ROUTE_REQUIREMENTS) {
    if (code != acquisition) continue;
    return places.size() == 0 || std::ranges::any_of(places, [&](std::string_view place) {
             return route.contains(place);
           });
  }
  return false;
}

// Notes where a piece comes from.
void BuildAudit::add_row(const char* category, const Value& definition, const Value& acquisition,
                         int64_t level) {
  const Value id = definition["id"];
  rows_.push(Object{{"build_id", build_id_},
                    {"category", category},
                    {"entry", id},
                    {"source_ids", Value::array({id})},
                    {"display_name", content_.get_text(definition.text("text_id"), "zh_cn")},
                    {"acquisition", acquisition.to_text()},
                    {"level", level},
                    {"status", "PASS"}});
}

void BuildAudit::fault(std::string_view message) {
  errors_.push(TextFormat::concat({build_id_, ": ", message}));
}
