/*
 * Builds a themed column with cards of texts, buttons and ornaments, to show the paper kit in use.
 * Each helper adds its part to the page by reference, and paper_page hands the finished column to
 * the caller. The buttons that open dialogs or turn the page work on the page later, when pressed,
 * so they hold a reference to it.
 */
#include "ui_dev/gallery/paper_page.h"

#include <array>

#include "engine/control/area.h"
#include "engine/control/centered.h"
#include "engine/control/flow.h"
#include "engine/control/grid.h"
#include "engine/control/slider.h"
#include "engine/control/stage.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/content_detail_panel.h"
#include "ui_dev/ui_confirm_panel.h"
#include "ui_dev/ui_design.h"
#include "ui_dev/ui_motion.h"
#include "ui_dev/ui_narrative_text.h"
#include "ui_dev/ui_ornament.h"

namespace {

constexpr const char* kShortText = "回到营地要花掉剩下的白天。";
constexpr const char* kLongText =
    "旧王的长剑断在关口。剑柄还在，刻着三道谷和一条好路。磨剑的人说，断剑也能用，只是要站得更近。"
    "\n\n每次攻击造成 6 点伤害。目标流血时再加 2 点。\n\n持剑的人不能后退。";

// A column on a card, under a heading.
Column& add_card(Column& page, const char* heading) {
  // The page owns both the panel and the column, so the returned reference is good for as long as
  // they stay on the page.
  auto& column = page.add<Panel>(UiDesign::box()).add<Column>(UiDesign::GAP);
  column.add(UiDesign::section_heading(heading));
  return column;
}

void add_texts(Column& page) {
  auto& card = add_card(page, "营地");
  card.add(UiDesign::text(kShortText));
  card.add(UiDesign::text("还剩二十一天", UiDesign::META, UiDesign::MUTED));
  auto& tags = card.add<Flow>(Vec2{12, 12});
  tags.add(UiDesign::tag("进行中"));
  tags.add(UiDesign::tag("损失生命", UiDesign::RED));
  tags.add(UiDesign::tag("恢复", UiDesign::GREEN));
  tags.add(UiDesign::tag("魔具", UiDesign::BLUE));
  card.add<UiNarrativeText>("老人抬起头：“你走得比他们快。可他们不用睡觉。”");
}

// Adds a button in the look of the game's, which does something.
Button& add_button(Row& row, const char* caption, bool selected, std::function<void()> action) {
  auto& button = row.add<Button>(caption, 34).set_min_height(112).grow_width();
  return Phase8Art::decorate_button(button, selected).on_press(std::move(action));
}

void add_buttons(Column& page) {
  auto& card = add_card(page, "按钮与对话");
  auto& dialogs = card.add<Row>(20);
  // The stage is looked up at the press, because the page is not on one while it is being built.
  // Holding the page by reference works since the button lives inside it.
  add_button(dialogs, "确认", true, [&page] {
    UiConfirmPanel::open(*page.stage()->scene()->as_control(), "回到营地", kShortText, "回去", {});
  });
  add_button(dialogs, "说明", false, [&page] {
    ContentDetailPanel::open(*page.stage()->scene()->as_control(), "旧王的长剑", kLongText, "sword",
                             "带上", {});
  });
  add_button(dialogs, "翻页", false, [&page] {
    // Each press names both keys in turn. With world/2 alone, a second press would repeat the key
    // of the first.
    UiMotion::turn_scene(page, "world/1");
    UiMotion::turn_scene(page, "world/2");
  });
  add_button(dialogs, "不可用", false, {}).set_disabled(true);
  auto& volume = card.add<Slider>(0, 100).set_value(65);
  // All three states get the same picture, so the knob looks alike at rest, under the pointer and
  // when pressed.
  for (const Part part : {Part::kKnob, Part::kKnobHover, Part::kKnobPressed}) {
    volume.set_picture(part, UiDesign::slider_knob());
  }
}

void add_ornaments(Column& page) {
  auto& signs = add_card(page, "纹饰").add<Grid>(10, Vec2{8, 8});
  for (const char* const kind : {"crown", "armor", "necklace", "ring", "sword", "camp", "wild",
                                 "settlement", "person", "room"}) {
    signs.add<UiOrnament>(kind).set_min_size({84, 84});
  }
  // Landscapes have one size, so a smaller one is a scaled one.
  constexpr Vec2 kMap{984, 960};
  // The ornament keeps its full size and only its drawing shrinks, so the area around it has to
  // claim the smaller space: 984 by 960 at 0.36 is about 354 by 346.
  constexpr float kScale = 0.36f;
  auto& pictures = page.add<Row>(UiDesign::GAP);
  for (const char* const kind : {"terrain", "dungeon_terrain"}) {
    auto& map = pictures.add<Area>().set_min_size(kMap * kScale);
    map.add<UiOrnament>(kind).set_size(kMap).set_scale({kScale, kScale});
  }
  auto& panel =
      pictures.add<Panel>(UiDesign::box(UiDesign::PANEL, UiDesign::GOLD, 2, 36)).grow_width();
  panel.add<UiOrnament>("paper_frame");
  panel.add<Centered>().add<UiOrnament>("prince_seal").set_min_size({160, 146});
}

}  // namespace

std::unique_ptr<Control> paper_page() {
  auto page = std::make_unique<Column>(UiDesign::GAP);
  page->set_theme(UiDesign::make_theme());
  add_texts(*page);
  add_buttons(*page);
  add_ornaments(*page);
  return page;
}
