#pragma once

#include "core/task.h"
#include "services/diagnostics/phase2_diagnostics_controller.h"
#include "ui_dev/diagnostics/diagnostic_page.h"

// Shows whether battles repeat, and how the one begins that proves it.
class Phase2Diagnostics : public Chained<Phase2Diagnostics, Panel> {
 public:
  Phase2Diagnostics() : Chained(DiagnosticPage::ground()) { cover(); }

  // An event in three or four lines: its number, its kind, who did it to whom, and how much it was.
  static std::string event_entry(const Value& event, int64_t position);

 protected:
  void ready() override;

 private:
  Task<> show_outcome();
  void build(const Value& model);

  Phase2DiagnosticsController controller_;
};
