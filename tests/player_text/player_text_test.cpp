/*
 * Tests how a key or a finished Chinese string becomes what the player reads, in Chinese and in
 * English, and how the language is chosen. The fixture writes small catalogs into a test host and
 * catches the log. text looks up a key, while resolve also takes finished strings and can
 * translate them part by part. The language outlives a lookup, so each test that depends on it
 * sets it or forgets it first.
 */
#include "services/text/player_text.h"

#include <gtest/gtest.h>

#include "core/log.h"
#include "core/testing/test_host.h"
#include "services/text/display_locale.h"
#include "services/text/text_pattern.h"

namespace {

// The catalogs are read once in a process, so all tests of this program share these.
class PlayerTextTest : public testing::Test {
 protected:
  PlayerTextTest() {
    for (const char* folder : {"content/text", "content/localization", "src/ui_dev"}) {
      world.resources.make_folder(folder);
    }
    world.resources.write(
        "content/text/zh_cn.json",
        R"({"strings":{"text_sword":"剑","text_both":"旧","text_dots":"剑 · 盾·弓　·　枪"}})");
    // text_both is in both catalogs, and the text of this one is expected to win.
    world.resources.write(
        "content/text/code_zh_cn.json",
        R"({"strings":{"text_both":"新","text_code_a":"得到%d点遗志","text_code_b":"继续"}})");
    // The second entry would replace a sword by a bare placeholder; the tests expect the sword to
    // stay.
    world.resources.write("src/ui_dev/player_text_registry.json",
                          R"({"entries":{"1":{"source_text":"继续","text":"往前走"},
                               "2":{"source_text":"剑","text":"%s","placeholders":["%s"]}}})");
    // The pattern that is only %s would fit any text. It must not be used, or nothing would ever
    // count as untranslated.
    world.resources.write("content/localization/en.json", R"({"strings":{
        "剑":"Sword","盾":"Shield","得到%d点遗志":"You gain %d Legacy","%s":"loop %s",
        "得到3点遗志":"Three Legacy","{who}打败了{whom}":"{whom} fell to {who}",
        "第%d天 %.1f%%":"Day %d, %.1f%%","往前走":"Onward","狼":"wolf","狼王":"wolf king",
        "塔":"The Tower","去%s":"Go to %s","目标：%s":"Goal: %s","塔倒了。":"The tower fell."}})");
    // The shield is in both English files, and Buckler is the word expected.
    world.resources.write("src/ui_dev/mobile_copy_en.json",
                          R"({"strings":{"世界本源":"Essence","盾":"Buckler"}})");
    Log::redirect([this](Log::Level, const std::string& message) { log.push_back(message); });
  }
  // The redirected log writes into this object, so it has to be let go before the object is gone.
  ~PlayerTextTest() override { Log::redirect({}); }

  TestHost world;
  std::vector<std::string> log;
};

TEST_F(PlayerTextTest, ShowsChineseTexts) {
  DisplayLocale::set_language("zh");
  EXPECT_EQ(PlayerText::text("text_both"), "新");
  EXPECT_EQ(PlayerText::text("text_code_a"), "得到%d点世界本源");
  EXPECT_EQ(PlayerText::resolve("text_code_b"), "往前走");
  EXPECT_EQ(PlayerText::resolve("剑\n继续"), "剑\n往前走");
  // A dot with spaces around it, full-width ones too, becomes a line break, and a bare dot becomes
  // a space.
  EXPECT_EQ(PlayerText::resolve("text_dots"), "剑\n盾 弓\n枪");
  // Asked for twice, the missing key comes back as it is both times but is logged once.
  EXPECT_EQ(PlayerText::text("text_code_lost") + PlayerText::text("text_code_lost"),
            "text_code_losttext_code_lost");
  EXPECT_EQ(log, std::vector<std::string>{"Missing player text key: text_code_lost"});
}

