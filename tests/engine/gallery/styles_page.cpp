/*
 * Builds a page of the gallery as a tree of controls and hands it to the caller. A column holds
 * three sections with a grid each: styles of boxes, fits of a picture, and effects on a control as
 * a whole. Each add returns the new child, which its parent keeps, so the chained calls set up the
 * child and not the parent.
 */
#include "engine/control/area.h"
#include "engine/control/button.h"
#include "engine/control/grid.h"
#include "engine/control/label.h"
#include "engine/control/picture_view.h"
#include "engine/gallery/gallery.h"
#include "engine/gallery/sheet.h"

namespace {

// A field that only shows a style and its name.
void show(Control& parent, const char* name, const Style& style) {
  parent.add<Panel>(style).set_min_height(92).grow_width().add<Label>(name, 26).set_text_align(
      Align::kCenter, Align::kCenter);
}

}  // namespace

// Grounds of controls, pictures, and what changes the look of a control as a whole.
std::unique_ptr<Control> styles_page() {
  auto page = std::make_unique<Column>(24);

  auto& boxes = paper::section(*page, "盒子").add<Grid>(4, Vec2{22, 22});
  // One style is changed from field to field, so the order counts: the accent colour of the left
  // line is still there in the hollow box.
  Style style = paper::card(10);
  show(boxes, "纸盒", style);
  style.shadow_size = 16;
  show(boxes, "长影", style);
  style = Style::flat(paper::kPaper, 10);
  style.border = paper::kAccent;
  style.border_width.left = 6;
  show(boxes, "左边线", style);
  // Sets all four sides, so the 6 on the left from the field before is gone.
  style.border_width = {0, 2, 0, 2};
  show(boxes, "上下线", style);
  style.border_width = Sides::all(4);
  style.corner_radius = 32;
  show(boxes, "圆角", style);
  style.fill = kClear;
  show(boxes, "空心", style);
  show(boxes, "横线", Style::line(paper::kLine.with_alpha(0.6f), 2));
  show(boxes, "九宫格", Style::nine_patch(gallery_frame(), Sides::all(12), 10));

  auto& fits = paper::section(*page, "图片").add<Grid>(5, Vec2{14, 14});
  // The box is wider in shape than the sheet, 170 / 110 or about 1.55 against 64 / 48 or 1.33, so
  // keeping the proportions and stretching look different.
  for (const Fit fit : {Fit::kInside, Fit::kCover, Fit::kStretch, Fit::kTile}) {
    fits.add<PictureView>(gallery_sheet(), Vec2{170, 110}, fit);
  }
  fits.add<PictureView>(gallery_sheet(), Vec2{170, 110}).set_mirrored(true);

  auto& tints = paper::section(*page, "着色、透明、层次与裁切").add<Grid>(4, Vec2{22, 22});
  const auto card = [&](const char* name) -> Button& {
    auto& button = tints.add<Button>(name, 26).set_min_height(130).grow_width();
    button.set_text_align(Align::kCenter, Align::kStart);
    button.add<PictureView>(gallery_sheet(), Vec2{56, 42}).set_align(Align::kCenter, Align::kEnd);
    return button;
  };
  card("全部着色").set_tint(Color::hex(0xffb0a0));
  card("只染自己").set_own_tint(Color::hex(0xffb0a0));
  card("半透明").set_opacity(0.5f);
  // The chain ends at the area, so the three coloured panels lie in it while the panel around it
  // clips.
  auto& clipped = tints.add<Panel>(paper::card(0)).grow_width().set_clips(true).add<Area>();
  clipped.add<Panel>(Style::flat(paper::kBlue)).set_position({-20, 60}).set_size({120, 90});
  clipped.add<Panel>(Style::flat(paper::kGreen))
      .set_position({60, 20})
      .set_size({70, 70})
      .set_level(1);
  // Added after the green panel and overlapping it from x 100 to 130, so the level of the green
  // one, not the order of adding, has to put it on top.
  clipped.add<Panel>(Style::flat(paper::kAccent)).set_position({100, 50}).set_size({200, 30});
  return page;
}
