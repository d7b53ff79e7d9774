#pragma once

#include <string>
#include <utility>

#include "engine/control/box.h"
#include "engine/control/label.h"

// A text that appears letter by letter, with a short rest after each mark. A tap on it shows all of
// it, and so does a key that accepts. One on a button may do the same, so that only the next goes
// on:
//
//   auto& speech = column.add<UiNarrativeText>("text_…", characters_per_second);
//   if (speech.finish_reveal()) return;  // it was still being written
class UiNarrativeText : public Column {
 public:
  explicit UiNarrativeText(std::string text = "", double speed = 36, int size = 40)
      : prose(std::move(text)), characters_per_second(speed), font_size(size) {}

  // What counts is what stands here when it comes into the tree.
  std::string prose;
  double characters_per_second;  // 0 shows everything at once
  int font_size;
  Label* text_label = nullptr;

  virtual bool is_revealing() const;
  // Shows all that is left, and tells whether there was any.
  virtual bool finish_reveal();
  // Writes it anew, at the speed that stands here now.
  void start_again();

  bool on_pointer(const InputEvent& event) override;
  bool unhandled_key(const InputEvent& event) override;

 protected:
  void ready() override;
  void frame(double seconds) override;

  double _clock = 0;  // seconds since the next character was due

 private:
  size_t next_ = 0;  // where the next character begins
  Vec2 press_;       // where the pointer came down
};
