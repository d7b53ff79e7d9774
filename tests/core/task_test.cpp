/*
 * Checks tasks written as coroutines: when they run, how they end and who ends with them. A
 * Service owns tasks, a Lease inside a task counts itself in held and writes into the service's
 * notes when it goes, and released keeps the order of releases and deletions in one string. The
 * tests block tasks on an Answer, then give a value, delete an owner or drop the Answer, and move
 * on with loop().advance. Crowd mixes these in random order.
 */
#include "core/task.h"

#include <gtest/gtest.h>

#include <memory>
#include <random>
#include <string>
#include <vector>

#include "core/answer.h"
#include "core/finish.h"
#include "core/log.h"
#include "core/loop.h"
#include "core/testing/test_host.h"
#include "core/wait.h"

namespace {

// A service that notes what its tasks do. The notes lie on the heap, so that the address sanitizer
// sees any touch after the service has gone.
class Service : public TaskOwner {
 public:
  // Held by a task; its release needs the service to be whole.
  struct Lease {
    Lease(Service* service, std::string name) : service(service), name(std::move(name)) { ++held; }
    Lease(const Lease&) = delete;
    ~Lease() {
      // Writes to the service first, which must still exist; released and held are static and can
      // be read after it has gone.
      service->notes.push_back("released " + name);
      released += name;
      --held;
    }
    Service* service;
    std::string name;
  };

  // The dot marks when the destructor's body runs. In "self." the lease went before it, while the
  // service was still whole.
  ~Service() override { released += "."; }

  Task<int> add(int a, int b) { co_return a + b; }

  Task<std::string> wait_for(Answer<std::string>* answer, std::string name) {
    Lease lease(this, name);
    std::string text = co_await *answer;
    notes.push_back(text);
    co_return text;
  }

  Task<std::string> ask(Service* other, Answer<std::string>* answer, std::string name) {
    Lease lease(this, name);
    std::string text = co_await other->wait_for(answer, name + "'s");
    notes.push_back(text);
    co_return text;
  }

  Task<> delete_from_inside(std::unique_ptr<Service>* holder, Answer<>* never) {
    Lease lease(this, "self");
    // Deletes the owner from within its own running task. The note after it needs the object
    // whole, and the wait after that is where the task ends.
    holder->reset();
    notes.push_back("still whole");
    co_await *never;
    ADD_FAILURE() << "a deleted object's task went on";
  }

  std::vector<std::string> notes;

  static inline int held = 0;
  static inline std::string released;
};

// A task without an owner.
Task<int> count_down(int steps) {
  if (steps > 0) co_return 1 + co_await count_down(steps - 1);
  co_await next_frame();
  co_return 0;
}

Task<int> count_one_by_one(int steps) {
  int sum = 0;
  // This task never waits, so the loop below tries the other shape: a million short tasks that
  // finish at once, one after another.
  const auto one = []() -> Task<int> { co_return 1; };
  for (int step = 0; step < steps; ++step) sum += co_await one();
  co_return sum;
}

class TaskTest : public testing::Test {
 protected:
  // released is static and would otherwise carry over the text of the test before.
  void SetUp() override { Service::released.clear(); }
  void TearDown() override { EXPECT_EQ(Service::held, 0); }

