#pragma once

#include <gtest/gtest.h>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/testing/changed.h"
#include "services/saves/testing/played.h"

// The rules of the world with the small campaign.
class WorldFixture : public testing::Test {
 protected:
  WorldFixture() { EXPECT_EQ(ChosenContent::use("tests/fixtures/campaign", true), Value::array()); }

  static const ContentDB& content() { return KeptObject<ContentDB>::get(); }
  // The same campaign with another member in a definition.
  static void change_content(ContentDB& changed, const char* category, const std::string& id,
                             const char* member, const Value& value) {
    Value bundle = content().export_bundle();
    const Value definitions = bundle["catalogs"][category]["definitions"];
    for (size_t i = 0; i < definitions.size(); ++i) {
      if (definitions[i]["id"] == id) {
        bundle.set("catalogs", category, "definitions", i, member, value);
      }
    }
    changed.load_unchecked(bundle);
  }
  static Value chapter(int64_t day = 3) { return played::run_on_day(day)["chapter1"]; }
};
