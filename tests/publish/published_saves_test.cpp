/*
 * Proves that the run and the profile kept from each published version can still be loaded and
 * played. Each entry under kSaves is one test parameter. The first test migrates both documents,
 * looks for members that a new document would have, and validates the result. The second gives the
 * files as they are to a PlayedGame and lets a Traveller pick steps until the day changes or the
 * run ends.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/disk_files.h"
#include "core/json.h"
#include "core/testing/test_host.h"
#include "play_text/played_game.h"
#include "services/profile/new_cycle.h"
#include "services/saves/save_migrations.h"
#include "services/saves/state_factory.h"
#include "services/saves/testing/played.h"
#include "sweep_campaigns/traveller.h"

namespace {

// The version's name is put right behind this path, so the slash at the end is needed.
constexpr char kSaves[] = "tests/fixtures/saves/";

// A player's run and profile of each published version, as tools/publish has kept them. This
// version has to load them over its own content and to play on.
class PublishedSaves : public testing::TestWithParam<std::string> {
 protected:
  static std::string file(const std::string& kind) {
    return DiskFiles(".").read(kSaves + GetParam() + "/" + kind + "_save.json").text.as_text();
  }

  TestHost world;
};

// The members that a new document has and an old one lacks, each with its way.
std::string missing(const Value& fresh, const Value& old, const std::string& way) {
  std::string names;
  for (const auto& [name, value] : fresh.members()) {
    // A missing member is named once, without what it holds: if chapter1 lacks day, the line is
    // run.chapter1.day. Values aren't compared, and lists aren't entered.
    if (!old.has(name)) {
      names += way + name + "\n";
    } else if (old[name].is_object()) {
      names += missing(value, old[name], way + name + ".");
    }
  }
  return names;
}

// A document as the game makes it today.
Value fresh(const std::string& kind) {
  if (kind == "run") {
    // Only the names of members matter to the comparison, so the id, the seed and the other values
    // needn't fit any save.
    return StateFactory::create_run_state(played::kRunId, "1", std::string(64, 'a'),
                                          played::kRunSeed, 1);
  }
  Value meta = StateFactory::create_meta_state();
  // The cycle is made apart from the rest of the profile; it is added so that its members are
  // compared as well.
  meta.set("cycle", NewCycle::create(Object{}, ""));
  return meta;
}

TEST_P(PublishedSaves, AreSound) {
  for (const std::string kind : {"run", "meta"}) {
    const Value migrated = SaveMigrations::migrate(kind, Json::parse(file(kind)).value);
    EXPECT_EQ(migrated.text("error"), "") << kind;
    EXPECT_EQ(missing(fresh(kind), migrated["document"], kind + "."), "")
        << "A new " << kind << " has these, and one of version " << GetParam()
        << " doesn't get them: a row in SaveMigrations has to add them.";
    const Value errors = StateValidator::validate(kind, migrated["document"])["errors"];
    EXPECT_EQ(Json::write_indented(errors), "[]")
        << "A " << kind << " that was saved by version " << GetParam()
        << " would be lost. Whatever "
        << "changes in a saved document raises StateValidator::SCHEMA_VERSION, and a row in "
        << "SaveMigrations gives older documents what they lack.";
  }
}

TEST_P(PublishedSaves, PlayOnToTheNextMorning) {
  // The content has to be chosen before the traveller takes its reference and before the game
  // loads the saves over it.
  ASSERT_EQ(ChosenContent::use("content", true), Value::array());
  const ContentDB& content = KeptObject<ContentDB>::get();
  PlayedGame game;
  const Value begun = game.begin(file("run"), file("meta"));
  ASSERT_TRUE(begun.flag("ok")) << Json::write_indented(begun);
  // Noted before the first step, as the loop compares each later day with it.
  const int64_t today = game.run()["chapter1"].integer("day");
  Traveller player(content, Traveller::Temper::kCareful, 1);
  while (game.cycle()["lifecycle"] == "active_run" && game.run()["chapter1"]["day"] == today) {
    ASSERT_FALSE(game.steps().empty()) << "there is nothing to do";
    const Value step = player.pick(game.run(), game.cycle(), game.steps());
    const Value answer = game.take(step);
    // A refused step has to end the test here, as the day might never change and the loop would go
    // on.
    ASSERT_TRUE(answer.flag("ok")) << step.text("call") << ": " << answer.text("error");
  }
}

// A new entry in the folder becomes a test without a change here. GoogleTest allows only letters,
// digits and underscores in these names, so 1.2 becomes 1_2. The names must also stay different
// from each other after that.
INSTANTIATE_TEST_SUITE_P(Each, PublishedSaves, testing::ValuesIn(DiskFiles(".").list(kSaves)),
                         [](const auto& version) {
                           std::string name = version.param;
                           std::ranges::replace_if(
                               name, [](char c) { return !std::isalnum(c); }, '_');
                           return name;
                         });

}  // namespace
