#include "services/profile/profile_action.h"

#include "services/profile/ad_rights.h"
#include "services/profile/growth.h"
#include "services/profile/profile_texts.h"
#include "services/profile/settlement.h"
#include "services/profile/starting_draft.h"

using namespace profile_texts;

const std::vector<ProfileAction>& ProfileAction::all() {
  const std::vector<std::string_view> kAllStates = {"meta_ready", "start_draft",      "activating",
                                                    "active_run", "terminal_choices", "settlement"};
  static const std::vector<ProfileAction> actions = {
      {"purchase", {"meta_ready"}, "not_meta_ready", kOnlyBetweenRuns, Growth::purchase},
      {"reset", {"meta_ready"}, "not_meta_ready", kOnlyBetweenRuns, Growth::reset},
      // To "start_draft".
      {"start", {"meta_ready"}, "draft_exists", kUnderWay, StartingDraft::begin},
      {"reroll", {"start_draft"}, "draft_closed", kNothingToReroll, StartingDraft::reroll},
      // With the last artifact to "activating", and from there by itself to "active_run".
      {"select", {"start_draft"}, "draft_closed", kNothingToPick, StartingDraft::select},
      {"terminal_choice",
       {"terminal_choices"},
       "terminal_missing",
       kNothingToChoose,
       Settlement::choose},
      // To "settlement".
      {"settle", {"terminal_choices"}, "terminal_missing", kNothingToSettle, Settlement::settle},
      // To "meta_ready". The two are the same.
      {"prepare",
       {"settlement", "active_run", "meta_ready"},
       "route",
       kNoWayBack,
       Settlement::leave,
       true},
      {"abandon",
       {"settlement", "active_run", "meta_ready"},
       "route",
       kNoWayBack,
       Settlement::leave,
       true},
      {"revive_decline",
       {"active_run", "terminal_choices"},
       "revive_closed",
       kNoRevive,
       Settlement::decline_revive,
       true}};
  return actions;
}
