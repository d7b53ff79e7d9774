/*
 * Puts together the player's side of a battle from the chapter state and the battle's context, and
 * works out the skills and the stored health that go with it. PlayerParty takes the fighters in a
 * fixed order: prince, partner, hireling, beggar. They share one list of taken cells, so whoever
 * joins earlier has the better claim to a cell. The first error stays in the party, and answer()
 * then gives that failure in place of the units. The participant map that comes with the units
 * tells apply_battle_progress later who fought in which role.
 */
#include <algorithm>
#include <string>

#include "core/failure.h"
#include "services/builds/formation.h"
#include "services/builds/frozen_records.h"
#include "services/builds/initial_statuses.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/builds/unit_snapshots.h"
#include "services/content/fighter_words.h"
#include "services/documents/chapter_context.h"
#include "services/documents/fighters.h"
#include "services/stories/beggar_quest_rules.h"
#include "sim/rng/rng_service.h"
#include "sim/rules/bounded_integer.h"
#include "sim/rules/rule_interpreter.h"

namespace {

using Fighters::can_fight;
using Fighters::cell;
using Fighters::kPartner;
using Fighters::kPrince;

// From this state of his story on, the enhanced shot stands in for the plain one.
constexpr int64_t kEnhancedHearnState = 4;
// Below this state the hemostasis skill is taken out of the list of Ailin's skills.
constexpr int64_t kTrainedAilinState = 5;

// Whether this is Hearn, after he has learned to aim better.
bool aims_better(const Value& chapter, const std::string& unit_id) {
  return unit_id == RuntimeBuildResolver::HEARN_ID &&
         chapter["series"]["hearn"].integer("state") >= kEnhancedHearnState;
}

// The player's side of a battle as it gathers. The first who cannot fight ends it.
class PlayerParty {
 public:
  // Nobody is there yet; the formation of the battle goes before the usual one.
  PlayerParty(const ContentDB& content, const Value& chapter, const Value& context)
      : content_(content),
        chapter_(chapter),
        context_(context),
        formation_(context.has("formation") ? context["formation"]
                                            : chapter["party"]["default_formation"]) {}

  // A guest may have a cell of his own. Everybody else makes room.
  void keep_guest_cell() {
    // Has to run before add_prince. add_partner puts the guest on this cell without asking whether
    // it is free, so a prince who wished for the same cell would otherwise share it with him.
    const Value cell = guest_cell();
    if (!cell.is_null()) occupied_.push(Formation::_position_key(cell));
  }

  // The prince is placed before the others, so nothing but a guest's kept cell can push him from
  // where he wants to stand.
  void add_prince(const Value& profile) {
    const Value prince = chapter_["prince"];
    const Value skills = RuntimeBuildResolver::usable_skills(content_, chapter_);
    const Value unit_id = UnitSnapshots::PRINCE_ID;
    add("prince", Object{{"stable_instance_id", kPrince},
                         {"unit_id", unit_id},
                         {"position", position_of(unit_id, cell("middle", "center"))},
                         {"current_hp", prince.integer("current_hp", 1)},
                         {"skill_ids", skills},
                         {"combat_profile", profile}});
  }

  // The partner of this battle: somebody who only helps out here, or else the one who travels
  // along.
  void add_partner() {
    const std::string& temporary = context_.text("temporary_partner_unit_id");
    if (temporary.empty()) {
      add_active_partner();
      return;
    }
    // A helper without a fitting definition fails the whole battle; he is not just left out.
    const Value definition = find("partner", "temporary partner", temporary);
    if (!error_.empty()) return;
    // The locked cell is in occupied_ already, through keep_guest_cell. position_of would find it
    // taken and move the guest away from it, so it is used directly.
    const Value locked = guest_cell();
    // The helper comes with the full health of his definition, at least 1, since the chapter's
    // wounds are not looked at for him. His kind differs from that of the active partner, and so
    // find_partner passes him over.
    add("temporary_partner",
        Object{{"stable_instance_id", kPartner},
               {"unit_id", temporary},
               {"position", locked.is_null()
                                ? position_of(temporary, slot_of(definition, cell("back", "left")))
                                : locked},
               {"current_hp", std::max<int64_t>(1, definition.integer("max_hp", 1))},
               {"skill_ids", skills_of(definition)}});
  }

