#include <gtest/gtest.h>

#include "core/host.h"
#include "core/json.h"
#include "lab/balance/formal_summary.h"
#include "lab/balance/phase3_balance_runner.h"
#include "services/content_checks/content_loader.h"

namespace {

// What the game shows of its balance is what its content and its rules bring about today. For that
// the battles need not be repeated. The hashes also cover names and lines that the player reads:
// they tell what was measured, and a new wording leaves the figures as they are.
TEST(FormalSummary, IsUpToDate) {
  ContentDB content;
  ASSERT_TRUE(ContentLoader::load_from_root(content).flag("ok"));
  const Value bundle = Phase3BalanceRunner::load_bundle()["bundle"];
  Value found = FormalSummary::of(Phase3BalanceRunner::run_suite(content, bundle, -1, false));
  found.set("replay_every_sample", true);
  const Value kept = Json::parse(host().resources->read(FormalSummary::PATH).text.as_text()).value;
  EXPECT_EQ(kept["status"], "PASS");
  for (const char* const hash : {"content_hash", "source_trace_hash", "suite_hash"}) {
    found.set(hash, kept[hash]);
  }
  EXPECT_EQ(Json::write_indented(kept), Json::write_indented(found))
      << "tools/balance measures anew and writes the summary.";
}

}  // namespace
