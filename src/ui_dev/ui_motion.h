#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/control/control.h"

// How screens come and go. A screen builds itself anew after every change; motion keeps that from
// looking like flicker, and keeps fingers from pressing what is on its way out. Everything on it
// has the note "ui_retired" from then on.
//
//   const auto before = UiMotion::capture_surface(modal_root, panel, key);
//   …                                                     // build the new dialog
//   panel = UiMotion::finish_surface(modal_root, before, new_panel, new_key);
struct UiMotion {
  // What a parent held before it was built anew: its children, the dialog's panel, and what the
  // dialog shows.
  struct Surface {
    std::vector<Weak<Node>> nodes;
    Weak<Control> panel;
    std::string key;
  };

  // The player's wish: everything goes to its end at once.
  inline static bool reduced_motion = false;

  // Ends the boot screen, if it is still there. Each screen calls this when it draws its page.
  static void finish_boot(const Node& owner);
  // Turns a page over the screen if it now shows another scene, such as "world/2", than before.
  static void turn_scene(Node& owner, const std::string& key);

  static Surface capture_surface(const Control& parent, Control* panel, const std::string& key);
  // Lets the old surface go once the new one is built. A dialog that still shows the same thing
  // keeps its panel and only takes over the new content, which is the panel's second child, behind
  // its backdrop. Gives the panel that is on the screen now.
  static Control* finish_surface(Control& parent, const Surface& previous, Control* panel,
                                 const std::string& key, bool animate = true);

  // Has a control appear, as soon as it has its place.
  static void present(Control& control, bool slide = true);
  // Has all that a control holds leave.
  static void retire_children(Control& parent, bool animate = true);
  // Closes a dialog, and then makes a call, which may open another one. Only the first time counts.
  static void dismiss(Weak<Control> overlay, const std::function<void()>& callback = {});
};
