#pragma once

#include <string>

#include "services/journal/journal_reader.h"

// Whether a story of the later chapters can really go on now: the prince can get to the place,
// somebody there will say the words, and he can give the answer that matters.
//
// A row's definition names the words and answers: {target_id, source_node, source_event,
// source_choices or source_choice}. The proof is {choice, evidence}; empty when there is none.
// With a state, only an answer counts that brings the story into it.
Value prove_dialogue(const JournalReader& reader, const Value& definition,
                     const std::string& state_to_reach = "");
