#pragma once

#include <string>
#include <vector>

#include "core/value.h"
#include "services/content/content_db.h"

// Everything that the prince's build is made of: what he wears, has learned, owns and was blessed
// with. Their order gives his modifiers their ids.
class BuildSources {
 public:
  struct Source {
    Value definition;
    int64_t level;
  };

  // Loot that an expedition has not yet brought home counts.
  BuildSources(const ContentDB& content, const Value& chapter, bool allow_lab_artifacts);

  // The first thing that has no place in a build; the list ends before it.
  const std::string& error() const { return error_; }

  const Source* begin() const { return sources_.data(); }
  const Source* end() const { return sources_.data() + sources_.size(); }

 private:
  void add_equipment(const Value& chapter);
  void add_upgrades(const Value& levels);
  void add_artifacts(const Value& chapter, bool allow_lab_artifacts);
  void add_passives(const Value& prince);
  void add(const Value& definition, int64_t level = 1) { sources_.push_back({definition, level}); }

  const ContentDB& content_;
  std::vector<Source> sources_;
  std::string error_;
};
