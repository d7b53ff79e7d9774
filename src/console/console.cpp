#include "console/console.h"

#include "core/json.h"

// Finds the function and calls it.
Value Console::answer(const Value& request) const {
  const std::string& name = request.text("call");
  const auto found = calls_.find(name);
  if (found == calls_.end()) return Object{{"error", "unknown call: " + name}};
  const Value* args = request.find("args");
  if (args && !args->is_array()) return Object{{"error", "args must be an array"}};
  return found->second(args ? *args : Value::array());
}

// Reads a line, and answers even one that is no request.
std::string Console::answer_line(const std::string& line) const {
  const Json::Parsed request = Json::parse(line, Json::Numbers::kExact);
  return Json::write(request.ok ? answer(request.value)
                                : Object{{"error", "no valid JSON: " + request.error}});
}

// Lists what can be called, for tests that call everything.
std::vector<std::string> Console::names() const {
  std::vector<std::string> names;
  for (const auto& [name, call] : calls_) names.push_back(name);
  return names;
}
