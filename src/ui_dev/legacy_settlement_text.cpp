#include "ui_dev/legacy_settlement_text.h"

#include <algorithm>

#include "core/text_format.h"
#include "services/text/player_text.h"
#include "ui_dev/ui_design.h"

namespace {

constexpr char kTotal[] = "text_code_ui_legacy_settlement_text_62080dd6a754";
constexpr size_t kPiecesInLine = 3;

}  // namespace

void LegacySettlementText::ready() {
  set_gap(30);
  grow_width();
  set_hits(Hits::kPass);
  for (const Value& row : rows_) {
    const std::string label = row.text("label");
    add_line(row.has("count") ? TextFormat::fill("%s：%d", {label, row["count"]}) : label,
             row.integer("reward"));
  }
  total_starts_ = pieces_.size();
  separator_ = &add(UiDesign::rule());
  separator_->set_opacity(0);
  add_line(kTotal, total_);
  if (characters_per_second <= 0) {
    finish_reveal();
  } else {
    for (Label* const piece : pieces_) piece->set_shown_characters(0);
    set_working(true);
  }
}

void LegacySettlementText::add_line(const std::string& caption, int64_t sum) {
  auto& line = add<Row>(12).grow_width();
  pieces_.push_back(&line.add(UiDesign::text(caption, font_size, UiDesign::INK, false)));
  auto& dots = line.add(UiDesign::text("……………………………………………………", font_size, UiDesign::MUTED, false));
  // Enough for every line, and cut off; all lines of dots end at the same place.
  dots.set_line_limit(1).set_text_align(Align::kEnd, Align::kStart).grow_width();
  pieces_.push_back(&dots);
  auto& amount = line.add(UiDesign::text(std::to_string(sum), font_size, UiDesign::INK, false));
  amount.set_text_align(Align::kEnd, Align::kStart).set_min_width(140);
  pieces_.push_back(&amount);
}

bool LegacySettlementText::finish_reveal() {
  const bool was_revealing = is_revealing();
  for (Label* const piece : pieces_) piece->set_shown_characters(-1);
  next_ = pieces_.size();
  if (separator_) separator_->set_opacity(1);
  set_working(false);
  return was_revealing;
}

// Writes as many characters as are due, and rests after each line.
void LegacySettlementText::frame(double seconds) {
  constexpr double kRest = 0.32;
  _clock += seconds;
  while (is_revealing() && _clock >= 0) {
    if (next_ >= total_starts_) separator_->set_opacity(1);
    Label& piece = *pieces_[next_];
    const int shown = piece.shown_characters() + 1;
    _clock -= 1 / std::max(1.0, characters_per_second);
    piece.set_shown_characters(shown);
    if (shown < piece.character_count()) continue;
    piece.set_shown_characters(-1);
    if (++next_ % kPiecesInLine == 0) _clock -= kRest;
  }
  if (!is_revealing()) finish_reveal();
}
