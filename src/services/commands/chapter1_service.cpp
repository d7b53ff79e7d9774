#include "services/commands/chapter1_service.h"

#include "services/stories/dragon_quest_rules.h"
#include "services/text/player_text.h"
#include "services/world/acknowledgement.h"

namespace {

constexpr char kStillBusy[] = "text_code_service_chapter1_service_6b03e2ce6850";

}  // namespace

Task<Value> Chapter1Service::acknowledge_result(std::string receipt_id, bool leave_dialogue) {
  return alone(PlayerText::text(kStillBusy), change_run([=](Value& run) {
                 return Acknowledgement::acknowledge_result(run, receipt_id, leave_dialogue);
               }));
}

Value Chapter1Service::_response(const Value& run) const {
  const Value chapter = run["chapter1"];
  return Object{{"ok", true},
                {"document", run},
                {"chapter1", chapter},
                {"dragon_quest", DragonQuestRules::preview(chapter, run["run_id"].to_text())}};
}
