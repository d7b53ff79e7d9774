/*
 * Commits a changed profile through ProfileCommit and reads it back from the store to see what
 * really arrived. The fixture first saves a profile with the ordinary service, loads it and
 * changes its balance to 7 in memory. The tests then commit that copy, either through the same
 * service or through one that misreports its saves.
 */
#include "services/saves/profile_commit.h"
#include "core/succeed.h"

#include "saves/save_case.h"
#include "services/saves/profile_save_service.h"

namespace {

// A store whose saves arrive, or don't, and which reports a failure either way.
class ForgetfulSaves : public ProfileSaveService {
 public:
  explicit ForgetfulSaves(bool writes) : ProfileSaveService("phase1"), writes_(writes) {}
  ~ForgetfulSaves() override { end_tasks(); }

 protected:
  Task<Value> _save_serialized(std::string kind, Value state, std::string failure) override {
    // The real save runs to its end first, so the failure reported below hides a write that has
    // arrived.
    if (writes_) succeed(co_await ProfileSaveService::_save_serialized(kind, state, failure));
    co_return Object{{"ok", false}, {"step", "sync"}};
  }

 private:
  const bool writes_;
};

class ProfileCommitTest : public SaveCase {
 protected:
  ProfileCommitTest() {
    succeed(finish(saves.save("meta", played::profile_of(new_run()))));
    meta = finish(saves.load("meta"))["document"];
    meta.set("cycle", "balance", 7);
  }

  Value stored_cycle() { return finish(saves.load("meta"))["document"]["cycle"]; }

  ProfileSaveService saves{"phase1"};
  Value meta;
};

TEST_F(ProfileCommitTest, RaisesTheRevisionSoThatAnOlderChangeIsRefused) {
  const int64_t revision = meta["cycle"].integer("revision");
  const Value saved = finish(ProfileCommit::save(&saves, meta));
  ASSERT_TRUE(saved.flag("ok")) << saved.text("error");
  EXPECT_EQ(saved["document"]["cycle"], stored_cycle());
  EXPECT_EQ(stored_cycle()["revision"], revision + 1);
  EXPECT_EQ(stored_cycle()["balance"], 7);

  // This copy still has the revision from before the first commit, one behind the store.
  meta.set("cycle", "balance", 9);
  EXPECT_EQ(finish(ProfileCommit::save(&saves, meta)).text("step"), "meta_conflict");
  EXPECT_EQ(stored_cycle()["balance"], 7);
}

TEST_F(ProfileCommitTest, BelievesTheStoreAndNotTheReport) {
  ForgetfulSaves lost(false);
  EXPECT_EQ(finish(ProfileCommit::save(&lost, meta)).text("step"), "sync");
  // The same meta can be committed again because the lost save left the stored revision alone.
  ForgetfulSaves arrived(true);
  EXPECT_TRUE(finish(ProfileCommit::save(&arrived, meta)).flag("ok"));
  EXPECT_EQ(stored_cycle()["balance"], 7);
}

}  // namespace
