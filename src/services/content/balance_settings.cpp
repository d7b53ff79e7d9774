#include "services/content/balance_settings.h"

#include <utility>

#include "core/host.h"
#include "services/text/text_tools.h"

// Reads the file once for each machine that a test makes.
Value BalanceSettings::read() {
  static std::pair<int, const Files*> source;
  static Value settings;
  const std::pair now(host().number, host().resources);
  if (settings.empty() || source != now) {
    source = now;
    settings = TextTools::read_catalog("content/balance.json")["revision_v6"].as_object();
  }
  return settings;
}
