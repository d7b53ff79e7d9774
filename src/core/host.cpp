#include "core/host.h"

#include <cstdlib>

#include "core/disk_files.h"
#include "core/no_http.h"
#include "core/no_page.h"
#include "core/system_clock.h"
#include "core/system_random.h"

namespace {

// Finds the folder for this player's files.
std::string user_folder() {
  const char* const data = std::getenv("XDG_DATA_HOME");
  if (data && *data) return std::string(data) + "/velmor-prince";
  const char* const home = std::getenv("HOME");
  return std::string(home ? home : ".") + "/.local/share/velmor-prince";
}

}  // namespace

// Begins with the machine itself: the current folder's resources, the player's folder, no page.
Host& host() {
  static Host* const current = [] {
    static const DiskFiles resources(".");
    static DiskFiles user_files(user_folder());
    static SystemClock clock;
    static SystemRandom random;
    static NoPage page;
    static NoHttp http;
    return new Host{&resources, &user_files, &clock, &random, &page, &http, {}, {}, {}};
  }();
  return *current;
}

// Looks a feature tag up.
bool has_tag(const std::string& tag) {
  return host().tags.contains(tag);
}
