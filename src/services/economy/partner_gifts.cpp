/*
 * Gives what recruited partners bring: training and potions once for each ended day, and sometimes
 * a piece of equipment from a dungeon. Both entry points set a flag under their key before they
 * roll, so asking again neither repeats a gift nor gives a second chance after a miss. The rolls
 * build on that same key and the economy seed. Gains add up in the chapter's flags, where the
 * notices for the player are left as well.
 */
#include "services/economy/partner_gifts.h"

#include <string>

#include "core/text_format.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/content/balance_settings.h"
#include "services/economy/balance_revision_rules.h"
#include "services/text/attribute_names.h"
#include "services/text/player_text.h"
#include "sim/rules/bounded_integer.h"

namespace {

constexpr char kTrained[] = "text_code_service_balance_revision_rules_a46c96bdd5a6";
constexpr char kTreated[] = "text_code_service_balance_revision_rules_84baa55e35fd";
constexpr char kAttack[] = "text_code_service_balance_revision_rules_76e5a7268d36";
constexpr char kHealth[] = "text_code_service_balance_revision_rules_e94c9ea1308e";
constexpr char kFound[] = "text_code_service_balance_revision_rules_48b7d74edbdc";
constexpr char kKarl[] = "unit_ch2_partner_karl";

// Whether a partner has joined the prince.
bool is_recruited(const Value& chapter, const char* partner_id) {
  return chapter["party"]["recruited_partners"][partner_id].flag("recruited");
}

// Whether a chance of the balance file comes true.
bool happens(const Value& chapter, const std::string& context, const char* chance) {
  // The roll runs from 0 to 9999 and the chance is in basis points: 2500 comes true for 0 to 2499,
  // 0 never and 10000 always.
  return BalanceRevisionRules::stable_roll(chapter, context) <
         BalanceSettings::read().integer(chance);
}

void raise_flag(Value& chapter, const std::string& flag, int64_t amount) {
  chapter.set("flags", flag, BoundedInteger::add(chapter["flags"].integer(flag), amount));
}

// Trains an attribute and tells of it.
std::string train(Value& chapter, const std::string& key) {
  constexpr const char* kAttributes[] = {"might", "dexterity", "constitution"};
  // The suffix makes this a roll of its own. Reusing the one that decided whether training happens
  // would tie the attribute to the chance.
  const char* const attribute =
      kAttributes[BalanceRevisionRules::stable_roll(chapter, key + "/attribute", 3)];
  // A roll of 1 raises hunter_dexterity by 1, on top of earlier training.
  raise_flag(chapter, TextFormat::concat({"hunter_", attribute}), 1);
  return TextFormat::fill(PlayerText::text(kTrained), {AttributeNames::of(attribute)});
}

// Strengthens the prince with a potion and tells of it.
std::string treat(Value& chapter, const std::string& key) {
  // An even choice: 0 strengthens the attack, 1 the health, each by its own amount from the
  // balance file.
  const bool is_attack = BalanceRevisionRules::stable_roll(chapter, key + "/medicine", 2) == 0;
  const int64_t gain =
      BalanceSettings::read().integer(is_attack ? "doctor_attack_gain" : "doctor_health_gain");
  raise_flag(chapter, is_attack ? "doctor_attack" : "doctor_health", gain);
  return TextFormat::fill(PlayerText::text(kTreated),
                          {PlayerText::text(is_attack ? kAttack : kHealth), gain});
}

}  // namespace

void PartnerGifts::daily_partners(Value& chapter, int64_t ending_day) {
  // The day is part of the key, so day 8 gives partner_daily_8 and each day rolls afresh.
  const std::string key = "partner_daily_" + std::to_string(ending_day);
  if (chapter["flags"].flag(key)) return;
  chapter.set("flags", key, true);
  std::string notice;
  if (is_recruited(chapter, RuntimeBuildResolver::HEARN_ID) &&
      happens(chapter, key + "/hunter", "hunter_chance_bp")) {
    notice = train(chapter, key);
  }
  if (is_recruited(chapter, RuntimeBuildResolver::AILIN_ID) &&
      happens(chapter, key + "/doctor", "doctor_chance_bp")) {
    // Both partners can give on the same day; the notice then has two lines.
    if (!notice.empty()) notice += "\n";
    notice += treat(chapter, key);
  }
  // Written even when empty, so that the notice of an earlier day does not linger.
  chapter.set("flags", "partner_daily_notice", notice);
}

void PartnerGifts::karl_loot(const ContentDB& content, Value& chapter, const Value& exploration) {
  if (exploration.text("exploration_type") != "dungeon" || !is_recruited(chapter, kKarl)) return;
  // The trip's id makes the find once per exploration and also ends up in the id of the piece.
  const std::string trip = exploration["exploration_id"].to_text();
  const std::string key = "karl_loot/" + trip;
  if (chapter["flags"].flag(key)) return;
  chapter.set("flags", key, true);
  if (!happens(chapter, key, "karl_chance_bp")) return;
  Value pool = Value::array();
  for (const Value& item : content.get_definitions("equipment")) {
    const std::string& rarity = item.text("rarity");
    // A piece that says nothing of being enabled counts as enabled here, while the other
    // conditions must be stated.
    if (item.text("chapter") == "chapter_2" && item.flag("enabled", true) &&
        (rarity == "common" || rarity == "uncommon")) {
      pool.push(item);
    }
  }
  // With an empty pool the roll would still give 0 and point at an item that is not there.
  if (pool.empty()) return;
  // The roll picks a position, so adding or reordering equipment in the content can change what
  // the same trip brings.
  const Value item = pool[BalanceRevisionRules::stable_roll(chapter, key + "/item",
                                                            static_cast<int64_t>(pool.size()))];
  // Not pending, so the piece is already the prince's own and EquipmentSelling will take it.
  chapter.push("inventory", "equipment_instances",
               Object{{"instance_id", KARLS_FINDS + trip},
                      {"definition_id", item["id"]},
                      {"equipment_slot", item["equipment_slot"]},
                      {"rarity", item["rarity"]},
                      {"pending", false}});
  // Keeps the list of definition ids free of repeats when he already has a piece of this kind.
  if (!chapter["inventory"]["equipment_ids"].contains(item["id"])) {
    chapter.push("inventory", "equipment_ids", item["id"]);
  }
  chapter.set("flags", "karl_loot_notice",
              PlayerText::text(kFound) + content.get_text(item.text("text_id")) + "。");
}
