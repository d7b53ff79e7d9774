#pragma once

#include "services/journal/journal_reader.h"

// The stories of the second and third chapter. Each has a title, a definition for every state that
// the journal tells of, and maybe one for a partner who has fought enough (`training`) and one for
// the days after (`followup`). What is offered now or can be completed now has to be proven.
Value later_chapter_rows(const JournalReader& reader);
