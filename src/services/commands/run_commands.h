#pragma once

#include <functional>
#include <initializer_list>
#include <optional>
#include <string>

#include "core/task.h"
#include "core/value.h"
#include "services/content/content_db.h"
#include "services/saves/save_service.h"
#include "sim/rng/rng_service.h"

// The frame of every service through which the player changes his run. A command is its name and
// one plain rule:
//
//   Task<Value> Chapter1Service::open_dialogue(std::string speaker_id) {
//     return change_run([=, this](Value& run) {
//       return SpeakerTalks::open_dialogue(*content_, run, speaker_id);
//     });
//   }
//
// The rule changes the run that it is given and answers {ok: true}, with what else the command is
// to tell, or a failure. After a failure nothing is saved: the run and its random streams are as
// they were. Otherwise the command saves the run, unless the rule has left it untouched, and
// answers `_response` of the saved run.
//
// A rule is a function over documents in a folder below, where tests and other rules can call it.
// It knows nothing of saving and never waits. Capture by value: the rule runs after a wait.
//
// A command that needs several saves is a task of its own that goes on with what the first one has
// saved:
//
//   Task<Value> Chapter1Service::_resolve_non_battle_choice(Value run) {
//     const Value resolved = co_await take_step(
//         [this](Value& run) { return EventChoices::resolve(*content_, run); }, run);
//     if (!resolved.flag("ok")) co_return resolved;
//     co_return co_await _finalize_day_if_ready(resolved["document"]);
//   }
class RunCommands : public TaskOwner {
 public:
  // What the commands work with must outlive them; they refuse to work without it.
  explicit RunCommands(SaveService* save_service = nullptr, const ContentDB* content = nullptr)
      : save_service_(save_service), content_(content) {}

  void configure(SaveService* save_service, const ContentDB* content) {
    save_service_ = save_service;
    content_ = content;
  }

 protected:
  using Rule = std::function<Value(Value& run)>;
  // One that draws: the streams stand where the run has left them, and the run keeps where the rule
  // leaves them.
  using DrawingRule = std::function<Value(Value& run, RngService& rng)>;

  // Loads the run, unless one is given, and has a rule change it.
  Task<Value> change_run(Rule rule, Value run = {});
  Task<Value> change_run(DrawingRule rule, Value run = {});
  // The same for a command that goes on from there: {ok, document}, and what the rule has to tell.
  Task<Value> take_step(Rule rule, Value run = {});
  Task<Value> take_step(DrawingRule rule, Value run = {});
  // What a command answers that ends with this step.
  Value answer_of(Value step) const;

  // Runs a command that no other of this kind may interrupt; a second one is refused at once as
  // "command_busy", with that message. The lock goes with the command, however it ends.
  Task<Value> alone(std::string busy_message, Task<Value> command);
  bool is_locked() const { return is_locked_; }

  // {ok, document}: the run as all commands and queries see it.
  Task<Value> _load_run();
  // {ok, document}: the run as it was saved, with the receipt of what was done in it.
  Task<Value> _save_document(Value run);
  // Fights the battle that a request describes, or ends the one that the run already holds. Answers
  // as `BattleSessionService` does.
  Task<Value> fight_battle(Value run, Value request = {});
  // The random streams of a run; none when they are damaged.
  static std::optional<RngService> _rng_from_run(const Value& run);

  // What a service does first with a run that was loaded, such as finding it closed to commands or
  // repairing it: {ok, document}.
  virtual Value open_run(Value run) const { return Object{{"ok", true}, {"document", run}}; }
  // An answer with more to tell, unless it is a failure.
  static Value with(Value answer, std::initializer_list<Member> members);

  // What the screen is told of a run.
  virtual Value _response(const Value& run) const = 0;

  SaveService* save_service_;
  const ContentDB* content_;

 private:
  Value prepare(Value run) const;

  bool is_locked_ = false;
};
