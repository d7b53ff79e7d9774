#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/control/padded.h"
#include "engine/control/text_lines.h"

// What labels and all controls with a caption have in common: a text in its place within the
// padding, over the ground.
class TextControl : public Padded {
 public:
  explicit TextControl(std::string text, int font_size = 0);

  const std::string& text() const { return text_; }
  void set_text(std::string text);
  // What is left open is taken from the theme.
  void set_font(std::shared_ptr<Font> font);
  void set_font_size(int size);
  void set_line_spacing(float spacing);
  void set_outline(const Color& color, float width);
  void set_shadow(const Color& color, Vec2 offset);

  // Whether lines end where the control does, instead of making it wider.
  void set_wraps(bool wraps);
  // Shows so many lines at most; what doesn't fit is cut off with an ellipsis.
  void set_line_limit(int lines);
  // Where the lines stand in the control.
  void set_text_align(Align x, Align y);

  // Shows only the first characters, which doesn't change the layout; -1 is all of them.
  void set_shown_characters(int count);
  int shown_characters() const { return shown_characters_; }
  int character_count() const;

  int font_size() const;
  const Font* font() const;
  int line_count() const;
  bool is_cut_off() const;

 protected:
  // The state that decides about ground and colour.
  virtual Part state() const { return Part::kNormal; }

  Sides padding() const override { return style(Part::kNormal).padding; }
  float content_width() const override;
  float content_height(float width) const override;
  void draw(Canvas& canvas) override;
  void draw_text(Canvas& canvas) const;
  void theme_changed() override { lines_width_ = -1; }

 private:
  float line_spacing() const;
  bool narrow() const { return wraps_ || line_limit_ > 0; }
  const std::vector<TextLine>& lines(float width) const;
  float text_height(float width) const;
  size_t shown_bytes() const;
  void text_changed();

  std::string text_;
  std::shared_ptr<Font> font_;
  int font_size_;
  float line_spacing_ = -1;
  TextLook look_;
  bool wraps_ = false;
  int line_limit_ = 0;
  Align text_x_ = Align::kStart;
  Align text_y_ = Align::kStart;
  int shown_characters_ = -1;
  mutable std::vector<TextLine> lines_;
  mutable float lines_width_ = -1;  // for which they were worked out
};
