/*
 * Holds the tables that lead from ids and shown names to rectangles on sheets, and the lookups
 * that go with them. speaker_id turns a shown name into an id, canonical replaces a unit that
 * borrows another's picture, and clip gives the outline for a unit whose rectangle takes in some
 * of a neighbour. A unit id should pass through canonical before it is looked up in UNITS or given
 * to clip, as neither knows the aliases.
 */
#include "ui_dev/art/phase8_cast.h"

#include <array>

#include "ui_dev/art/chapter3_art.h"

namespace {

// Each rectangle is its upper left corner and then its size, in the sheet's pixels. The adventurer
// and the gray wolf foreman share one figure, so a change to its rectangle has to be made in both
// rows.
constexpr ArtRegion kPortraits[] = {
    {"speaker_hearn", "npc-first-five-source.png", {{87, 84}, {448, 481}}},
    {"speaker_clerk", "npc-first-five-source.png", {{591, 84}, {449, 483}}},
    {"speaker_veteran", "npc-first-five-source.png", {{62, 725}, {305, 499}}},
    {"speaker_merchant", "npc-first-five-source.png", {{405, 725}, {308, 500}}},
    {"speaker_healer", "npc-first-five-source.png", {{751, 726}, {315, 500}}},
    {"speaker_cook", "npc-last-five-source.png", {{85, 80}, {449, 488}}},
    {"speaker_appraiser", "npc-last-five-source.png", {{591, 82}, {449, 486}}},
    {"speaker_child", "npc-last-five-source.png", {{63, 727}, {302, 498}}},
    {"speaker_survivor", "npc-last-five-source.png", {{404, 727}, {308, 497}}},
    {"speaker_adventurer", "npc-last-five-source.png", {{750, 727}, {317, 497}}},
    {"speaker_gray_wolf_foreman", "npc-last-five-source.png", {{750, 727}, {317, 497}}},
    {"speaker_ailin", "ailin-dialogue-source.png", {{328, 535}, {361, 221}}},
    {"speaker_ch2_frontdesk", "ch2-guild-npcs.png", {{0, 0}, {724, 543}}},
    {"speaker_ch2_trainer", "ch2-portraits-v2.png", {{88, 88}, {440, 480}}},
    {"speaker_ch2_ivan", "ch2-portraits-v2.png", {{594, 88}, {440, 480}}},
    {"speaker_ch2_warehouse_manager", "ch2-portraits-v2.png", {{65, 736}, {490, 497}}},
    {"speaker_ch2_karl", "ch2-karl-stoneguard.png", {{136, 616}, {544, 462}}},
    {"speaker_ch2_olivia", "ch2-portraits-v2.png", {{603, 736}, {452, 497}}},
    {"speaker_ch2_victor", "ch2-imperial-units.png", {{724, 120}, {724, 966}}},
    {"speaker_ch2_b_swordsman", "ch2-repaired/hirelings.png", {{0, 275}, {590, 650}}},
};

// A partner's figure can be a tighter cut of the portrait's sheet: Hearn's runs from x 169 to 438,
// within the portrait's 87 to 535. When a rectangle is moved or resized, its point in kClips has
// to be checked too.
constexpr ArtRegion kUnits[] = {
    {"unit_ch1_beggar_blessing", "sep27-quest-units.png", {{130, 0}, {523, 500}}},
    {"unit_ch3_dragon_blood_kobold", "sep27-quest-units.png", {{690, 0}, {523, 500}}},
    {"unit_ch3_dragon_guardian", "sep27-quest-units.png", {{40, 530}, {613, 690}}},
    {"unit_ch3_final_sovereign", "sep27-quest-units.png", {{660, 530}, {580, 690}}},
    {"unit_ch1_partner_hearn", "npc-first-five-source.png", {{169, 102}, {269, 353}}},
    {"unit_ch1_partner_ailin", "ailin-dialogue-source.png", {{403, 541}, {230, 214}}},
    {"unit_ch1_goblin", "goblin-units-source.png", {{20, 218}, {320, 314}}},
    {"unit_ch1_goblin_shieldbearer", "goblin-units-source.png", {{370, 218}, {320, 314}}},
    {"unit_ch1_goblin_archer", "goblin-units-source.png", {{720, 218}, {320, 314}}},
    {"unit_ch1_goblin_berserker", "goblin-units-source.png", {{1070, 218}, {320, 314}}},
    {"unit_ch1_goblin_shaman", "goblin-units-source.png", {{20, 560}, {320, 380}}},
    {"unit_ch1_goblin_centurion", "goblin-units-source.png", {{370, 560}, {320, 380}}},
    {"unit_ch1_goblin_spirit", "goblin-units-source.png", {{720, 560}, {320, 380}}},
    {"unit_ch1_goblin_boss", "goblin-units-source.png", {{1070, 560}, {320, 380}}},
    {"unit_ch1_skeleton_soldier", "skeleton-units-source.png", {{14, 82}, {355, 419}}},
    {"unit_ch1_skeleton_shieldbearer", "skeleton-units-source.png", {{384, 82}, {355, 419}}},
    {"unit_ch1_skeleton_archer", "skeleton-units-source.png", {{754, 82}, {355, 419}}},
    {"unit_ch1_skeleton_mage", "skeleton-units-source.png", {{1124, 82}, {355, 419}}},
    {"unit_ch1_skeleton_knight", "skeleton-units-source.png", {{14, 530}, {355, 419}}},
    {"unit_ch1_bone_spirit", "skeleton-units-source.png", {{384, 530}, {355, 419}}},
    {"unit_ch1_bone_boss", "skeleton-units-source.png", {{754, 530}, {355, 419}}},
    {"unit_ch1_imperial_soldier", "imperial-units-source.png", {{20, 120}, {460, 760}}},
    {"unit_ch1_imperial_crossbowman", "imperial-units-source.png", {{500, 120}, {460, 760}}},
    {"unit_ch1_pursuer_captain", "imperial-units-source.png", {{980, 120}, {460, 760}}},
    {"unit_ch1_hireling_swordsman", "hirelings-hound-source.png", {{20, 20}, {600, 600}}},
    {"unit_ch1_hireling_spearman", "hirelings-hound-source.png", {{640, 20}, {600, 600}}},
    {"unit_ch1_hireling_archer", "hirelings-hound-source.png", {{20, 640}, {600, 600}}},
    {"unit_ch1_summon_magic_hound", "hirelings-hound-source.png", {{640, 640}, {600, 600}}},
    {"unit_ch1_training_dummy", "training-bandits-source.png", {{20, 120}, {460, 760}}},
    {"unit_ch1_event_robber", "training-bandits-source.png", {{500, 120}, {460, 760}}},
    {"unit_ch1_event_robber_archer", "training-bandits-source.png", {{980, 120}, {460, 760}}},
    {"unit_ch2_partner_karl", "ch2-repaired/karl-stoneguard.jpeg", {{40, 0}, {700, 617}}},
    {"unit_ch2_summon_stoneguard", "ch2-repaired/karl-stoneguard.jpeg", {{790, 95}, {600, 522}}},
    {"unit_ch2_hireling_swordsman_b", "ch2-repaired/hirelings.png", {{0, 275}, {590, 650}}},
    {"unit_ch2_hireling_spearman_b", "ch2-repaired/hirelings.png", {{590, 100}, {440, 825}}},
    {"unit_ch2_hireling_archer_b", "ch2-repaired/hirelings.png", {{1030, 275}, {418, 650}}},
    {"unit_ch2_ogre_sentry", "ch2-repaired/ogre_sentry.png", {{0, 0}, {354, 405}}},
    {"unit_ch2_ogre_shield", "ch2-repaired/ogre_shield.png", {{0, 0}, {414, 383}}},
    {"unit_ch2_ogre_stone_thrower", "ch2-repaired/ogre_stone_thrower.png", {{0, 0}, {293, 424}}},
    {"unit_ch2_ogre_ravager", "ch2-repaired/ogre_ravager.png", {{0, 0}, {412, 372}}},
    {"unit_ch2_ogre_medic", "ch2-repaired/ogre_medic.png", {{0, 0}, {386, 438}}},
    {"unit_ch2_ogre_chain_warden", "ch2-repaired/ogre_chain_warden.png", {{0, 0}, {427, 456}}},
    {"unit_ch2_ogre_lord", "ch2-repaired/ogre_lord.png", {{0, 0}, {492, 470}}},
    {"unit_ch2_abbey_lost_monk", "ch2-repaired/abbey_lost_monk.png", {{0, 0}, {349, 426}}},
    {"unit_ch2_abbey_penitent_guard",
     "ch2-repaired/abbey_penitent_guard.png",
     {{0, 0}, {388, 386}}},
    {"unit_ch2_abbey_choir", "ch2-repaired/abbey_choir.png", {{0, 0}, {336, 415}}},
    {"unit_ch2_abbey_acolyte", "ch2-repaired/abbey_acolyte.png", {{0, 0}, {367, 388}}},
    {"unit_ch2_abbey_fanatic", "ch2-repaired/abbey_fanatic.png", {{0, 0}, {351, 370}}},
    {"unit_ch2_abbey_bellkeeper", "ch2-repaired/abbey_bellkeeper.png", {{0, 0}, {450, 374}}},
    {"unit_ch2_abbey_echo", "ch2-repaired/abbey_echo.png", {{0, 0}, {304, 417}}},
    {"unit_ch2_abbey_abbot", "ch2-repaired/abbey_abbot.png", {{0, 0}, {427, 430}}},
    {"unit_ch2_imperial_hexer", "ch2-imperial-units.png", {{0, 120}, {650, 966}}},
    {"unit_ch2_pursuer_victor", "ch2-imperial-units.png", {{650, 110}, {798, 976}}},
};

// Units that borrow a picture, and whose it is. The name on the right must be a row of kUnits,
// because canonical takes a single step and doesn't follow a chain.
constexpr ArtName kAliases[] = {
    {"unit_ch1_spar_swordsman", "unit_ch1_hireling_swordsman"},
    {"unit_ch1_spar_spearman", "unit_ch1_hireling_spearman"},
    {"unit_ch1_spar_archer", "unit_ch1_hireling_archer"},
    {"unit_ch2_imperial_shieldguard", "unit_ch1_imperial_soldier"},
    {"unit_ch2_imperial_marksman", "unit_ch1_imperial_crossbowman"},
};

// Names are matched as they are displayed, so new wording in the game needs a change here. The
// right side isn't bound to kPortraits: the last two rows name units, and speaker_ch2_coachman has
// no row there.
constexpr ArtName kSpeakerAliases[] = {
    {"冒险者", "speaker_adventurer"},
    {"小孩", "speaker_child"},
    {"赶车人", "speaker_ch2_cart_driver"},
    {"车夫", "speaker_ch2_coachman"},
    {"帝国巡逻兵", "speaker_ch2_patrol"},
    {"货栈伙计", "speaker_ch2_warehouse_worker"},
    {"信使", "speaker_ch2_messenger"},
    {"盗匪", "speaker_ch2_bandit"},
    {"守路人", "speaker_ch2_road_guard"},
    {"边境协会前台", "speaker_ch2_frontdesk"},
    {"驻会教官", "speaker_ch2_trainer"},
    {"调查员伊文", "speaker_ch2_ivan"},
    {"货栈管事", "speaker_ch2_warehouse_manager"},
    {"卡尔", "speaker_ch2_karl"},
    {"奥莉薇亚", "speaker_ch2_olivia"},
    {"维克托", "speaker_ch2_victor"},
    {"B级剑士", "speaker_ch2_b_swordsman"},
    {"赫恩", "speaker_hearn"},
    {"艾琳", "speaker_ailin"},
    {"集镇医师", "speaker_healer"},
    {"伙房老板", "speaker_cook"},
    {"灰狼领队", "speaker_gray_wolf_foreman"},
    {"锁链典狱", "unit_ch2_ogre_chain_warden"},
    {"回声", "unit_ch2_abbey_echo"},
};

// A corner of a figure's rectangle that belongs to its neighbour, up to this point.
struct Notch {
  // Has to be in kUnits as well, since clip reads the rectangle from that row.
  std::string_view id;
  // In the sheet's pixels, not counted from the rectangle. It must lie inside the rectangle, in
  // the quarter whose corner is to go.
  Vec2 point;
};

// Each point here lies in the lower left quarter of its rectangle, so that corner is the one cut.
// For unit_ch2_pursuer_victor the corner is (650, 1086) and the point (749, 1025), which takes
// away 99 by 61 pixels.
constexpr Notch kClips[] = {
    {"unit_ch1_beggar_blessing", {195, 469}},      {"unit_ch3_dragon_blood_kobold", {755, 469}},
    {"unit_ch3_dragon_guardian", {116, 1177}},     {"unit_ch3_final_sovereign", {732, 1177}},
    {"unit_ch2_hireling_spearman_b", {645, 874}},  {"unit_ch2_hireling_archer_b", {1082, 885}},
    {"unit_ch2_pursuer_victor", {749, 1025}},      {"unit_ch1_hireling_swordsman", {95, 583}},
    {"unit_ch1_hireling_spearman", {715, 583}},    {"unit_ch1_hireling_archer", {95, 1203}},
    {"unit_ch1_summon_magic_hound", {715, 1203}},  {"unit_ch1_training_dummy", {77, 833}},
    {"unit_ch1_event_robber", {557, 833}},         {"unit_ch1_goblin_centurion", {410, 917}},
    {"unit_ch1_goblin_spirit", {760, 917}},        {"unit_ch1_skeleton_soldier", {160, 485}},
    {"unit_ch1_skeleton_archer", {798, 475}},      {"unit_ch1_skeleton_knight", {58, 923}},
    {"unit_ch1_bone_spirit", {428, 923}},          {"unit_ch1_bone_boss", {798, 923}},
    {"unit_ch1_imperial_crossbowman", {557, 833}}, {"unit_ch1_pursuer_captain", {1037, 833}},
};

}  // namespace

