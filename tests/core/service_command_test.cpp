/*
 * Checks that a ServiceCommand turns a JSON array into a call of a service's method, or begins
 * nothing if the arguments do not fit.
 */
#include "core/service_command.h"

#include <gtest/gtest.h>

#include "core/finish.h"
#include "core/json.h"

namespace {

class Inn : public TaskOwner {
 public:
  ~Inn() override { end_tasks(); }

  Task<Value> sleep(std::string room, int64_t hours, bool in_boots) {
    co_return room + " " + std::to_string(hours) + (in_boots ? " in boots" : "");
  }
};

// Nobody sleeps in a room without a name or for no time because an argument was wrong.
TEST(ServiceCommandTest, BeginsOnlyWithArgumentsThatFit) {
  // The list holds defaults for the last two parameters, so only the room must be given.
  const ServiceCommand<Inn> command("sleep", &Inn::sleep, {8, false});
  const std::pair<const char*, Value> kCases[] = {
      {R"(["attic"])", "attic 8"},
      {R"(["attic", 3])", "attic 3"},
      {R"(["attic", 3, true])", "attic 3 in boots"},
      {"[]", nullptr},
      {"[7]", nullptr},
      {R"(["attic", "3"])", nullptr},
      {R"(["attic", null])", nullptr},
      {R"(["attic", 3, true, 1])", nullptr},
  };
  Inn inn;
  for (const auto& [given, answer] : kCases) {
    std::optional<Task<Value>> task = command.begin(inn, Json::parse(given).value);
    // Null stands for a command that did not begin. It cannot be mistaken for an answer, since
    // sleep returns a text whenever it runs.
    EXPECT_EQ(task ? finish(std::move(*task)) : Value(), answer) << given;
  }
}

}  // namespace
