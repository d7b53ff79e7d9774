#pragma once

#include <string>

#include "core/value.h"
#include "lab/battle_lab_service.h"

// Builds the chapter state that one preset describes, and tells everything that is wrong with it.
// All messages come in the order in which the checks stand here.
class PresetResolver {
 public:
  PresetResolver(const BattleLabService& lab, const ContentDB& content, const Value& preset);

  Value resolve();

 private:
  void check_shape();

  void take_basics();
  void take_equipment();
  void take_skills();
  void take_upgrades();
  void take_artifacts();
  void take_endpoint_passives();
  void take_training();
  void take_free_attributes();
  void take_partner();
  void take_hireling();
  void take_formation();

  Value fight_ready();
  void check_cells(const Value& player_units);

  // Looks a definition up that the build is made of, and notes where it comes from.
  Value _source(const char* category, const std::string& id);
  void _unique(const Value& list);
  void fault(const char* message, const std::string& about = "");

  const BattleLabService& lab_;
  const ContentDB& content_;
  const Value& preset_;
  const bool is_free_;
  const bool is_formal_;

  Value chapter_;
  Value trace_ = Value::array();
  Value errors_ = Value::array();
  int64_t upgrade_selections_ = 0;
  int64_t training_days_ = 0;
};
