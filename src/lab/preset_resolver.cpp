/*
 * Turns a preset into a chapter state in three stages. check_shape makes sure that the fields have
 * the right types; the take_ methods check the choices against the content and write them into
 * chapter_; fight_ready lets the build resolver work out the prince and his party from that state.
 * Faults gather in errors_ and are answered together at the end of a stage, so a step may write a
 * bad value and go on: the state is handed out only if no fault was found. Meanwhile trace_
 * collects where each piece comes from.
 */
#include "lab/preset_resolver.h"

#include <map>
#include <set>
#include <tuple>
#include <utility>

#include "core/is.h"
#include "core/text_format.h"
#include "lab/lab_messages.h"
#include "services/builds/battle_input_builder.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/builds/unit_snapshots.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/fighters.h"
#include "services/text/player_text.h"

using namespace lab_messages;

namespace {

constexpr int64_t kHighestLevel = 99;
constexpr int64_t kLastDay = 7;
constexpr size_t kMostSkills = 3;
constexpr int64_t kHighestAttribute = 100000;
// Asks for as much health as the finished build has, which the preset cannot know beforehand.
constexpr int64_t kFullHealth = -1;
constexpr int64_t kTimeForTraining = 5;

bool is_between(const Value& value, int64_t lowest, int64_t highest) {
  // Both bounds belong to the range, and a value that is no integer fails before as_int is called.
  return value.is_int() && value.as_int() >= lowest && value.as_int() <= highest;
}

// Where a definition says that it can be had.
Value origin_of(const Value& definition) {
  // The first field that is present wins, so an acquisition hides the pools and the source kind.
  for (const char* field : {"acquisition", "acquisition_pools", "source_kind"}) {
    if (definition.has(field)) return definition[field];
  }
  return "formal_content";
}

// Whether this is a place of the formation and nothing more.
bool is_cell(const Value& position) {
  // The size is checked so that a third key beside row and column is refused.
  return position.is_object() && position.size() == 2 &&
         Is::one_of(position["row"], BattleInputBuilder::POSITION_ROWS) &&
         Is::one_of(position["column"], BattleInputBuilder::POSITION_COLUMNS);
}

}  // namespace

// Keeps references to the laboratory, the content and the preset, so all three must outlive the
// resolver. With an unknown mode both flags stay false, and take_basics reports it.
PresetResolver::PresetResolver(const BattleLabService& lab, const ContentDB& content,
                               const Value& preset)
    : lab_(lab),
      content_(content),
      preset_(preset),
      is_free_(preset.text("mode") == "free"),
      is_formal_(preset.text("mode") == "formal") {}

// Looks at the content only of a preset that has the right form, and fights only with sound ones.
Value PresetResolver::resolve() {
  check_shape();
  // The steps below read fields as the types that check_shape has tested, so a preset of the wrong
  // form must stop here.
  if (!errors_.empty()) return BattleLabService::_failure(errors_);
  // Has to come first, since it creates the chapter state that the other steps write into.
  take_basics();
  take_equipment();
  take_skills();
  take_upgrades();
  take_artifacts();
  take_endpoint_passives();
  take_training();
  if (is_free_) take_free_attributes();
  take_partner();
  take_hireling();
  take_formation();
  if (!errors_.empty()) return BattleLabService::_failure(errors_);
  return fight_ready();
}

void PresetResolver::check_shape() {
  if (!lab_.metadata_mismatches(preset_).empty()) fault(kOldMetadata);
  for (const auto& [name, value] : preset_.members()) {
    if (!BattleLabService::PRESET_FIELDS.contains(name)) fault(kUnknownField, name);
  }
  struct Rule {
    bool (*holds)(const Value& value);
    const char* message;
    WordList fields;
  };
  // Every field listed here is required, whatever the mode: free_attributes must be an object even
  // in a formal preset, which does not use it afterwards.
  static constexpr Rule kRules[] = {
      {Is::object, kNoObject, {"equipment", "upgrade_levels", "formation", "free_attributes"}},
      {Is::array,
       kNoList,
       {"learned_skill_ids", "equipped_skill_ids", "artifact_ids", "endpoint_passive_ids",
        "training"}},
      {Is::integer, kNoInteger, {"schema_version", "level", "day", "current_hp"}},
      {Is::truth, kNoTruth, {"partner_enhanced", "first_pursuer_prepared"}},
      {Is::text, kNoText, {"mode", "partner_id", "hireling_id", "seed"}}};
  for (const Rule& rule : kRules) {
    for (const std::string_view field : rule.fields) {
      if (!rule.holds(preset_[field])) {
        // Does not go through fault, because here the name of the field comes before the text.
        errors_.push(std::string(field) + PlayerText::text(rule.message));
      }
    }
  }
}

