/*
 * Draws shapes, pictures and recorded canvases and compares single pixels with colours worked out
 * by hand. A test records commands in a canvas, lets Drawn show them and then reads pixels as
 * 0xrrggbb, where black means that nothing was drawn. Pushed transforms, tints and clips hold
 * until they are popped, while a blend or shader holds until another is set. What is recorded can
 * be shown again after a picture or a shader's parameter has changed.
 */
#include "engine/draw/canvas.h"

#include "core/disk_files.h"
#include "core/loop.h"
#include "engine/control/panel.h"
#include "engine/control/stage.h"
#include "engine/drawn.h"

namespace {

constexpr Color kRed{1, 0, 0, 1};
constexpr Color kGreen{0, 1, 0, 1};
constexpr Color kBlue{0, 0, 1, 1};

// A sheet of four by four pixels: red on the left half, green on the right.
std::shared_ptr<Picture> red_and_green() {
  Pixels pixels{4, 4, {}};
  for (int i = 0; i < 16; ++i) {
    // i % 4 is the column, so columns 0 and 1 are red and 2 and 3 are green in each row.
    const uint8_t red = i % 4 < 2 ? 255 : 0;
    pixels.rgba.insert(pixels.rgba.end(), {red, static_cast<uint8_t>(255 - red), 0, 255});
  }
  return std::make_shared<Picture>(std::move(pixels));
}

}  // namespace

TEST(Canvas, DrawsInOrderMovedTintedAndClipped) {
  Drawn drawn;
  Canvas& canvas = drawn.canvas;
  canvas.rect({{0, 0}, {64, 64}}, kWhite);
  canvas.push_clip({{0, 0}, {32, 64}});
  canvas.push(Transform::placed({16, 16}, 0, {2, 2}), {1, 1, 0, 1});
  canvas.rect({{0, 0}, {16, 4}}, kWhite);  // yellow, from (16, 16) to (48, 24), if it weren't cut
  // The first pop ends the transform with its tint, the second the clip. Without both, the blue
  // square would be moved or tinted.
  canvas.pop();
  canvas.pop();
  canvas.rect({{20, 20}, {4, 4}}, kBlue);
  drawn.show();
  EXPECT_EQ(drawn.at(15, 20), 0xffffffu);
  EXPECT_EQ(drawn.at(16, 16), 0xffff00u);
  EXPECT_EQ(drawn.at(31, 23), 0xffff00u);
  EXPECT_EQ(drawn.at(32, 20), 0xffffffu);
  EXPECT_EQ(drawn.at(21, 21), 0x0000ffu);
}

TEST(Canvas, WhatWasDrawnCanBeDrawnAgainElsewhere) {
  const std::shared_ptr<Picture> sheet = red_and_green();
  Canvas node;
  node.clear(1);
  node.rect({{0, 0}, {8, 8}}, kWhite);
  // This clip is part of what the node recorded. It cuts the picture at x = 4, so (5, 1) shows the
  // white beneath it wherever the node is drawn unmoved.
  node.push_clip({{0, 0}, {4, 8}});
  node.picture(*sheet, {{0, 0}, {8, 4}});
  node.pop();

  Drawn drawn;
  drawn.canvas.draw(node);
  drawn.canvas.push(Transform::moved({20.4f, 10}));
  // The white square lands on x from 20 to 28 and y from 10 to 18. The picture in it ends at y =
  // 14, so (20, 17) is white at half strength over black, 0x80.
  drawn.canvas.draw(node, {1, 1, 1, 0.5f});
  drawn.canvas.pop();
  // Only x from 40 to 44 shows now, and the node is drawn from x = 50 on, so (51, 1) stays black.
  drawn.canvas.push_clip({{40, 0}, {4, 4}});
  drawn.canvas.push(Transform::moved({50, 0}));
  drawn.canvas.draw(node);  // outside of what shows
  drawn.show();
  EXPECT_EQ(drawn.at(1, 1), 0xff0000u);
  EXPECT_EQ(drawn.at(5, 1), 0xffffffu);
  EXPECT_EQ(drawn.at(20, 17), 0x808080u) << "moved to whole pixels and half transparent";
  EXPECT_EQ(drawn.at(28, 17), 0x000000u);
  EXPECT_EQ(drawn.at(51, 1), 0x000000u);
}

