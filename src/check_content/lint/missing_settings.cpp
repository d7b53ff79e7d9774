#include <algorithm>

#include "check_content/lint/content_lint.h"

namespace {

constexpr char kMissing[] = "missing_setting";

// Selling pays from 1 to 9 gold for a piece, whatever stands there.
bool is_sell_price(const Value& price) {
  return Is::positive(price) && price.as_int() <= 9;
}

// A profile offers three artifacts before its first run.
bool is_offer_size(const Value& size) {
  return size == 3;
}

bool is_list_of_traits(const Value& traits) {
  return !traits.empty() && std::ranges::all_of(traits, [](const Value& trait) {
    return !trait.text("id").empty() && !trait.text("name").empty();
  });
}

// Growing between runs, and the choice that the first pursuer leaves: a victory over him would
// never end without it.
void check_profile(const ContentPlace& profile) {
  profile.require(
      {"attribute_price_base", "attribute_price_numerator", "attribute_price_denominator",
       "time_price_base", "time_price_numerator", "time_price_denominator"},
      Is::positive, kMissing, "'%s' must be a positive integer.");
  profile.require({"reset_cost", "reroll_cost", "candidate_increment"}, Is::not_negative, kMissing,
                  "'%s' must be an integer from 0 on.");
  profile.require({"base_candidates"}, is_offer_size, kMissing, "'%s' must be 3.");
  profile.require({"pursuer_traits"}, is_list_of_traits, kMissing,
                  "'%s' must list traits with an id and a name.");
}

// Some rules read a file by themselves, whatever the manifest calls it.
void check_file_names(const ContentPlace& manifest) {
  const ContentPlace catalogs = manifest["catalogs"];
  const ContentPlace texts = manifest["texts"];
  manifest.require({"balance"}, {"balance.json"}, kMissing, "Rules read '%s' from balance.json.");
  catalogs.require({"events"}, {"catalogs/events.json"}, kMissing,
                   "Rules read '%s' from catalogs/events.json.");
  texts.require({"zh_cn"}, {"text/zh_cn.json"}, kMissing, "Rules read '%s' from text/zh_cn.json.");
}

}  // namespace

// The economy's rules read these without a default, and divide by some of them.
void ContentLint::find_missing_settings(const ContentDB& content, Value& errors) {
  const Value manifest = content.get_manifest();
  check_file_names(ContentPlace("manifest", manifest, errors));
  const Value balance = content.get_balance();
  const ContentPlace root("balance", balance, errors);
  check_profile(root["meta_cycle"]);
  const ContentPlace economy = root["revision_v6"];
  economy.require({"levels_per_time_point"}, Is::positive, kMissing,
                  "'%s' must be a positive integer.");
  economy.require(
      {"death_time_cost", "meta_time_per_level", "shop_daily_count", "hunter_chance_bp",
       "doctor_chance_bp", "doctor_attack_gain", "doctor_health_gain", "karl_chance_bp"},
      Is::not_negative, kMissing, "'%s' must be an integer from 0 on.");
  const ContentPlace prices = economy["equipment_sell_prices"];
  prices.require({"common", "uncommon", "rare"}, is_sell_price, kMissing,
                 "A '%s' piece must sell for 1 to 9 gold.");
}
