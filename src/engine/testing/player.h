#pragma once

#include <string>
#include <string_view>

#include "engine/control/stage.h"

// Somebody in front of the stage: reads what stands there and uses it by mouse, finger and keys, on
// the same ways as a real one. What is hidden, covered or disabled can't be pressed.
//
//   Player player(stage);
//   EXPECT_EQ(player.read(), "确认\n[取消]\n[确定]\n");
//   EXPECT_TRUE(player.press("确定"));
class Player {
 public:
  explicit Player(Stage& stage) : stage_(stage) {}

  // All texts that are shown, a line for each: buttons in brackets, disabled ones in round ones.
  std::string read();

  // Finds what is shown by its name, or a button by what stands on it. Among several it is the
  // first that the pointer reaches.
  Control* find(std::string_view name);
  // Presses it. Tells whether the pointer reached it and it could be pressed.
  bool press(std::string_view name);
  bool touch(std::string_view name);

  void mouse_down(Vec2 place) { click(place, true); }
  void mouse_up(Vec2 place) { click(place, false); }
  void move_mouse(Vec2 place);
  void turn_wheel(Vec2 place, float notches);
  void finger_down(Vec2 place, int finger = 0) { tap(place, finger, true, false); }
  void finger_up(Vec2 place, int finger = 0) { tap(place, finger, false, false); }
  void cancel_finger(Vec2 place, int finger = 0) { tap(place, finger, false, true); }
  void move_finger(Vec2 place, int finger = 0);
  void press_key(Key key, bool shift = false);
  void write(std::string text);

 private:
  bool reaches(const Control& control);
  void click(Vec2 place, bool down);
  void tap(Vec2 place, int finger, bool down, bool cancelled);

  Stage& stage_;
  Vec2 mouse_;
  Vec2 finger_;
};
