#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "lab/balance/build_piece.h"
#include "services/content/content_db.h"
#include "services/content/word_list.h"

// Examines a written build piece by piece. All that is wrong is collected, in the order in which
// the checks stand here.
class BuildAudit {
 public:
  BuildAudit(const ContentDB& content, const Value& build);

  const Value& errors() const { return errors_; }
  // For each piece in the game where it comes from, also when it doesn't fit this build.
  const Value& rows() const { return rows_; }
  const Value& prince() const { return prince_; }
  // What adds to the prince's stats.
  const std::vector<BuildPiece>& pieces() const { return pieces_; }

  // Whether a player who is at the point that the build's class stands for would have gathered just
  // as much: what is wrong, or "".
  static std::string _validate_build_shape(const Value& build);

 private:
  struct Kind;
  using Ids = std::set<std::string>;

  void check_head();
  void check_equipment();
  void check_upgrades();
  void check_skills();
  void check_companion(const std::string& kind);
  // Examines pieces that lie somewhere along a route, and answers which of them are in the game.
  Ids check_found(const Kind& kind, const Value& ids);

  // The definition, unless it is no finished part of the first chapter.
  Value _require_definition(const char* category, const std::string& id);
  // The same for a piece that must be of its kind and in the build once.
  Value require_once(const Kind& kind, const std::string& id, Ids& known);
  bool is_obtainable(const Value& definition) const;
  void add_row(const char* category, const Value& definition, const Value& acquisition,
               int64_t level = 1);
  void fault(std::string_view message);

  const ContentDB& content_;
  const Value& build_;
  const std::string build_id_;
  Value prince_;
  std::vector<BuildPiece> pieces_;
  Value rows_ = Value::array();
  Value errors_ = Value::array();
};
