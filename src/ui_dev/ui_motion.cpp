/*
 * Fades surfaces in and out, with its state kept as notes on the controls themselves. A caller
 * takes a Surface before it rebuilds a parent and hands it back afterwards; the old panel then
 * stays with new content, or the old nodes move to a layer of their own, where they are quieted,
 * fade and are freed. Entrances are coroutines that wait for the tree, and a revision number on
 * the control tells a waiting one that it has been overtaken.
 */
#include "ui_dev/ui_motion.h"

#include <algorithm>

#include "core/task.h"
#include "core/wait.h"
#include "engine/control/area.h"
#include "engine/control/button.h"
#include "engine/control/stage.h"
#include "ui_dev/boot_loading_screen.h"
#include "ui_dev/inventory/ui_drag_board.h"
#include "ui_dev/ui_modal_input.h"
#include "ui_dev/ui_page_turn.h"
#include "ui_dev/ui_shade.h"

namespace {

// Moves an entrance's number on, so that one which still waits for its place does nothing.
int next_entrance(Control& control) {
  control.note<Animation>("entrance_tween").stop();
  // If entrance 4 still waits when the next begins, the note becomes 5, and the first finds on
  // waking that its 4 no longer matches.
  const int number = control.note<int>("entrance_revision") + 1;
  control.set_note("entrance_revision", number);
  return number;
}

// Waits until the control has its place, and brings it in.
Task<> enter(Control& control, int number, bool slide) {
  while (!control.in_tree()) co_await next_frame();
  co_await next_frame();
  if (control.note<int>("entrance_revision") != number) co_return;
  // The wish may have changed during the wait. present() has already dimmed and shifted the
  // control, so both must be put right here.
  if (UiMotion::reduced_motion) {
    control.set_opacity(1);
    control.set_shift({});
    co_return;
  }
  Animation entrance = control.animate();
  if (slide) {
    entrance.to(kShift, {}, 0.2, ease::cubic_out).with(kOpacity, 1, 0.18, ease::cubic_out);
  } else {
    entrance.to(kOpacity, 1, 0.18, ease::cubic_out);
  }
  // Kept so that next_entrance() can stop it before another animation takes hold of the same
  // opacity and shift.
  control.set_note("entrance_tween", entrance);
}

// Makes sure that nothing on a departing surface can be used any more.
void quiet(Node& node) {
  node.set_note("ui_retired", true);
  for (const Hearing way :
       {Hearing::kInput, Hearing::kUnhandledInput, Hearing::kUnhandledKeys, Hearing::kShortcuts}) {
    node.set_hears(way, false);
  }
  if (Control* const control = node.as_control()) {
    control->set_hits(Hits::kIgnore);
    control->set_focusable(false);
    if (auto* const button = dynamic_cast<Button*>(control)) button->set_disabled(true);
    if (auto* const board = dynamic_cast<UiDragBoard*>(control)) board->_cancel(false);
  }
  // Goes down the whole subtree, since a child hears input on its own account and not through its
  // parent.
  for (const auto& child : node.children()) quiet(*child);
}

// Has a quieted control fade out to the right.
void leave(Control& control) {
  // Stops an entrance that is running and outdates one that waits; otherwise it would pull the
  // opacity back up during the fade.
  next_entrance(control);
  control.animate()
      .to(kOpacity, 0, 0.14, ease::cubic_in)
      .with(kShift, {42, 0}, 0.16, ease::cubic_in)
      .then([&control] { control.free(); });
}

// Moves nodes from their parent onto a layer above it, on which they leave.
void depart(const Control& parent, const std::vector<Weak<Node>>& nodes, const char* name) {
  // The layer becomes a sibling of the parent, with the same rectangle and one level higher. The
  // parent must therefore have a parent itself, and can be filled anew while the old nodes fade.
  const Vec2 end = parent.rect().end();
  auto& layer = parent.parent()
                    ->add<Area>()
                    .set_name(name)
                    .set_level(parent.level() + 1)
                    .pin({}, {parent.position().x, parent.position().y, end.x, end.y});
  for (const Weak<Node>& node : nodes) {
    if (!node) continue;
    // Has to come before take_out(), while the control still has the place that it is to keep.
    if (Control* const control = node->as_control()) control->pin_in_place();
    if (auto taken = node->take_out()) layer.add(std::move(taken));
  }
  // Only now are the nodes below the layer, so that one call reaches them all.
  quiet(layer);
  leave(layer);
}

// The nodes directly below one.
std::vector<Weak<Node>> nodes_in(const Node& parent) {
  // A list of its own, because callers take nodes out of the parent while they go through it.
  std::vector<Weak<Node>> nodes;
  for (const auto& child : parent.children()) nodes.emplace_back(child.get());
  return nodes;
}

// Moves the new content into the old panel, which changes its size as little as it can.
void renew(Control& old, Control& panel, bool animate) {
  if (old.children().size() > 1) old.children()[1]->take_out();
  if (panel.children().size() > 1) {
    Node& content = old.insert(1, panel.children()[1]->take_out());
    if (animate && content.as_control()) UiMotion::present(*content.as_control(), false);
  }
  const auto built_for = panel.note<Vec2>("layout_viewport");
  const bool same_window = old.note<Vec2>("layout_viewport") == built_for;
  const Vec2 wanted = panel.min_size();
  // In an unchanged window the height may shrink but not grow: with 600 before, a wish for 700
  // stays at 600 and one for 500 gives 500. After a change of window the wish counts as it is. The
  // width follows the new panel in both cases.
  old.set_min_size({wanted.x, same_window ? std::min(old.min_size().y, wanted.y) : wanted.y});
  old.set_note("layout_viewport", built_for);
}

}  // namespace

