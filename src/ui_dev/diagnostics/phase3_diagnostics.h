#pragma once

#include "ui_dev/diagnostics/diagnostic_page.h"

// Shows whether the last formal run of the balance suite has passed.
class Phase3Diagnostics : public Chained<Phase3Diagnostics, Panel> {
 public:
  Phase3Diagnostics() : Chained(DiagnosticPage::ground()) { cover(); }

 protected:
  void ready() override;
};
