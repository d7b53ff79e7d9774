#include <gtest/gtest.h>

#include "check_content/lint/content_lint.h"
#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/json.h"

namespace {

// tools/check-content tells the same, with file and line.
TEST(OwnContent, IsSoundAndSurvivesPlay) {
  const Value errors = ChosenContent::use("content", false);
  EXPECT_EQ(Json::write_indented(errors), "[]");
  EXPECT_EQ(Json::write_indented(ContentLint::run(KeptObject<ContentDB>::get())), "[]");
}

}  // namespace
