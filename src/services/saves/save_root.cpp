#include "services/saves/save_root.h"

#include <map>

// Finds what is shared, or begins with nothing.
SaveRoot& SaveRoot::of(const std::string& key) {
  static auto* const roots = new std::map<std::string, SaveRoot>;
  return (*roots)[key];
}
