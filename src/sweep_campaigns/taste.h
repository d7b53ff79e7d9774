#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What things are worth to somebody who fights in one way, a build tag; "" for whoever takes the
// rarest of what is offered. The more, the sooner he takes them.
class Taste {
 public:
  Taste(const ContentDB& content, std::string_view way) : content_(content), way_(way) {}

  // An upgrade, a blessing, an artifact or a skill.
  int64_t of(const std::string& id) const;
  int64_t of_equipment(const std::string& id) const;
  // The skills as he tries them in a battle, one after the other.
  Value in_order(Value skill_ids) const;
  // The skill that his way begins with; "" when he has it from the first morning on.
  std::string first_skill() const;
  // What he trains.
  std::string attribute() const;

 private:
  const ContentDB& content_;
  const std::string_view way_;
};
