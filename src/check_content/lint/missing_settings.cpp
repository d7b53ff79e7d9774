#include "check_content/lint/content_lint.h"

// The economy's rules read these without a default, and divide by some of them.
void ContentLint::find_missing_settings(const ContentDB& content, Value& errors) {
  const Value balance = content.get_balance();
  const ContentPlace root("balance", balance, errors);
  const ContentPlace economy = root["revision_v6"];
  economy.require({"levels_per_time_point"}, Is::positive, "missing_setting",
                  "'%s' must be a positive integer.");
  economy.require(
      {"death_time_cost", "meta_time_per_level", "shop_daily_count", "hunter_chance_bp",
       "doctor_chance_bp", "doctor_attack_gain", "doctor_health_gain", "karl_chance_bp"},
      Is::not_negative, "missing_setting", "'%s' must be an integer from 0 on.");
  economy.require({"equipment_sell_prices"}, Is::object, "missing_setting",
                  "'%s' must be an object.");
}
