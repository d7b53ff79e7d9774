#pragma once

#include "services/content_checks/definition_index.h"
#include "services/content_checks/field_checks.h"

// The authored dialogues of the later chapters, with the objects, events and partners around them.
struct ChapterDialogueChecks : FieldChecks {
  static void _validate_chapter_dialogues(const ContentPlace& manifest,
                                          const ContentPlace& dialogues, const Value& strings,
                                          const DefinitionIndex& index);
};
