#pragma once

#include <array>
#include <string>
#include <string_view>

#include "core/value.h"

// The journal of a chapter's end. A won pursuer battle is not settled within the run but in the
// profile, step by step, so that an interruption anywhere resumes at the last step stored.
//
// A failure is {ok: false, error}.
struct CampaignTransition {
  static constexpr std::array<std::string_view, 4> STAGES = {"locked_result", "choices_pending",
                                                             "checkpoint_written", "committed"};

  // Opens the journal from a run that holds the victory of that day: {ok, journal}.
  static Value lock_result(const Value& run, int64_t day);
  // Takes one step: {ok, duplicate, journal}. A step that was taken before changes nothing.
  static Value advance(const Value& journal, const std::string& operation_id,
                       int64_t expected_revision, const std::string& next_stage,
                       const Value& working_run, const Value& progress);

  // What identifies a run's content, whenever and however often it was saved; "" for a run that
  // cannot be saved.
  static std::string payload_hash(const Value& run);
  // The experience that a journal's victory is worth; half of it for a revived prince.
  static int64_t milestone_xp(const Value& journal);

  // Takes over who is left standing, and how, after a won battle.
  static void _sync_milestone_health(Value& chapter, const Value& final_state);
};
