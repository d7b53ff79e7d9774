#pragma once

#include <gtest/gtest.h>

#include "core/json.h"

// Expects that a step did not fail which only leads to what a test is about.
inline void succeed(const Value& answer) {
  EXPECT_TRUE(answer.flag("ok", true)) << Json::write(answer);
}