void UiMotion::finish_boot(const Node& owner) {
  if (!owner.in_tree()) return;
  if (auto* const boot = owner.root()->find<BootLoadingScreen>("BootLoading")) boot->finish();
}

void UiMotion::turn_scene(Node& owner, const std::string& key) {
  const auto previous = owner.note<std::string>("major_scene");
  // Noted before the early return, so that the next comparison is right even if no page turns now.
  // The first scene of an owner has nothing to turn away from.
  owner.set_note("major_scene", key);
  if (previous.empty() || previous == key || reduced_motion) return;
  // The note is weak: a turn that has ended by itself reads as empty, and one still under way
  // makes room for the new one.
  if (const auto old = owner.note<Weak<UiPageTurn>>("major_transition")) {
    old->hide();
    old->free();
  }
  owner.set_note("major_transition", Weak<UiPageTurn>(&owner.add<UiPageTurn>()));
}

// Notes what is there, so that it can leave once the new surface stands.
UiMotion::Surface UiMotion::capture_surface(const Control& parent, Control* panel,
                                            const std::string& key) {
  return {nodes_in(parent), panel, key};
}

Control* UiMotion::finish_surface(Control& parent, const Surface& previous, Control* panel,
                                  const std::string& key, bool animate) {
  animate = animate && !reduced_motion;
  // An empty key matches nothing, so a dialog without one is replaced each time.
  if (previous.panel && panel && previous.key == key && !key.empty()) {
    renew(*previous.panel, *panel, animate);
    // What was not there before is the shell of the new build, which renew() has just emptied of
    // its content. The panel that was passed in goes with it, so callers must go on with the
    // returned one.
    for (const Weak<Node>& node : nodes_in(parent)) {
      const auto is_node = [&](const Weak<Node>& old) { return old == node.get(); };
      if (std::ranges::none_of(previous.nodes, is_node)) node->take_out();
    }
    return previous.panel.get();
  }
  if (!animate) {
    for (const Weak<Node>& node : previous.nodes) {
      if (node) node->take_out();
    }
  } else if (!previous.nodes.empty()) {
    // Two shades over each other would darken the screen for a moment.
    for (const Weak<Node>& node : previous.nodes) {
      auto* const shade = dynamic_cast<UiShade*>(node.get());
      // Without a new panel no second shade is coming, and the old one fades with the rest.
      if (shade && panel) shade->hide();
    }
    depart(parent, previous.nodes, "DepartingDialog");
  }
  if (animate && panel && panel->parent_control()) present(*panel->parent_control());
  return panel;
}

void UiMotion::present(Control& control, bool slide) {
  if (reduced_motion) return;
  const int number = next_entrance(control);
  // Set at once and not in enter(), which waits at least a frame; until then the control would
  // stand there in full.
  control.set_opacity(0.45f);
  control.set_shift({0, slide ? 22.0f : 0});
  start(enter(control, number, slide));
}

void UiMotion::retire_children(Control& parent, bool animate) {
  if (parent.children().empty()) return;
  if (animate && !reduced_motion) {
    depart(parent, nodes_in(parent), "DepartingSurface");
  } else {
    parent.clear();
  }
}

void UiMotion::dismiss(Weak<Control> overlay, const std::function<void()>& callback) {
  if (!overlay || overlay->note<bool>("dismissing")) return;
  // A second call ends above, and its callback is not made either.
  overlay->set_note("dismissing", true);
  quiet(*overlay);
  // Comes before the callback, which may open a dialog with a lock of its own. The callback
  // doesn't wait for the fade.
  UiModalInput::release(*overlay);
  if (reduced_motion) {
    overlay->free();
  } else {
    leave(*overlay);
  }
  if (callback) callback();
}
