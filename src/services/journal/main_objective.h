#pragma once

#include "services/journal/journal_reader.h"

// What the chapter is about, and what to do next for it: {title, deadline, countdown,
// days_remaining, next, target_id, target_name, evidence}.
Value main_objective(const JournalReader& reader, const Value& expeditions);
