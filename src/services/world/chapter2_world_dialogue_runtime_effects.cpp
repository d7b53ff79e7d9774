/*
 * Carries out the effects of one dialogue answer on a chapter and a quest domain. apply_effects
 * builds an Effects object that holds both as members, and apply walks the list in order, so a
 * later effect sees what the earlier ones did. Each effect finds its method through the kKinds
 * table, which effect_kinds and effect_kind also open to callers. The first refusal ends the walk
 * and is returned without the chapter or the domain, so a caller gets either the full result or
 * the reason why there is none.
 */
#include <algorithm>
#include <iterator>

#include "core/failure.h"
#include "core/sorted_ids.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/campaign/legacy_progress.h"
#include "services/documents/chapter_context.h"
#include "services/documents/receipt_texts.h"
#include "services/economy/balance_revision_rules.h"
#include "services/rooms/chapter2_dialogue_runtime.h"
#include "services/text/refusal.h"
#include "services/world/chapter2_world_dialogue_runtime.h"

namespace {

constexpr char kNoStoryItem[] = "text_code_service_chapter2_world_dialogue_runtime_73a959e2593c";
constexpr char kWrongSource[] = "text_code_service_chapter2_world_dialogue_runtime_b6681ab7a1a5";
constexpr char kNoEquipment[] = "text_code_service_chapter2_world_dialogue_runtime_62a266f1aa9c";
constexpr char kNoItem[] = "text_code_service_chapter2_world_dialogue_runtime_1362e90cbfec";
constexpr char kNoPartner[] = "text_code_service_chapter2_world_dialogue_runtime_d247f0e5413c";
constexpr char kNoProfile[] = "text_code_service_chapter2_world_dialogue_runtime_b9836101ac25";

}  // namespace

// The effects of one answer. Each kind changes the chapter and its domain, and answers a failure
// or null.
class Chapter2WorldDialogueRuntime::Effects {
 public:
  static const EffectKind kKinds[];

  Effects(const ContentDB& content, const Value& chapter, const Value& domain)
      : content_(content), chapter_(chapter), domain_(domain) {}

  // Entries that are not objects are skipped without a refusal. A null from apply_one means that
  // the effect went through.
  Value apply(const Value& effects) {
    for (const Value& effect : effects) {
      if (!effect.is_object()) continue;
      const Value refusal = apply_one(effect);
      if (!refusal.is_null()) return refusal;
    }
    // Runs once, after the last effect, so that it judges the finished chapter with all new
    // equipment in it. The chapter handed back is the one from its answer, not chapter_.
    const Value healthy = RuntimeBuildResolver::apply_equipment_health_rule(content_, chapter_);
    if (!healthy.flag("ok")) return healthy;
    return Object{{"ok", true}, {"chapter1", healthy["chapter1"]}, {"chapter2", domain_}};
  }

 private:
  // An empty type has a row of its own and does nothing, while a type without a row is a failure.
  Value apply_one(const Value& effect) {
    const EffectKind* const kind = effect_kind(effect.text("type"));
    return kind ? (this->*kind->apply)(effect)
                : failure("chapter2_dialogue_effect", "unsupported world dialogue effect");
  }

  Value do_nothing(const Value&) { return {}; }

  Value set(const Value& effect) {
    const std::string& path = effect.text("path");
    // The text "$day" stands for the chapter's current day: on day 4 a path "Q.met" with the value
    // "$day" gets 4.
    const Value value = effect["value"] == "$day" ? chapter_["day"] : effect["value"];
    // The prefix is required and cut off, so "Q.stage" sets "stage" in the domain. Testing it
    // first also guarantees the two characters that substr(2) needs.
    const bool is_set = path.starts_with("Q.") &&
                        Chapter2DialogueRuntime::_set_path(domain_, path.substr(2), value);
    return is_set ? Value() : failure("chapter2_dialogue_effect", "invalid quest state path");
  }

  Value gain_gold(const Value& effect) {
    LegacyProgress::add_gold(chapter_, effect.integer("amount"));
    return {};
  }

  Value gain_xp(const Value& effect) {
    // A negative amount counts as 0, so experience can't fall here: 120 with -30 stays 120.
    const int64_t gained = std::max<int64_t>(0, effect.integer("amount"));
    chapter_.set("prince", "xp", chapter_["prince"].integer("xp") + gained);
    return {};
  }

  // Two promises don't add up: the better one counts.
  Value promise(const char* flag, int64_t amount) {
    // With 10 saved, a promise of 15 leaves 15, and a later one of 5 changes nothing.
    chapter_.set("flags", flag, std::max(amount, chapter_["flags"].integer(flag)));
    return {};
  }
  Value promise_discount(const Value& effect) {
    return promise("next_hire_discount", effect.integer("amount"));
  }
  Value promise_resistance(const Value& effect) {
    return promise("next_battle_status_resistance_bonus_bp",
                   effect.integer("status_resistance_bp"));
  }

