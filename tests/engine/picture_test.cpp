#include "engine/draw/picture.h"

#include <gtest/gtest.h>

#include "core/disk_files.h"
#include "core/system_clock.h"
#include "core/testing/test_host.h"
#include "engine/drawn.h"

namespace {

// A picture of eight by four pixels: the left half red, the right one blue and half transparent.
std::string file(const std::string& name) {
  return DiskFiles("tests/engine/files").read(name).text.as_text();
}

}  // namespace

TEST(Picture, ReadsFilesOfAllKinds) {
  for (const char* const name : {"halves.png", "halves.webp", "halves.jpg"}) {
    const std::string content = file(name);
    const std::optional<Pixels> pixels = Pixels::decode(content);
    ASSERT_TRUE(pixels) << name;
    EXPECT_EQ(pixels->width, 8);
    EXPECT_EQ(pixels->height, 4);
    EXPECT_GT(pixels->rgba[0], 250) << name;
    EXPECT_LT(pixels->rgba[4 * 7], 5) << name;
    EXPECT_GT(pixels->rgba[4 * 7 + 2], 250) << name;
    EXPECT_EQ(pixels->rgba[4 * 7 + 3], std::string(name) == "halves.jpg" ? 255 : 128) << name;
    for (size_t length = 0; length < content.size(); ++length) {
      Pixels::decode(content.substr(0, length));  // ends without a fault
    }
  }
}

// A large image is decoded meanwhile; the window learns that it came by the canvas.
TEST(Picture, HasItsSizeAtOnceAndFillsInLater) {
  TestHost world;
  world.resources.write("small.png", file("halves.png"));
  world.resources.write("large.webp", file("large.webp"));
  world.resources.write("text.png", "text");
  EXPECT_EQ(Picture::load("missing.png"), nullptr);
  EXPECT_EQ(Picture::load("text.png"), nullptr);

  Drawn drawn;
  const std::shared_ptr<Picture> small = Picture::load("small.png");
  const std::shared_ptr<Picture> large = Picture::load("large.webp");
  EXPECT_EQ(large->size(), (Vec2{600, 400}));
  drawn.canvas.picture(*small, {{0, 0}, {8, 4}});
  drawn.canvas.picture(*large, {{0, 10}, {60, 40}});
  // Shows the canvas as often as its window would until the large one has come.
  const auto show = [&] {
    const int changes = drawn.canvas.changes();
    drawn.show();
    EXPECT_GT(drawn.at(1, 1), 0xfa0000u);
    for (int wait = 0; drawn.canvas.changes() == changes && wait < 1000; ++wait) {
      SystemClock().sleep(10'000);
    }
    drawn.show();
    EXPECT_EQ(drawn.at(30, 30), 0x0000ffu);
  };
  show();
  drawn.lose_memory();
  show();
}