TEST_F(PlayerTextTest, TranslatesFinishedStrings) {
  DisplayLocale::set_language("english");
  // A text that is in the catalog as a whole goes before a pattern, so 3 points read differently
  // from -12. The article of the Tower turns small inside a sentence or list and stays large after
  // a colon. A translated full sentence keeps its capital even when it fills a place in a pattern.
  const std::pair<const char*, const char*> kCases[] = {
      {"text_sword", "Sword"},
      {"盾", "Buckler"},
      {"得到-12点世界本源", "You gain -12 World Essence"},
      {"得到3点世界本源", "Three World Essence"},
      {"狼打败了狼王", "wolf fell to wolf king"},
      {"第3天 12.5%", "Day 3, 12.5%"},
      {"去塔", "Go to the Tower"},
      {"目标：塔", "Goal: The Tower"},
      {"剑、塔：塔", "Sword, the Tower: The Tower"},
      {"去塔倒了。", "Go to The tower fell."},
      {"剑，盾、狼：剑", "Sword, Buckler, wolf: Sword"},
      {"剑\n\n盾", "Sword\n\nBuckler"},
      {"剑，神器", "Sword, 神器"},
      {"剑，神器", "Sword, 神器"},
      {"12 / 30", "12 / 30"},
  };
  for (const auto& [chinese, english] : kCases) EXPECT_EQ(PlayerText::resolve(chinese), english);
  // The half-translated text was resolved twice and is logged once. Numbers such as 12 / 30 hold
  // nothing to translate and aren't reported.
  EXPECT_EQ(log, std::vector<std::string>{"Untranslated player text: 剑，神器"});
  EXPECT_TRUE(DisplayLocale::missing().has("剑，神器"));
}

// As the browser's package has them.
TEST_F(PlayerTextTest, FindsTheChineseOfEnglishTextsByItsPlace) {
  // The numbers fit jumps from the next place, with the Chinese texts counted from 0 in the order
  // of their files: after place 0 comes 1, and 3 more is 4. From 5, -4 leads back to 1. A pair
  // brings its own Chinese and takes no place.
  world.resources.write("content/localization/en.json",
                        R"({"strings":["Sword",3,"You gain %d Legacy",["塔","Tower"],-4,"Old"]})");
  const Value expected = Object{
      {"剑", "Sword"}, {"得到%d点遗志", "You gain %d Legacy"}, {"塔", "Tower"}, {"旧", "Old"}};
  EXPECT_EQ(DisplayLocale::authored_english(), expected);
}

TEST_F(PlayerTextTest, ThePageDecidesTheLanguageBeforeTheCommandLineAndTheBuild) {
  // Without the web tag the page isn't asked. An unknown language on the command line is passed
  // over, but one in the address leads to Chinese, even though the page says English.
  const struct {
    std::set<std::string> tags;
    std::vector<std::string> arguments;
    const char* address;
    const char* page;
    const char* expected;
  } kCases[] = {
      {{}, {}, "en", "", "zh"},
      {{"crazygames"}, {}, "", "", "en"},
      {{"crazygames"}, {"--language=zh", "--language=fr"}, "", "", "zh"},
      {{"crazygames", "web"}, {"--language=zh"}, "en", "zh", "en"},
      {{"web"}, {}, "fr", "en", "zh"},
      {{"web"}, {}, "", "en", "en"},
  };
  for (const auto& test : kCases) {
    host().tags = test.tags;
    host().arguments = test.arguments;
    world.page.answer = [&test](const std::string& script) {
      return script.find("VelmorPlatform") == script.npos ? test.address : test.page;
    };
    // The language is kept once found, so without this a case would get the answer of the one
    // before.
    DisplayLocale::forget_language();
    EXPECT_EQ(DisplayLocale::language(), test.expected);
  }
}

TEST(TextPattern, NoTextTakesLong) {
  // The missing mark at the end makes a simple backtracking matcher try every way to share 2000
  // letters among eight places, which would not end in any useful time.
  const TextPattern pattern("%s%s%s%s%s%s%s%s!");
  EXPECT_FALSE(pattern.match(std::string(2000, 'a')));
  EXPECT_TRUE(pattern.match(std::string(2000, 'a') + "!"));
}

}  // namespace
