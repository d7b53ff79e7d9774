/*
 * Fills a grid of five columns with fifty cards of text, a bar and a button, a tree large enough
 * to make the cost of a frame measurable.
 */
#include "engine/control/button.h"
#include "engine/control/grid.h"
#include "engine/control/label.h"
#include "engine/control/progress_bar.h"
#include "engine/gallery/gallery.h"

// Three hundred controls, to measure what a frame costs.
std::unique_ptr<Control> many_controls_page() {
  auto grid = std::make_unique<Grid>(5, Vec2{12, 12});
  for (int i = 1; i <= 50; ++i) {
    auto& card = grid->add<Panel>(paper::card(10)).grow_width().add<Column>(6);
    card.add<Label>("第" + std::to_string(i) + "位旅人", 26).set_line_limit(1);
    // Varied but the same at each run: card 9 shows 63 % 60 = 3, as does its bar.
    card.add<Label>("生命 " + std::to_string(i * 7 % 60) + " / 60", 22).set_color(paper::kFaded);
    card.add<ProgressBar>(i * 7 % 60, 60).set_min_height(8);
    card.add<Button>("查看", 24).set_hits(Hits::kPass);
  }
  return grid;
}
