#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "ui_dev/game_screen/game_screen.h"

// Services that do nothing but tell what they were asked for. They show the run and the profile
// that the test gives them.
class SampleServices : public GameServices {
 public:
  SampleServices();
  ~SampleServices() override { end_tasks(); }

  Value open() override { return Object{{"ok", true}}; }
  const ContentDB& content() const override { return content_; }
  Task<Value> open_profile(bool) override { return answer({"MetaCycleService.initialize"}); }
  Task<Value> check_storage() override { co_return storage; }
  Task<Value> answer(Command command) override;
  Value project(const Value& run) const override;

  // As at the beginning of a first journey, after its opening talk.
  Value run;
  Value cycle;
  ScreenState state;                     // what the screen knows at first
  Value storage = Object{{"ok", true}};  // see `check_storage`
  std::map<std::string, Value> answers;  // to some commands; the others just succeed
  std::vector<std::string> asked;        // name and arguments of each command

 private:
  const ContentDB& content_;
};

// A moment of the game that shows one of its pages.
struct SamplePage {
  const char* name;  // of the page in the table of those that can be due
  void (*prepare)(SampleServices& game);

  static const std::vector<SamplePage>& all();
  // The game at the moment with that name; nothing if there is none.
  static std::unique_ptr<SampleServices> at(const std::string& name);
};
