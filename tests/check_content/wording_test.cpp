/*
 * Runs the content linter over one Chinese string at a time, with or without an English line for
 * it, and compares the messages of its wording findings with a table. Slips stand beside near
 * misses that must stay silent, so a rule that has grown too eager fails just like one that has
 * stopped working.
 */
#include <gtest/gtest.h>

#include "check_content/lint/content_lint.h"
#include "core/json.h"
#include "core/testing/test_host.h"

namespace {

// What an author is told of a text and its English form.
std::string told(const std::string& chinese, const std::string& english) {
  TestHost world;
  world.resources.make_folder("content/localization");
  // An empty English text means that en.json has no line for the Chinese one at all, as in the
  // last row of the table.
  const Value lines = english.empty() ? Object{} : Object{{chinese, english}};
  world.resources.write("content/localization/en.json", Json::write(Object{{"strings", lines}}));
  const Value strings = Object{{"text_a", chinese}};
  ContentDB content;
  content.load_unchecked(Object{{"texts", Object{{"zh_cn", Object{{"strings", strings}}}}}});
  std::string messages;
  for (const Value& finding : ContentLint::run(content)) {
    // Content this bare may bring findings of other kinds, so only the code "wording" counts. Each
    // message ends in a line break, as the expected texts do, and a second finding would show up
    // as a second line.
    if (finding["code"] == "wording") messages += finding.text("message") + "\n";
  }
  return messages;
}

// Each row is a slip that was made many times, or what looks like one.
TEST(Wording, IsTheSameInAllTexts) {
  // An empty expectation demands silence: "给他%d枚金币" is reported for its missing blank, but
  // "消耗%d时间" is not.
  const struct {
    const char* chinese;
    const char* english;
    const char* expected;
  } kTexts[] = {
      {"给他 %d 枚金币，第 3 次", "Give him %d gold, the third time", ""},
      {"给他%d枚金币", "Give him %d gold", "Put a blank between the number and '枚'.\n"},
      {"给他3枚金币", "Give him 3 gold", "Put a blank between the number and '枚'.\n"},
      {"消耗%d时间", "Costs %d time", ""},
      {"走开。（天黑就收秤）", "Walk away. (It closes at dark.)", ""},
      {"走开。（天黑就收秤。）", "Walk away. (It closes at dark.)",
       "Write '）' for '。）': a hint in brackets has no full stop.\n"},
      {"牌子上写着：“请勿喂食，它们认得你。”", "The sign says: \"Please don't feed them.\"", ""},
      {"牌子上写着：“请勿喂食，它们认得你。”", "Please don't feed them.",
       "Quote '请勿喂食，它们认得你。' in English as well.\n"},
      {"“请问，这里可以喂它们吗？”", "Ask whether you may feed them.", ""},
      {"学会了“横扫”。", "You have learned Sweep.", ""},
      {"灰狼的盔甲", "Grey armour, an honorary title and a laboratory", ""},
      {"灰狼的盔甲", "A Gray Wolf's armour", "'Gray' is American: spell it as in Britain.\n"},
      {"一件（普通）", "A piece（common）",
       "'（' stands in the English, too: give it a line of its own in en.json.\n"},
      {"%s（%s）", "%s (%s)", ""},
      {"%s（%s）", "", "'（' stands in the English, too: give it a line of its own in en.json.\n"},
  };
  for (const auto& text : kTexts) {
    // Both texts are printed on failure, as the rows have no names.
    EXPECT_EQ(told(text.chinese, text.english), text.expected) << text.chinese << text.english;
  }
}

}  // namespace
