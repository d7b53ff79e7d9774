/*
 * Gives a C++ name to each key, grouped by when the player meets the button; there is no logic
 * here and no state. Being constexpr at namespace scope, the arrays have internal linkage, so
 * every source file that includes them has its own copy. Compare keys by content and never by
 * address. To reword a button, change the text behind its key; changing the string here makes the
 * button ask for a different text.
 */
#pragma once

// What stands on the buttons of the game's pages, as keys of player texts. Tests press them by
// these names, so that each can be reworded.
namespace button_texts {

// In front of the game.
constexpr char kPlayOn[] = "text_code_ui_title_page_a897aeb6cf42";
constexpr char kStart[] = "text_code_ui_title_page_2717219a7508";
constexpr char kGrowth[] = "text_code_ui_title_page_b644a07b900c";
constexpr char kSettings[] = "text_code_ui_title_page_df3d58c7d84b";
constexpr char kExit[] = "text_code_ui_title_page_7345ed45ce93";
// Ends like kThinkAgain further down, but the middle differs, so the two are separate keys.
constexpr char kCancelSettings[] = "text_code_ui_settings_dialog_2cd0f3be8738";
constexpr char kGiveBack[] = "text_code_ui_phase7_ui_ebafe680af76";
constexpr char kThinkAgain[] = "text_code_ui_phase7_ui_2cd0f3be8738";
constexpr char kPlayAnyway[] = "text_code_ui_game_screen_start_a16688b73e77";
constexpr char kTryAgain[] = "text_code_ui_phase7_ui_df7392cc96be";
constexpr char kLeaveRun[] = "text_code_ui_way_out_265fc541ff1a";
constexpr char kYesLeaveRun[] = "text_code_ui_way_out_e0f2d3ead59c";
constexpr char kBeginAnew[] = "text_code_ui_way_out_cc92cb4b8980";

// On most pages.
constexpr char kBack[] = "text_code_ui_button_texts_572cf45ba436";
constexpr char kBackToMap[] = "text_code_ui_button_texts_a56e8056bd25";
constexpr char kGoOn[] = "text_code_ui_button_texts_7c9691192f1b";
// Shares its ending with kExit, yet is a key of its own.
constexpr char kLeave[] = "text_code_ui_button_texts_7345ed45ce93";
constexpr char kUnderstood[] = "text_code_ui_button_texts_e2508646d82f";
constexpr char kLookAgain[] = "text_code_ui_error_dialog_51c75e35fe57";
constexpr char kToMenu[] = "text_code_ui_phase7_ui_fc1fe07f6997";

// The days.
constexpr char kSkipIntro[] = "text_code_ui_intro_dialog_fc50a99caae0";
constexpr char kTravel[] = "text_code_ui_move_dialog_4800ed949952";
constexpr char kNextDay[] = "text_code_ui_main_page_b38a4b4c3335";
constexpr char kSleep[] = "text_code_ui_next_day_dialog_38d694bdd2a2";
constexpr char kCloseJournal[] = "text_code_ui_journal_dialog_419d02bc528b";
constexpr char kPutOn[] = "text_code_ui_gear_tab_1273f0e4605d";
constexpr char kSettleSkills[] = "text_code_ui_skills_tab_d992cbdb37dc";

// Below the ground.
constexpr char kGoIn[] = "text_code_ui_button_texts_cdfd23ad259c";
// The page named inside a key doesn't decide its group: this one and kNextDay both carry main_page
// and stand in different groups.
constexpr char kSearch[] = "text_code_ui_main_page_44ce7ae909bb";
constexpr char kPrepare[] = "text_code_ui_room_dialog_3a374cb766ca";
constexpr char kDescend[] = "text_code_ui_room_dialog_562baf23803b";
constexpr char kGoOut[] = "text_code_ui_withdraw_dialog_d1147b647ff1";

// Battles and what comes after them.
constexpr char kFight[] = "text_code_ui_button_texts_89e100be0c39";
// Keys in this group come from several pages and dialogs, so look for a button by its constant and
// not by a common prefix.
constexpr char kMenu[] = "text_code_ui_battle_dialog_d8c47e9776cf";
constexpr char kBackToBattle[] = "text_code_ui_speed_offer_dialog_f8e1716896d4";
constexpr char kChoose[] = "text_code_ui_choice_dialog_0f2bae9aab87";
constexpr char kLearn[] = "text_code_ui_phase7_ui_e708eee3f2df";
constexpr char kTakeAlong[] = "text_code_ui_phase7_ui_db23f63a27c1";
constexpr char kIntoChapter3[] = "text_code_ui_phase7_ui_0b7be036b43f";
constexpr char kUpTheSteps[] = "text_code_ui_phase7_ui_07953714a582";
constexpr char kLetItFall[] = "text_code_ui_phase7_ui_e6d114a914fe";
constexpr char kKeep[] = "text_code_ui_phase7_ui_93803e081b31";
constexpr char kSkipTimeSand[] = "text_code_ui_time_sand_page_1cfa3c6b8d31";

// Advertisements.
constexpr char kWatch[] = "text_code_ui_button_texts_5528028abd8e";
constexpr char kWatched[] = "text_code_ui_phase7_ui_f0a9518fe1a2";
// Carries button_texts in its key, as kBack and kFight do, though they stand in other groups.
constexpr char kSaveAgain[] = "text_code_ui_button_texts_917e75040547";
constexpr char kBetterUpgrades[] = "text_code_ui_phase7_ui_dcb088cb4d67";
constexpr char kFightAgain[] = "text_code_ui_phase7_ui_8536eef873d0";
constexpr char kDoublePay[] = "text_code_ui_phase7_ui_227955366d7a";

}  // namespace button_texts
