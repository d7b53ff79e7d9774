#pragma once

#include "core/task.h"
#include "services/diagnostics/phase1_diagnostics_controller.h"
#include "ui_dev/diagnostics/diagnostic_page.h"

// Shows whether the game's foundations hold: content, random draws and saves.
class Phase1Diagnostics : public Chained<Phase1Diagnostics, Panel> {
 public:
  Phase1Diagnostics() : Chained(DiagnosticPage::ground()) { cover(); }

 protected:
  void ready() override;

 private:
  Task<> show_outcome();
  void build(const Value& model);

  Phase1DiagnosticsController controller_;
};
