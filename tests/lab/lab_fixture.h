#pragma once

#include <gtest/gtest.h>

#include <string>

#include "lab/battle_lab_service.h"
#include "lab/lab_content.h"

// A laboratory over a small chapter.
class LabFixture : public testing::Test {
 protected:
  LabFixture() { lab_content::load(content_); }

  ContentDB content_;
  BattleLabService lab_{content_};
};