void PresetResolver::take_basics() {
  if (preset_.integer("schema_version") != 1) fault(kUnknownSchema);
  if (!Is::one_of(preset_["mode"], {"formal", "free"})) fault(kUnknownMode);
  // The canonical seed serves only as a test and is not kept; an empty answer means that the seed
  // cannot be used.
  if (RngService::canonicalize_run_seed(preset_.text("seed")).empty()) fault(kInvalidSeed);
  if (!is_between(preset_["level"], 1, kHighestLevel)) fault(kInvalidLevel);
  if (!is_between(preset_["day"], 1, kLastDay)) fault(kInvalidDay);
  chapter_ = Chapter1State::create();
  chapter_.set("day", preset_["day"]);
  chapter_.set("prince", "level", preset_["level"]);
}

void PresetResolver::take_equipment() {
  const Value equipment = preset_["equipment"];
  for (const auto& [slot, id] : equipment.members()) {
    if (!BattleLabService::SLOTS.contains(slot)) fault(kUnknownSlot, slot);
  }
  // Walks the known slots, not those of the preset, so an item in an unknown slot is reported by
  // the loop above but neither looked up nor put on.
  for (const std::string_view slot : BattleLabService::SLOTS) {
    const std::string id = equipment[slot].to_text();
    chapter_.set("prince", "equipment", slot, id);
    // An empty id leaves the slot bare, which is allowed and gets no entry in the trace.
    if (id.empty()) continue;
    if (_source("equipment", id).text("equipment_slot") != slot) fault(kWrongSlot, id);
  }
}

// Lets the prince learn his skills and choose among them.
void PresetResolver::take_skills() {
  const Value learned = preset_["learned_skill_ids"];
  const Value equipped = preset_["equipped_skill_ids"];
  chapter_.set("prince", "learned_skill_ids", learned);
  chapter_.set("prince", "equipped_skill_ids", equipped);
  _unique(learned);
  _unique(equipped);
  // The limit holds for equipped skills only; he may have learned more.
  if (equipped.size() > kMostSkills) fault(kTooManySkills);
  for (const Value& id : learned) {
    const Value skill = _source("skills", id.to_text());
    if (skill.text("source_kind") != "learnable_skill") fault(kUnlearnableSkill, id.to_text());
  }
  // Equipped skills are not looked up again: each must be among the learned ones, which have just
  // been checked and traced.
  for (const Value& id : equipped) {
    if (!learned.contains(id)) fault(kUnlearnedSkill, id.to_text());
  }
}

// Lets him choose as often as his level allows.
void PresetResolver::take_upgrades() {
  for (const auto& [id, level] : preset_["upgrade_levels"].members()) {
    const Value upgrade = _source("upgrades", id);
    if (!is_between(level, 1, upgrade.integer("max_level"))) {
      fault(kInvalidUpgradeLevel, id);
      // A level out of range is not counted, so a formal preset may be told of its budget as well.
      continue;
    }
    // Endpoint passives live in the same category of the content, so the kind has to tell them
    // apart.
    if (upgrade.text("source_kind") != "level_upgrade") fault(kNoLevelUpgrade, id);
    if (upgrade.flag("unique_per_run") && level.as_int() != 1) fault(kOncePerRun);
    if (is_formal_ && upgrade.flag("retired_from_new_pool")) fault(kRetiredUpgrade, id);
    const std::string& skill_id = upgrade.text("required_skill_id");
    if (!skill_id.empty() && !preset_["learned_skill_ids"].contains(skill_id)) {
      fault(kRequiredSkill, id);
    }
    upgrade_selections_ += level.as_int();
    // _source has just pushed this upgrade with level 1, so the last entry is the one to correct.
    // Another _source call in between would send the level to the wrong piece.
    trace_.set(trace_.size() - 1, "level", level);
  }
  const int64_t level = preset_.integer("level");
  // The first level brings no choice. At level 5 the levels of all upgrades must add up to 4, for
  // example one at 3 and one at 1. A free preset has no such budget.
  if (is_formal_ && upgrade_selections_ != level - 1) {
    errors_.push(TextFormat::fill(PlayerText::text(kUpgradeBudget),
                                  {level, level - 1, upgrade_selections_}));
  }
  chapter_.set("prince", "upgrade_levels", preset_["upgrade_levels"]);
}

// Gives him artifacts; only the simplest can be owned twice.
void PresetResolver::take_artifacts() {
  std::set<std::string> owned;
  for (const Value& entry : preset_["artifact_ids"]) {
    const std::string id = entry.to_text();
    const Value artifact = content_.get_definition("artifacts", id);
    // The id is inserted whatever its tier, so the second copy is noticed at once. Tier c passes,
    // and each copy gets its own entry in the trace.
    if (!owned.insert(id).second && artifact.text("acquisition_tier") != "c") {
      fault(kRepeatedArtifact, id);
    }
    std::ignore = _source("artifacts", id);
    // Matches allow_lab_artifacts in fight_ready, which is likewise granted to free presets alone.
    if (!is_free_ && artifact.text("acquisition_status") == "lab_only") fault(kLabArtifact);
  }
  chapter_.set("inventory", "artifact_ids", preset_["artifact_ids"]);
}

