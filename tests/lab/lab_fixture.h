#pragma once

#include <gtest/gtest.h>

#include "core/disk_files.h"
#include "core/json.h"
#include "lab/battle_lab_service.h"
#include "services/content/content_files.h"

// A laboratory over a small chapter: a build of every kind, a dungeon and the first pursuer.
class LabFixture : public testing::Test {
 protected:
  LabFixture() {
    const Value read = ContentFiles::read(DiskFiles("."), "tests/fixtures/lab", true);
    EXPECT_EQ(read["errors"], Value());
    content_.load_unchecked(read["bundle"]);
  }

  static Value json(const char* text) { return Json::parse(text).value; }

  ContentDB content_;
  BattleLabService lab_{content_};
};