  TestHost world_;
};

TEST_F(TaskTest, RunsAtOnceUntilItsFirstWaitAndAnswers) {
  Service service;
  Answer<std::string> answer;
  std::string order;
  // The sum needs no wait and stands before the first bar. Giving the answer does not run the
  // waiter on the spot: x comes only with the next advance, behind the second bar.
  start(&service, [&]() -> Task<> {
    order += std::to_string(co_await service.add(1, 2));
    order += co_await service.wait_for(&answer, "a");
  });
  order += "|";
  loop().advance(0);
  answer.give("x");
  answer.give("y");  // too late
  order += "|";
  loop().advance(0);
  EXPECT_EQ(order, "3||x");
  EXPECT_EQ(finish(service.wait_for(&answer, "b")), "x");
}

TEST_F(TaskTest, MillionsOfWaitsTakeNoStack) {
  EXPECT_EQ(finish(count_down(1000000)), 1000000);
  EXPECT_EQ(finish(count_one_by_one(1000000)), 1000000);

  Service service;
  start(&service, count_down(1000000));
  // Ends the chain while all its levels are still waiting, so taking it down must not use the
  // stack level by level either.
  service.end_tasks();
  EXPECT_FALSE(service.has_tasks());
}

TEST_F(TaskTest, EndsWithItsOwnerAndTakesAlongWhoWaitsForIt) {
  Service screen;
  auto world = std::make_unique<Service>();
  Answer<std::string> answer;
  start(screen.ask(world.get(), &answer, "screen"));
  EXPECT_EQ(Service::held, 2);
  // The inner lease goes first, then that of the task waiting for it, and only then the service
  // itself. The screen lives on, but its notes show that its task did not.
  world.reset();
  EXPECT_EQ(Service::released, "screen'sscreen.");
  answer.give("late");
  loop().advance(0);
  EXPECT_EQ(screen.notes, std::vector<std::string>{"released screen"});
}

TEST_F(TaskTest, ACommandGoesOnWhenOnlyWhoAskedIsGone) {
  auto screen = std::make_unique<Service>();
  Service world;
  Answer<std::string> answer;
  start(screen->ask(&world, &answer, "screen"));
  // Deleting the one who asked ends only its own task. The world's task keeps its lease, takes the
  // answer later and writes both notes.
  screen.reset();
  EXPECT_EQ(Service::released, "screen.");
  answer.give("saved");
  loop().advance(0);
  EXPECT_EQ(world.notes, (std::vector<std::string>{"saved", "released screen's"}));
}

TEST_F(TaskTest, AnObjectDeletedByItsOwnTaskStaysWholeUntilTheNextWait) {
  Answer<> never;
  auto service = std::make_unique<Service>();
  start(service->delete_from_inside(&service, &never));
  EXPECT_EQ(Service::released, "self.");

  // The same with others that wait for the task, of which one has the same owner.
  Service::released.clear();
  Service outer;
  service = std::make_unique<Service>();
  // Kept as a plain pointer because the holder is emptied while the tasks run.
  Service* const inner = service.get();
  start(&outer, [&, inner]() -> Task<> {
    Service::Lease lease(&outer, "outer");
    co_await [](Service* inner, std::unique_ptr<Service>* holder, Answer<>* never) -> Task<> {
      Service::Lease lease(inner, "between");
      co_await inner->delete_from_inside(holder, never);
    }(inner, &service, &never);
  });
  // The leases go from the innermost task outwards. The one named between writes to the deleted
  // service, so it too must go before the dot.
  EXPECT_EQ(Service::released, "selfbetweenouter.");
}

TEST_F(TaskTest, ATaskThatNeverBeganReleasesWhatItWasGiven) {
  auto given = std::make_shared<int>(1);
  const auto keep = [](std::shared_ptr<int> kept) -> Task<> {
    ADD_FAILURE() << "it ran";
    co_await next_frame();
    kept.reset();
  };
  { Task<> dropped = keep(given); }
  // Calling a coroutine copied the pointer into the task. A count of 1 shows that dropping the
  // task freed that copy, though the body never ran.
  EXPECT_EQ(given.use_count(), 1);

  // One whose owner goes first never begins, and who would wait for it ends.
  auto service = std::make_unique<Service>();
  Task<int> orphan = service->add(1, 2);
  Task<int> started = service->add(1, 2);
  service.reset();
  start(std::move(started));
  bool went_on = false;
  Service asking;
  start(&asking, [&]() -> Task<> {
    Service::Lease lease(&asking, "asking");
    co_await std::move(orphan);
    went_on = true;
  });
  EXPECT_FALSE(went_on);
  // The dot comes first because the service went before anyone waited for its task; the one who
  // asks then ends at its wait.
  EXPECT_EQ(Service::released, ".asking");
}

TEST_F(TaskTest, AnAnswerThatCanNoLongerComeEndsWhoWaits) {
  Service service;
  {
    Answer<std::string> given;
    Answer<std::string> dropped;
    start(service.wait_for(&given, "given"));
    start(service.wait_for(&dropped, "dropped"));
    // The answer with a value may be destroyed before its waiter goes on: the value is still
    // delivered at the next advance. The waiter of the other ends as soon as that answer is gone.
    given.give("value");
  }
  EXPECT_EQ(Service::released, "dropped");
  loop().advance(0);
  EXPECT_EQ(Service::released, "droppedgiven");
}

TEST_F(TaskTest, FinishGivesUpAndTellsTheLog) {
  std::string told;
  const Log::Sink before =
      Log::redirect([&](Log::Level, const std::string& text) { told += text; });
  Answer<int> never;
  const auto ask = [](Answer<int>* answer) -> Task<int> { co_return co_await *answer; };
  // finish returns the empty value of the type, here 0, when it gives up, so only the log tells
  // this from a real 0.
  EXPECT_EQ(finish(ask(&never)), 0);
  EXPECT_NE(told, "");
  Log::redirect(before);
}

// Tasks of many objects wait for each other, start others and delete objects, their own included,
// in random order. The address sanitizer watches; here it counts that everything held is released.
class Crowd {
 public:
  // The seed fixes the sequence of picks, so a seed that fails can be run again.
  explicit Crowd(unsigned seed) : random_(seed) {}