void PresetResolver::take_endpoint_passives() {
  const Value ids = preset_["endpoint_passive_ids"];
  _unique(ids);
  std::set<std::string> endpoints;
  for (const Value& id : ids) {
    const Value passive = _source("upgrades", id.to_text());
    if (passive.text("source_kind") != "endpoint_passive") {
      fault(kNoEndpointPassive, id.to_text());
    }
    // Passives with the same acquisition exclude each other, even if their ids differ.
    if (!endpoints.insert(passive.text("acquisition")).second) fault(kSameEndpoint);
  }
  chapter_.set("prince", "endpoint_passive_ids", ids);
}

void PresetResolver::take_training() {
  std::set<int64_t> days;
  for (const Value& entry : preset_["training"]) {
    const Value day = entry["day"];
    const std::string attribute = entry.text("attribute");
    // Must stay ahead of the range check, which calls as_int on the day.
    if (entry.size() != 2 || !day.is_int() || !entry["attribute"].is_text()) {
      fault(kMalformedTraining);
      continue;
    }
    // One training a day, and none after the day of the preset. On day 3, entries for days 1 and 3
    // pass, while a second one for day 1 or one for day 4 is refused.
    if (!is_between(day, 1, preset_.integer("day")) || days.contains(day.as_int()) ||
        !BattleLabService::ATTRIBUTES.contains(attribute)) {
      fault(kInvalidTraining);
      continue;
    }
    days.insert(day.as_int());
    const std::string service_id = "service_ch1_base_train_" + attribute;
    // Asked before _source, so that a missing service is reported as missing training and not as
    // an unknown source.
    if (content_.get_definition("services", service_id).empty()) {
      fault(kNoTraining);
    } else {
      std::ignore = _source("services", service_id);
    }
    // Days add up for each attribute: two valid days spent on the same one raise its growth by 2.
    const int64_t growth = chapter_["prince"]["training_growth"].integer(attribute);
    chapter_.set("prince", "training_growth", attribute, growth + 1);
  }
  training_days_ = static_cast<int64_t>(days.size());
}

void PresetResolver::take_free_attributes() {
  const Value attributes = preset_["free_attributes"];
  for (const auto& [name, value] : attributes.members()) {
    if (!BattleLabService::ATTRIBUTES.contains(name)) fault(kUnknownAttribute);
  }
  // Goes through the known attributes, so one that the preset leaves out is a fault too. Zero is
  // allowed.
  for (const std::string_view name : BattleLabService::ATTRIBUTES) {
    if (is_between(attributes[name], 0, kHighestAttribute)) {
      chapter_.set("prince", name, attributes[name]);
    } else {
      fault(kInvalidAttribute);
    }
  }
}

// Lets a partner come along, with all that his story has taught him if he is enhanced.
void PresetResolver::take_partner() {
  const std::string& id = preset_.text("partner_id");
  const bool is_enhanced = preset_.flag("partner_enhanced");
  if (id.empty()) {
    if (is_enhanced) fault(kEnhancedNobody);
    return;
  }
  const Value partner = _source("units", id);
  // The state must already have a place for this partner, because the lines below fill in his
  // entry there.
  if (!partner["tags"].contains("partner") || !chapter_["party"]["recruited_partners"].has(id)) {
    fault(kNoPartner);
    return;
  }
  chapter_.set("party", "active_partner_id", id);
  chapter_.set("party", "recruited_partners", id, "recruited", true);
  chapter_.set("party", "recruited_partners", id, "current_hp", partner.integer("max_hp"));
  if (!is_enhanced) return;
  // How far a partner's story has to be told for his better skills.
  if (id == RuntimeBuildResolver::HEARN_ID) {
    chapter_.set("series", "hearn", "state", 4);
  } else {
    chapter_.set("series", "ailin", "state", 5);
  }
}

// Hires somebody who is in full health.
void PresetResolver::take_hireling() {
  const std::string& id = preset_.text("hireling_id");
  if (id.empty()) return;
  const Value hireling = _source("units", id);
  if (!hireling["tags"].contains("hireling")) {
    fault(kNoHireling);
    return;
  }
  const int64_t max_hp = hireling.integer("max_hp");
  // The default slot is only a first position; check_cells prefers the one that the formation
  // names for him.
  chapter_.set("party", "hireling",
               Object{{"unit_id", id},
                      {"instance_id", Fighters::kHireling},
                      {"current_hp", max_hp},
                      {"max_hp", max_hp},
                      {"down_today", false},
                      {"position", hireling["default_slot"]}});
}

