#pragma once

#include <concepts>
#include <ostream>

#include "core/json.h"

// Every test includes this by itself, so that documents which differ are shown as JSON.
template <std::derived_from<Value> Document>
void PrintTo(const Document& document, std::ostream* out) {
  *out << Json::write_indented(document);
}