  void run() {
    for (int i = 0; i < 8; ++i) members_.push_back(std::make_unique<Member>(this));
    for (int frame = 0; frame < 300; ++frame) {
      const int slot = pick(8);
      if (!members_[slot]) members_[slot] = std::make_unique<Member>(this);
      start(members_[slot]->wander(4));
      if (pick(4) == 0) members_[pick(8)].reset();
      // Replacing the answer destroys the old one and ends whoever still waits for it.
      if (pick(3) == 0) answer_ = std::make_unique<Answer<int>>();
      if (pick(3) == 0) answer_->give(frame);
      loop().advance(0.01);
    }
    // Emptied slot by slot while the vector still stands, because a Held that is released here may
    // pick and reset another slot.
    for (auto& member : members_) member.reset();
  }

  int steps = 0;

 private:
  class Member : public TaskOwner {
   public:
    // Forty letters are more than the usual std::string keeps inside itself, so touch writes to
    // the heap.
    explicit Member(Crowd* crowd) : crowd_(crowd), name_(40, 'x') {}

    Task<int> wander(int depth) {
      struct Held {
        explicit Held(Member* member) : member(member) { ++Service::held; }
        ~Held() {
          member->touch();
          --Service::held;
          // One release in forty deletes a member, so deletions also happen in the middle of
          // taking tasks down.
          if (member->crowd_->pick(40) == 0)
            member->crowd_->members_[member->crowd_->pick(8)].reset();
        }
        Member* member;
      } held(this);
      for (int step = crowd_->pick(5); step >= 0; --step) {
        ++crowd_->steps;
        // May be null or this very member. It is read anew each round and used before a wait,
        // since a wait can outlast it.
        Member* const other = crowd_->members_[crowd_->pick(8)].get();
        switch (crowd_->pick(9)) {
          case 0:
            co_await next_frame();
            break;
          case 1:
            co_await seconds(0.01 * crowd_->pick(5));
            break;
          case 2:
            touch(co_await *crowd_->answer_);
            break;
          case 3:
          case 4:
            // The depth falls with each nested call, from 4 down to 0, which bounds how far tasks
            // can breed.
            if (other && depth > 0) touch(co_await other->wander(depth - 1));
            break;
          case 5:
            if (other && depth > 0) start(other->wander(depth - 1));
            break;
          case 6:
            // May delete this member too. The touch after the switch then relies on the object
            // staying whole until the next wait.
            crowd_->members_[crowd_->pick(8)].reset();
            break;
          case 7:
            if (depth > 0) touch(co_await without_owner(this, depth - 1));
            break;
          case 8:
            if (other) other->end_tasks();
            break;
        }
        touch();
      }
      co_return depth;
    }

    static Task<int> without_owner(Member* waiting, int depth) {
      const int result = co_await waiting->wander(depth);
      waiting->touch();
      co_return result;
    }

    void touch(int number = 0) { name_[static_cast<size_t>(number) % name_.size()] = 'y'; }

   private:
    Crowd* crowd_;
    std::string name_;
  };

  // Gives 0 to count - 1; count must be above zero, as it divides.
  int pick(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }

  std::mt19937 random_;
  std::vector<std::unique_ptr<Member>> members_;
  std::unique_ptr<Answer<int>> answer_ = std::make_unique<Answer<int>>();
};

TEST_F(TaskTest, NothingIsTouchedAfterItsEndWhateverTheOrder) {
  int steps = 0;
  for (unsigned seed = 0; seed < 200; ++seed) {
    Crowd crowd(seed);
    crowd.run();
    steps += crowd.steps;
    ASSERT_EQ(Service::held, 0) << "seed " << seed;
  }
  // Guards against a test that passes because little happened: 200 runs have to average more than
  // 500 steps.
  EXPECT_GT(steps, 100000);
}

}  // namespace
