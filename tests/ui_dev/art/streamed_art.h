#pragma once

#include <gtest/gtest.h>

#include "core/disk_files.h"
#include "core/json.h"
#include "core/loop.h"
#include "core/sha256.h"
#include "core/testing/test_host.h"
#include "engine/control/stage.h"
#include "services/text/display_locale.h"
#include "ui_dev/art/art_stream.h"
#include "ui_dev/art/phase8_art.h"

// A browser version whose pictures are fetched. Those that a test names exist; where it doesn't say
// what is in a file, the picture is 1000 by 1000.
class StreamedArtTest : public testing::Test {
 protected:
  StreamedArtTest() {
    host().tags = {"web", "asset_streaming"};
    for (const char* const folder : {"content", "src/ui_dev"}) world_.resources.make_folder(folder);
    DisplayLocale::set_language("zh");
  }
  ~StreamedArtTest() override { DisplayLocale::forget_language(); }

  void add(const std::string& path, const Value& entry) {
    textures_.set(path, entry);
    world_.resources.write("content/art_streams.json",
                           Json::write(Object{{"textures", textures_}}));
  }
  // A picture of eight by four pixels.
  void add_small(const std::string& path) {
    add(path, Object{{"url", path}, {"sha256", Sha256::hex(file_)}, {"width", 8}, {"height", 4}});
    world_.http.answers[path] = {200, file_};
  }
  void add_art(const std::string& name) {
    add(Phase8Art::ROOT + name,
        Object{{"url", name}, {"sha256", ""}, {"width", 1000}, {"height", 1000}});
  }

  // Has everything looked up anew.
  static void forget() { host().number = Host::latest_number++; }

  static void frames(int count, double seconds = 0.01) {
    for (int i = 0; i < count; ++i) loop().advance(seconds);
  }

  TestHost world_;
  const std::string file_ = DiskFiles("tests/engine/files").read("halves.webp").text.as_text();
  Value textures_ = Object{};
};
