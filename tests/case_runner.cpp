#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

#include "console/calls.h"
#include "console/chosen_content.h"
#include "core/host.h"
#include "core/json.h"
#include "core/log.h"
#include "sim/battle/battle_generator.h"

namespace {

struct Tally {
  int passed = 0;
  int failed = 0;
};

// What a case can expect, and of which part of the answer.
struct Compared {
  std::string_view expected;
  const char* given;
};
constexpr Compared kCompared[] = {
    {"expected", "result"}, {"expected_part", "result"}, {"error", "error"}, {"after", "after"}};

// Reads a whole table.
std::string read_file(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// Whether an answer holds all that is expected of a part of it, which is something.
bool has_part(const Value& answer, const Value& expected) {
  const Members members = expected.members();
  const auto holds = [&](const Member& member) { return answer[member.name()] == member.value(); };
  return !expected.empty() && std::all_of(members.begin(), members.end(), holds);
}

// What is wrong with a case that would always pass.
std::string fault_of(const Value& test) {
  bool expects = false;
  for (const std::string& name : test.names()) {
    if (name == "call" || name == "args") continue;
    if (std::ranges::count(kCompared, name, &Compared::expected) == 0) {
      return "no case says '" + name + "'";
    }
    expects = true;
  }
  return expects ? "" : "nothing is expected";
}

// Makes the call of one case and compares what it names: the result, the error, what the arguments
// became.
bool passes(const Console& console, const Value& test, const std::string& place) {
  const std::string fault = fault_of(test);
  if (!fault.empty()) {
    std::printf("%s: %s\n", place.c_str(), fault.c_str());
    return false;
  }
  const Value answer = console.answer(test);
  bool passed = true;
  for (const auto& [expected, given] : kCompared) {
    if (!test.has(expected) && (expected != "error" || !answer.has("error"))) continue;
    if (test.has(expected) && answer.has(given) && test[expected] == answer[given]) continue;
    if (expected == "expected_part" && has_part(answer[given], test[expected])) continue;
    std::printf("%s %s: expected %s\n  %s\n  but the answer was\n  %s\n", place.c_str(),
                test.text("call").c_str(), given, Json::write(test[expected]).c_str(),
                Json::write(answer).c_str());
    passed = false;
  }
  return passed;
}

// Runs the cases of one table.
void run_file(const Console& console, const std::filesystem::path& path, Tally& tally) {
  const Json::Parsed cases = Json::parse(read_file(path), Json::Numbers::kExact);
  if (!cases.ok || cases.value.empty()) {
    std::printf("%s:%d: %s\n", path.c_str(), cases.line,
                cases.ok ? "no cases" : cases.error.c_str());
    ++tally.failed;
  }
  // A table may begin with the folder of the content that it is about.
  const Files* const own_files = host().resources;
  const std::string folder = cases.value[0].text("content");
  const Value errors = folder.empty() ? Value() : ChosenContent::use(folder, true);
  if (!errors.empty()) {
    std::printf("%s: %s\n", path.c_str(), Json::write(errors).c_str());
    ++tally.failed;
  }
  for (size_t i = folder.empty() ? 0 : 1; i < cases.value.size(); ++i) {
    const std::string place = path.string() + " case " + std::to_string(i + 1);
    ++(passes(console, cases.value[i], place) ? tally.passed : tally.failed);
  }
  host().resources = own_files;
}

}  // namespace

// Runs the tables of cases in the given folders: lists of {call, args, expected}. Of a long answer
// a case may name only a part.
int main(int argc, char** argv) {
  Log::redirect([](Log::Level, const std::string&) {});
  Console console;
  add_all_calls(console);
  console.add("BattleGenerator.hash_battles", &BattleGenerator::hash_battles);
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
