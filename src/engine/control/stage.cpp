#include "engine/control/stage.h"

#include <algorithm>

#include "core/loop.h"
#include "engine/control/layer.h"

Stage::Stage(Vec2 size) : size_(size) {}

Stage::~Stage() {
  close();
}

// Changes the size, in layout units.
void Stage::resize(Vec2 size) {
  if (size == size_) return;
  size_ = size;
  relayout();
  resized.emit();
}

// Has all places settled at the end of this frame.
void Stage::relayout() {
  changed_ = stale_ = true;
  if (layout_.pending()) return;
  layout_ = loop().at_frame_end([this] { settle(); });
}

// Settles all places. The mouse may come over another control without having moved.
void Stage::settle() {
  settle_below(*this);
  for (const Weak<Control>& control : std::exchange(resized_, {})) {
    if (control) control->resized.emit();
  }
  if (mouse_is_here_ && !held_) hover(control_at(mouse_));
}

// Settles the controls that lie on the stage itself, and with them all that lie in those.
void Stage::settle_below(const Node& node) {
  const bool in_control = const_cast<Node&>(node).as_control() != nullptr;
  for (size_t i = 0; i < node.children().size(); ++i) {
    Node& child = *node.children()[i];
    Control* const control = child.as_control();
    if (control && !in_control) control->settle_pinned(size_);
    settle_below(child);
  }
}

// Draws all that is shown. Only what changed draws itself anew.
void Stage::draw(Canvas& canvas) {
  changed_ = false;
  std::optional<Rect> clip;
  for (const Shown& one : shown()) {
    if (one.tint.alpha <= 0) continue;
    if (one.clip != clip) {
      if (clip) canvas.pop();
      clip = one.clip;
      if (clip) canvas.push_clip(*clip);
    }
    const Canvas& drawn = one.control->drawn(canvas.scale() * one.transform.scale());
    if (drawn.empty()) continue;
    canvas.push(one.transform, one.tint);
    canvas.draw(drawn, one.control->own_tint());
    canvas.pop();
  }
  if (clip) canvas.pop();
}

// All controls that are shown, in the order of drawing.
const std::vector<Stage::Shown>& Stage::shown() {
  if (!stale_) return shown_;
  stale_ = false;
  shown_.clear();
  list_below(*this, {});
  const auto place = [](const Shown& one) { return std::tuple(one.order, one.level, one.number); };
  const auto before = [&](const Shown& a, const Shown& b) { return place(a) < place(b); };
  if (!std::is_sorted(shown_.begin(), shown_.end(), before)) {
    std::sort(shown_.begin(), shown_.end(), before);
  }
  return shown_;
}

// Lists the controls below a node with what they get from those around them.
void Stage::list_below(const Node& node, const Around& around) {
  for (const auto& child : node.children()) {
    const Control* const control = child->as_control();
    Around inside;
    if (!control) {
      const auto* const layer = dynamic_cast<const Layer*>(child.get());
      inside.order = layer ? layer->order() : around.order;
    } else if (control->visible()) {
      inside = around;
      inside.transform = around.transform * control->to_parent();
      inside.tint = around.tint * control->tint();
      inside.level = control->level() + (control->level_is_absolute() ? 0 : around.level);
      shown_.push_back({inside, child->as_control(), shown_.size()});
      if (control->clips()) {
        const Rect rect = inside.transform(Rect{{}, control->size()});
        inside.clip = around.clip ? around.clip->common(rect) : rect;
      }
    } else {
      continue;
    }
    list_below(*child, inside);
  }
}
