#pragma once

#include <gtest/gtest.h>

#include <string>

#include "core/finish.h"
#include "core/testing/test_host.h"
#include "services/saves/save_root.h"
#include "services/saves/state_factory.h"
#include "services/saves/testing/played.h"

// A player's folder in memory, and a run to keep in it.
class SaveCase : public testing::Test {
 protected:
  SaveCase() { restart(); }

  // The game is closed and started again: only the files are left.
  static void restart() {
    for (const char* const root : {"phase1", "other"}) {
      SaveRoot::of(host().user_files->absolute(root)) = SaveRoot();
    }
  }

  static Value new_run(int64_t gold = 40, int64_t day = 1) {
    Value run = played::run_on_day(day);
    run.set("chapter1", "gold", gold);
    return run;
  }
  static int64_t gold_of(const Value& answer) {
    return answer["document"]["chapter1"].integer("gold");
  }

  TestHost world;
};
