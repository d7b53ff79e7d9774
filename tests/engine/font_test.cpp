/*
 * Checks how text is measured, decoded and drawn, with the font file that the build left under its
 * resources; the path is relative, so the tests must run from the directory above it. The tests of
 * drawing put text on the canvas of a Drawn, show it, and read pixels or the ink of whole rows
 * back. The tests of the cache compare what glyph_cache() reports with whether a canvas holding
 * its letters calls itself outdated.
 */
#include "engine/draw/font.h"

#include "core/disk_files.h"
#include "core/host.h"
#include "core/testing/test_host.h"
#include "engine/draw/glyph_cache.h"
#include "engine/drawn.h"

namespace {

// The game's font, as the build made it.
std::shared_ptr<Font> font() {
  // Read from disk once and kept until the program ends, so the bytes outlive the fonts that the
  // tests hold.
  static const std::string file = DiskFiles("build/sanitized/resources")
                                      .read("assets/fonts/LumaraSans-Regular.otf")
                                      .text.as_text();
  return Font::read(file);
}

// How many pixels of a row are darker than half.
int ink_in_row(const Drawn& drawn, int y) {
  // Looks at the blue byte alone and counts values above 0x80, so white text counts and the black
  // ground of show() does not.
  int count = 0;
  for (int x = 0; x < 64; ++x) count += (drawn.at(x, y) & 0xff) > 0x80;
  return count;
}

}  // namespace

TEST(Font, MeasuresTextsInTheirFontSize) {
  const std::shared_ptr<Font> font = ::font();
  // Both characters are as wide as the font size: 2 * 40 = 80, and 2 * 20 = 40 in the line below.
  EXPECT_FLOAT_EQ(font->width("王子", 40), 80);
  EXPECT_FLOAT_EQ(font->width("王子", 20), 40);
  EXPECT_FLOAT_EQ(font->width("", 40), 0);
  EXPECT_FLOAT_EQ(font->width("Wi", 40), font->advance('W', 40) + font->advance('i', 40));
  EXPECT_GT(font->advance('W', 40), font->advance('i', 40));
  EXPECT_TRUE(font->has(U'王'));
  // This letter must stay absent from the font, since the last test waits for it in vain.
  EXPECT_FALSE(font->has(U'\u0e01'));
}

TEST(Font, ReadsBrokenTextToItsEnd) {
  // In order: a byte that UTF-8 never uses, a sequence of three bytes cut short, a lone
  // continuation byte, an overlong form, a cut sequence of four after a good letter, and a lead
  // byte beyond the valid range.
  const std::string texts[] = {"\xff", "\xe4\xb8", "\x80", "\xc0\xaf", "a\xf0\x9f\x92", "\xf8\x80"};
  for (const std::string& text : texts) {
    char32_t last = 0;
    // Ends only if next_character moves the position forward even on broken bytes; each text must
    // close with the replacement character U+FFFD.
    for (size_t at = 0; at < text.size();) last = next_character(text, at);
    EXPECT_EQ(last, 0xfffdu);
  }
  size_t at = 0;
  EXPECT_EQ(next_character("王", at), U'王');
  EXPECT_EQ(at, 3u);
}

TEST(Font, RefusesWhatIsNoFont) {
  EXPECT_EQ(Font::read("no font"), nullptr);
  TestHost world;
  EXPECT_EQ(Font::load("assets/fonts/missing.otf"), nullptr);
}

TEST(Font, DrawsLettersWithOutlineAndShadowBeneath) {
  Drawn drawn;
  const std::shared_ptr<Font> font = ::font();
  drawn.canvas.text(*font, 40, {10, 0}, "一", {kWhite, kClear, 0, kClear, {}});
  drawn.show();
  // The character is one horizontal bar, so the first row with 20 bright pixels is its upper edge.
  // The limit of 63 ends the search when nothing was drawn, and the range check below then fails.
  int row = 0;
  while (row < 63 && ink_in_row(drawn, row) < 20) ++row;
  EXPECT_GT(row, 15);
  EXPECT_LT(row, 35);

  drawn.canvas.clear(1);
  drawn.canvas.text(*font, 40, {10, 0}, "一", {{1, 0, 0, 1}, kWhite, 4, {0, 0, 1, 1}, {0, 12}});
  drawn.show();
  // Column 30 is the middle of a character that starts at 10 and is 40 wide. Three rows above the
  // bar lies the outline of 4, and 12 rows below its edge lies the shadow, moved by {0, 12}.
  EXPECT_EQ(drawn.at(30, row), 0xff0000u);
  EXPECT_EQ(drawn.at(30, row - 3), 0xffffffu);
  EXPECT_EQ(drawn.at(30, row + 12), 0x0000ffu);
}