  // Can hurt but not kill, and can't heal beyond the maximum. At 5 of 100, -20 gives -15, which
  // becomes 1; at 95, +20 gives 115, which becomes 100.
  Value change_health(const Value& effect) {
    const Value prince = chapter_["prince"];
    const int64_t hp = prince.integer("current_hp") + effect.integer("amount");
    // std::clamp needs an upper bound that is not below the lower one, so the maximum is taken as
    // at least 1.
    const int64_t max_hp = std::max<int64_t>(1, prince.integer("max_hp", 1));
    chapter_.set("prince", "current_hp", std::clamp<int64_t>(hp, 1, max_hp));
    return {};
  }

  // Both conditions are tested before anything is erased. A missing item is reported ahead of a
  // wrong source.
  Value hand_over_item(const Value& effect) {
    const int64_t place = chapter_["inventory"]["story_item_ids"].index_of(effect["item_id"]);
    if (place < 0) return refusal("story_item_missing", kNoStoryItem);
    const std::string& prefix = effect.text("required_source_prefix");
    const Members claims = domain_["source_claims"].members();
    // An empty prefix asks for no source. Otherwise one claim must start with the prefix and also
    // be true; a matching name with a false value is not enough.
    if (!prefix.empty() && std::none_of(claims.begin(), claims.end(), [&](const Member& claim) {
          return claim.name().starts_with(prefix) && claim.value().as_bool();
        })) {
      return refusal("story_source_missing", kWrongSource);
    }
    chapter_.erase("inventory", "story_item_ids", place);
    return {};
  }

  // Gives an item once for each id. The claim, such as "dialogue-item/artifact_lamp", lies in the
  // same source_claims that hand_over_item searches, so it can also serve as the source asked for
  // there.
  Value grant_item(const Value& effect) {
    const std::string& id = effect.text("item_id");
    const std::string claim = "dialogue-item/" + id;
    // A repeated grant is a quiet success, not a refusal, so the effects after it still run. The
    // presence of the claim decides, whatever its value.
    if (domain_["source_claims"].has(claim)) return {};
    if (id.starts_with("artifact_")) {
      grant_artifact(id, effect.integer("duplicate_gold"));
    } else if (!id.starts_with("equipment_")) {
      return refusal("item_missing", kNoItem);
    } else if (!grant_equipment(id)) {
      return refusal("item_missing", kNoEquipment);
    }
    // The refusals above return before this line, so an item that was not given leaves no claim.
    domain_.set("source_claims", claim, true);
    return {};
  }

  // An artifact that is already owned, from whatever source, turns into duplicate_gold. The claim
  // is still written afterwards, so that gold is paid once too.
  void grant_artifact(const std::string& id, int64_t duplicate_gold) {
    if (chapter_["inventory"]["artifact_ids"].contains(id)) {
      return LegacyProgress::add_gold(chapter_, duplicate_gold);
    }
    chapter_.change("inventory", "artifact_ids", [&](Value& ids) { SortedIds::add(ids, id); });
  }

  // Answers false when the content has no such equipment, which grant_item turns into a refusal.
  bool grant_equipment(const std::string& id) {
    const Value definition = content_.get_definition("equipment", id);
    if (definition.empty()) return false;
    // The instance id is built from the definition id alone. It stays unique among dialogue gifts
    // because the claim lets each id through once.
    chapter_.push("inventory", "equipment_instances",
                  Object{{"instance_id", "equipment/dialogue/" + id},
                         {"definition_id", id},
                         {"equipment_slot", definition["equipment_slot"]},
                         {"rarity", definition["rarity"]},
                         {"pending", false}});
    // equipment_ids holds each definition once, though several instances may share it.
    if (!chapter_["inventory"]["equipment_ids"].contains(id)) {
      chapter_.push("inventory", "equipment_ids", id);
    }
    return true;
  }

  // A new partner starts at full health, with 1 as the maximum if the unit names none, and stands
  // front left unless default_slot says otherwise.
  Value recruit(const Value& effect) {
    const std::string& id = effect.text("unit_id");
    const Value unit = content_.get_definition("units", id);
    const int64_t max_hp = unit.integer("max_hp", 1);
    const Value place = unit["default_slot"];
    chapter_.set("party", "recruited_partners", id,
                 Object{{"recruited", true},
                        {"max_hp", max_hp},
                        {"current_hp", max_hp},
                        {"down_today", false},
                        {"position", Object{{"row", place.text_or("row", "front")},
                                            {"column", place.text_or("column", "left")}}}});
    return {};
  }

