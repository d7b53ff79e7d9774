#pragma once

#include <string>

#include "core/value.h"

// A report of the balance suite as a person reads it in a terminal: one line for each build, what
// its battles were like, and all that does not pass.
std::string balance_table(const Value& report);
