#pragma once

#include <functional>
#include <memory>
#include <set>
#include <string>

#include "console/kept_content.h"
#include "console/testing/run_names.h"
#include "console/testing/run_texts.h"
#include "core/disk_files.h"
#include "core/failure.h"
#include "core/testing/failing_files.h"
#include "core/testing/test_host.h"
#include "services/saves/save_service.h"
#include "services/saves/testing/played.h"

// A game for a test: content, a player's folder and a run in it.
//
//   TestGame game;
//   game.begin(played::run_on_day(9));
//   ExplorationService service(&game.saves(), &game.content());
//   EXPECT_TRUE(finish(service.set_equipped_skills(skills)).flag("ok"));
//   EXPECT_EQ(game.run()["chapter1"]["prince"]["equipped_skill_ids"], skills);
//
// It refuses to save a run that has a misspelt name or, with the game's own content, a text without
// English, and tells where.
class TestGame {
 public:
  // With the game's own content, or with a smaller one for tests.
  explicit TestGame(const std::string& content = "content");
  ~TestGame();

  // Goes on with a run and a profile that plays it.
  void begin(const Value& run);

  static const ContentDB& content() { return KeptObject<ContentDB>::get(); }
  SaveService& saves() { return *saves_; }
  // The run as the next command would find it.
  Value run();

  // The game is closed and started again: only the files are left. What worked with `saves` has to
  // go first.
  void restart();
  // Saves from now on by another service. With the one of the game, only mornings outlast a
  // restart.
  template <class Saves>
  void save_with() {
    make_saves_ = [this] { return std::make_unique<Noting<Saves>>(*this); };
    restart();
  }

  // Plays on to an end, and then again and again from the same files, each time with the program
  // ended in the middle of another save, or of another file operation, and started anew. Answers
  // what went otherwise than without an interruption, as texts.
  //
  // `play` makes its own services, goes on from whatever run it finds, and answers what must be the
  // same in the end.
  enum class EndAt { kSave, kFileOperation };
  Value interrupt(const std::function<Value()>& play, EndAt at = EndAt::kFileOperation);

 private:
  // Notes when it saves, and looks at what.
  template <class Saves>
  class Noting : public Saves {
   public:
    explicit Noting(TestGame& game) : Saves("phase1"), game_(game) {}
    ~Noting() override { this->end_tasks(); }

   protected:
    Task<Value> _save_serialized(std::string kind, Value state,
                                 std::string injected_failure) override {
      game_.saves_begun_.insert(game_.files_.operations() + 1);
      const std::string misspelt = kind == "run" ? RunNames::find_misspelt(state) : "";
      if (!misspelt.empty()) co_return failure("misspelt", misspelt);
      const std::string untranslated =
          kind == "run" && game_.is_own_content_ ? RunTexts::find_untranslated(state) : "";
      if (!untranslated.empty()) co_return failure("untranslated", untranslated);
      co_return co_await Saves::_save_serialized(kind, state, injected_failure);
    }

   private:
    TestGame& game_;
  };

  static const Files* use_content(const std::string& folder);
  bool ends_at(int operation, const std::function<Value()>& play);

  const bool is_own_content_;
  const Files* const content_files_;
  const std::string folder_;
  DiskFiles disk_;
  FailingFiles files_;
  TestHost world_;
  std::function<std::unique_ptr<SaveService>()> make_saves_;
  std::unique_ptr<SaveService> saves_;
  std::set<int> saves_begun_;  // at these file operations
};
