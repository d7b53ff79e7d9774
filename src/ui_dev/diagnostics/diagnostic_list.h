#pragma once

#include "engine/control/chained.h"

// Opens the diagnostic screens. Each is a line of the table in the source file.
class DiagnosticList : public Chained<DiagnosticList> {
 public:
  DiagnosticList() { cover(); }

 protected:
  void ready() override;
};
