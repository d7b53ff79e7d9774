/*
 * Stages a profile for one moment and then shows the game on it, or the reason why that failed.
 * ready starts open at the end of the frame, and open waits for stage_profile, which loads the
 * content, sets up the profile, lets stage_run prepare the run and stores it. The staging steps
 * share content_ and saves_, while the game screen gets services of its own that are built from
 * the same folder name.
 */
#include "ui_dev/diagnostics/staged_game.h"

#include <memory>
#include <utility>

#include "core/failure.h"
#include "core/text_format.h"
#include "engine/control/centered.h"
#include "engine/control/panel.h"
#include "services/commands/exploration_service.h"
#include "services/commands/meta_cycle_service.h"
#include "services/content_checks/content_loader.h"
#include "services/content_checks/source_lines.h"
#include "services/test_entries/staged_profile.h"
#include "ui_dev/diagnostics/diagnostic_look.h"
#include "ui_dev/diagnostics/phase5_qa_fixtures.h"
#include "ui_dev/game_screen/game_screen.h"
#include "ui_dev/game_screen/played_services.h"

// Members are initialised in the order in which the class declares them, so moment_, folder_ and
// saves_ must stay in that order there. The moment "C" gives the folder "qa-c".
StagedGame::StagedGame(std::string moment)
    : moment_(std::move(moment)),
      folder_("qa-" + TextFormat::lowercase(moment_)),
      saves_(MetaCycleService::profile_root(folder_, 1)) {
  cover();
}

void StagedGame::ready() {
  add<Panel>(Style::flat(DiagnosticLook::GROUND)).cover();
  at_frame_end([this] { start(open()); });
}

Task<> StagedGame::open() {
  const Value staged = co_await stage_profile();
  if (staged.flag("ok")) {
    ScreenState in_game;
    in_game.shell_page.clear();
    add<GameScreen>(std::make_unique<PlayedServices>(folder_), std::move(in_game)).cover();
  } else {
    // A failure carries either a single "error" or a list of "errors", and both have to be
    // readable on the screen.
    const std::string reason =
        staged.has("error") ? staged.text("error") : TextFormat::joined(staged["errors"], "\n");
    add<Centered>().cover().add(DiagnosticLook::text(reason, 30, DiagnosticLook::FAIL));
  }
}

Task<Value> StagedGame::stage_profile() {
  const Value loaded = ContentLoader::load_from_root(content_);
  if (!loaded.flag("ok")) co_return failure(SourceLines::tell(loaded["errors"]));
  MetaCycleService profile(&saves_, &content_);
  const Value opened = co_await profile.initialize("", 1, true);
  if (!opened.flag("ok")) co_return opened;
  const Value meta = opened["document"];
  Value run = StagedProfile::new_run(content_, meta, folder_);
  run.set("chapter1", "intro_seen", true);
  const Value staged = co_await stage_run(run);
  if (!staged.flag("ok")) co_return staged;
  const Value begun = co_await StagedProfile::begin(saves_, meta, staged["document"]);
  saves_.read_run_anew();
  co_return begun;
}

Task<Value> StagedGame::stage_run(Value run) {
  // One letter is a build class, anything longer a checkpoint: "C" only applies the build, "hearn"
  // goes on to a dungeon. A checkpoint key must therefore have more than one letter.
  if (moment_.size() == 1) co_return Phase5QaFixtures::apply_build(content_, run, moment_);
  SaveService plain(saves_.storage_root);  // the profile's own writes only in the morning
  // Both services are locals of this coroutine, and load_checkpoint holds references to them.
  // Waiting for it here keeps them alive until it is done.
  ExplorationService expeditions(&plain, &content_);
  co_return co_await Phase5QaFixtures::load_checkpoint(content_, plain, expeditions, run, moment_);
}
