/*
 * Runs a game on a folder of its own and replays it with the program ended at chosen file
 * operations. Services are made by make_saves_ and replaced by restart, so that what outlasts a
 * restart has to come from the files. interrupt plays once undisturbed for the expected answer,
 * then lets a forked child end early and plays on from the files it left.
 */
#include "console/testing/test_game.h"

#include <sys/wait.h>
#include <unistd.h>
#include <tuple>

#include <filesystem>

#include "console/chosen_content.h"
#include "core/finish.h"
#include "core/json.h"
#include "core/log.h"
#include "services/saves/save_root.h"

namespace {

// SIGALRM ends a child that takes longer, so a hanging play is told as an error instead of
// blocking the test.
constexpr unsigned kLongestSeconds = 60;
constexpr char kOwnContent[] = "content";

// A folder that nobody else uses, in memory, where flushing takes no time.
std::string new_folder() {
  static int count = 0;
  return "/dev/shm/test_game_" + std::to_string(getpid()) + "_" + std::to_string(++count);
}

void copy_folder(const std::string& from, const std::string& to) {
  std::filesystem::remove_all(to);
  std::filesystem::copy(from, to, std::filesystem::copy_options::recursive);
}

}  // namespace

TestGame::TestGame(const std::string& content)
    : is_own_content_(content == kOwnContent),
      content_files_(use_content(content)),
      folder_(new_folder()),
      disk_(folder_),
      files_(disk_) {
  // save_with makes a service at once, so the folder and the host's files have to be there before
  // it.
  std::filesystem::create_directories(folder_);
  host().resources = content_files_;
  host().user_files = &files_;
  save_with<SaveService>();
}

TestGame::~TestGame() {
  // The service ends its tasks when it goes, and they may still need the folder.
  saves_.reset();
  std::filesystem::remove_all(folder_);
}

const Files* TestGame::use_content(const std::string& folder) {
  const Value errors = ChosenContent::use(folder, true);
  if (!errors.empty()) Log::error("no content for the test: " + Json::write(errors));
  return host().resources;
}

void TestGame::begin(const Value& run) {
  for (const Value& document : {played::profile_of(run), run}) {
    const Value saved = finish(saves_->save(document.text("state_kind"), document));
    if (!saved.flag("ok")) Log::error("the test cannot begin: " + Json::write(saved));
  }
}

Value TestGame::run() {
  return finish(saves_->load("run"))["document"];
}

void TestGame::restart() {
  saves_.reset();
  // Forgets what this process remembers of the save root, as a new program would.
  SaveRoot::of(files_.absolute("phase1")) = SaveRoot();
  saves_ = make_saves_();
}

Value TestGame::interrupt(const std::function<Value()>& play, EndAt at) {
  const std::string start = folder_ + "_start";
  restart();
  copy_folder(folder_, start);
  saves_begun_.clear();
  files_.fail_at(0, FailingFiles::Fault::kProcessEnd);
  const Value expected = play();

  std::set<int> ends;
  // Gathered before the first replay, since further plays add to saves_begun_ and to the counted
  // operations.
  for (int operation = 1; operation <= files_.operations(); ++operation) {
    if (at == EndAt::kFileOperation || saves_begun_.contains(operation)) ends.insert(operation);
  }
  Value errors = Value::array();
  for (const int operation : ends) {
    const std::string when = "ended at file operation " + std::to_string(operation) + ": ";
    copy_folder(start, folder_);
    restart();
    if (!ends_at(operation, play)) errors.push(when + "the program went on or hung");
    // The child changed the folder, while this process still holds the service from before the
    // fork.
    restart();
    const Value end = play();
    if (end != expected)
      errors.push(when + Json::write(end) + " instead of " + Json::write(expected));
  }
  std::filesystem::remove_all(start);
  return errors;
}

// Plays in a program of its own, which ends at a file operation. Tells whether it did.
bool TestGame::ends_at(int operation, const std::function<Value()>& play) {
  const pid_t program = fork();
  if (program == 0) {
    alarm(kLongestSeconds);
    files_.fail_at(operation, FailingFiles::Fault::kProcessEnd);
    std::ignore = play();
    // Leaves without running destructors, so the child neither removes the shared folder nor goes
    // on with the test. Status 0 tells that the play was not cut short.
    std::_Exit(0);
  }
  int status = 0;
  waitpid(program, &status, 0);
  return WIFEXITED(status) && WEXITSTATUS(status) == FailingFiles::kEndStatus;
}
