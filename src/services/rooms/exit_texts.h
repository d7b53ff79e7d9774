/*
 * Holds the keys, not the wording, of messages that refuse an exit;
 * ExplorationExitRules::unavailable looks a key up with PlayerText and fills in its words.
 */
#pragma once

// Why an exit cannot be taken, as keys of player texts.
namespace exit_texts {

// Returned by initialize_floor when the floor graph has no nodes; the exploration is then left
// unchanged.
constexpr char kNoFloorYet[] = "text_code_service_exploration_exit_rules_40fd35d0c592";
// Returned when an exit_point room carries a kind that the table of exit texts lacks, which stops
// the installation of the whole floor.
constexpr char kLeadsNowhere[] = "text_code_service_exploration_exit_rules_fef7eedad440";
constexpr char kNoExitHere[] = "text_code_service_exploration_exit_rules_babdb948763f";
constexpr char kAlreadyLeaving[] = "text_code_service_exploration_exit_rules_08f2e7d316e3";
constexpr char kAlreadyPaid[] = "text_code_service_exploration_exit_rules_d1a07f6cf07f";
constexpr char kStillBusy[] = "text_code_service_exploration_exit_rules_f05e9219c111";
constexpr char kUnknownExit[] = "text_code_service_exploration_exit_rules_de2194aa0aa2";
constexpr char kNeedsStamina[] = "text_code_service_exploration_exit_rules_2171e663fb26";
constexpr char kNeedsHealth[] = "text_code_service_exploration_exit_rules_8a66cf0cde29";
constexpr char kNeedsGold[] = "text_code_service_exploration_exit_rules_2ecd3eb264e0";
constexpr char kNeedsEquipment[] = "text_code_service_exploration_exit_rules_637f1f7d5e8f";
constexpr char kOnePieceNotWorn[] = "text_code_service_exploration_exit_rules_997b1cc88304";

}  // namespace exit_texts
