#pragma once

#include <GLES3/gl3.h>
#include <SDL.h>
#include <gtest/gtest.h>

#include <array>
#include <memory>

#include "engine/draw/renderer.h"

// A picture of 64 by 64 pixels that the graphics processor draws, to look at its colours.
class Drawn {
 public:
  Drawn() {
    static SDL_Window* const window = open_window();
    static const SDL_GLContext context = SDL_GL_CreateContext(window);
    EXPECT_EQ(SDL_GL_MakeCurrent(window, context), 0);
    renderer_ = std::make_unique<Renderer>();
    canvas.clear(1);
  }

  // Shows the canvas on black.
  void show() { renderer_->show(canvas, {64, 64}, {{}, {64, 64}}, {0, 0, 0, 1}); }

  // As when the browser takes the graphics away and gives them back.
  void lose_memory() { renderer_ = std::make_unique<Renderer>(); }

  // The colour of a pixel, as 0xrrggbb.
  unsigned at(int x, int y) const {
    std::array<uint8_t, 4> pixel{};
    glReadPixels(x, 63 - y, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel.data());
    return unsigned{pixel[0]} << 16 | unsigned{pixel[1]} << 8 | pixel[2];
  }

  Canvas canvas;

 private:
  // The window stays open until the program ends, since opening one takes long.
  static SDL_Window* open_window() {
    SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");
    SDL_InitSubSystem(SDL_INIT_VIDEO);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    return SDL_CreateWindow("", 0, 0, 64, 64, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
  }

  std::unique_ptr<Renderer> renderer_;
};