  // The list of learned profile ids keeps the bonus from being added twice: a profile already in
  // it succeeds without a change.
  Value teach_partner(const Value& effect) {
    const Value id = effect["profile_id"];
    if (domain_["partner_profile_ids"].contains(id)) return {};
    bool is_known = false;
    for (const Value& profile : content_.get_partner_profiles()) {
      if (profile["id"] != id) continue;
      is_known = true;
      const std::string& unit = profile.text("unit_id");
      // This is a local value, so the raised maximum counts only once it is set back into the
      // party below. The current health is left alone: 40 of 40 with +10 becomes 40 of 50.
      Value partner = chapter_["party"]["recruited_partners"][unit];
      if (!partner.is_object()) return refusal("partner_missing", kNoPartner);
      partner.set("max_hp",
                  partner.integer("max_hp") + profile["integer_additions"].integer("max_hp"));
      chapter_.set("party", "recruited_partners", unit, partner);
    }
    // Tells an unknown profile from a partner who was not recruited, which the loop has already
    // refused.
    if (!is_known) return refusal("profile_missing", kNoProfile);
    domain_.change("partner_profile_ids", [&](Value& ids) { SortedIds::add(ids, id); });
    return {};
  }

  // The prince loses without a battle.
  Value carry_home(const Value& effect) {
    const int64_t max_hp = chapter_["prince"].integer("max_hp");
    // The share is in ten-thousandths, and multiplying first keeps the whole-number division from
    // losing it. With a maximum of 50 and the default of 7500, 375000 / 10000 gives 37. The next
    // line lifts a result of 0 to 1.
    const int64_t hp = max_hp * effect.integer("prince_hp_bp", 7500) / 10000;
    chapter_.set("prince", "current_hp", std::max<int64_t>(1, hp));
    // This replaces the whole chapter, so the location and the flag are set afterwards, on the
    // chapter that comes back.
    chapter_ = BalanceRevisionRules::death_time(chapter_);
    chapter_.set("location_id", ChapterContext::guild_location(chapter_));
    chapter_.set("flags", "rescue_pending_ack", true);
    return {};
  }

  const ContentDB& content_;
  Value chapter_;
  Value domain_;
};

// A new effect needs a method and a row here. The last column names the key that holds the amount,
// the same one that the method reads.
const Chapter2WorldDialogueRuntime::EffectKind Chapter2WorldDialogueRuntime::Effects::kKinds[] = {
    // type, what does it, whether it is a reward, whether it can fail, what tells of it, how much
    {"", &Effects::do_nothing, false, false, ""},
    {"noop", &Effects::do_nothing, false, false, ""},
    {"set", &Effects::set, false, false, ""},
    {"gold", &Effects::gain_gold, true, false, receipt_texts::kGold, "amount"},
    {"xp", &Effects::gain_xp, true, false, receipt_texts::kExperience, "amount"},
    {"next_hire_discount", &Effects::promise_discount, false, false, receipt_texts::kHireDiscount,
     "amount"},
    {"next_battle_modifier", &Effects::promise_resistance, false, false, receipt_texts::kResistance,
     "status_resistance_bp"},
    {"hp_delta_nonlethal", &Effects::change_health, false, false, receipt_texts::kHealth, "amount"},
    {"consume_story_item", &Effects::hand_over_item, false, true, ""},
    {"grant_item_once", &Effects::grant_item, true, false, receipt_texts::kNewItem},
    {"recruit_partner", &Effects::recruit, false, false, receipt_texts::kNewPartner},
    {"partner_profile_upgrade", &Effects::teach_partner, false, true, ""},
    {"world_defeat_end_day", &Effects::carry_home, false, false, receipt_texts::kHealth}};

std::span<const Chapter2WorldDialogueRuntime::EffectKind>
Chapter2WorldDialogueRuntime::effect_kinds() {
  return Effects::kKinds;
}

// Answers null for an unknown type, so test it before use. Otherwise the pointer leads into the
// static table and stays valid as long as the program runs.
const Chapter2WorldDialogueRuntime::EffectKind* Chapter2WorldDialogueRuntime::effect_kind(
    std::string_view type) {
  const auto* const kind = std::ranges::find(Effects::kKinds, type, &EffectKind::type);
  return kind == std::end(Effects::kKinds) ? nullptr : kind;
}

// The arguments stay as they are; the caller must store the returned chapter1 and chapter2 for the
// answer to count.
Value Chapter2WorldDialogueRuntime::apply_effects(const ContentDB& content, const Value& chapter,
                                                  const Value& domain, const Value& effects) {
  return Effects(content, chapter, domain).apply(effects);
}