// Views of the arrays above, without a copy. They are constant-initialized, so code that runs
// while other statics are set up can already read them.
const std::span<const ArtRegion> Phase8Cast::PORTRAITS = kPortraits;
const std::span<const ArtRegion> Phase8Cast::UNITS = kUnits;
const std::span<const ArtName> Phase8Cast::ALIASES = kAliases;
const std::span<const ArtName> Phase8Cast::SPEAKER_ALIASES = kSpeakerAliases;

// An id without an alias comes back as it is, whether it has a picture or not.
std::string Phase8Cast::canonical(const std::string& id) {
  const std::string other = name_of(ALIASES, id);
  return other.empty() ? id : other;
}

// Chapter3Art::SPEAKERS is asked first, so it wins where both tables have a name. A name in
// neither gives an empty string.
std::string Phase8Cast::speaker_id(const std::string& display_name) {
  const std::string later = name_of(Chapter3Art::SPEAKERS, display_name);
  return later.empty() ? name_of(SPEAKER_ALIASES, display_name) : later;
}

// Goes around the rectangle and, where the corner is missing, around the notch.
std::vector<Vec2> Phase8Cast::clip(const std::string& id) {
  const Notch* const notch = find_row(std::span<const Notch>(kClips), id);
  // An empty outline means that nothing has to be cut away.
  if (!notch) return {};
  const Rect& rect = find_row(UNITS, id)->rect;
  const Vec2 begin = rect.position;
  const Vec2 end = rect.end();
  // Clockwise from the upper left, numbered 0 to 3. The index arithmetic below relies on this
  // order.
  const std::array<Vec2, 4> corners = {begin, {end.x, begin.y}, end, {begin.x, end.y}};
  const Vec2 point = notch->point;
  // The quarter that holds the point tells which corner to cut. unit_ch1_hireling_swordsman has
  // (95, 583) in a square from 20 to 620, with its centre at 320: left and low, so corner 3.
  const bool right = point.x > rect.center().x;
  const bool low = point.y > rect.center().y;
  const size_t missing = low ? (right ? 2 : 3) : (right ? 1 : 0);
  const Vec2 corner = corners[missing];
  std::vector<Vec2> outline;
  // The three corners that stay, going on clockwise after the missing one. For 3 they are 0, 1 and
  // 2: (20, 20), (620, 20) and (620, 620).
  for (size_t i = 1; i < 4; ++i) outline.push_back(corners[(missing + i) % 4]);
  // The notch meets the rectangle's upright side here, at (20, 583) in the example, and its level
  // side in across, at (95, 620).
  const Vec2 beside{corner.x, point.y};
  const Vec2 across{point.x, corner.y};
  // The walk must go on along the side that leads into the missing corner, or the outline would
  // cross itself. Into corners 0 and 2 that side is upright, into 1 and 3 it is level. The example
  // goes on with (95, 620), (95, 583) and (20, 583), and closes at (20, 20).
  const bool upright_first = missing % 2 == 0;
  outline.insert(outline.end(),
                 {upright_first ? beside : across, point, upright_first ? across : beside});
  return outline;
}
