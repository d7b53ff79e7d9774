#pragma once

#include <string>

#include "core/value.h"

// A document with one change, for tables of broken documents. Names and indices lead there, as in
// "options.0.id"; a "-" before them removes what is there.
Value changed(Value document, std::string way, const Value& value);
