#include <random>

#include "core/canonical_json.h"
#include "core/testing/damage.h"
#include "saves/save_case.h"
#include "services/saves/save_service.h"

namespace {

// A save file after something has happened to it. Half of them are signed, as if the game itself
// had written them.
std::string spoilt_file(const Value& document, const std::string& text, std::mt19937& random) {
  const Value signed_anew = CanonicalJson::with_checksum(with_other_kind(document, random));
  const bool sign = random() % 2 == 0 && signed_anew.flag("ok");
  return sign ? signed_anew.text("text") : damaged(text, random);
}

// A run on its first morning and one that has won a chapter, a profile that plays, and one whose
// run has ended.
std::vector<Value> documents_of_a_profile() {
  const Value run = played::run_on_day(1);
  const Value won = played::with_pursuer("victory", 7);
  Value ended = played::profile_of(won);
  ended.set("cycle", "lifecycle", "terminal_choices");
  ended.set("cycle", "terminal_run", won);
  ended.set("cycle", "terminal_run", "phase7_terminal_pending", true);
  return {run, won, played::profile_of(run), ended};
}

// Each test damages the files of other seeds, so that they can share the work.
class DamagedSavesTest : public SaveCase, public testing::WithParamInterface<int> {};

TEST_P(DamagedSavesTest, ADamagedFileIsToldAndNeverCostsAGoodOne) {
  std::mt19937 random(GetParam());
  const std::vector<Value> documents = documents_of_a_profile();
  std::vector<std::string> texts;
  for (const Value& document : documents) {
    texts.push_back(CanonicalJson::with_checksum(document).text("text"));
  }
  world.files.make_folder("phase1");
  SaveService service;
  int accepted = 0;
  for (int i = 0; i < 12500; ++i) {
    const size_t which = i % documents.size();
    const std::string kind = documents[which].text("state_kind");
    const std::string& good = texts[which];
    const std::string main = "phase1/" + kind + "_save.json";
    const bool has_backup = random() % 2 == 0;
    if (has_backup) world.files.write(main + ".bak", good);
    const std::string spoilt = spoilt_file(documents[which], good, random);
    world.files.write(main, spoilt);

    const Value loaded = finish(service.load(kind));
    const std::string end = loaded.text("source") + loaded.text("status") + loaded.text("step");
    const std::string left = world.files.read(main).text.as_text();
    if (end == "main") {
      ++accepted;
      EXPECT_EQ(left, spoilt);
    } else if (end == "future_schema") {
      EXPECT_EQ(left, spoilt);
    } else {
      EXPECT_EQ(end, has_backup      ? "backup"
                     : kind == "run" ? "abandon_run"
                                     : "meta_confirmation_required")
          << spoilt;
      EXPECT_EQ(left, has_backup ? good : spoilt);
    }
    if (has_backup) EXPECT_EQ(world.files.read(main + ".bak").text, good);
    world.files.remove(main);
    world.files.remove(main + ".bak");
  }
  EXPECT_LT(accepted, 12500 / 2);
}

INSTANTIATE_TEST_SUITE_P(Seeds, DamagedSavesTest, testing::Range(0, 8));

}  // namespace
