#pragma once

#include "services/journal/journal_reader.h"

// The chapter's dungeons that are open or done: {id, title, done, closed, status, target_id}.
Value expedition_rows(const JournalReader& reader);