TEST(Canvas, BlendsByMultiplyingAndAdding) {
  Drawn drawn;
  drawn.canvas.rect({{0, 0}, {64, 64}}, {0.5f, 0.5f, 0.5f, 1});
  drawn.canvas.blend(Blend::kMultiply);
  drawn.canvas.rect({{0, 0}, {8, 8}}, {0.5f, 1, 0, 1});
  drawn.canvas.rect({{10, 0}, {8, 8}}, {0, 0, 0, 0.5f});
  drawn.canvas.blend(Blend::kAdd);
  drawn.canvas.rect({{20, 0}, {8, 8}}, {0.25f, 0, 1, 1});
  drawn.show();
  // The grey is 0x80. Multiplied by 0.5, 1 and 0 it gives 0x40, 0x80 and 0.
  EXPECT_EQ(drawn.at(4, 4), 0x408000u);
  // Black at half alpha takes away half of what is there, so 0x80 becomes 0x40. Its alpha matters
  // in this blend too.
  EXPECT_EQ(drawn.at(14, 4), 0x404040u);
  // 0.5 + 0.25 is 0.75, or 0xc0, and blue stops at 0xff instead of running over.
  EXPECT_EQ(drawn.at(24, 4), 0xc080ffu);
}

TEST(Canvas, CutsPicturesOutOfSheetsWithoutTheirNeighbours) {
  const std::shared_ptr<Picture> sheet = red_and_green();
  const Picture left(sheet, {{0, 0}, {2, 4}});
  // The inner part begins at column 1 of the sheet, so its own column 1 is the sheet's column 2,
  // the first green one. The size of 9 by 9 reaches beyond the part and has to be cut to it.
  const Picture corner(std::make_shared<Picture>(sheet, Rect{{1, 0}, {3, 4}}), {{1, 2}, {9, 9}});
  Drawn drawn;
  drawn.canvas.picture(left, {{0, 0}, {32, 32}});                              // enlarged
  drawn.canvas.picture(left, {{0, 40}, {1, 1}});                               // made smaller
  drawn.canvas.picture(corner, {{40, 0}, {10, 10}});                           // a part of a part
  // A negative width reads the source from x = 4 back to 0, so green comes first on the left.
  drawn.canvas.picture(*sheet, {{4, 0}, {-4, 4}}, {{0, 50}, {8, 8}}, kWhite);  // mirrored
  // The sheet is 4 wide and the place 6, so it starts anew at x = 24 and is cut at 26.
  drawn.canvas.tiles(*sheet, {{20, 50}, {6, 4}});
  drawn.show();
  // Smoothing at x = 31 would mix in the green column next to the part if it weren't kept inside
  // the part.
  for (const int x : {0, 15, 31}) EXPECT_EQ(drawn.at(x, 16), 0xff0000u) << x;
  EXPECT_EQ(drawn.at(0, 40), 0xff0000u);
  EXPECT_EQ(drawn.at(40, 0), 0x00ff00u);
  EXPECT_EQ(drawn.at(0, 54), 0x00ff00u);
  EXPECT_EQ(drawn.at(7, 54), 0xff0000u);
  EXPECT_EQ(drawn.at(23, 52), 0x00ff00u);
  EXPECT_EQ(drawn.at(24, 52), 0xff0000u);
  EXPECT_EQ(drawn.at(26, 52), 0x000000u);
}

