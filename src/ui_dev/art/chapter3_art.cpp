#include "ui_dev/art/chapter3_art.h"

namespace {

constexpr ArtRegion kUnits[] = {
    {"unit_ch3_partner_isaac", "ch3-isaac-falcon.png", {{90, 15}, {810, 860}}},
    {"unit_ch3_summon_falcon", "ch3-isaac-falcon.png", {{1000, 335}, {750, 530}}},
    {"unit_ch3_hire_sword_a", "ch3-hirelings.png", {{0, 335}, {475, 590}}},
    {"unit_ch3_hire_spear_a", "ch3-hirelings.png", {{540, 150}, {537, 775}}},
    {"unit_ch3_hire_archer_a", "ch3-hirelings.png", {{1077, 325}, {371, 600}}},
    {"unit_ch3_forge_sentry", "ch3-forge-units.png", {{10, 105}, {405, 372}}},
    {"unit_ch3_forge_shield", "ch3-forge-units.png", {{435, 105}, {390, 372}}},
    {"unit_ch3_forge_hook", "ch3-forge-units.png", {{855, 65}, {385, 412}}},
    {"unit_ch3_forge_raider", "ch3-forge-units.png", {{1270, 115}, {392, 362}}},
    {"unit_ch3_forge_medic", "ch3-forge-units.png", {{145, 510}, {385, 410}}},
    {"unit_ch3_forge_warden", "ch3-forge-units.png", {{600, 510}, {440, 410}}},
    {"unit_ch3_forge_brant", "ch3-forge-units.png", {{1040, 480}, {575, 440}}},
    {"unit_ch3_archive_scribe", "ch3-archive-units.png", {{90, 65}, {300, 418}}},
    {"unit_ch3_archive_guard", "ch3-archive-units.png", {{430, 65}, {403, 418}}},
    {"unit_ch3_archive_chant", "ch3-archive-units.png", {{865, 65}, {360, 418}}},
    {"unit_ch3_archive_apprentice", "ch3-archive-units.png", {{1290, 80}, {295, 403}}},
    {"unit_ch3_archive_page", "ch3-archive-units.png", {{100, 525}, {265, 330}}},
    {"unit_ch3_archive_deacon", "ch3-archive-units.png", {{415, 490}, {412, 410}}},
    {"unit_ch3_archive_keeper", "ch3-archive-units.png", {{850, 490}, {380, 410}}},
    {"unit_ch3_archive_noel", "ch3-archive-units.png", {{1240, 485}, {390, 415}}},
    {"unit_ch3_imperial_guard", "ch3-imperial-units.png", {{5, 255}, {458, 552}}},
    {"unit_ch3_imperial_marksman", "ch3-imperial-units.png", {{465, 305}, {420, 502}}},
    {"unit_ch3_imperial_mage", "ch3-imperial-units.png", {{860, 205}, {435, 602}}},
    {"unit_ch3_pursuer_severin", "ch3-imperial-units.png", {{1275, 190}, {390, 617}}},
};

constexpr ArtRegion kPortraits[] = {
    {"speaker_ch3_severin", "ch3-imperial-units.png", {{1360, 190}, {300, 375}}},
    {"speaker_ch3_craftsman", "ch3-portraits.png", {{62, 72}, {450, 635}}},
    {"speaker_ch3_clerk", "ch3-portraits.png", {{611, 72}, {437, 635}}},
    {"speaker_ch3_matron", "ch3-portraits.png", {{277, 782}, {565, 550}}},
    {"speaker_ch3_isaac", "ch3-isaac-falcon.png", {{362, 72}, {366, 386}}},
};

constexpr ArtName kSpeakers[] = {
    {"外城工匠", "speaker_ch3_craftsman"},
    {"王都外域协会前台", "speaker_ch3_clerk"},
    {"院长玛莎", "speaker_ch3_matron"},
    {"伊萨克", "speaker_ch3_isaac"},
    {"外城医师", "speaker_healer"},
    {"伙房掌勺人", "speaker_cook"},
    {"伊文", "speaker_ch2_ivan"},
    {"转运站管事", "speaker_ch2_warehouse_manager"},
    {"外门探路人", "speaker_adventurer"},
    {"影卫", "speaker_shadow_guard"},
    {"布兰", "speaker_shadow_guard"},
    {"诺埃尔", "unit_ch3_archive_noel"},
    {"名单", "speaker_ch3_list"},
    {"空钟架", "speaker_ch3_frame"},
    {"战术桌", "speaker_ch3_table"},
    {"皇帝", "unit_ch3_final_sovereign"},
    {"霍尔特队长", "unit_ch1_pursuer_captain"},
};

}  // namespace

const std::span<const ArtRegion> Chapter3Art::UNITS = kUnits;
const std::span<const ArtRegion> Chapter3Art::PORTRAITS = kPortraits;
const std::span<const ArtName> Chapter3Art::SPEAKERS = kSpeakers;
