/*
 * Connects the game with SDL's window: SDL's events become InputEvents in the layout's units, and
 * canvases become pictures on the screen. open() makes the window and its graphics, and from then
 * on each frame calls fit_layout(), read_input() and then show(), hide() or rest(). The sizes that
 * fit_layout() measures are what the input, the picture and the text field's place are all
 * reckoned with, so it has to run before them. needs_picture_ gathers reasons to draw again until
 * show() clears it.
 */
#include "engine/window/game_window.h"

#include "core/host.h"
#include "core/log.h"
#ifdef __EMSCRIPTEN__
#include <emscripten/html5.h>
#endif

namespace {

constexpr Color kGround = Color::hex(0x3b3029);  // the table beneath the paper

// Finds the game's name for a button; none for those that it has no use for.
MouseButton button_of(uint8_t number) {
  switch (number) {
    case SDL_BUTTON_LEFT:
      return MouseButton::kLeft;
    case SDL_BUTTON_MIDDLE:
      return MouseButton::kMiddle;
    case SDL_BUTTON_RIGHT:
      return MouseButton::kRight;
    default:
      return MouseButton::kNone;
  }
}

// Finds the game's name for a key. Those that write a character have its code in SDL too.
Key key_of(SDL_Keycode code) {
  switch (code) {
    case SDLK_LEFT:
      return Key::kLeft;
    case SDLK_RIGHT:
      return Key::kRight;
    case SDLK_UP:
      return Key::kUp;
    case SDLK_DOWN:
      return Key::kDown;
    case SDLK_HOME:
      return Key::kHome;
    case SDLK_END:
      return Key::kEnd;
    case SDLK_PAGEUP:
      return Key::kPageUp;
    case SDLK_PAGEDOWN:
      return Key::kPageDown;
    case SDLK_KP_ENTER:
      return Key::kEnter;
    default:
      // SDL sets this bit in the codes of keys that write no character, such as F1. The letter v
      // has plain 118 and passes through as that number.
      return code & SDLK_SCANCODE_MASK ? Key::kNone : static_cast<Key>(code);
  }
}

#ifndef __EMSCRIPTEN__
// Gives what was copied last.
std::string clipboard_text() {
  // The text belongs to SDL, so it is copied before SDL_free() gives it back. Null becomes an
  // empty text.
  char* const text = SDL_GetClipboardText();
  const std::string copied = text ? text : "";
  SDL_free(text);
  return copied;
}
#endif

#ifdef __EMSCRIPTEN__
// SDL reports a touch that the browser took away like any that ended, so this tells of it first.
EM_BOOL announce_cancelled(int, const EmscriptenTouchEvent* event, void*) {
  for (int i = 0; i < event->numTouches; ++i) {
    // The event also lists fingers that are still down, and those must not count as cancelled.
    if (!event->touches[i].isChanged) continue;
    SDL_Event announced{};
    announced.type = SDL_USEREVENT;
    // read_finger() looks this number up by SDL's fingerId, so the two have to agree.
    announced.user.code = event->touches[i].identifier;
    SDL_PushEvent(&announced);
  }
  return false;
}
#endif

}  // namespace

