/*
 * Names the text keys that the expedition code uses. A value is a key and not the wording: callers
 * hand it to PlayerText::text to get the words, or to refusal together with an error code. Some
 * texts are completed by TextFormat::fill, so a text and the arguments given for it have to change
 * together. The constants are constexpr at namespace level and so have internal linkage, which
 * lets several sources include them without a clash when linking.
 */
#pragma once

// What the commands of an expedition say, as keys of player texts.
namespace exploration_texts {

constexpr char kStillBusy[] = "text_code_service_exploration_service_117e76afa400";
constexpr char kUnseenResult[] = "text_code_service_exploration_service_fed2ecd3fb1d";

constexpr char kHiddenPassive[] = "text_code_service_exploration_service_62e819261799";
constexpr char kPassiveTaken[] = "text_code_service_exploration_service_6ad736306e54";
constexpr char kStalePassive[] = "text_code_service_exploration_service_25d409ea37c0";

constexpr char kTooTired[] = "text_code_service_exploration_service_e00785b59c1f";
constexpr char kInTheRoom[] = "text_code_service_exploration_service_b337c6488d5d";
constexpr char kHiddenRoomFound[] = "text_code_service_exploration_service_a1c5edba83e2";
constexpr char kRoomDone[] = "text_code_service_exploration_service_0f5bdf866d45";
constexpr char kNoWayRoundBattle[] = "text_code_service_exploration_service_75bbfdb4a3d4";

constexpr char kSearch[] = "text_code_service_exploration_service_88d72ece7cf7";
constexpr char kNoSearchHere[] = "text_code_service_exploration_service_a76eace64f3c";
constexpr char kSearchedBefore[] = "text_code_service_exploration_service_82b2c3cf9367";
constexpr char kTooTiredToSearch[] = "text_code_service_exploration_service_a56a85540d7b";
constexpr char kNothingToSearch[] = "text_code_service_exploration_service_dc13f4cfd476";

constexpr char kBossRoomOpen[] = "text_code_service_exploration_service_f42483711f7e";
constexpr char kLastFloor[] = "text_code_service_exploration_service_02baf03bcf04";
constexpr char kRoomOpen[] = "text_code_service_exploration_service_129c9c61982d";
constexpr char kStairsGuarded[] = "text_code_service_exploration_service_f5d3957dec6e";
constexpr char kThreeWinsFirst[] = "text_code_service_exploration_service_57c93ddcbc0a";
// The message of the strength_warning choice that FloorArrival sets on a new floor.
constexpr char kStrongerEnemies[] = "text_code_service_exploration_service_76e5ce96765c";

constexpr char kBattle[] = "text_code_service_exploration_service_88d640b9b12e";
constexpr char kWon[] = "text_code_service_exploration_service_431be272124c";

constexpr char kStaleArtifacts[] = "text_code_service_exploration_service_eb0719b2a330";
constexpr char kArtifactNotForTaking[] = "text_code_service_exploration_service_cf52db7283a6";
constexpr char kArtifactOwned[] = "text_code_service_exploration_service_b190824fbed2";

constexpr char kSurvivorBoon[] = "text_code_service_exploration_service_bf963ad7486e";
constexpr char kBoonGiven[] = "text_code_service_exploration_service_812a90aa52c6";
constexpr char kBoonOfHealing[] = "text_code_service_exploration_service_dab5ca150836";
constexpr char kBoonOfEquipment[] = "text_code_service_exploration_service_2fa73a6805d7";

constexpr char kLeaving[] = "text_code_service_exploration_service_b1ff38dc454f";
constexpr char kNoWayOutHere[] = "text_code_service_exploration_service_78e7fd9b8371";
constexpr char kNotSafeToLeave[] = "text_code_service_exploration_service_16c0f994074f";
constexpr char kOutOfTheWoods[] = "text_code_service_exploration_service_0033df3717a8";
constexpr char kBackAtTheGuild[] = "text_code_service_exploration_service_5497e2a8a281";
constexpr char kWayOutCost[] = "text_way_out_cost";
constexpr char kBeaten[] = "text_code_service_exploration_service_deedc7fd0573";
constexpr char kExhausted[] = "text_code_service_exploration_service_201d890d0cb2";
constexpr char kAsleepInTheWoods[] = "text_code_service_exploration_service_ed3e52d3e1b8";
constexpr char kAsleepInTheDungeon[] = "text_code_service_exploration_service_feabc273fbb8";

// Refuses to open a supply outside a safe room, or one that is not among the available supplies.
constexpr char kNoSuppliesHere[] = "text_code_service_exploration_service_0ce5a38b06cd";
// Comes before the other refusals of a supply choice, when the expedition does not use stamina.
constexpr char kNoUseForSupplies[] = "text_code_service_exploration_service_0215bcb4d8a9";
// The choice that is waiting has another type or another choice_id than the one answered.
constexpr char kStaleSupplies[] = "text_code_service_exploration_service_b077d68b74a3";
// The choice still matches, but its room is no longer among the available supplies.
constexpr char kSuppliesUsed[] = "text_code_service_exploration_service_f109a1bc3c4d";
// Refuses a supply of the vendor kind when stamina is at its maximum; other kinds skip this check.
constexpr char kWideAwake[] = "text_code_service_exploration_service_726997bdebe2";
// Time is compared before gold, so a player who lacks both reads this one and not kNoGold.
constexpr char kNoTime[] = "text_code_service_exploration_service_99456a763b5a";
constexpr char kNoGold[] = "text_code_service_exploration_service_5a1335b73e3e";
// Ends the feedback of a supply that has no battle. A guarded supply gets its text from
// guard_battle instead.
constexpr char kRested[] = "text_code_service_exploration_service_a8a109a9e815";
// Opens the feedback that kRationEaten closes.
constexpr char kDryRation[] = "text_code_service_exploration_service_12d415021157";
// One answer for four cases: stamina is not in use, the room is not safe, no ration is left, or
// stamina is already full.
constexpr char kNoRation[] = "text_code_service_exploration_service_8c9d80f99378";
// Takes one number, the gain that StaminaRules::recover returns.
constexpr char kRationEaten[] = "text_code_service_exploration_service_991385826bcf";

// Used where the exploration is not an object, before anything in it is read.
constexpr char kNoExpedition[] = "text_code_service_exploration_service_e51a0ea047d2";
constexpr char kNoPreparation[] = "text_code_service_exploration_service_29593d2821df";
constexpr char kFormationAtBase[] = "text_code_service_exploration_service_d50ac3b8fb2b";

}  // namespace exploration_texts
