#include "services/state_checks/campaign_checks.h"

#include "core/faults.h"
#include "core/is.h"
#include "services/campaign/chapter3_state.h"
#include "services/documents/chapter_context.h"

namespace {

// Examines whether the campaign has come as far as its day says.
void check_campaign(const Value& run, const Value& campaign, const Faults& faults) {
  const int64_t chapter = campaign.integer("active_chapter");
  const int64_t horizon = campaign.integer("available_through_day");
  const int64_t day = run["chapter1"].integer("day");
  const std::string& mode = campaign.text("mode");
  faults.require(chapter >= 1 && chapter <= 3 && day > 7 * (chapter - 1) && day <= 7 * chapter,
                 "campaign chapter/day mismatch");
  faults.require(mode != "demo7" || (chapter == 1 && horizon == 7),
                 "demo7 cannot advance chapters");
  faults.require(mode != "campaign" || horizon == 14 || horizon == 21,
                 "unsupported campaign horizon");
  faults.require(chapter != 3 || horizon == 21, "chapter3 requires day21 horizon");
  faults.require(campaign["milestones"].is_object() && campaign["chapter2_complete"].is_bool(),
                 "invalid campaign receipts");
  faults.require(campaign["chapter_boundaries"] == ChapterContext::BOUNDARIES,
                 "invalid campaign boundaries");
  faults.require(Is::object_or_null(campaign["transition"]), "invalid campaign transition");
  const bool completed = campaign.flag("chapter2_complete");
  faults.require(!completed || chapter >= 3 || (chapter == 2 && day == 14),
                 "chapter2 completion requires day14 or a later chapter");
  faults.require(chapter != 3 || completed, "chapter3 requires chapter2 completion");
  if (run.has("chapter3")) {
    for (const Value& error : Chapter3State::validate(run["chapter3"])) {
      faults.report(error.as_text());
    }
  } else {
    faults.require(chapter != 3, "chapter3 domain missing");
  }
  faults.require(!campaign.flag("chapter3_complete") || Chapter3State::valid_completion(run),
                 "invalid chapter3 completion receipt");
}

// Examines the story of the second chapter.
void check_chapter2(const Value& domain, const Faults& faults) {
  if (!faults.require(domain["schema_version"] == ChapterContext::SCHEMA_VERSION,
                      "run.chapter2 schema is unsupported")) {
    return;
  }
  faults.require_each(domain,
                      {"fortress", "abbey", "karl", "gray", "magic", "olivia", "pursuer", "hooks",
                       "commission_by_day", "source_claims"},
                      Is::object, "run.chapter2.%s must be an object");
  faults.require_each(domain, {"partner_profile_ids", "consumed_events"}, Is::array,
                      "run.chapter2.%s must be an array");
  faults.require(Is::object_or_null(domain["world_dialogue"]),
                 "run.chapter2.world_dialogue must be null or an object");
  faults.require(domain["intro_seen"].is_bool(), "invalid chapter2 intro flag");
  for (const auto& [id, key] : ChapterContext::CHAPTER2_DUNGEONS) {
    const Value dungeon = domain[key];
    if (!dungeon.is_object()) continue;
    faults.require_each(dungeon, {"unlocked", "closed", "endpoint_complete"}, Is::truth,
                        "invalid chapter2 dungeon flag");
  }
}

}  // namespace

// Stops where the rest could not be judged.
Value CampaignChecks::validate(const Value& run) {
  Value errors = Value::array();
  const Faults faults(errors);
  const Value campaign = run["campaign"];
  if (!faults.require(campaign["schema_version"] == ChapterContext::SCHEMA_VERSION,
                      "run.campaign schema is unsupported")) {
    return errors;
  }
  faults.require(Is::one_of(campaign["mode"], {"demo7", "campaign"}),
                 "run.campaign.mode is invalid");
  faults.require_each(campaign, {"schema_version", "active_chapter", "available_through_day"},
                      Is::integer, "run.campaign.%s must be an integer");
  if (!faults.require(run["chapter1"].is_object(), "chapter routing requires player state")) {
    return errors;
  }
  check_campaign(run, campaign, faults);
  check_chapter2(run["chapter2"], faults);
  return errors;
}
