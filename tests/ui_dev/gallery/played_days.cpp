#include "ui_dev/gallery/played_days.h"

#include "core/failure.h"
#include "services/saves/state_factory.h"
#include "services/saves/testing/played.h"
#include "sim/rng/rng_service.h"

Task<Value> PlayedDays::open_profile(bool) {
  const Value known = co_await saves().load("meta");
  if (known.flag("ok") && !known["document"]["cycle"].empty()) {
    co_return Object{{"ok", true}, {"cycle", known["document"]["cycle"]}};
  }
  const std::string seed = RngService::generate_secure_run_seed();
  const Value run = StateFactory::create_run_state("run-" + seed, content().get_content_version(),
                                                   content().get_content_hash(), seed, 1);
  const Value profile = played::profile_of(run);
  for (const Value& document : {profile, run}) {
    const Value saved = co_await saves().save(document.text("state_kind"), document);
    if (!saved.flag("ok")) co_return saved;
  }
  co_return Object{{"ok", true}, {"cycle", profile["cycle"]}};
}

Task<Value> PlayedDays::answer(Command command) {
  if (!command.name.starts_with("MetaCycleService.")) {
    co_return co_await PlayedServices::answer(std::move(command));
  }
  const Value known = co_await saves().load("meta");
  co_return Object{{"ok", known["ok"]}, {"cycle", known["document"]["cycle"]}};
}
