#include <gtest/gtest.h>

#include "core/json.h"
#include "services/content/content_db.h"
#include "services/content/testing/sample_bundle.h"

namespace {

TEST(ContentChecks, AcceptsTheSamples) {
  for (const Value& bundle : {SampleBundle::chapter_1(), SampleBundle::all_chapters()}) {
    const Value result = ContentDB::validate_bundle(bundle);
    EXPECT_EQ(Json::write_indented(result["errors"]), "[]");
  }
}

}  // namespace