std::unique_ptr<GameWindow> GameWindow::open() {
  SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");
  // Without these two hints a touch would come a second time as a mouse event, and a click as a
  // touch.
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");  // input methods show their unfinished words
  SDL_InitSubSystem(SDL_INIT_VIDEO);
  // The attributes count only for windows and contexts made after them.
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  // These numbers stay if SDL can't tell the bounds.
  SDL_Rect screen{0, 0, 1080, 1920};
  SDL_GetDisplayUsableBounds(0, &screen);
  // Keeps 9 to 16 within the screen: of 1920 by 1040 usable points it takes 585, and the height
  // becomes 585 * 16 / 9 = 1040.
  const int width = std::min(screen.w, screen.h * 9 / 16);
  SDL_Window* const window =
      SDL_CreateWindow("", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, width * 16 / 9,
                       SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  const SDL_GLContext context = window ? SDL_GL_CreateContext(window) : nullptr;
  // A window that failed leaves the context null too, so one check covers both.
  if (!context) {
    Log::error(std::string("No window with OpenGL ES 3: ") + SDL_GetError());
    return nullptr;
  }
  SDL_GL_SetSwapInterval(1);
  return std::unique_ptr<GameWindow>(new GameWindow(window, context));
}

GameWindow::GameWindow(SDL_Window* window, SDL_GLContext context)
    : window_(window), context_(context), renderer_(std::make_unique<Renderer>()) {
#ifdef __EMSCRIPTEN__
  // Listening at the document in the capturing phase brings this call before those of the elements
  // within, so the note is in SDL's queue ahead of the finger's end.
  emscripten_set_touchcancel_callback(EMSCRIPTEN_EVENT_TARGET_DOCUMENT, nullptr, true,
                                      announce_cancelled);
  // A browser may take the graphics away from a page, as from one in the background. The game goes
  // on unseen until it gives them back.
  const auto lose = [](int, const void*, void* window) -> EM_BOOL {
    // show() draws nothing while there is no renderer.
    static_cast<GameWindow*>(window)->renderer_ = nullptr;
    return true;
  };
  const auto restore = [](int, const void*, void* window) -> EM_BOOL {
    auto* const self = static_cast<GameWindow*>(window);
    self->renderer_ = std::make_unique<Renderer>();
    // Nothing in the game has changed, so only this flag brings the picture back.
    self->needs_picture_ = true;
    return true;
  };
  emscripten_set_webglcontextlost_callback("#canvas", this, true, lose);
  emscripten_set_webglcontextrestored_callback("#canvas", this, true, restore);
#endif
  // SDL may begin with text input switched on. Without a place this doesn't use the layout, which
  // is fitted only afterwards.
  take_text(std::nullopt);
  fit_layout();
}

GameWindow::~GameWindow() {
  // The renderer goes while its context still exists, and the cursors before the video system
  // ends.
  renderer_.reset();
  for (const auto& [pointer, cursor] : pointers_) SDL_FreeCursor(cursor);
  SDL_GL_DeleteContext(context_);
  SDL_DestroyWindow(window_);
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void GameWindow::fit_layout() {
  int width = 0;
  int height = 0;
  SDL_GL_GetDrawableSize(window_, &width, &height);
  const Vec2 pixels{static_cast<float>(width), static_cast<float>(height)};
  SDL_GetWindowSize(window_, &width, &height);
  // A screen with 1170 pixels for 390 points gives 3. The lower bound of 1 keeps a window without
  // any size from dividing by zero.
  pixels_per_point_ = pixels / Vec2{std::max(1.0f, static_cast<float>(width)),
                                    std::max(1.0f, static_cast<float>(height))};
  // Only adds a reason to draw; one that is still waiting from before stays.
  needs_picture_ |= pixels != pixels_;
  pixels_ = pixels;
  const bool may_get_higher = has_tag("portrait_layout") || has_tag("web");
  layout_ = Layout::in(pixels, may_get_higher, pixels_per_point_.y);
}

bool GameWindow::read_input(const std::function<void(const InputEvent&)>& send) {
  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    // Events behind this one stay unread.
    if (event.type == SDL_QUIT) return false;
    if (event.type == SDL_WINDOWEVENT) needs_picture_ = true;
    // The new variable hides the method of the same name, hence this->.
    if (const std::optional<InputEvent> read = this->read(event)) send(*read);
  }
  return true;
}

// Says in the game's words what happened, if it is anything that the game knows.
std::optional<InputEvent> GameWindow::read(const SDL_Event& event) {
  // SDL gives the mouse in points, while the layout lies in pixels, so the place is scaled up
  // first.
  const auto place = [this](auto x, auto y) {
    return layout_.from_pixels(Vec2{static_cast<float>(x), static_cast<float>(y)} *
                               pixels_per_point_);
  };
  InputEvent read;
  switch (event.type) {
    case SDL_MOUSEMOTION: {
      read.kind = InputEvent::Kind::kMouseMove;
      read.position = place(event.motion.x, event.motion.y);
      // The difference of two places drops the layout's corner: 10 points at 2 pixels each and a
      // scale of 0.5 are 40 units.
      read.movement = read.position -
                      place(event.motion.x - event.motion.xrel, event.motion.y - event.motion.yrel);
      // The last match wins, so of several held buttons the left one counts before the middle and
      // the right.
      for (const uint8_t button : {SDL_BUTTON_RIGHT, SDL_BUTTON_MIDDLE, SDL_BUTTON_LEFT}) {
        if (event.motion.state & SDL_BUTTON(button)) read.button = button_of(button);
      }
      return read;
    }
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      read.kind = InputEvent::Kind::kMouseButton;
      read.position = place(event.button.x, event.button.y);
      read.button = button_of(event.button.button);
      read.pressed = event.type == SDL_MOUSEBUTTONDOWN;
      // Only the second click of a row counts; a third is an ordinary one again.
      read.repeated = event.button.clicks == 2;
      if (read.button == MouseButton::kNone) return {};
      return read;
    case SDL_MOUSEWHEEL: {
      int x = 0;
      int y = 0;
      SDL_GetMouseState(&x, &y);
      read.kind = InputEvent::Kind::kWheel;
      read.position = place(x, y);
      // SDL counts turning away from the user as positive, but the layout's y grows downwards.
      read.movement = {event.wheel.preciseX, -event.wheel.preciseY};
      return read;
    }
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      return read_key(event.key);
    case SDL_TEXTINPUT:
      read.kind = InputEvent::Kind::kText;
      read.text = event.text.text;
      return read;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
      return read_finger(event.tfinger);
    case SDL_USEREVENT:
      // Nothing is sent yet. The number waits here until the same finger's SDL_FINGERUP arrives.
      cancelled_fingers_.insert(event.user.code);
      return {};
    default:
      return {};
  }
}

// Reads a key. The one that pastes becomes the text of the clipboard; a page writes that by itself.
std::optional<InputEvent> GameWindow::read_key(const SDL_KeyboardEvent& event) {
  InputEvent read;
  read.kind = InputEvent::Kind::kKey;
  read.key = key_of(event.keysym.sym);
  read.pressed = event.type == SDL_KEYDOWN;
  read.repeated = event.repeat != 0;
  read.shift = event.keysym.mod & KMOD_SHIFT;
  // The Command or Windows key counts as control too.
  read.control = event.keysym.mod & (KMOD_CTRL | KMOD_GUI);
  read.alt = event.keysym.mod & KMOD_ALT;
  if (read.key == Key::kNone) return {};
#ifndef __EMSCRIPTEN__
  // Only the press turns into text; letting the key go is still sent as a key.
  if (read.control && read.pressed && read.key == static_cast<Key>('v')) {
    read.kind = InputEvent::Kind::kText;
    read.text = clipboard_text();
  }
#endif
  return read;
}

// Reads a touch, whose finger gets the lowest free number.
std::optional<InputEvent> GameWindow::read_finger(const SDL_TouchFingerEvent& event) {
  InputEvent read;
  read.kind =
      event.type == SDL_FINGERMOTION ? InputEvent::Kind::kTouchMove : InputEvent::Kind::kTouch;
  // Touches come as fractions of the window, so they are multiplied by its pixels and not by its
  // points.
  read.position = layout_.from_pixels(Vec2{event.x, event.y} * pixels_);
  // A distance has no corner to take off: 0.1 of 1080 pixels at a scale of 0.5 is 216 units.
  read.movement = Vec2{event.dx, event.dy} * pixels_ / layout_.scale;
  read.pressed = event.type == SDL_FINGERDOWN;
  if (read.pressed) {
    // With the numbers 0 and 2 in use, the next finger gets 1. SDL's own ids may be any numbers.
    const auto is_taken = [this](int number) {
      return std::any_of(fingers_.begin(), fingers_.end(),
                         [number](const auto& finger) { return finger.second == number; });
    };
    while (is_taken(read.finger)) ++read.finger;
    fingers_[event.fingerId] = read.finger;
    return read;
  }
  const auto finger = fingers_.find(event.fingerId);
  // A finger whose press was never read has no number, so its moves and its end are dropped.
  if (finger == fingers_.end()) return {};
  read.finger = finger->second;
  if (event.type == SDL_FINGERUP) {
    fingers_.erase(finger);
    // Taking the note out also keeps a later touch with the same id from ending as cancelled.
    read.cancelled = cancelled_fingers_.erase(event.fingerId) > 0;
  }
  return read;
}

void GameWindow::show(const Canvas& canvas) {
  // Cleared even without a renderer, since its return sets the flag again.
  needs_picture_ = false;
  if (!renderer_) return;
  renderer_->show(canvas, pixels_, {layout_.corner, layout_.size * layout_.scale}, kGround);
  SDL_GL_SwapWindow(window_);
  // The page is told once after each hide(), and after the very first picture, as the flag starts
  // out true.
  if (std::exchange(is_hidden_, false)) host().page->evaluate("start.showGame()");
}

void GameWindow::hide() {
  needs_picture_ = is_hidden_ = true;
  host().page->evaluate("start.awaitLetters()");
}

void GameWindow::rest() {
#ifndef __EMSCRIPTEN__  // where the browser calls for each frame
  // Returns sooner if an event comes. Given no place to put it, SDL leaves the event in the queue
  // for read_input().
  SDL_WaitEventTimeout(nullptr, 8);
#endif
}

void GameWindow::close() {
#ifndef __EMSCRIPTEN__
  // Takes the same way as the player's closing the window: read_input() meets the event and
  // returns false.
  SDL_Event quit{};
  quit.type = SDL_QUIT;
  SDL_PushEvent(&quit);
#endif
}

void GameWindow::set_title(const std::string& title) {
  SDL_SetWindowTitle(window_, title.c_str());
}

void GameWindow::set_pointer(Pointer pointer) {
  // The order has to be that of Pointer's values, which serve as the index.
  const SDL_SystemCursor shapes[] = {SDL_SYSTEM_CURSOR_ARROW, SDL_SYSTEM_CURSOR_HAND,
                                     SDL_SYSTEM_CURSOR_IBEAM};
  // A new entry starts as null, so each shape is made at its first use and then kept until the
  // destructor.
  SDL_Cursor*& cursor = pointers_[pointer];
  if (!cursor) cursor = SDL_CreateSystemCursor(shapes[static_cast<int>(pointer)]);
  SDL_SetCursor(cursor);
}

void GameWindow::copy(const std::string& text) {
#ifdef __EMSCRIPTEN__
  host().page->evaluate("navigator.clipboard.writeText(" + Page::quoted(text) + ")");
#else
  SDL_SetClipboardText(text.c_str());
#endif
}

void GameWindow::take_text(std::optional<Rect> place) {
  Rect rect;
  if (place) {
    // The way of the mouse's place backwards: x = 100 at a scale of 0.5 with a corner at 20 is
    // pixel 70, and at 2 pixels for each point 35. The size leaves the corner out.
    rect = {(place->position * layout_.scale + layout_.corner) / pixels_per_point_,
            place->size * layout_.scale / pixels_per_point_};
  }
#ifdef __EMSCRIPTEN__
  // The library goes on taking text, or else it would keep all keys from the page.
  const auto number = [](float value) { return std::to_string(std::lround(value)); };
  host().page->evaluate(place ? "textInput.take(" + number(rect.position.x) + "," +
                                    number(rect.position.y) + "," + number(rect.size.x) + "," +
                                    number(rect.size.y) + ")"
                              : "textInput.end()");
#else
  if (!place) {
    SDL_StopTextInput();
    return;
  }
  SDL_Rect area{static_cast<int>(rect.position.x), static_cast<int>(rect.position.y),
                static_cast<int>(rect.size.x), static_cast<int>(rect.size.y)};
  SDL_SetTextInputRect(&area);
  // The area may move while the player types, so it is set each time but the input started only
  // once.
  if (!SDL_IsTextInputActive()) SDL_StartTextInput();
#endif
}
