/*
 * Hands out the `revision_v6` part of balance.json and keeps it for later calls; an empty result
 * is not kept, so the next call reads again.
 */
#include "services/builds/balance_revision_rules.h"

#include "core/host.h"
#include "core/json.h"
#include "services/content/content_db.h"
#include "services/content/content_files.h"

Value BalanceRevisionRules::config() {
  static Value settings = Object{};
  if (settings.empty()) {
    const FileText file =
        host().resources->read(ContentFiles::join(ContentDB::DEFAULT_ROOT, "balance.json"));
    const Value read = Json::parse(file.text).value["revision_v6"];
    if (read.is_object()) settings = read;
  }
  return settings;
}
