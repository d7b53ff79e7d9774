#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/draw/canvas.h"

// Brings a canvas onto the window. It is made when the window stands, and goes before it.
class Renderer {
 public:
  Renderer();
  Renderer(const Renderer&) = delete;
  ~Renderer();

  // Shows the canvas in a part of the window, both in pixels. Around it is `ground`.
  void show(const Canvas& canvas, Vec2 window, const Rect& part, const Color& ground);

 private:
  struct Program {
    unsigned name = 0;
    int view = -1;
  };

  Program& program_for(const Shader* shader);
  void load_glyphs();
  void bind(const Canvas::Batch& batch);
  static void clip_to(const Rect& pixels, Vec2 window);

  std::map<std::string, Program, std::less<>> programs_;  // by the shader's source
  unsigned corners_ = 0;
  unsigned indices_ = 0;
  unsigned layout_ = 0;
  unsigned nothing_ = 0;  // stands for pictures that have no image yet
  unsigned glyphs_ = 0;
  size_t glyph_sheets_ = 0;  // that there is room for
};
