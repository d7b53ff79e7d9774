#pragma once

#include <functional>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The steps that a player could take next, while they are gathered. What is possible is tried out
// on a copy of the run, by the rule that would do it: so the list is never wrong.
class StepList {
 public:
  using Rule = std::function<Value(Value& run, RngService& rng)>;

  StepList(const ContentDB& content, const Value& run);

  const ContentDB& content;
  const Value run;
  const Value chapter;

  // Names what the next steps have in common, as in "Go to".
  void begin_group(const std::string& name) { group_ = name; }
  // Adds a step, with the command that takes it. The price is anything with `time_cost` and
  // `gold_cost`, or an option that is a test.
  void add(const std::string& text, const char* call, const Value& args = Value::array(),
           const Value& price = {});
  // The same, if the rule would accept it now.
  void offer(const std::string& text, const char* call, const Value& args, const Value& price,
             const Rule& rule);

  // What the player calls a definition or a thing that he owns.
  std::string name_of(const std::string& id) const;
  const Value& steps() const { return steps_; }

 private:
  RngService rng_;
  std::string group_;
  Value steps_ = Value::array();
};
