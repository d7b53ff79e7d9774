#include "services/exploration/expedition_choices.h"

#include "core/failure.h"
#include "core/text_format.h"
#include "services/builds/level_up_service.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/receipt_lines.h"
#include "services/exploration/exploration_texts.h"
#include "services/text/player_text.h"

using namespace exploration_texts;

Value ExpeditionChoices::choose_hidden_passive(const ContentDB& content, Value& run,
                                               const std::string& choice_id,
                                               const std::string& upgrade_id) {
  Value chapter = run["chapter1"];
  const Value choice = chapter["exploration"]["blocking_choice"];
  if (choice.text("type") != "hidden_passive" || choice.text("choice_id") != choice_id ||
      !choice["candidate_ids"].contains(upgrade_id)) {
    return failure("hidden_choice_stale", PlayerText::text(kStalePassive));
  }
  InteractionFeedback::begin(chapter, PlayerText::text(kHiddenPassive), upgrade_id);
  const Value granted = LevelUpService::apply_bonus_passive(content, chapter, upgrade_id);
  if (!granted.flag("ok")) return granted;
  chapter = granted["chapter1"];
  const std::string name = ReceiptLines::definition_name(content, "upgrades", upgrade_id);
  InteractionFeedback::finish(chapter, "",
                              TextFormat::fill(PlayerText::text(kPassiveTaken), {name}));
  run.set("chapter1", chapter);
  return Object{{"ok", true}};
}
