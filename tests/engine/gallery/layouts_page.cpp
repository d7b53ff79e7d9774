/*
 * Builds a page of five cards, each showing one way to place controls: rows, a grid, a flow,
 * nested containers and pinned places. The same small chip fills them all, so what differs between
 * them comes from the container and its settings. A chip is made without a parent and handed over
 * to the container, which returns it for further settings.
 */
#include "engine/control/area.h"
#include "engine/control/centered.h"
#include "engine/control/flow.h"
#include "engine/control/grid.h"
#include "engine/control/label.h"
#include "engine/control/margins.h"
#include "engine/control/scroll_area.h"
#include "engine/gallery/gallery.h"

namespace {

// A small coloured chip with a text.
std::unique_ptr<Panel> chip(std::string text, const Color& color) {
  Style style = Style::flat(paper::kPaper.mixed(color, 0.3f));
  style.padding = {14, 6, 14, 6};
  auto chip = std::make_unique<Panel>(style);
  chip->add<Label>(std::move(text), 28);
  return chip;
}

}  // namespace

// Containers, and controls that stand where they are pinned.
std::unique_ptr<Control> layouts_page() {
  auto page = std::make_unique<Column>(24);

  auto& rows = paper::section(*page, "行：各取所需，分享余下的宽度");
  auto& row = rows.add<Row>(10);
  row.add(chip("原宽", paper::kBlue));
  row.add(chip("一份", paper::kGreen)).grow_width();
  // What the three chips leave over is shared 1 to 2: of 300 spare pixels, the middle chip gets
  // 100 and this one 200.
  row.add(chip("两份", paper::kAccent)).grow_width(2);
  // Taller than a chip needs, or the four vertical alignments would look alike.
  auto& aligned = rows.add<Row>(10).set_min_height(110);
  for (const Align align : {Align::kStart, Align::kCenter, Align::kEnd, Align::kFill}) {
    aligned.add(chip("高低", paper::kBlue)).set_align(Align::kFill, align);
  }

  auto& grids = paper::section(*page, "网格");
  auto& grid = grids.add<Grid>(3, Vec2{10, 10});
  // Six texts make two rows of three. The one with a line break is taller than its neighbours,
  // which shows how a row deals with uneven heights.
  for (const char* text : {"后排左", "后排", "右", "中排", "两行\n文字", "中"}) {
    grid.add(chip(text, paper::kGreen)).grow_width();
  }

  auto& flows = paper::section(*page, "流动");
  auto& flow = flows.add<Flow>(Vec2{10, 10});
  for (const char* text :
       {"流血", "护盾", "虚弱", "眩晕", "召唤", "魔法抗性", "反击", "先手", "再次行动", "恢复"}) {
    flow.add(chip(text, paper::kAccent));
  }

  auto& frames = paper::section(*page, "边距、居中与滚动");
  auto& boxes = frames.add<Row>(16).set_min_height(240);
  boxes.add<Panel>(paper::card(0))
      .grow_width()
      .add<Margins>(Sides{40, 20, 10, 60})
      .add(chip("边距", paper::kBlue));
  boxes.add<Panel>(paper::card(0)).grow_width().add<Centered>().add(chip("居中", paper::kBlue));
  auto& list = boxes.add<Panel>(paper::card(8)).grow_width().add<ScrollArea>().add<Column>(6);
  // Twelve chips with their padding and gaps need far more than the 240 pixels of the row, so
  // there is something to scroll.
  for (int i = 1; i <= 12; ++i) list.add(chip("第" + std::to_string(i) + "天", paper::kGreen));

  auto& pins = paper::section(*page, "固定在四边");
  auto& plain = pins.add<Panel>(paper::card(0)).set_min_height(180).add<Area>();
  plain.add(chip("左上", paper::kAccent)).set_position({12, 12});
  // The first four numbers are shares of the area, the others distances from there in pixels: from
  // 100 to 12 left of the right edge, so 88 wide, and from 12 to 60 below the top.
  plain.add(chip("右上", paper::kAccent)).pin({1, 0, 1, 0}, {-100, 12, -12, 60});
  // Spans a quarter to three quarters of the width, from 60 to 12 above the bottom.
  plain.add(chip("下边一半", paper::kAccent)).pin({0.25f, 1, 0.75f, 1}, {0, -60, 0, -12});
  return page;
}