TEST(Canvas, ShowsAPictureThatCameLaterWithoutDrawingAnew) {
  Picture picture(Vec2{4, 4});
  // The picture lives on the stack, so the shared pointer gets a deleter that does nothing.
  const Picture part(std::shared_ptr<Picture>(&picture, [](Picture*) {}), {{0, 0}, {2, 4}});
  Drawn drawn;
  drawn.canvas.picture(part, {{0, 0}, {8, 8}});
  drawn.show();
  EXPECT_EQ(drawn.at(4, 4), 0u);
  EXPECT_FALSE(part.ready());
  // A part of no sheet covers the same place. It must neither fail nor hide the picture that
  // comes.
  drawn.canvas.picture(Picture(nullptr, {{0, 0}, {2, 4}}), {{0, 0}, {8, 8}});  // never comes
  const int changes = drawn.canvas.changes();
  // One pixel stands for a picture declared as 4 by 4. The part's place follows the declared size,
  // so it still shows.
  picture.show({1, 1, {0, 255, 0, 255}});
  EXPECT_NE(drawn.canvas.changes(), changes);  // so the window shows it
  drawn.show();
  EXPECT_EQ(drawn.at(4, 4), 0x00ff00u);
  EXPECT_TRUE(part.ready());
}

// More pictures than one batch can hold still all show, also when drawn onto another canvas.
TEST(Canvas, DrawsAnyNumberOfPictures) {
  std::vector<std::shared_ptr<Picture>> pictures;
  Canvas node;
  node.clear(1);
  for (uint8_t i = 0; i < 20; ++i) {
    pictures.push_back(std::make_shared<Picture>(Pixels{1, 1, {i, 100, 0, 255}}));
    node.picture(*pictures.back(), {{3.0f * i, 0}, {3, 3}});
  }
  Drawn drawn;
  // This canvas already uses one picture when the node adds its twenty.
  drawn.canvas.picture(*pictures[5], {{0, 10}, {3, 3}});
  drawn.canvas.draw(node);
  drawn.show();
  for (unsigned i = 0; i < 20; ++i) {
    // The red value is the picture's number, so a picture that was mixed up with another shows as
    // a wrong colour.
    EXPECT_EQ(drawn.at(static_cast<int>(3 * i) + 1, 1), i << 16 | 100 << 8);
  }
}

TEST(Canvas, FillsShapesWithDentsAndDrawsLines) {
  Drawn drawn;
  const Vec2 arrow[] = {{0, 0}, {20, 0}, {20, 20}, {10, 6}, {0, 20}};
  drawn.canvas.polygon(arrow, kGreen);
  const std::shared_ptr<Picture> sheet = red_and_green();
  const Vec2 triangle[] = {{30, 0}, {50, 0}, {30, 20}};
  // These are places in the sheet, in its pixels. 20 pixels of the triangle's width span 4 of the
  // sheet, so red turns to green at x = 40.
  const Vec2 places[] = {{0, 0}, {4, 0}, {0, 4}};
  drawn.canvas.polygon(triangle, *sheet, places);
  const Vec2 hook[] = {{4, 40}, {24, 40}, {24, 60}};
  drawn.canvas.polyline(hook, kBlue, 4);
  drawn.canvas.disc({50, 50}, 8, kRed);
  drawn.canvas.circle({50, 50}, 12, kGreen, 2);
  drawn.show();
  EXPECT_EQ(drawn.at(10, 3), 0x00ff00u);
  EXPECT_EQ(drawn.at(2, 12), 0x00ff00u);
  EXPECT_EQ(drawn.at(10, 12), 0u) << "in the dent";
  EXPECT_EQ(drawn.at(32, 4), 0xff0000u);
  EXPECT_EQ(drawn.at(45, 2), 0x00ff00u);
  // The line across ends at x = 24 and the one down begins at y = 40. This pixel is in neither and
  // is filled only if the corner is joined.
  EXPECT_EQ(drawn.at(24, 39), 0x0000ffu) << "in the corner of the line";
  EXPECT_EQ(drawn.at(14, 43), 0u);
  EXPECT_EQ(drawn.at(50, 50), 0xff0000u);
  // The disc ends 8 from the centre and the ring, 2 wide around 12, begins at 11, which leaves a
  // gap at 9.5.
  EXPECT_EQ(drawn.at(59, 50), 0u);
  EXPECT_GT(drawn.at(61, 50), 0x00f000u);
}