  // Whoever is hired and on his feet.
  void add_hireling() {
    const Value hireling = chapter_["party"]["hireling"];
    // No hireling, or one who cannot fight, is no error: the party goes on without him.
    if (!can_fight(hireling)) return;
    const Value definition = find("hireling", "hireling", hireling.text("unit_id"));
    if (!error_.empty()) return;
    // This id becomes his key in the participant map and his name in the battle, so a malformed
    // one is refused before he is placed.
    if (!RngService::is_valid_context_id(hireling.text("instance_id"))) {
      error_ = "hireling instance ID is not stable";
      return;
    }
    // Three wishes are tried in turn: the formation's entry for his unit id, the position stored
    // with him, and then this slot.
    const Value slot = slot_of(definition, cell("front", "center"));
    add("hireling",
        Object{{"stable_instance_id", hireling["instance_id"]},
               {"unit_id", hireling["unit_id"]},
               {"position", position_of(hireling["unit_id"],
                                        hireling.has("position") ? hireling["position"] : slot)},
               {"current_hp", hireling["current_hp"]}});
  }

  // Has all who are there so far begin weak.
  void weaken() {
    // Reaches just those who have been added before the call. build_player_units calls it ahead of
    // add_beggar, so the beggar does not begin weak.
    for (size_t i = 0; i < units_.size(); ++i) {
      units_.set(i, "initial_statuses", InitialStatuses::weakened());
    }
  }

  // The blessed beggar takes the first cell that is free.
  void add_beggar(const Value& beggar) {
    // Goes through a whole row before it turns to the next. The cell he gets is not noted in
    // occupied_, so he must be the last to be placed.
    for (const std::string_view row : FighterWords::POSITION_ROWS) {
      for (const std::string_view column : FighterWords::POSITION_COLUMNS) {
        const Value position = cell(row, column);
        if (occupied_.contains(Formation::_position_key(position))) continue;
        add("summon", Object{{"stable_instance_id", beggar["stable_instance_id"]},
                             {"unit_id", beggar["unit_id"]},
                             {"position", position},
                             {"stat_overrides", beggar["stats"]},
                             {"skill_ids", Value::array()},
                             {"owner_instance_id", beggar["owner_instance_id"]},
                             {"summoner_instance_id", beggar["summoner_instance_id"]}});
        return;
      }
    }
    error_ = "no position available for beggar blessing";
  }

  // The whole party, or why it cannot fight.
  Value answer() const {
    // Units that were gathered before the error are not handed out.
    if (!error_.empty()) return failure(error_);
    return Object{{"ok", true}, {"player_units", units_}, {"participant_map", participants_}};
  }
  bool has_failed() const { return !error_.empty(); }

 private:
  // Gives a fighter his place, and notes who he is.
  void add(const char* kind, const Value& unit) {
    // The map is keyed by the stable id, so it must differ for each fighter of the party: a second
    // one with the same id would take over the entry of the first.
    units_.push(unit);
    participants_.set(unit.text("stable_instance_id"),
                      Object{{"kind", kind}, {"definition_id", unit["unit_id"]}});
  }

  // The partner who travels along.
  void add_active_partner() {
    const Value party = chapter_["party"];
    const std::string& id = party.text("active_partner_id");
    const Value partner = party["recruited_partners"][id];
    // Without a recruited partner who can fight, the prince goes without one, and that is no
    // failure. A partner who is fit but has no proper definition is one.
    if (id.empty() || !partner.flag("recruited") || !can_fight(partner)) return;
    const Value definition = find("partner", "active partner", id);
    if (!error_.empty()) return;
    const Value slot = slot_of(definition, cell("back", "left"));
    Value unit =
        Object{{"stable_instance_id", kPartner},
               {"unit_id", id},
               {"position", position_of(id, partner.has("position") ? partner["position"] : slot)},
               {"current_hp", partner["current_hp"]},
               {"skill_ids", skills_of(definition)}};
    // The overrides are set only when a profile has added something. They hold whole values, the
    // base included, and not the differences.
    const Value stats = profile_stats(definition);
    if (!stats.empty()) unit.set("stat_overrides", stats);
    add("partner", unit);
  }

