#pragma once

#include <string>
#include <vector>

#include "core/value.h"
#include "engine/control/panel.h"
#include "ui_dev/ui_narrative_text.h"

// What a journey was worth, written line by line as a bill: what it was for, dots, and the sum.
class LegacySettlementText : public UiNarrativeText {
 public:
  // The rows are {label, count, reward}; there may be no count.
  LegacySettlementText(Value rows, int64_t total, double speed, int size)
      : UiNarrativeText("", speed, size), rows_(std::move(rows)), total_(total) {}

  bool is_revealing() const override { return next_ < pieces_.size(); }
  bool finish_reveal() override;

 protected:
  void ready() override;
  void frame(double seconds) override;

 private:
  void add_line(const std::string& caption, int64_t sum);

  const Value rows_;
  const int64_t total_;
  std::vector<Label*> pieces_;  // in the order in which they are written
  size_t next_ = 0;
  size_t total_starts_ = 0;
  Panel* separator_ = nullptr;  // above the total
};
