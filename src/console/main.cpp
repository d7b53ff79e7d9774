#include <charconv>
#include <cstdio>
#include <iostream>
#include <string>

#include "console/calls.h"
#include "console/chosen_content.h"
#include "core/disk_files.h"
#include "core/host.h"
#include "core/testing/fixed_random.h"
#include "core/testing/set_clock.h"

namespace {

constexpr char kUsage[] =
    "usage: console [--user-dir DIR] [--random HEX] [--clock UNIX_SECONDS] [--content DIR] "
    "[--unchecked]\n"
    "Reads one call a line, as in {\"call\": \"RngService.is_valid_stream_name\", \"args\": "
    "[\"battle\"]}.\n";

// Replaces the random source by one that repeats the given bytes.
bool fix_random(const std::string& digits) {
  std::vector<uint8_t> bytes(digits.size() / 2);
  for (size_t i = 0; i < bytes.size(); ++i) {
    const char* const pair = digits.data() + 2 * i;
    if (std::from_chars(pair, pair + 2, bytes[i], 16).ptr != pair + 2) return false;
  }
  static FixedRandom random(std::move(bytes));
  host().random = &random;
  return !digits.empty() && digits.size() % 2 == 0;
}

// Stops the clock at a moment; only waits move it on.
bool fix_clock(const std::string& seconds) {
  static SetClock clock;
  host().clock = &clock;
  const char* const end = seconds.data() + seconds.size();
  return std::from_chars(seconds.data(), end, clock.date).ptr == end && !seconds.empty();
}

// Loads the content from a folder and prints what is wrong with it.
bool load_content(const std::string& folder, bool unchecked) {
  const Value errors = ChosenContent::use(folder, unchecked);
  for (const Value& error : errors) {
    std::fprintf(stderr, "%s: %s: %s\n", error.text("path").c_str(), error.text("code").c_str(),
                 error.text("message").c_str());
  }
  return errors.empty();
}

// Sets up the outside world as the options say; false when one is not understood.
bool take_option(const std::string& name, const std::string& value) {
  if (name == "--random") return fix_random(value);
  if (name == "--clock") return fix_clock(value);
  if (name != "--user-dir") return false;
  static DiskFiles files(value);
  host().user_files = &files;
  return true;
}

}  // namespace

// Answers each line of JSON with another until the input ends.
int main(int argc, char** argv) {
  std::string content;
  bool unchecked = false;
  for (int i = 1; i < argc; ++i) {
    const std::string name = argv[i];
    if (name == "--unchecked") {
      unchecked = true;
    } else if (name == "--content" && i + 1 < argc) {
      content = argv[++i];
    } else if (i + 1 == argc || !take_option(name, argv[++i])) {
      std::fputs(kUsage, stderr);
      return 2;
    }
  }
  if (!content.empty() && !load_content(content, unchecked)) return 1;
  Console console;
  add_all_calls(console);
  std::ios::sync_with_stdio(false);
  for (std::string line; std::getline(std::cin, line);) {
    std::cout << console.answer_line(line) << '\n';
    if (std::cin.rdbuf()->in_avail() <= 0) std::cout.flush();
  }
}
