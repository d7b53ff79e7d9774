#include "check_content/lint/content_lint.h"

namespace {

constexpr char kMissing[] = "missing_setting";

// Selling pays from 1 to 9 gold for a piece, whatever stands there.
bool is_sell_price(const Value& price) {
  return Is::positive(price) && price.as_int() <= 9;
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
