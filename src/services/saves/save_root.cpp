/*
 * Hands out one shared SaveRoot per key, created on first request.
 */
#include "services/saves/save_root.h"

#include <map>

SaveRoot& SaveRoot::of(const std::string& key) {
  static auto* const roots = new std::map<std::string, SaveRoot>;
  return (*roots)[key];
}
