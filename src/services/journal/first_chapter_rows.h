#pragma once

#include "services/journal/journal_reader.h"

// The stories of the first seven days, as the dialogues' own journal tells them. A definition may
// name `ready_events` too: unless one of them waits at the target, the story can't go on yet.
Value first_chapter_rows(const JournalReader& reader);
