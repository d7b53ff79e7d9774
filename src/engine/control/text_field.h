#pragma once

#include <algorithm>
#include <string>
#include <utility>

#include "engine/control/chained_text.h"
#include "engine/input/input_event.h"

// A line of text that the player writes.
//
//   column.add<TextField>(seed).set_hint("种子").on_change([this](const std::string& text) { … });
class TextField : public ChainedText<TextField> {
 public:
  explicit TextField(std::string text = "", int font_size = 0);

  Signal<std::string> changed;  // by the player
  Signal<> finished;            // by the enter key, or by leaving the field
  template <class Function>
  TextField& on_change(Function call) {
    changed.connect(std::move(call));
    return *this;
  }

  // What an empty field shows.
  TextField& set_hint(std::string hint);
  // Which characters can be written; empty for all.
  TextField& set_allowed(std::string characters);
  void choose_all();

  bool on_pointer(const InputEvent& event) override;
  bool on_key(const InputEvent& event) override;

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void draw(Canvas& canvas) override;
  const Look Theme::*look_in_theme() const override { return &Theme::field; }

 private:
  size_t caret() const { return std::min(caret_, text().size()); }
  size_t mark() const { return std::min(mark_, text().size()); }
  float width_to(size_t end) const;
  float hidden() const;
  size_t step(size_t from, bool back) const;
  size_t place_at(float x) const;
  void move_caret(size_t place, bool choosing);
  void tell_place() const;
  bool edit(Key key);
  void write(const std::string& added);
  std::string allowed_part(const std::string& written) const;

  std::string hint_;
  std::string allowed_;
  size_t caret_ = 0;  // in bytes
  size_t mark_ = 0;   // the other end of what is chosen
  bool held_ = false;
};
