/*
 * Counts heap allocations through the sanitizer's hooks, to check that an idle frame makes none
 * and that a running animation makes none after its first frame. One frame is advanced and drawn
 * before counting, so that the cost of building the page stays out.
 */
#include <gtest/gtest.h>
#include <sanitizer/allocator_interface.h>

#include "core/disk_files.h"
#include "core/loop.h"
#include "core/testing/test_host.h"
#include "engine/control/stage.h"
#include "engine/gallery/gallery.h"

namespace {

// Global because the hooks are plain function pointers, whose lambdas cannot capture.
int allocations = 0;

TEST(FrameCostTest, AFrameWithoutAChangeAllocatesNothingAndShowsNothingNew) {
  TestHost world;
  const DiskFiles resources("build/sanitized/resources");
  host().resources = &resources;
  Stage stage;
  Gallery& gallery = stage.add<Gallery>();
  gallery.open(Gallery::page_count() - 1);
  Canvas canvas;
  canvas.clear(1);
  loop().advance(0.016);
  EXPECT_TRUE(stage.needs_drawing());
  stage.draw(canvas);

  // Static, so repeating the test in one process does not count each allocation twice.
  static const int installed = __sanitizer_install_malloc_and_free_hooks(
      [](const volatile void*, size_t) { ++allocations; }, [](const volatile void*) {});
  ASSERT_GT(installed, 0);
  allocations = 0;
  loop().advance(0.016);
  EXPECT_EQ(allocations, 0);
  EXPECT_FALSE(stage.needs_drawing());

  // An animation only needs room for the new picture once.
  gallery.animate().to(kShift, {0, 9}, 1).to(kShift, {}, 1).forever();
  for (int frame = 0; frame < 2; ++frame) {
    // Reset in both rounds, so the check after the loop judges the second frame alone.
    allocations = 0;
    loop().advance(0.016);
    EXPECT_TRUE(stage.needs_drawing());
    canvas.clear(1);
    stage.draw(canvas);
  }
  EXPECT_EQ(allocations, 0);
}

}  // namespace
