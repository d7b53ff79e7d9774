/*
 * Tests the store that keeps save files in memory and sends them to the portal as one text.
 * Encoding compresses the files' JSON and wraps it as base64 with a SHA-256 of the uncompressed
 * JSON. The tests of the live store set the portal tags, give the page's answers and run
 * initialize before they read or write. Writes stay in memory until sync, which sends nothing when
 * the page's check fails.
 */
#include "platform/cloud_store.h"

#include <gtest/gtest.h>

#include <random>

#include "core/finish.h"
#include "core/json.h"
#include "core/sha256.h"
#include "core/succeed.h"
#include "core/testing/test_host.h"
#include "platform/base64.h"
#include "platform/gzip.h"

namespace {

constexpr char kRun[] = "phase5_diagnostics/profiles/slot-1/run_save.json";

// Hash and format are separate arguments so that a case can spoil one of them while the rest of
// the wrapper stays valid.
std::string packed(const std::string& inner, const std::string& hash, int64_t format = 1) {
  return Json::write(Object{{"encoding", "gzip-base64"},
                            {"format", format},
                            {"payload", Base64::encode(Gzip::compress(inner))},
                            {"sha256", hash}});
}

std::string packed(const std::string& inner) {
  return packed(inner, Sha256::hex(inner));
}

// A text that hardly gets smaller.
std::string noise(size_t size) {
  // The fixed seed gives the same text every time. A letter is one of 64 and carries six bits:
  // packing takes off about a quarter and base64 adds a third again, so the encoded text ends up
  // near the size of the input.
  std::mt19937 random(1);
  std::string text(size, ' ');
  for (char& letter : text) letter = static_cast<char>('0' + random() % 64);
  return text;
}

TEST(CloudStoreTest, ASnapshotComesBackAsItWas) {
  const Value files = Object{{kRun, "王子\n\"run\""}, {"phase5_diagnostics/b", ""}};
  const Value snapshot = CloudStore::encode_snapshot(files);
  EXPECT_EQ(CloudStore::decode_snapshot(snapshot.text("text"))["files"], files);
  // The same files in another order must give an equal snapshot, so the text cannot depend on the
  // order of insertion.
  const Value reordered = Object{{"phase5_diagnostics/b", ""}, {kRun, "王子\n\"run\""}};
  EXPECT_EQ(CloudStore::encode_snapshot(reordered), snapshot);
  EXPECT_EQ(snapshot.integer("encoded_bytes"), static_cast<int64_t>(snapshot.text("text").size()));
  EXPECT_EQ(CloudStore::decode_snapshot("")["files"], Object{});
}

// The last values that the portal takes: lengths go up by four.
TEST(CloudStoreTest, ASnapshotFitsIntoThePortalsBudget) {
  const auto pack = [text = noise(1300000)](size_t size) {
    return CloudStore::encode_snapshot(Object{{kRun, text.substr(0, size)}});
  };
  // Halves the gap between an accepted and a refused size until they are neighbours, in about 20
  // steps. The upper end is checked first, since the search means nothing if it fits.
  size_t fits = 1;
  size_t too_large = 1300000;
  ASSERT_FALSE(pack(too_large).flag("ok"));
  while (too_large - fits > 1) {
    const size_t middle = (fits + too_large) / 2;
    (pack(middle).flag("ok") ? fits : too_large) = middle;
  }
  EXPECT_EQ(pack(fits).integer("encoded_bytes"), 949870);
  EXPECT_EQ(pack(too_large).text("error"),
            "Saved progress exceeds the cloud storage budget. The previous save is preserved.");
  // One repeated letter packs down to far less than the budget, so this refusal is about the
  // unpacked size and has its own message.
  EXPECT_EQ(CloudStore::encode_snapshot(Object{{kRun, std::string(16 << 20, 'a')}}).text("error"),
            "Saved progress is too large. The previous save is preserved.");
}

TEST(CloudStoreTest, ADamagedSnapshotIsRefused) {
  const std::string good = R"({"files":{}})";
  // The cases run from the outside inwards: length, format, field types, base64, gzip, hash, then
  // the contents. AAAA, for instance, is valid base64 for three zero bytes, which are no gzip
  // data. A text one byte over 16 MiB cannot be unpacked although its hash matches.
  const std::pair<std::string, const char*> kCases[] = {
      {std::string(950001, ' '), "Saved progress is too large to load safely."},
      {"[]", "This save format is unsupported. Your saved progress has been preserved."},
      {packed(good, Sha256::hex(good), 2),
       "This save format is unsupported. Your saved progress has been preserved."},
      {R"({"encoding":"gzip-base64","format":1,"payload":3,"sha256":""})",
       "Saved progress is damaged. Your saved progress has been preserved."},
      {R"({"encoding":"gzip-base64","format":1,"payload":"*","sha256":""})",
       "Saved progress could not be decoded."},
      {R"({"encoding":"gzip-base64","format":1,"payload":"AAAA","sha256":""})",
       "Saved progress could not be unpacked."},
      {packed(std::string((16 << 20) + 1, 'a')), "Saved progress could not be unpacked."},
      {packed(good, std::string(64, 'a')), "Saved progress failed its integrity check."},
      {packed("{}"), "Invalid saved progress."},
      {packed(R"({"files":{"phase5_diagnostics/../a":""}})"), "Invalid cloud save file."},
      {packed(R"({"files":{"phase5_diagnostics/a":3}})"), "Invalid cloud save file."}};
  for (const auto& [value, error] : kCases) {
    EXPECT_EQ(CloudStore::decode_snapshot(value).text("error"), error);
  }
}

TEST(CloudStoreTest, OnlyFilesOfTheGameAreManagedAndOnlyOnThePortal) {
  TestHost world;
  EXPECT_FALSE(CloudStore::manages(kRun));
  host().tags = {"web", "crazygames"};
  EXPECT_TRUE(CloudStore::manages(kRun));
  // The directory needs a slash behind it, so the bare name and phase5_diagnostics2 are refused.
  // Parent steps and backslashes are refused even below the right directory.
  for (const char* const path :
       {"phase5_diagnostics", "phase5_diagnostics2/a", "phase1/run_save.json",
        "phase5_diagnostics/../a", "phase5_diagnostics/..", "phase5_diagnostics\\a",
        "phase5_diagnostics/a\\b"}) {
    EXPECT_FALSE(CloudStore::manages(path)) << path;
  }
}

// The page's script that keeps the saves is tested in the browser; here its answers are given.
TEST(CloudStoreTest, FilesChangeInMemoryUntilTheyAreSent) {
  TestHost world;
  host().tags = {"web", "crazygames"};
  // The lambda captures these by reference, so the test can change the page's answers between
  // calls and count the writes.
  std::string state = "loading";
  std::string check = R"({"ok":true})";
  int writes = 0;
  world.page.answer = [&](const std::string& script) -> std::string {
    if (script == "VelmorSaveData.state") return state;
    if (script == "VelmorSaveData.error") return "no portal";
    if (script == "JSON.stringify(VelmorSaveData.value)") return "null";
    if (script == "JSON.stringify(VelmorSaveData.check())") return check;
    if (script.starts_with("VelmorSaveData.write(")) return ++writes, R"({"ok":true})";
    return "";
  };
  EXPECT_EQ(finish(CloudStore::initialize()).text("error"),
            "Loading saved progress timed out. Please check your connection and reload.");
  state = "failed";
  EXPECT_EQ(finish(CloudStore::initialize()).text("error"), "no portal");
  EXPECT_EQ(CloudStore::read_text(kRun).text("error"), "Saved progress has not finished loading.");
  // A timeout and a failure do not rule out a later start: initialize succeeds once the page is
  // ready.
  state = "ready";
  ASSERT_TRUE(finish(CloudStore::initialize()).flag("ok"));

  EXPECT_EQ(CloudStore::read_text(kRun).text("error"), "Save file is missing.");
  EXPECT_EQ(CloudStore::write_text("elsewhere", "a").text("error"), "Invalid cloud save path.");
  EXPECT_TRUE(CloudStore::write_text(kRun, "a").flag("ok"));
  EXPECT_EQ(CloudStore::sync().text("status"), "sdk_accepted");
  // Writing the same text again leaves nothing to send: sync succeeds, yet the write count stays
  // at 1.
  EXPECT_TRUE(CloudStore::write_text(kRun, "a").flag("ok"));
  EXPECT_TRUE(CloudStore::sync().flag("ok"));
  EXPECT_EQ(writes, 1);

  const std::string other = std::string(kRun) + ".bak";
  succeed(CloudStore::write_text(other, "b"));
  // A rename does not replace an existing file, so the target has to be removed first. After the
  // move the old name is gone, hence kNotFound for the next attempt.
  EXPECT_EQ(CloudStore::rename(kRun, other), FileError::kAlreadyExists);
  EXPECT_EQ(CloudStore::rename(kRun, "elsewhere"), FileError::kAlreadyExists);
  EXPECT_EQ(CloudStore::remove(other), FileError::kNone);
  EXPECT_EQ(CloudStore::rename(kRun, other), FileError::kNone);
  EXPECT_EQ(CloudStore::rename(kRun, kRun + std::string("2")), FileError::kNotFound);
  EXPECT_EQ(CloudStore::read_text(other).text("text"), "a");

  // The rename above has not been sent yet, so the unchanged write count shows that a failed check
  // stops sync before it sends anything.
  check = R"({"ok":false,"error":"changed"})";
  EXPECT_TRUE(CloudStore::exists(other));
  EXPECT_EQ(CloudStore::read_text(other).text("error"), "changed");
  EXPECT_EQ(CloudStore::remove(other), FileError::kUnavailable);
  EXPECT_EQ(CloudStore::sync().text("error"), "changed");
  EXPECT_EQ(writes, 1);
}

// At the end of a chapter a profile holds its run several times over.
TEST(CloudStoreTest, BackupsGoBeforeASaveIsRefused) {
  TestHost world;
  host().tags = {"web", "crazygames"};
  std::string kept;
  world.page.answer = [&](const std::string& script) -> std::string {
    constexpr std::string_view kWrite = "VelmorSaveData.write(";
    if (script == "VelmorSaveData.state") return "ready";
    if (script == "JSON.stringify(VelmorSaveData.value)") return "null";
    if (script.starts_with(kWrite)) {
      // Cuts out the argument between the opening bracket and the closing one at the end. It is a
      // JSON string, and parsing it gives back the snapshot text.
      kept = Json::parse(script.substr(kWrite.size(), script.size() - kWrite.size() - 1))
                 .value.as_text();
    }
    return R"({"ok":true})";
  };
  ASSERT_TRUE(finish(CloudStore::initialize()).flag("ok"));
  // One such run fits the budget, two do not. Gzip looks back 32 KiB at most, so the second copy,
  // some 600000 letters away, is not shortened by the first.
  const std::string run = noise(600000);
  const std::string backup = std::string(kRun) + ".bak";
  succeed(CloudStore::write_text(kRun, run));
  succeed(CloudStore::write_text(backup, run));
  EXPECT_EQ(CloudStore::sync().text("status"), "sdk_accepted");
  const Value files = CloudStore::decode_snapshot(kept)["files"];
  EXPECT_EQ(files[kRun], run);
  EXPECT_FALSE(files.has(backup));
  EXPECT_TRUE(CloudStore::exists(backup));

  // This run is over the budget by itself, so leaving out the backup does not help.
  succeed(CloudStore::write_text(kRun, noise(1300000)));
  EXPECT_EQ(CloudStore::sync().text("error"),
            "Saved progress exceeds the cloud storage budget. The previous save is preserved.");
}

}  // namespace
