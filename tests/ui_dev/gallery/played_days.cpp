/*
 * Opens a profile and, while the answer is ok but its cycle is not an active run, takes the next
 * step by itself. Each answer's cycle feeds the following command, so the caller gets an active
 * run or the first answer that is not ok.
 */
#include "ui_dev/gallery/played_days.h"

Task<Value> PlayedDays::open_profile(bool session_only_confirmed) {
  Value answer = co_await PlayedServices::open_profile(session_only_confirmed);
  while (answer.flag("ok") && answer["cycle"].text("lifecycle") != "active_run") {
    answer = co_await set_out(answer["cycle"]);
  }
  co_return answer;
}

// Takes one step towards the first morning, always with the first thing on offer.
Task<Value> PlayedDays::set_out(Value cycle) {
  const Value draft = cycle["start_draft"];
  const bool is_drafting = cycle.text("lifecycle") == "start_draft";
  const std::string action = is_drafting ? "select" : "start";
  // At revision 7 a selection is called select/7, and the same 7 is sent as the expected revision.
  Value arguments = Object{{"operation_id", action + "/" + cycle["revision"].to_text()},
                           {"expected_revision", cycle["revision"]},
                           {"difficulty", 1},
                           {"forfeit_ad", true}};
  if (is_drafting) {
    arguments.set("artifact_id", draft["candidate_ids"][0]);
    arguments.set("offer_version", draft["offer_version"]);
  }
  return answer({"MetaCycleService.command", {action, arguments}});
}
