/*
 * Creates runs through the bootstrap service and reads them back from the save service, to show
 * that a run is handed out only as it was stored and that a refusal leaves no save behind.
 */
#include "services/commands/run_bootstrap_service.h"

#include <gtest/gtest.h>

#include "core/finish.h"
#include "core/json.h"
#include "core/testing/test_host.h"
#include "services/state_checks/state_validator.h"

namespace {

Value begin_run(SaveService* saves, const std::string& development_seed) {
  return finish(RunBootstrapService::create_and_persist(saves, "run-a", "1", std::string(64, 'a'),
                                                        development_seed));
}

TEST(RunBootstrapService, SavesARunBeforeAnybodyPlaysIt) {
  TestHost world;
  SaveService saves;
  const Value begun = begin_run(&saves, "0123456789ABCDEFFEDCBA9876543210");
  ASSERT_TRUE(begun.flag("ok")) << Json::write(begun);
  // The 32 digits come back in lower case, in four groups of eight.
  EXPECT_EQ(begun["run_seed"], "01234567-89abcdef-fedcba98-76543210");
  EXPECT_EQ(begun["generation"], 1);
  EXPECT_TRUE(StateValidator::validate("run", begun["document"]).flag("ok"));
  EXPECT_EQ(finish(saves.load("run"))["document"], begun["document"]);
}

TEST(RunBootstrapService, CreatesNothingItCannotKeep) {
  TestHost world;
  SaveService saves;
  // The answer names the step that refused: no save service ends at "bootstrap", a seed of four
  // digits at "seed".
  EXPECT_EQ(begin_run(nullptr, "")["step"], "bootstrap");
  EXPECT_EQ(begin_run(&saves, "0123")["step"], "seed");
  EXPECT_EQ(finish(saves.load("run"))["status"], "missing");
  host().tags = {"web"};  // a page without storage, whose player has not agreed to that
  EXPECT_EQ(begin_run(&saves, "")["ok"], false);
  EXPECT_EQ(finish(saves.load("run"))["status"], "missing");
}

}  // namespace
