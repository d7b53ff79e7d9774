#include <gtest/gtest.h>

#include "check_content/lint/content_lint.h"
#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/is.h"
#include "core/json.h"

namespace {

// tools/check-content tells the same, with file and line.
TEST(OwnContent, IsSoundAndSurvivesPlay) {
  const Value errors = ChosenContent::use("content", false);
  EXPECT_EQ(Json::write_indented(errors), "[]");
  EXPECT_EQ(Json::write_indented(ContentLint::run(KeptObject<ContentDB>::get())), "[]");
}

// What the tests play all three chapters with. It may lack what only screens need, and what tests set
// before the prince needs no floor.
TEST(OwnContent, HasASmallCampaignForTests) {
  const Value errors = ChosenContent::use("tests/fixtures/campaign", false);
  EXPECT_EQ(Json::write_indented(errors), "[]");
  for (const Value& finding : ContentLint::run(KeptObject<ContentDB>::get())) {
    EXPECT_TRUE(Is::one_of(finding["code"], {"lost_id", "no_english", "no_text", "unmet"}))
        << Json::write(finding);
  }
}

}  // namespace
