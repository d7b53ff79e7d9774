#pragma once

#include <random>
#include <string>

#include "core/value.h"

// Puts something of another kind at a random place within a document.
Value with_other_kind(const Value& document, std::mt19937& random);
// Damages a file's text: cuts it off, changes a byte, nests it deeply, or changes a value in it.
std::string damaged(const std::string& text, std::mt19937& random);
