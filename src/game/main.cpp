#include <GLES3/gl3.h>
#include <SDL.h>

#include <cstdio>
#ifdef __EMSCRIPTEN__
#include <emscripten.h>
#endif

namespace {

SDL_Window* window = nullptr;
bool running = true;

// Draws one picture and answers the window's close button.
void frame() {
  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    if (event.type == SDL_QUIT) running = false;
  }
  int width = 0;
  int height = 0;
  SDL_GL_GetDrawableSize(window, &width, &height);
  glViewport(0, 0, width, height);
  glClearColor(0xf3 / 255.0f, 0xe9 / 255.0f, 0xd2 / 255.0f, 1);
  glClear(GL_COLOR_BUFFER_BIT);
  SDL_GL_SwapWindow(window);
}

}  // namespace

// Opens the game's window.
int main(int, char**) {
  SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");
  SDL_Init(SDL_INIT_VIDEO);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  window = SDL_CreateWindow("", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, 1280, 720,
                            SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  if (!window || !SDL_GL_CreateContext(window)) {
    std::fprintf(stderr, "No window with OpenGL ES 3: %s\n", SDL_GetError());
    return 1;
  }
#ifdef __EMSCRIPTEN__
  emscripten_set_main_loop(frame, 0, false);
#else
  while (running) frame();
  SDL_Quit();
#endif
  return 0;
}
