/*
 * Rolls the upgrades for gained levels and parks them in the exploration as `blocking_choice`,
 * with the continuation kind added; for zero or fewer levels nothing is rolled or written.
 */
#include "services/exploration/level_choice.h"

#include "services/builds/level_up_service.h"

Value LevelChoice::open(const ContentDB& content, RngService& rng, Value& chapter, int64_t levels,
                        const std::string& continuation_kind) {
  if (levels <= 0) return Object{{"ok", true}};
  const Value raised =
      LevelUpService::generate_choice(content, rng, chapter, chapter["exploration"], levels);
  if (!raised.flag("ok")) return raised;
  Value choice = raised["choice"];
  choice.set("continuation_kind", continuation_kind);
  chapter.set("exploration", "blocking_choice", choice);
  return Object{{"ok", true}};
}
