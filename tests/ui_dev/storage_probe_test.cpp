/*
 * Runs the storage probe on the files of a test host. Repeated runs show how its counter rises and
 * when it starts again; planted faults show which step it reports as failed.
 */
#include <gtest/gtest.h>

#include "core/json.h"
#include "core/testing/failing_files.h"
#include "core/testing/test_host.h"
#include "services/diagnostics/phase0_storage_probe.h"

namespace {

constexpr char kPath[] = "phase0_storage_probe.json";

TEST(PaperStorageProbeTest, CountsTheStartsOfItsOwnFileOnly) {
  TestHost world;
  const auto run = [] {
    const Value result = Phase0StorageProbe::run();
    EXPECT_TRUE(result.flag("ok"));
    EXPECT_EQ(result.flag("had_previous_value"), result.integer("boot_count") > 1);
    return result.integer("boot_count");
  };
  EXPECT_EQ(run(), 1);
  EXPECT_EQ(run(), 2);
  EXPECT_EQ(Json::parse(world.files.read(kPath).text.as_text()).value.text("written_at_utc"),
            "2026-01-01T00:00:00");
  for (const char* const foreign :
       {R"({"schema": 2, "boot_count": 9})", "no JSON", "[]", R"({"schema": 1})"}) {
    // Another schema, broken text, a list and a missing count are each treated like no file at
    // all, so counting starts at 1.
    world.files.write(kPath, foreign);
    EXPECT_EQ(run(), 1) << foreign;
  }
}

TEST(PaperStorageProbeTest, TellsAtWhichStepStoringFails) {
  struct Case {
    int operation;
    FailingFiles::Fault fault;
    const char* step;
  };
  // Operation 2 writes and operation 3 reads back. A refused write is noticed at once, but one cut
  // short only when the text is read again.
  for (const Case& one : {Case{2, FailingFiles::Fault::kRefused, "open_write"},
                          Case{2, FailingFiles::Fault::kCutShort, "read_back"},
                          Case{3, FailingFiles::Fault::kRefused, "read_back"}}) {
    // A new host for each case lets the operations count from the same beginning.
    TestHost world;
    FailingFiles files(world.files);
    host().user_files = &files;
    files.fail_at(one.operation, one.fault);
    const Value result = Phase0StorageProbe::run();
    EXPECT_EQ(result.text("status"), "FAIL");
    EXPECT_EQ(result.text("step"), one.step);
    EXPECT_GT(result.integer("error_code"), 0);
  }
}

}  // namespace
