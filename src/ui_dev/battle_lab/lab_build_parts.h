#pragma once

#include "ui_dev/battle_lab/battle_lab.h"

// The parts of the page on which a build is put together. Each changes the draft at once; whether
// the draft holds is shown, and never enforced.
void add_mode(BattleLab& lab, LabPage& page);
void add_skills(BattleLab& lab, LabPage& page);
void add_party(BattleLab& lab, LabPage& page);
void add_training(BattleLab& lab, LabPage& page);
// The artifacts, and what they are filtered by.
void add_artifacts(BattleLab& lab, LabPage& page);
// A list in the draft, to which whatever fits can be added once.
void add_collection(BattleLab& lab, LabPage& page, const char* label, const char* category,
                    const char* field, std::function<bool(const Value& definition)> fits);

// What an attribute is called.
std::string attribute_name(std::string_view attribute);
