/*
 * Checks the life of nodes in a tree: entering, leaving, freeing, scenes, notes, signals, pauses
 * and animations. Most tests build nodes below one root, advance the loop by hand and compare a
 * string in which callbacks have written their order. The last one lets nodes free and move each
 * other at random from their own callbacks, for a memory checker to watch.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "core/loop.h"
#include "core/task.h"
#include "core/wait.h"
#include "engine/tree/root.h"
#include "engine/tree/scenes.h"
#include "engine/tree/signal.h"

namespace {

// Notes what happens to it.
class Noting : public Node {
 public:
  // The string is not owned and is written to even by the destructor, so it must outlive the node.
  Noting(std::string name, std::string* notes) : notes_(notes) { set_name(std::move(name)); }
  ~Noting() override { note("~"); }

 protected:
  void entered() override { note("in:"); }
  void left() override { note("out:"); }
  void ready() override { note("ready:"); }
  // Comes just for nodes that were set working, which is why the other tests see no "work:"
  // although they advance the loop.
  void frame(double) override { note("work:"); }

 private:
  void note(const char* what) { *notes_ += what + name() + " "; }

  std::string* notes_;
};

class TreeTest : public testing::Test {
 protected:
  // What has been noted since the last time.
  std::string notes() { return std::exchange(notes_, ""); }

  // Declared before the root and so destroyed after it: nodes that go with the root can still
  // write here.
  std::string notes_;
  Root root_;
};

TEST_F(TreeTest, NodesComeInFromTheTopAreReadyFromTheBottomAndOnlyOnce) {
  auto screen = std::make_unique<Noting>("screen", &notes_);
  // Adding returns the child, so b hangs below a and not below screen.
  screen->add<Noting>("a", &notes_).add<Noting>("b", &notes_);
  Node& added = root_.add(std::move(screen));
  EXPECT_EQ(notes(), "in:screen in:a in:b ready:b ready:a ready:screen ");

  std::unique_ptr<Node> taken = added.take_out();
  EXPECT_EQ(notes(), "out:b out:a out:screen ");
  // Coming back in calls entered again, but ready was spent on the first time.
  root_.add(std::move(taken));
  EXPECT_EQ(notes(), "in:screen in:a in:b ");
}

TEST_F(TreeTest, WhatIsLetGoStaysWholeUntilTheFrameEnds) {
  auto& screen = root_.add<Noting>("screen", &notes_);
  auto& child = screen.add<Noting>("child", &notes_);
  auto& other = root_.add<Noting>("other", &notes_);
  const Weak<Node> to_screen = &screen;
  const Weak<Node> to_child = &child;
  const Weak<Node> to_other = &other;
  notes();
  // Weak references to the node and to what is below it turn empty at once, yet both stay in the
  // tree and can be found until the frame ends.
  screen.free();
  EXPECT_FALSE(to_screen);
  EXPECT_FALSE(to_child);
  EXPECT_EQ(root_.find("child"), &child);
  // Taking out leaves the tree at once, but even here the destructor waits: "~other" is noted with
  // the end of the frame.
  other.take_out().reset();
  EXPECT_FALSE(to_other);
  EXPECT_EQ(root_.find("other"), nullptr);
  EXPECT_EQ(notes(), "out:other ");
  loop().advance(0);
  // Nodes leave from the bottom up but are destroyed from the top, since a parent's own destructor
  // runs before its children go.
  EXPECT_EQ(notes(), "out:child out:screen ~screen ~child ~other ");
}

TEST_F(TreeTest, TheSceneChangesAmongNodesThatOutliveIt) {
  root_.change_scene(std::make_unique<Noting>("entry", &notes_));
  root_.add<Noting>("boot", &notes_);
  root_.change_scene(std::make_unique<Noting>("game", &notes_));
  loop().advance(0);
  ASSERT_EQ(root_.children().size(), 2u);
  // The new scene takes the first place, where the old one was, although boot was added before it.
  EXPECT_EQ(root_.children()[0].get(), root_.scene());
  EXPECT_EQ(root_.scene()->name(), "game");
  EXPECT_EQ(root_.find("boot")->index(), 1u);
}

TEST_F(TreeTest, ASceneIsPreparedOverSeveralFramesOrNotAtAll) {
  Scenes scenes;
  scenes.add<Node>("plain");
  scenes.add("slow", []() -> Task<std::unique_ptr<Node>> {
    for (int part = 0; part < 3; ++part) co_await next_frame();
    co_return std::make_unique<Node>();
  });
  std::string loaded;
  // Kept in a variable on purpose: a waiting coroutine still reaches its captures through the
  // lambda object, which must live until the tasks are done.
  const auto load = [&](const char* path) -> Task<> {
    loaded += path;
    loaded += co_await scenes.load(path) ? "+" : "-";
  };
  start(&root_, load("slow"));
  start(&root_, load("plain"));
  start(&root_, load("missing"));
  // A task runs at once up to its first wait. The missing scene is answered right there, while
  // even the plain one takes until a later frame.
  EXPECT_EQ(loaded, "slowplainmissing-");
  for (int frame = 0; frame < 3; ++frame) loop().advance(0);
  EXPECT_EQ(loaded, "slowplainmissing-++");
}

TEST_F(TreeTest, NotesKeepWhatTheyWereGiven) {
  root_.set_note("revision", 3);
  root_.set_note("revision", root_.note<int>("revision") + 1);
  root_.set_note("owner", Weak<Node>(&root_));
  EXPECT_EQ(root_.note<int>("revision"), 4);
  EXPECT_EQ(root_.note<Weak<Node>>("owner").get(), &root_);
  // Asking for another type gives that type's default instead of converting, or 4 would be true.
  EXPECT_EQ(root_.note<bool>("revision"), false);
  EXPECT_FALSE(root_.has_note("other"));
}

TEST_F(TreeTest, ASignalLetsGoWhenEitherEndIsFreed) {
  auto signal = std::make_unique<Signal<int>>();
  Node& listener = root_.add<Node>();
  std::string heard;
  signal->connect(&listener, [&](int value) { heard += "a" + std::to_string(value); });
  // Without an object to go with, this connection stays until the signal goes, which it brings
  // about itself in the middle of the call. The one after it must then not be reached.
  signal->connect([&] {
    heard += "b";
    signal.reset();
  });
  signal->connect([&] { ADD_FAILURE() << "its object was freed"; });
  // Cuts the connection at once, not at the end of the frame, so no "a" is heard.
  listener.free();
  signal->emit(1);
  EXPECT_EQ(heard, "b");

  Signal<int> other;
  Node& second = root_.add<Node>();
  other.connect(&second, [&](int value) {
    heard += std::to_string(value);
    other.disconnect(&second);  // within its own call
    // Connected during a call, it is first heard in the next one: 2 gives "2" alone, and 3 gives
    // "late" alone because the first connection is gone.
    other.connect([&] { heard += "late"; });
  });
  other.emit(2);
  EXPECT_EQ(heard, "b2");
  other.emit(3);
  EXPECT_EQ(heard, "b2late");
}

TEST_F(TreeTest, OnlyWhatIsNeverPausedGoesOnInAPause) {
  auto& scene = root_.add<Noting>("scene", &notes_);
  auto& boot = root_.add<Noting>("boot", &notes_);
  // Holds for the nodes below as well: it is bird, a child of boot, that goes on.
  boot.set_never_paused(true);
  auto& bird = boot.add<Noting>("bird", &notes_);
  float way = 0;
  for (Node* node : {static_cast<Node*>(&scene), static_cast<Node*>(&bird)}) {
    node->set_working(true);
    node->animate().pass(0, 1, 1, ease::linear, [&](float now) { way += now; });
  }
  notes();
  root_.set_paused(true);
  loop().advance(0.5);
  EXPECT_EQ(notes(), "work:bird ");
  EXPECT_FLOAT_EQ(way, 0.5f);
  root_.set_paused(false);
  loop().advance(0.25);
  EXPECT_EQ(notes(), "work:scene work:bird ");
  // The bird had come to 0.5 in the pause. After 0.25 more it adds 0.75 and the scene its first
  // 0.25, so 0.5 + 0.75 + 0.25 = 1.5.
  EXPECT_FLOAT_EQ(way, 1.5f);
}

TEST_F(TreeTest, AnimationsFollowOneAnotherAndKeepTheirPace) {
  std::string steps;
  // The name is copied because the inner function runs long after this one has returned; steps
  // outlives the animations' calls and is referred to.
  const auto note = [&](const char* name) {
    return [&steps, name](float now) { steps += name + std::to_string(std::lround(now)) + " "; };
  };
  Animation animation = root_.animate();
  animation.pass(0, 100, 1, ease::linear, note("a"))
      .rest(0.5)
      .pass(0, 10, 1, ease::quadratic_out, note("b"))
      .then([&] { steps += "end "; });
  // Half seconds: a is halfway, then done, the rest passes as b begins at 0, and b after half its
  // time is at 10 * 0.75 = 7.5, rounded to 8.
  for (int frame = 0; frame < 4; ++frame) loop().advance(0.5);
  EXPECT_EQ(steps, "a50 a100 b0 b8 ");  // three quarters of the way after half of the time
  EXPECT_TRUE(animation.running());
  loop().advance(0.6);
  EXPECT_EQ(steps, "a50 a100 b0 b8 b10 end ");
  EXPECT_FALSE(animation.running());

  // A loop carries over what a frame had too much, and a long frame skips rounds.
  steps.clear();
  animation = root_.animate().pass(0, 100, 1, ease::linear, note("")).forever();
  for (int frame = 0; frame < 3; ++frame) loop().advance(0.75);
  // At 1.5 seconds the first round ends with 100 and the second stands at 50; at 2.25 it ends and
  // the third stands at 25.
  EXPECT_EQ(steps, "75 100 50 100 25 ");
  loop().advance(100);
  // 100 seconds more lead to 102.25: the running round ends once, the full ones between are
  // skipped, and 25 is shown.
  EXPECT_EQ(steps, "75 100 50 100 25 100 25 ");
  animation.stop();
  loop().advance(1);
  EXPECT_EQ(steps, "75 100 50 100 25 100 25 ");
}

TEST_F(TreeTest, AStepMayReplaceItsOwnAnimation) {
  std::string steps;
  // The step sees the variable by reference, so it stops the animation that is running it and then
  // puts another in its place. What was chained behind the step must not run any more.
  Animation animation = root_.animate().rest(0.1).then([&] {
    animation.stop();
    animation = root_.animate().then([&] { steps += "new "; });
    steps += "old ";
  });
  animation.then([&] { steps += "never "; });
  for (int frame = 0; frame < 3; ++frame) loop().advance(0.1);
  EXPECT_EQ(steps, "old new ");
}

// Nodes with work, timers, animations, tasks and signals to one another are freed in random order
// and from anywhere, their own code included. The address sanitizer watches.
class Restless : public Node {
 public:
  // Books a call in each way a node can, so that some are pending whenever it is freed. The
  // counter is not owned; it shows at the end whether every node was destroyed.
  Restless(std::function<void()> meddle, int* alive) : meddle_(std::move(meddle)), alive_(alive) {
    ++*alive_;
    set_working(true);
    // This timer is asked of the loop and not of the node, so its booking is kept as a member and
    // goes with the node.
    beat_ = loop().every(0.03, [this] { touch(); });
    after(0.02, [this] { touch(); });
    at_frame_end([this] { touch(); });
    animate().pass(0, 1, 0.05, ease::linear, [this](float) { touch(); }).forever();
    start(wander());
  }
  ~Restless() override { --*alive_; }

  void listen_to(Restless& other) {
    other.touched_.connect(this, [this] { ++count_; });
  }

 protected:
  void ready() override { touch(); }
  void entered() override { touch(); }
  void left() override { touch(); }
  void frame(double) override { touch(); }

 private:
  // Has no end of its own; it stops when its node goes, be it in either of the two waits.
  Task<> wander() {
    while (true) {
      co_await next_frame();
      touch();
      co_await seconds(0.01);
      touch();
    }
  }
  // Listeners or meddle may free this very node. The last line then still writes to a member,
  // which holds because a freed node stays whole until the frame ends.
  void touch() {
    ++count_;
    touched_.emit();
    meddle_();
    ++count_;
  }

  std::function<void()> meddle_;
  int* alive_;
  int count_ = 0;
  Signal<> touched_;
  Booking beat_;
};

TEST_F(TreeTest, AnyNodeMayBeFreedAtAnyTime) {
  // The seed fixes all choices, so a failure can be repeated from the number it prints.
  for (unsigned seed = 0; seed < 60; ++seed) {
    std::mt19937 random(seed);
    const auto pick = [&](size_t count) { return random() % count; };
    int alive = 0;
    int depth = 0;
    {
      Root root;
      std::vector<Weak<Restless>> all;
      std::function<void()> meddle = [&] {
        // Freeing or moving a node calls its callbacks, which come back here; the depth ends that
        // recursion, and one call in twelve does anything.
        if (depth > 3 || pick(12) != 0) return;
        ++depth;
        const Weak<Restless> one = all[pick(all.size())];
        const Weak<Restless> other = all[pick(all.size())];
        if (one) {
          switch (pick(5)) {
            case 0:
              one->free();
              break;
            case 1:
              one->take_out().reset();
              break;
            case 2:
              one->clear();
              break;
            case 3:
              if (other) one->listen_to(*other);
              break;
            case 4:
              // A node may not go below itself or below one of its own descendants, which would
              // close a ring, and it needs a parent to be taken from.
              if (other && other.get() != one.get() && !other->is_below(one.get()) &&
                  one->parent()) {
                other->add(one->take_out());
              }
              break;
          }
        }
        --depth;
      };
      // An empty reference to begin with, so there is something to pick from, and picking it means
      // the root.
      all.emplace_back();
      for (int frame = 0; frame < 100; ++frame) {
        Node* const parent = all[pick(all.size())].get();
        // The new node is listed after add returns. Its own callbacks have meddled by then, so it
        // cannot be picked yet, but the nodes it hangs on can be freed.
        all.emplace_back(&(parent ? parent : &root)->add<Restless>(meddle, &alive));
        loop().advance(0.01);
      }
      // Stops meddling before the block ends: the list is destroyed before the root, whose nodes
      // still call meddle as they go. The depth lives outside the block for that reason.
      depth = 10;
    }
    // Nodes that went with the root are destroyed at the end of a frame, so one more has to pass
    // before counting.
    loop().advance(0);
    ASSERT_EQ(alive, 0) << "seed " << seed;
  }
}

}  // namespace
