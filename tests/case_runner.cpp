#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

#include "console/calls.h"
#include "core/json.h"
#include "core/log.h"

namespace {

struct Tally {
  int passed = 0;
  int failed = 0;
};

std::string read_file(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// Makes the call of one case and compares what it names: the result, the error, what the arguments
// became.
bool passes(const Console& console, const Value& test, const std::string& place) {
  const Value answer = console.answer(test);
  bool passed = true;
  for (const auto& [expected, given] : {std::pair("expected", "result"),
                                        std::pair("error", "error"), std::pair("after", "after")}) {
    if (!test.has(expected)) {
      if (std::string(expected) != "error" || !answer.has("error")) continue;
    }
    if (test.has(expected) && answer.has(given) && test[expected] == answer[given]) continue;
    std::printf("%s %s: expected %s\n  %s\n  but the answer was\n  %s\n", place.c_str(),
                test.text("call").c_str(), given, Json::write(test[expected]).c_str(),
                Json::write(answer).c_str());
    passed = false;
  }
  return passed;
}

void run_file(const Console& console, const std::filesystem::path& path, Tally& tally) {
  const Json::Parsed cases = Json::parse(read_file(path), Json::Numbers::kExact);
  if (!cases.ok || cases.value.empty()) {
    std::printf("%s:%d: %s\n", path.c_str(), cases.line,
                cases.ok ? "no cases" : cases.error.c_str());
    ++tally.failed;
  }
  int number = 0;
  for (const Value& test : cases.value) {
    const std::string place = path.string() + " case " + std::to_string(++number);
    ++(passes(console, test, place) ? tally.passed : tally.failed);
  }
}

}  // namespace

// Runs the tables of cases in the given folders: lists of {call, args, expected}.
int main(int argc, char** argv) {
  Log::redirect([](Log::Level, const std::string&) {});
  Console console;
  add_all_calls(console);
  Tally tally;
  for (int i = 1; i < argc; ++i) {
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(argv[i])) {
      if (entry.path().extension() == ".json") files.push_back(entry.path());
    }
    std::sort(files.begin(), files.end());
    for (const auto& file : files) run_file(console, file, tally);
  }
  std::printf("%d passed, %d failed\n", tally.passed, tally.failed);
  return tally.failed > 0 || tally.passed == 0;
}
