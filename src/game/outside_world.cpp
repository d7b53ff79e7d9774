#include "game/outside_world.h"

#include <SDL.h>

#include <sstream>

#include "core/disk_files.h"
#include "core/host.h"
#ifdef __EMSCRIPTEN__
#include "engine/page/browser_files.h"
#include "engine/page/browser_http.h"
#include "engine/page/browser_page.h"
#else
#include "core/borrowed_files.h"
#include "core/folder_lock.h"
#include "engine/page/native_http.h"
#endif

namespace {

// Reads the build's feature tags from one argument.
void take_argument(const std::string& argument) {
  constexpr std::string_view kTags = "--tags=";
  host().arguments.push_back(argument);
  if (!argument.starts_with(kTags)) return;
  std::istringstream tags(argument.substr(kTags.size()));
  for (std::string tag; std::getline(tags, tag, ',');) {
    if (!tag.empty()) host().tags.insert(tag);
  }
}

// The folder in which the program itself lies.
std::string program_folder() {
  char* const path = SDL_GetBasePath();
  const std::string folder = path ? path : "./";
  SDL_free(path);
  return folder;
}

}  // namespace

void open_outside_world(int argc, char** argv) {
  for (int i = 1; i < argc; ++i) take_argument(argv[i]);
  host().client_version = CLIENT_VERSION;
#ifdef __EMSCRIPTEN__
  host().tags.insert("web");
  static BrowserPage page;
  static BrowserHttp http;
  static BrowserFiles user_files("/velmor-prince");
  host().page = &page;
  host().user_files = &user_files;
#else
  static NativeHttp http;
  host().user_files->make_folder("");  // the first start finds none
  // Two windows would write over each other, so the second one plays on a copy.
  static const FolderLock lock(host().user_files->absolute(""));
  if (!lock.is_held()) {
    static BorrowedFiles copy(*host().user_files);
    host().user_files = &copy;
  }
#endif
  static const DiskFiles resources(program_folder() + "resources");
  host().resources = &resources;
  host().http = &http;
}
