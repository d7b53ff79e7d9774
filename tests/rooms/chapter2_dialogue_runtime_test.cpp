/*
 * Checks how dialogue conditions are judged and how values in a domain are set. The start of a
 * path picks where to look: R in the chapter, Q in the domain and BUILD in the prince's
 * attributes. An unknown operator makes a condition fail instead of raising an error.
 */
#include "services/rooms/chapter2_dialogue_runtime.h"

#include <gtest/gtest.h>

namespace {

using Dialogue = Chapter2DialogueRuntime;

TEST(DialogueConditions, AskTheChapterItsDomainAndThePrince) {
  const Value domain = Object{{"karl", Object{{"state", "joined"}, {"victories", 2}}}};
  Value chapter = Object{
      {"day", 9}, {"gold", 40}, {"bag", Value::array({"coat"})}, {"prince", Object{{"might", 4}}}};
  // A path that leads nowhere reads as null, even below a text as in karl.state.x, so eq null and
  // lacks hold for it. gt_path reads its value as a second path: 40 gold is more than day 9. Texts
  // have no order here, so joined isn't gt a.
  const struct {
    const char* path;
    const char* op;
    Value value;
    bool holds;
  } kCases[] = {
      {"R.day", "gte", 10, false},
      {"R.day", "gt", 8, true},
      {"Q.karl.victories", "lte", 2, true},
      {"Q.karl.victories", "lt", 2, false},
      {"Q.karl.state", "eq", "joined", true},
      {"Q.karl.state", "neq", "joined", false},
      {"Q.karl.state", "gt", "a", false},
      {"Q.karl.state", "in", Value::array({"met", "joined"}), true},
      {"R.bag", "has", "coat", true},
      {"R.bag", "has", "sword", false},
      {"R.bag", "lacks", "coat", false},
      {"R.missing", "lacks", "coat", true},
      {"Q.gray.state", "eq", nullptr, true},
      {"Q.karl.state.x", "eq", nullptr, true},
      {"BUILD.might", "eq", 4, true},
      {"R.gold", "gt_path", "R.day", true},
      {"R.gold", "gt_path", "R.missing", false},
      {"P.gold", "eq", 40, false},
      {"R.day", "near", 9, false},
  };
  for (const auto& test : kCases) {
    const Value condition = Object{{"path", test.path}, {"op", test.op}, {"value", test.value}};
    EXPECT_EQ(Dialogue::_conditions_match(Value::array({condition}), chapter, domain), test.holds)
        << test.path << " " << test.op;
  }
  EXPECT_TRUE(Dialogue::_conditions_match(Value::array(), chapter, domain));
  // An entry that is no object fails the whole list; it isn't skipped.
  EXPECT_FALSE(Dialogue::_conditions_match(Value::array({"R.day"}), chapter, domain));

  // These attributes go before the prince's own, whose might is still 4.
  chapter.set("dialogue_build", "might", 6);
  EXPECT_EQ(Dialogue::_path_value(chapter, domain, "BUILD.might"), 6);
}

TEST(DialogueConditions, SetOnlyWhatHasAPlace) {
  Value domain = Object{{"karl", Object{{"state", "unmet"}}}};
  EXPECT_TRUE(Dialogue::_set_path(domain, "karl.state", "joined"));
  // The last member of a path may be new, but the object that holds it must exist.
  EXPECT_TRUE(Dialogue::_set_path(domain, "seen", true));
  // A refused path must leave no trace, such as an empty gray.
  const Value before = domain;
  EXPECT_FALSE(Dialogue::_set_path(domain, "gray.state", "joined"));
  EXPECT_FALSE(Dialogue::_set_path(domain, "karl.state.deep", 1));
  EXPECT_EQ(domain, before);
  EXPECT_EQ(domain, (Object{{"karl", Object{{"state", "joined"}}}, {"seen", true}}));
}

}  // namespace