// A text of thousands of characters in one size after another shows right to the end.
TEST(Font, TheCacheForgetsLettersOnlyBetweenTwoFrames) {
  Drawn drawn;
  const std::shared_ptr<Font> font = ::font();
  // Recorded once and never again, so it keeps referring to its letter in the cache while the loop
  // fills that cache.
  Canvas node;
  node.clear(1);
  node.text(*font, 30, {0, 0}, "王", {});
  const int forgotten = glyph_cache().forgotten();
  Canvas many;
  // Each round asks for bigger letters until the cache has to forget some. The limit of 800 ends
  // the loop if that never happens, and the check after it then fails.
  for (int size = 100; glyph_cache().forgotten() == forgotten && size < 800; size += 20) {
    many.clear(1);
    many.text(*font, size, {0, 0}, "王子离下一刻还有天整理行装", {});
    many.text(*font, size, {0, 0}, "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz", {});
    // Stands between recording the texts and showing the frame: a recorded canvas must stay valid
    // up to that point, however full the cache is.
    EXPECT_FALSE(node.outdated());
    drawn.canvas.clear(1);
    drawn.canvas.draw(node);
    drawn.show();
  }
  EXPECT_TRUE(node.outdated());
  drawn.canvas.clear(1);
  drawn.canvas.text(*font, 30, {0, 0}, "王", {});
  drawn.show();
  // The letter was forgotten, so ink in these rows proves that recording it again brought it back.
  EXPECT_GT(ink_in_row(drawn, 16) + ink_in_row(drawn, 17) + ink_in_row(drawn, 18), 15);
}

// Its dots stand by the feet of Latin letters, and at half height among Chinese ones.
TEST(Font, AnEllipsisGoesByTheLettersAroundIt) {
  Drawn drawn;
  const std::shared_ptr<Font> font = ::font();
  // Moves the text left by the width of what comes before, so that the dots begin at x = 0, and
  // clips to their advance, so that the neighbours leave no ink. The lowest row with ink is then
  // that of the dots; 0 means there was none.
  const auto lowest_dot = [&](const std::string& before, const std::string& after) {
    drawn.canvas.clear(1);
    drawn.canvas.push_clip({{}, {font->advance(U'…', 30), 64}});
    drawn.canvas.text(*font, 30, {-font->width(before, 30), 0}, before + "…" + after, {});
    drawn.canvas.pop();
    drawn.show();
    int row = 63;
    while (row > 0 && ink_in_row(drawn, row) == 0) --row;
    return row;
  };
  const int high = lowest_dot("王", "");
  EXPECT_EQ(lowest_dot("", "王"), high);
  EXPECT_EQ(lowest_dot("王…", ""), high);
  const int low = lowest_dot("a", "");
  // Rows count downwards, so the lower dots have the larger number.
  EXPECT_GT(low, high + 5);
  EXPECT_EQ(lowest_dot("", " 482 more"), low);
  // Chinese follows directly here, yet the dots stay low: the Latin letter before them decides,
  // even across a space and another ellipsis.
  EXPECT_EQ(lowest_dot("a …", "王"), low);
}

// The whole font has no letter for this one either, but nobody knows that before it is there.
TEST(Font, WhatShowsALetterThatIsOnItsWayIsDrawnAnewOnceItHasCome) {
  const Value file =
      DiskFiles("build/sanitized/resources").read("assets/fonts/LumaraSans-Regular.otf").text;
  TestHost world;
  world.resources.write("first.otf", file);
  // The first name has no file yet, so the font starts with the letters of the second.
  const std::shared_ptr<Font> font = Font::load("whole.otf", "first.otf");
  Canvas canvas;
  canvas.clear(1);
  canvas.text(*font, 40, {}, "王子", {});
  EXPECT_FALSE(glyph_cache().awaits_letters());
  canvas.text(*font, 40, {}, "\u0e01", {});
  EXPECT_TRUE(glyph_cache().awaits_letters());
  // Waiting alone does not make the canvas outdated; the arrival of the file below does.
  EXPECT_FALSE(canvas.outdated());

  world.resources.write("whole.otf", file);
  EXPECT_FALSE(glyph_cache().awaits_letters());
  EXPECT_TRUE(canvas.outdated());
  canvas.clear(1);
  canvas.text(*font, 40, {}, "\u0e01", {});
  // With the whole font there, a letter it lacks is settled and no longer waited for.
  EXPECT_FALSE(glyph_cache().awaits_letters());
}