// Places everybody, also those who are not there today.
void PresetResolver::take_formation() {
  for (const auto& [unit_id, position] : preset_["formation"].members()) {
    if (!Chapter1State::DEFAULT_FORMATION.has(unit_id)) fault(kUnknownMember);
    if (!is_cell(position)) fault(kInvalidCell);
  }
  // Replaces the default formation as a whole. Whoever the preset leaves out has no wish here, and
  // check_cells then uses the position of the unit itself.
  chapter_.set("party", "default_formation", preset_["formation"]);
}

// Lets the prince and his party take the field as in a run.
Value PresetResolver::fight_ready() {
  const auto refused = [&](const Value& answer, const char* message) {
    const std::string& error = answer.text("error");
    return BattleLabService::_failure(
        Value::array({error.empty() ? PlayerText::text(message) : error}));
  };
  // Comes before the health check, because the highest health follows from the finished profile.
  const Value resolved = RuntimeBuildResolver::resolve_prince(content_, chapter_, is_free_);
  if (!resolved.flag("ok")) return refused(resolved, kNoProfile);

  const int64_t max_hp = resolved["profile"]["final_stats"].integer("max_hp");
  const int64_t hp = preset_.integer("current_hp");
  // With a maximum of 120, the values 1 to 120 are kept and -1 becomes 120, while 0 and 121 are
  // refused. The empty answer makes refused choose the text given here.
  if (hp != kFullHealth && (hp <= 0 || hp > max_hp)) return refused({}, kInvalidHealth);
  chapter_.set("prince", "max_hp", max_hp);
  chapter_.set("prince", "current_hp", hp == kFullHealth ? max_hp : hp);

  const Value party = RuntimeBuildResolver::build_player_units(
      content_, chapter_, Object{{"allow_lab_artifacts", is_free_}});
  if (!party.flag("ok")) return refused(party, kNoUnits);
  // Has to wait for the party to be built, since only then is it known who takes the field.
  // errors_ was empty until now, so what is found below comes from this check.
  check_cells(party["player_units"]);
  if (!errors_.empty()) return BattleLabService::_failure(errors_);

  // Puts the prince at the head only now, when the trace is complete, with the attributes he
  // starts from and not those of the build.
  trace_.insert(
      0, Object{{"id", UnitSnapshots::PRINCE_ID},
                {"category", "units"},
                {"source", "initial"},
                {"attributes",
                 Object{{"might", 4}, {"dexterity", 4}, {"constitution", 4}, {"willpower", 4}}}});
  // The training time is derived from the days: three days of training make 15.
  return Object{{"ok", true},
                {"chapter1", chapter_},
                {"profile", resolved["profile"]},
                {"trace", trace_},
                {"budget", Object{{"level", preset_["level"]},
                                  {"upgrade_selections", upgrade_selections_},
                                  {"training_days", training_days_},
                                  {"training_time", training_days_ * kTimeForTraining}}},
                {"mode", preset_["mode"]},
                {"natural_obtained", false}};
}

// Looks at those who really take the field, and at where the preset wants them: in a battle they
// would make room for each other.
void PresetResolver::check_cells(const Value& player_units) {
  std::set<std::pair<std::string, std::string>> taken;
  for (const Value& unit : player_units) {
    const Value wish = chapter_["party"]["default_formation"][unit.text("unit_id")];
    const Value position = wish.is_object() ? wish : unit["position"];
    // Reports each unit that comes to a taken cell: three on one cell give two faults. Absent
    // members may share a cell, as they are not in the list.
    if (!taken.emplace(position.text("row"), position.text("column")).second) fault(kSharedCell);
  }
}

// Notes what is missing too, so that every piece of the preset is told of.
Value PresetResolver::_source(const char* category, const std::string& id) {
  const Value definition = content_.get_definition(category, id);
  // Holds in free mode too. A definition that does not mention enabled counts as enabled.
  if (definition.text("coverage") != "formal" || !definition.flag("enabled", true)) {
    fault(kUnknownSource, id);
  }
  trace_.push(Object{{"id", id},
                     {"category", category},
                     {"name", content_.get_text(definition.text("text_id"))},
                     {"source", origin_of(definition)},
                     {"level", 1}});
  return definition;
}

// Tells every entry that is no text or stood there before.
void PresetResolver::_unique(const Value& list) {
  std::set<std::string> known;
  for (const Value& entry : list) {
    // The type is tested first, so as_text is called only on a text. For a, b, a the second a is
    // reported once.
    if (!entry.is_text() || !known.insert(entry.as_text()).second) {
      fault(kRepeatedEntry, entry.to_text());
    }
  }
}

void PresetResolver::fault(const char* message, const std::string& about) {
  errors_.push(PlayerText::text(message) + about);
}
