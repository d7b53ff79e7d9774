#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "lab/balance/build_piece.h"
#include "services/content/word_list.h"

// The prince of an audited build, as battles take him. Everything about him follows from his
// definition and the pieces of the build, without what a profile or a run could add.
class DerivedPrince {
 public:
  DerivedPrince(const Value& definition, const std::vector<BuildPiece>& pieces);

  const Value& final_stats() const { return final_stats_; }
  // What the battle input takes as his combat profile. The class of the build names his modifiers.
  Value _derive_prince_profile(const std::string& build_class) const;
  // Where each of his numbers comes from, one row each.
  Value _attribute_rows(const Value& build) const;

 private:
  // He himself and every piece that changes one of these stats.
  Value sources_of(const Words& stats) const;

  const Value& definition_;
  const std::vector<BuildPiece>& pieces_;
  Value final_stats_;
};
