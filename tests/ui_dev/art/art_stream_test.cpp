#include "ui_dev/art/art_stream.h"

#include "core/log.h"
#include "engine/testing/player.h"
#include "ui_dev/art/streamed_art.h"

namespace {

class ArtStreamTest : public StreamedArtTest {
 protected:
  ArtStreamTest() {
    log_ = Log::redirect([this](Log::Level, const std::string& line) { logged_ += line + "\n"; });
  }
  ~ArtStreamTest() override { Log::redirect(log_); }

  std::string pending() const {
    const auto& scripts = world_.page.scripts;
    return scripts.empty() ? "" : scripts.back().substr(scripts.back().rfind('=') + 1);
  }

  Stage stage_;
  Player player_{stage_};
  Log::Sink log_;
  std::string logged_;
};

TEST_F(ArtStreamTest, APictureHasItsSizeAtOnceAndFillsInLater) {
  add_small("a.png");
  add("corner.png", Object{{"atlas", "a.png"}, {"region", Value::array({0, 0, 4, 2})}});
  const auto early = ArtStream::texture("a.png");  // before anybody fetches
  EXPECT_EQ(early->size(), (Vec2{8, 4}));
  const auto corner = ArtStream::texture("corner.png");
  EXPECT_EQ(corner->size(), (Vec2{4, 2}));
  stage_.add<ArtStream>();
  EXPECT_EQ(ArtStream::texture("a.png"), early);
  EXPECT_FALSE(early->ready());
  EXPECT_EQ(pending(), "\"1\"");
  frames(4);
  EXPECT_TRUE(early->ready());
  EXPECT_TRUE(corner->ready());
  EXPECT_EQ(pending(), "\"0\"");
  EXPECT_EQ(world_.http.asked.size(), 1u);
  EXPECT_EQ(player_.read(), "");
  EXPECT_EQ(logged_, "");
}

TEST_F(ArtStreamTest, ThreeDownloadsRunAtOnceAndOnlyForWhatIsShown) {
  std::vector<std::shared_ptr<Picture>> shown;
  for (const char* const path : {"a.png", "b.png", "c.png", "d.png", "e.png", "f.png"}) {
    add_small(path);
  }
  stage_.add<ArtStream>();
  for (const char* const path : {"a.png", "b.png", "c.png", "d.png", "e.png"}) {
    shown.push_back(ArtStream::texture(path));
  }
  ArtStream::texture("f.png");
  frames(1);
  EXPECT_EQ(world_.http.asked, (std::vector<std::string>{"a.png", "b.png", "c.png"}));
  frames(6);
  EXPECT_EQ(world_.http.asked.size(), 5u);
  EXPECT_EQ(pending(), "\"0\"");
}

TEST_F(ArtStreamTest, WhatIsNotThePictureFailsUntilThePlayerAsksAgain) {
  const std::string hash = Sha256::hex(file_);
  const struct {
    const char* path;
    HttpAnswer answer;
    std::string sha256;
    int width;
    const char* fault;
  } kCases[] = {
      {"304.png", {304, ""}, hash, 8, "HTTP 304"},
      {"206.png", {206, file_}, hash, 8, "HTTP 206"},
      {"404.png", {404, file_}, hash, 8, "HTTP 404"},
      {"none.png", {0, ""}, hash, 8, "HTTP 0"},
      {"other.png", {200, file_ + " "}, hash, 8, "SHA-256 mismatch"},
      {"text.png", {200, "text"}, Sha256::hex("text"), 8, "invalid WebP"},
      {"wide.png", {200, file_}, hash, 9, "image dimensions mismatch"},
  };
  for (const auto& [path, answer, sha256, width, fault] : kCases) {
    add(path, Object{{"url", path}, {"sha256", sha256}, {"width", width}, {"height", 4}});
    world_.http.answers[path] = answer;
  }
  stage_.add<ArtStream>();
  for (const auto& one : kCases) {
    logged_.clear();
    auto picture = ArtStream::texture(one.path);
    frames(4);
    EXPECT_NE(logged_.find(one.fault), std::string::npos) << one.path << logged_;
    EXPECT_FALSE(picture->ready());
    EXPECT_EQ(player_.read(), "text_code_ui_art_notice_failed\n[text_code_ui_art_notice_retry]\n");
    const size_t asked = world_.http.asked.size();
    ArtStream::texture(one.path);
    frames(4);
    EXPECT_EQ(world_.http.asked.size(), asked);
    picture = nullptr;
    frames(1);
    EXPECT_EQ(player_.read(), "");  // nobody misses it any more
  }
  const auto picture = ArtStream::texture("404.png");
  frames(4);
  world_.http.answers["404.png"] = {200, file_};
  EXPECT_TRUE(player_.press("text_code_ui_art_notice_retry"));
  frames(4);
  EXPECT_TRUE(picture->ready());
  EXPECT_EQ(player_.read(), "");
}

TEST_F(ArtStreamTest, ALongWaitIsToldAndEnds) {
  struct SlowHttp : Http {
    Task<HttpAnswer> get(std::string, size_t) override {
      const std::shared_ptr<int> line = line_;
      co_await seconds(100);
      co_return HttpAnswer{404, ""};
    }
    std::shared_ptr<int> line_ = std::make_shared<int>();
  } slow;
  host().http = &slow;
  add_small("a.png");
  stage_.add<ArtStream>();
  const auto picture = ArtStream::texture("a.png");
  frames(6, 0.1);
  EXPECT_EQ(player_.read(), "");
  frames(2, 0.1);
  EXPECT_EQ(player_.read(), "text_code_ui_art_notice_loading\n");
  EXPECT_EQ(slow.line_.use_count(), 2);
  frames(46, 1);
  EXPECT_EQ(slow.line_.use_count(), 1);  // the request was given up
  EXPECT_EQ(player_.read(), "text_code_ui_art_notice_failed\n[text_code_ui_art_notice_retry]\n");
}

TEST_F(ArtStreamTest, TheNextOneTakesOverWhatWasNotDone) {
  add_small("a.png");
  auto& first = stage_.add<ArtStream>();
  const auto picture = ArtStream::texture("a.png");
  frames(1);
  first.take_out();
  frames(3);
  EXPECT_FALSE(picture->ready());
  stage_.add<ArtStream>();
  frames(4);
  EXPECT_TRUE(picture->ready());
}

// A sheet that is cut out of itself shows nothing, and one that left the memory comes back from its
// file without a second download.
TEST_F(ArtStreamTest, PicturesComeBackWithoutADownload) {
  add("a.png", Object{{"atlas", "b.png"}, {"region", Value::array({0, 0, 1, 1})}});
  add("b.png", Object{{"atlas", "a.png"}, {"region", Value::array({0, 0, 1, 1})}});
  EXPECT_EQ(ArtStream::texture("a.png"), nullptr);
  EXPECT_EQ(logged_, "Artwork is cut out of itself: a.png\n");
  std::vector<std::string> paths;
  for (char name = 'c'; name < 'q'; ++name) add_small(paths.emplace_back(1, name));
  forget();
  stage_.add<ArtStream>();
  for (const std::string& path : paths) {
    const auto picture = ArtStream::texture(path);
    frames(4);
  }
  EXPECT_EQ(world_.http.asked.size(), 14u);
  EXPECT_TRUE(ArtStream::texture("c")->ready());
  EXPECT_EQ(world_.http.asked.size(), 14u);
}

TEST_F(ArtStreamTest, OtherBuildsReadTheirPackage) {
  add_small("a.png");
  host().tags = {"web"};
  EXPECT_FALSE(ArtStream::exists("a.png"));
  EXPECT_EQ(ArtStream::texture("a.png"), nullptr);
  world_.resources.write("b.png", file_);
  const auto picture = ArtStream::texture("b.png");
  EXPECT_EQ(picture->size(), (Vec2{8, 4}));
  EXPECT_EQ(ArtStream::texture("b.png"), picture);
}

}  // namespace