  // Where a guest of this battle must stand; null when there is none or he does not mind.
  Value guest_cell() const {
    // A cell is kept only if a guest is named, the mode lets him come and the position is well
    // formed. Otherwise he is placed like everybody else.
    const Value locked = context_["temporary_partner_locked_slot"];
    const bool is_kept = !context_.text("temporary_partner_unit_id").empty() &&
                         context_.text("mode") != "prince_only" &&
                         FrozenRecords::_is_position(locked);
    return is_kept ? locked : Value();
  }

  // The definition of somebody who may fight in that role.
  Value find(const char* tag, const std::string& role, const std::string& id) {
    // The definition comes back even when it does not fit, so callers have to look at error_
    // before they use it.
    const Value definition = content_.get_definition("units", id);
    if (id.empty() || !definition["tags"].contains(tag)) {
      error_ = role + " is not formal " + tag + " content: " + id;
    }
    return definition;
  }

  // Where somebody stands by nature.
  static Value slot_of(const Value& definition, const Value& otherwise) {
    return definition.has("default_slot") ? definition["default_slot"] : otherwise;
  }

  // The cell that the player has chosen, or else another one. Where somebody stands already, the
  // nearest free one.
  Value position_of(const Value& unit_id, const Value& otherwise) {
    // A chosen cell that is not a valid position counts as the middle center, and so does a
    // malformed default. If the prince stands there already, the next one who wishes for it gets
    // the nearest free cell.
    const Value* chosen = formation_.find(unit_id.as_text());
    const Value& wish = chosen ? *chosen : otherwise;
    const Value position = Formation::allocate_nearest_position(
        FrozenRecords::_is_position(wish) ? wish : cell("middle", "center"), occupied_);
    // Noted at once, so that whoever is placed next keeps clear of it.
    occupied_.push(Formation::_position_key(position));
    return position;
  }

  // partner_skills swaps in the enhanced shot without asking whether the content has it, so that
  // is checked here. The partner is still added after this error, but answer() then gives the
  // failure alone.
  Value skills_of(const Value& definition) {
    const std::string& id = definition.text("id");
    constexpr auto& kEnhanced = RuntimeBuildResolver::HEARN_PRECISION_ENHANCED_ID;
    if (aims_better(chapter_, id) && content_.get_definition("skills", kEnhanced).empty()) {
      error_ = "enhanced Hearn skill content is missing";
    }
    return RuntimeBuildResolver::partner_skills(content_, chapter_, id);
  }

  // What the later chapters' stories have added to the active partner.
  Value profile_stats(const Value& definition) const {
    // Holds just the stats that some profile changes. An empty object means that the definition's
    // own values stand.
    Value stats = Object{};
    if (ChapterContext::chapter_for_state(chapter_) < 2) return stats;
    const Value profiles = content_.get_partner_profiles();
    // The profile ids come from the battle's context and not from the chapter state. Without them
    // there nothing is added.
    for (const char* story : {"chapter2", "chapter3"}) {
      for (const Value& id : context_[story]["partner_profile_ids"]) {
        for (const Value& profile : profiles) {
          if (profile["id"] != id || profile["unit_id"] != definition["id"]) continue;
          for (const auto& [stat, amount] : profile["integer_additions"].members()) {
            // The first addition to a stat starts from the definition, each later one from the sum
            // so far. With a base of 20 and additions of 5 and 3, the stat becomes 25 and then 28.
            stats.set(stat, BoundedInteger::add(stats.integer(stat, definition.integer(stat)),
                                                amount.as_int()));
          }
        }
      }
    }
    return stats;
  }

  // These three are borrowed, so the party must not outlive what it was made from.
  const ContentDB& content_;
  const Value& chapter_;
  const Value& context_;
  const Value formation_;

  // The units stand in the order in which they joined. occupied_ holds the keys that _position_key
  // makes, not the cells themselves, and an empty error_ means that nothing has failed yet.
  Value units_ = Value::array();
  Value occupied_ = Value::array();
  Value participants_ = Object{};
  std::string error_;
};

}  // namespace

