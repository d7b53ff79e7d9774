#include "engine/control/text_field.h"

#include <algorithm>

namespace {

constexpr float kCaretWidth = 3;

}  // namespace

TextField::TextField(std::string text, int font_size) : ChainedText(std::move(text), font_size) {
  set_hits(Hits::kStop);
  set_focusable(true);
  set_cursor(Pointer::kText);
  focus_changed.connect([this](bool gained) {
    if (gained) {
      tell_place();
    } else {
      window().take_text(std::nullopt);
      finished.emit();
    }
  });
}

TextField& TextField::set_hint(std::string hint) {
  hint_ = std::move(hint);
  redraw();
  return *this;
}

TextField& TextField::set_allowed(std::string characters) {
  allowed_ = std::move(characters);
  return *this;
}

// Chooses the whole text, so that what is written next replaces it.
void TextField::choose_all() {
  mark_ = 0;
  caret_ = text().size();
  redraw();
}

// The pointer sets the caret and chooses what it is drawn over; a double click chooses all.
bool TextField::on_pointer(const InputEvent& event) {
  if (event.kind == InputEvent::Kind::kMouseButton && event.button == MouseButton::kLeft) {
    held_ = event.pressed;
    if (event.pressed && event.repeated) {
      choose_all();
      held_ = false;
    } else if (event.pressed) {
      move_caret(place_at(event.position.x), event.shift);
    }
  } else if (event.kind == InputEvent::Kind::kMouseMove && held_) {
    move_caret(place_at(event.position.x), true);
  }
  return false;
}

// Writes, moves the caret and deletes.
bool TextField::on_key(const InputEvent& event) {
  if (event.kind == InputEvent::Kind::kText) {
    write(allowed_part(event.text));
    return true;
  }
  if (!event.pressed) return false;
  const bool any_chosen = caret() != mark();
  switch (event.key) {
    case Key::kLeft:
    case Key::kRight:
      move_caret(step(caret(), event.key == Key::kLeft), event.shift);
      return true;
    case Key::kHome:
      move_caret(0, event.shift);
      return true;
    case Key::kEnd:
      move_caret(text().size(), event.shift);
      return true;
    case Key::kBackspace:
    case Key::kDelete:
      if (!any_chosen) mark_ = step(caret(), event.key == Key::kBackspace);
      write("");
      return true;
    case Key::kEnter:
      finished.emit();
      return true;
    default:
      if (event.control && edit(event.key)) return true;
      // What writes a character comes as text.
      return !event.control && event.key >= Key::kSpace && event.key < Key::kLeft;
  }
}

// The usual shortcuts. What is pasted comes as written text.
bool TextField::edit(Key key) {
  const size_t begin = std::min(caret(), mark());
  const std::string chosen = text().substr(begin, std::max(caret(), mark()) - begin);
  if (key == Key('a')) {
    choose_all();
  } else if (key == Key('c') || key == Key('x')) {
    if (!chosen.empty()) window().copy(chosen);
    if (key == Key('x')) write("");
  } else {
    return false;
  }
  return true;
}

// Puts a text in place of what is chosen.
void TextField::write(const std::string& added) {
  const size_t begin = std::min(caret(), mark());
  std::string text = this->text();
  text.replace(begin, std::max(caret(), mark()) - begin, added);
  caret_ = mark_ = begin + added.size();
  if (text == this->text()) return;
  set_text(std::move(text));
  tell_place();
  changed.emit(this->text());
}

// Leaves out what can't be written here.
std::string TextField::allowed_part(const std::string& written) const {
  std::string part;
  for (const char character : written) {
    const bool fits = allowed_.empty() || allowed_.find(character) != allowed_.npos;
    if (fits && character != '\n' && character != '\r') part += character;
  }
  return part;
}

// Moves the caret, and with it the end of what is chosen.
void TextField::move_caret(size_t place, bool choosing) {
  caret_ = place;
  if (!choosing) mark_ = place;
  tell_place();
  redraw();
}

// Tells the window where the next character is going to stand, so that input methods show their
// words there.
void TextField::tell_place() const {
  if (!has_focus()) return;
  Rect place = Rect{{}, size()}.shrunk(padding());
  const float before = width_to(caret()) - hidden();
  place.position.x += before;
  place.size.x -= before;
  window().take_text(to_stage()(place));
}

// The place before or after a character.
size_t TextField::step(size_t from, bool back) const {
  size_t at = from;
  if (!back) {
    if (at < text().size()) next_character(text(), at);
    return at;
  }
  while (at > 0 && (static_cast<unsigned char>(text()[--at]) & 0xc0) == 0x80) {
  }
  return at;
}

// Where a place of the text stands, from its beginning.
float TextField::width_to(size_t end) const {
  return font() ? font()->width(std::string_view(text()).substr(0, end), font_size()) : 0;
}

// The place of the text that is nearest to a point.
size_t TextField::place_at(float x) const {
  const float wanted = x - padding().left + hidden();
  size_t at = 0;
  while (at < text().size()) {
    const size_t next = step(at, false);
    if (wanted < (width_to(at) + width_to(next)) / 2) break;
    at = next;
  }
  return at;
}

// How much of a long text is moved out to the left, so that the caret can be seen.
float TextField::hidden() const {
  const float room = size().x - padding().sum().x - kCaretWidth;
  return std::max(0.0f, width_to(caret()) - room);
}

// A few characters should be seen, whatever the text is.
float TextField::content_width() const {
  return static_cast<float>(4 * font_size()) + padding().sum().x;
}

float TextField::content_height(float) const {
  return (font() ? font()->line_height(font_size()) : 0) + padding().sum().y;
}

void TextField::draw(Canvas& canvas) {
  const Rect room = Rect{{}, size()}.shrunk(padding());
  style(has_focus() ? Part::kHover : Part::kNormal).draw(canvas, {{}, size()});
  if (!font()) return;
  const float line = font()->line_height(font_size());
  const Vec2 start = {room.position.x - hidden(), room.position.y + (room.size.y - line) / 2};
  canvas.push_clip(room);
  if (has_focus() && caret() != mark()) {
    const float begin = width_to(std::min(caret(), mark()));
    const float end = width_to(std::max(caret(), mark()));
    canvas.rect({{start.x + begin, start.y}, {end - begin, line}}, color(Part::kMark));
  }
  TextLook look;
  look.color = color(text().empty() ? Part::kHint : Part::kNormal);
  canvas.text(*font(), font_size(), start, text().empty() ? hint_ : text(), look);
  if (has_focus()) {
    canvas.rect({{start.x + width_to(caret()), start.y}, {kCaretWidth, line}},
                color(Part::kNormal));
  }
  canvas.pop();
}
