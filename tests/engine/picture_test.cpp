#include "engine/draw/picture.h"

#include <gtest/gtest.h>

#include "core/disk_files.h"
#include "core/loop.h"
#include "core/testing/test_host.h"

namespace {

// A picture of eight by four pixels: the left half red, the right one blue and half transparent.
std::string file(const std::string& name) {
  return DiskFiles("tests/engine/files").read(name).text;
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

TEST(Picture, LoadsOneInEachFrame) {
  TestHost world;
  world.resources.write("a.png", file("halves.png"));
  world.resources.write("b.png", file("halves.png"));
  std::vector<std::shared_ptr<Picture>> loaded;
  TaskOwner owner;
  for (const char* const name : {"a.png", "b.png", "missing.png"}) {
    start(&owner,
          [&loaded, name]() -> Task<> { loaded.push_back(co_await Picture::load_later(name)); });
  }
  for (size_t frame = 0; frame < 3; ++frame) {
    EXPECT_EQ(loaded.size(), frame);
    loop().advance(0.01);
  }
  ASSERT_EQ(loaded.size(), 3u);
  EXPECT_EQ(loaded[1]->size(), (Vec2{8, 4}));
  EXPECT_EQ(loaded[2], nullptr);
}