// Keeps the order in which the skills are equipped. An id without a definition is dropped
// silently, so a skill that has left the content does not stop the battle.
Value RuntimeBuildResolver::usable_skills(const ContentDB& content, const Value& chapter) {
  Value skills = Value::array();
  for (const Value& id : chapter["prince"]["equipped_skill_ids"]) {
    if (!content.get_definition("skills", id.to_text()).empty()) skills.push(id);
  }
  return skills;
}

Value RuntimeBuildResolver::partner_skills(const ContentDB& content, const Value& chapter,
                                           const std::string& unit_id) {
  Value skills = content.get_definition("units", unit_id)["skill_priority"].as_array();
  if (aims_better(chapter, unit_id)) {
    // The enhanced shot takes the very place of the plain one and so keeps its rank among the
    // priorities. Where the plain one is not listed, nothing is added.
    const int64_t place = skills.index_of(HEARN_PRECISION_ID);
    if (place >= 0) skills.set(place, HEARN_PRECISION_ENHANCED_ID);
  }
  // In state 4 the skill is taken out; from state 5 on the list stays as the content has it.
  if (unit_id == AILIN_ID && chapter["series"]["ailin"].integer("state") < kTrainedAilinState) {
    const int64_t place = skills.index_of(AILIN_HEMOSTASIS_ID);
    if (place >= 0) skills.erase(place);
  }
  return skills;
}

Value RuntimeBuildResolver::build_player_units(const ContentDB& content, const Value& chapter,
                                               const Value& context) {
  const Value resolved = resolve_prince(content, chapter, context.flag("allow_lab_artifacts"));
  if (!resolved.flag("ok")) return resolved;
  Value profile = resolved["profile"];
  const int64_t bonus = context.integer("status_resistance_bonus_bp");
  // The bonus counts for this battle alone and goes in before add_prince takes the profile. The
  // sum is capped again, because the resolved value may already be near its limit. A bonus of zero
  // or less is ignored.
  if (bonus > 0) {
    const int64_t resistance = profile["final_stats"].integer("status_resistance_bp");
    profile.set("final_stats", "status_resistance_bp",
                RuleInterpreter::apply_known_cap("status_resistance_bp",
                                                 BoundedInteger::add(resistance, bonus)));
  }
  PlayerParty party(content, chapter, context);
  party.keep_guest_cell();
  party.add_prince(profile);
  if (context.text("mode") != "prince_only") {
    party.add_partner();
    // After a failed partner the hireling is not tried, so the first error is the one reported.
    if (!party.has_failed()) party.add_hireling();
  }
  if (party.has_failed()) return party.answer();
  const Value flags = chapter["flags"];
  // The flag is just read: it is still set in the chapter after this call.
  if (flags.flag("party_next_battle_weakness")) party.weaken();
  // A failure here ends the battle's setup, while a blessing that is not active merely adds
  // nobody. The mode is not asked, so the beggar also joins a prince who fights without
  // companions.
  const Value beggar = BeggarQuestRules::blessing_summon(
      chapter, flags[BeggarQuestRules::BLESSING_KEY].text("run_id"));
  if (!beggar.flag("ok")) return beggar;
  if (beggar.flag("active")) party.add_beggar(beggar);
  return party.answer();
}

Value RuntimeBuildResolver::apply_equipment_health_rule(const ContentDB& content,
                                                        const Value& chapter) {
  // Lab artifacts are left at their default here and not allowed, whereas a battle's context may
  // allow them.
  const Value resolved = resolve_prince(content, chapter);
  if (!resolved.flag("ok")) return resolved;
  const Value profile = resolved["profile"];
  const Value stats = profile["final_stats"];
  const int64_t max_hp = stats.integer("max_hp");
  const Value prince = chapter["prince"];
  Value healthy = prince;
  healthy.set_all({{"max_hp", max_hp},
                   {"current_hp", std::min(max_hp, prince.integer("current_hp", max_hp))},
                   {"defense", stats["defense"]},
                   {"weapon_attack", stats["weapon_attack"]}});
  Value next = chapter;
  // If the build changes none of these values, the chapter goes back as it came.
  if (healthy != prince) next.set("prince", healthy);
  return Object{{"ok", true}, {"chapter1", next}, {"profile", profile}};
}
