/*
 * Checks how WebPersistenceBridge turns a page's answers into a status, an error and flags. The
 * page is a function that gets each script as text and returns text, so a test chooses the answers
 * by looking for parts of the script. Whether the host carries the web tag decides if the page is
 * asked at all. The last test goes through SaveService, to show what follows when the folder
 * cannot survive a restart.
 */
#include "services/saves/web_persistence_bridge.h"

#include <gtest/gtest.h>

#include <set>

#include "core/borrowed_files.h"
#include "core/finish.h"
#include "core/testing/test_host.h"
#include "services/saves/save_service.h"
#include "services/saves/testing/played.h"

namespace {

// What the page answers, and how the wait ends then. The page itself is tested in the browser.
struct WaitCase {
  // The first four fields are answers of the page and the last two the expected outcome. An answer
  // is left empty where the wait should have ended before it matters.
  const char* persistent;
  const char* version;
  const char* armed;
  const char* state;
  const char* status;
  const char* error;
};

TEST(WebPersistenceBridgeTest, AWaitEndsByWhatThePageAnswers) {
  const WaitCase kCases[] = {
      {"true", "1.0.0", "armed", "confirmed", "indexed_db_sync_confirmed", ""},
      {"true", "1.0.0", "armed", "failed:full", "indexed_db_sync_failed", "failed:full"},
      {"true", "1.0.0", "armed", "internal_error:x", "indexed_db_sync_failed", "internal_error:x"},
      {"true", "1.0.0", "armed", "marker_missing", "internal_sync_unavailable", "marker_missing"},
      {"true", "1.0.0", "promise_unavailable", "", "internal_sync_unavailable",
       "promise_unavailable"},
      {"true", "1.0.0", "armed", "waiting_for_new_promise", "indexed_db_sync_timeout",
       "IndexedDB sync was not confirmed within 10000 ms (state: armed)"},
      {"true", "0.9.0", "", "", "unsupported_engine_version",
       "waiting for IndexedDB needs version 1.0.0 of the page's folder script"},
      {"false", "", "", "", "web_session_only",
       "IndexedDB persistence is unavailable; the player's folder lasts only for this session"},
  };
  for (const WaitCase& test : kCases) {
    SCOPED_TRACE(test.status);
    TestHost world;
    host().tags = {"web"};
    int markers = 0;
    // The first matching part decides the answer, so a script that contains two of these parts is
    // answered by the upper one.
    world.page.answer = [&](const std::string& script) -> std::string {
      const auto asks = [&](const char* part) { return script.find(part) != script.npos; };
      if (asks("userFolder.persistent")) return test.persistent;
      if (asks("userFolder.version")) return test.version;
      if (asks("userFolder.synchronize()")) return "true";
      // Counts the marker the script leaves in the window; the script that deletes it counts down
      // again. The sum must be zero however the wait ends, even when arming did not succeed.
      if (asks("window[name] = ")) return ++markers, test.armed;
      if (asks("marker.before")) return test.state;
      if (asks("delete window")) return --markers, "true";
      return "armed";
    };
    const Value ended = finish(WebPersistenceBridge::wait_for_persistence());
    EXPECT_EQ(ended.text("status"), test.status);
    EXPECT_EQ(ended.text("error"), test.error);
    EXPECT_EQ(ended.flag("ok"), std::string(test.error).empty());
    EXPECT_EQ(ended.flag("completion_acknowledged"), ended.flag("ok"));
    EXPECT_EQ(ended.flag("persistent"), std::string(test.persistent) == "true");
    EXPECT_EQ(markers, 0);
  }
}

TEST(WebPersistenceBridgeTest, NativeFilesAreWrittenWhenTheyAreClosed) {
  TestHost world;
  EXPECT_EQ(WebPersistenceBridge::describe().text("mode"), "native_filesystem");
  EXPECT_EQ(finish(WebPersistenceBridge::wait_for_persistence()).text("status"),
            "native_write_closed");
  EXPECT_FALSE(WebPersistenceBridge::request_sync());
  // Without the web tag no script may be run, as there is no page to answer it.
  EXPECT_TRUE(world.page.scripts.empty());
  host().tags = {"web"};
  // A timeout of 0 is not valid, but as long as the page does not call its folder persistent, that
  // is told first. Once the page answers true, the timeout is what is refused.
  EXPECT_EQ(finish(WebPersistenceBridge::wait_for_persistence(0)).text("status"),
            "web_session_only");
  world.page.answer = [](const std::string&) { return "true"; };
  EXPECT_EQ(finish(WebPersistenceBridge::wait_for_persistence(0)).text("status"),
            "invalid_timeout");
}

TEST(WebPersistenceBridgeTest, TellsWhatThePlayerCanDoAboutAFolderThatIsNotKept) {
  TestHost world;
  host().tags = {"web"};
  std::set<std::string> messages;
  for (const char* const hindrance : {"elsewhere", "full", "late", ""}) {
    world.page.answer = [&](const std::string& script) {
      return script == "userFolder.hindrance" ? hindrance : "false";
    };
    messages.insert(WebPersistenceBridge::describe().text("message"));
    EXPECT_EQ(WebPersistenceBridge::hindrance().empty(), std::string(hindrance).empty());
  }
  // A set keeps equal texts once, so four entries mean that each hindrance, and having none, has a
  // message of its own.
  EXPECT_EQ(messages.size(), 4u);
}

TEST(WebPersistenceBridgeTest, ASecondWindowIsAskedAboutPlayingForNow) {
  TestHost world;
  // This window works on borrowed files. The confirmed run is saved there, and the files beneath
  // must not even get the folder.
  BorrowedFiles copy(world.files);
  host().user_files = &copy;
  EXPECT_FALSE(WebPersistenceBridge::can_survive_restart());
  SaveService service;
  const Value refused = finish(service.prepare_new_run_persistence());
  EXPECT_EQ(refused.text("status"), "session_only_confirmation_required");
  EXPECT_TRUE(finish(service.prepare_new_run_persistence(true)).flag("ok"));
  EXPECT_TRUE(finish(service.save("run", played::run_on_day(1))).flag("ok"));
  EXPECT_FALSE(world.files.exists("phase1"));
}

}  // namespace
