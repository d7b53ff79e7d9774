/*
 * Builds a page of the gallery from labels that differ in one setting at a time. Two stories, one
 * Chinese and one English, run through the sections, so breaking, shortening and gradual showing
 * can be compared on the same words. The caller owns the column that comes back, and with it all
 * below.
 */
#include "engine/control/label.h"
#include "engine/gallery/gallery.h"

namespace {

constexpr const char* kStory =
    "王子在第一天的清晨离开营地。“二十一天，”老人说，“足够走完这片土地，也足够失去它。”他没有回答，"
    "只是把剑系紧。";
constexpr const char* kEnglish =
    "The prince left the camp at first light. \"Twenty-one days,\" the old man said, \"are enough "
    "to cross this land, and enough to lose it.\"";

}  // namespace

// Texts: how they break, how many lines they take, how they stand and what lies beneath them.
std::unique_ptr<Control> texts_page() {
  auto page = std::make_unique<Column>(24);

  auto& wrapped = paper::section(*page, "换行");
  wrapped.add<Label>(kStory, 34).set_wraps(true);
  wrapped.add<Label>(kEnglish, 30).set_wraps(true).set_color(paper::kFaded);

  auto& limited = paper::section(*page, "行数与省略");
  limited.add<Label>(kStory, 30).set_line_limit(2);
  limited.add<Label>(kEnglish, 30).set_line_limit(1);

  auto& placed = paper::section(*page, "位置");
  auto& row = placed.add<Row>(12);
  // Each value serves both directions, so the three cards run from one corner through the middle
  // to the opposite one.
  for (const Align align : {Align::kStart, Align::kCenter, Align::kEnd}) {
    row.add<Panel>(paper::card(8))
        .grow_width()
        .add<Label>("左右\n与上下", 30)
        .set_text_align(align, align);
  }
  row.add<Label>("行距\n很大\n三行", 30).set_line_spacing(24);

  auto& lifted = paper::section(*page, "描边与阴影");
  lifted.add<Label>("第七天 Day 7", 72)
      .set_color(paper::kPaper)
      .set_outline(paper::kInk, 5)
      .set_text_align(Align::kCenter, Align::kStart);
  lifted.add<Label>("存档完成 SAVED", 44)
      .set_shadow({0, 0, 0, 0.32f}, {0, 3})
      .set_text_align(Align::kCenter, Align::kStart);

  auto& typed = paper::section(*page, "逐字显示，位置不变");
  // Same text, size and wrapping as the first label of the page: the 20 characters shown must
  // stand where they stand there, not move as more appear.
  typed.add<Label>(kStory, 34).set_wraps(true).set_shown_characters(20);
  return page;
}
