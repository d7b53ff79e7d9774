#include "services/profile/profile_action.h"

#include "services/profile/ad_rights.h"
#include "services/profile/growth.h"
#include "services/profile/profile_texts.h"
#include "services/profile/settlement.h"
#include "services/profile/starting_draft.h"

using namespace profile_texts;

const std::vector<ProfileAction>& ProfileAction::all() {
  using States = std::vector<std::string_view>;
  const States ready = {"meta_ready"};
  const States draft = {"start_draft"};
  const States over = {"terminal_choices"};
  const States run = {"active_run", "terminal_choices"};
  const States left = {"settlement", "active_run", "meta_ready"};
  const States any = {"meta_ready", "start_draft",      "activating",
                      "active_run", "terminal_choices", "settlement"};
  static const std::vector<ProfileAction> actions = {
      {"purchase", ready, Growth::purchase, "not_meta_ready", kOnlyBetweenRuns},
      {"reset", ready, Growth::reset, "not_meta_ready", kOnlyBetweenRuns},
      // To "start_draft".
      {"start", ready, StartingDraft::begin, "draft_exists", kUnderWay},
      {"reroll", draft, StartingDraft::reroll, "draft_closed", kNothingToReroll},
      // With the last artifact to "activating", and from there by itself to "active_run".
      {"select", draft, StartingDraft::select, "draft_closed", kNothingToPick},
      // A run that is decided comes to "terminal_choices" when it is saved.
      {"terminal_choice", over, Settlement::choose, "terminal_missing", kNothingToChoose},
      // To "settlement".
      {"settle", over, Settlement::settle, "terminal_missing", kNothingToSettle},
      // Both to "meta_ready".
      {"prepare", left, Settlement::leave, "route", kNoWayBack, true},
      {"abandon", left, Settlement::leave, "route", kNoWayBack, true},
      {"revive_decline", run, Settlement::decline_revive, "revive_closed", kNoRevive, true},
      {"ad_request", any, AdRights::request, "", "", true},
      // With a lost battle that can be fought again, back to "active_run".
      {"ad_callback", any, AdRights::callback, "", "", true}};
  return actions;
}
