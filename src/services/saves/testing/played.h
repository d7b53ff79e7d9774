#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// Documents as play makes them, for tests.
namespace played {

constexpr const char* kRunSeed = "01234567-89abcdef-fedcba98-76543210";
constexpr const char* kRunId = "run-01234567-89abcdef-fedcba98-76543210";

// The morning of a day in a campaign, with the chapters before it completed.
Value run_on_day(int64_t day);
// The run with a battle in progress, fought with that result; prepared only when there is none.
Value with_battle(Value run, const std::string& battle_id, const std::string& encounter_id,
                  const std::string& result = "");
// The run with the pursuer of its day beaten or having beaten the prince.
Value with_pursuer(const std::string& result, int64_t day);
// The evening after the campaign's last pursuer was beaten, in a run of that cycle.
Value finished_campaign(int64_t cycle_number);
// The run on a floor of an expedition, with all the floors above behind it. The wilderness has no
// dungeon.
Value with_expedition(Value run, const ContentDB& content, const std::string& dungeon_id,
                      int64_t floor);
// A profile that plays a run.
Value profile_of(const Value& run);
// The run as the game had saved it when its documents were of that version, from 17 on.
Value saved_by(int64_t schema_version, Value run);

}  // namespace played