TEST(Canvas, DrawsBoxesWithBordersOnSomeSidesAndAShadowAround) {
  BoxLook look;
  look.border = kRed;
  // Only the left side has a border, from x = 10 to 13.
  look.border_width = {3, 0, 0, 0};
  look.corner_radius = 4;
  look.shadow = kBlue;
  look.shadow_size = 3;
  look.shadow_offset = {0, 4};
  Drawn drawn;
  drawn.canvas.box({{10, 10}, {30, 30}}, look);
  drawn.show();
  EXPECT_EQ(drawn.at(11, 25), 0xff0000u);
  // The look has no fill, so a shadow painted under the whole box would be seen here. It may only
  // lie around it.
  EXPECT_EQ(drawn.at(13, 25), 0u) << "the shadow shows through";
  EXPECT_EQ(drawn.at(39, 25), 0u);
  // The shadow is moved down by 4 and reaches out by 3, so it begins at y = 11 and ends at 47.
  // Above the box there is none.
  EXPECT_EQ(drawn.at(25, 9), 0u);
  EXPECT_GT(drawn.at(25, 42), 0x80u);
  EXPECT_EQ(drawn.at(25, 50), 0u);
}

TEST(Canvas, AShaderSeesThePlaceInAControl) {
  Stage stage({64, 64});
  Panel& panel = stage.add<Panel>(Style::flat(kWhite)).set_position({20, 20}).set_size({40, 20});
  // place runs from 0 to 1 across the control, not the window. Red and green turn on past the
  // middle of the width and height, and blue comes from the white panel.
  panel.set_shader(std::make_shared<Shader>(
      "vec4 shade(vec2 place) { return vec4(step(0.5, place), picture(place).b, 1.0); }"));
  loop().advance(0);
  Drawn drawn;
  stage.draw(drawn.canvas);
  drawn.show();
  EXPECT_EQ(drawn.at(25, 25), 0x0000ffu);
  EXPECT_EQ(drawn.at(55, 25), 0xff00ffu);
  EXPECT_EQ(drawn.at(25, 35), 0x00ffffu);
}

TEST(Canvas, ShadersColourPixelsByParametersThatChangeLater) {
  const auto shader = std::make_shared<Shader>(R"(
    uniform float blue;
    vec4 shade(vec2 place) { return vec4(picture(place).r, step(0.5, place.x), blue, 1.0); }
  )");
  Drawn drawn;
  drawn.canvas.shade(shader);
  // The green half has no red, so the shader's first channel stays 0. Green turns on from the
  // middle of the rectangle, x = 5.
  drawn.canvas.picture(Picture(red_and_green(), {{2, 0}, {2, 4}}), {{0, 0}, {10, 10}});
  drawn.canvas.shade(nullptr);
  drawn.canvas.rect({{20, 0}, {10, 10}}, kWhite);
  drawn.show();
  EXPECT_EQ(drawn.at(2, 5), 0x000000u);
  EXPECT_EQ(drawn.at(7, 5), 0x00ff00u);
  EXPECT_EQ(drawn.at(25, 5), 0xffffffu);
  const int changes = drawn.canvas.changes();
  // The parameter starts at 0, so setting it to 0 changes nothing and mustn't cause a new frame.
  shader->set("blue", 0);
  EXPECT_EQ(drawn.canvas.changes(), changes);
  shader->set("blue", 1);
  EXPECT_NE(drawn.canvas.changes(), changes);
  // The recorded commands read the parameter when they are shown, so nothing is drawn anew for the
  // blue to appear.
  drawn.show();
  EXPECT_EQ(drawn.at(2, 5), 0x0000ffu);
}
