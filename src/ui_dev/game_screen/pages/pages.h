#pragma once

#include <cstdint>
#include <string>

class Column;
class Control;
class Dialog;
class GameView;
class Value;

// The pages and dialogs of the game. Each stands in a file of its name, or with those that it
// belongs to, as all that dragons say in dragon_dialogs.cpp. A page builds itself into
// GameView::column, a dialog opens one. When each of them is due, the table in due_page.cpp tells.

// In front of the game.
void title_page(GameView& game);
void open_settings(GameView& game);
void settings_dialog(GameView& game);
void ad_settings_dialog(GameView& game);
void growth_dialog(GameView& game);
bool add_confirmation(GameView& game, Dialog& dialog);
void exit_dialog(GameView& game);
void add_way_out(GameView& game, Control& parent);

// Between two journeys, and between their days.
Dialog& open_profile_dialog(GameView& game, const char* title);
void add_balance(GameView& game, Dialog& dialog);
void profile_error_dialog(GameView& game);
void start_draft_dialog(GameView& game);
void activating_dialog(GameView& game);
void milestone_rewards_dialog(GameView& game);
void chapter2_complete_dialog(GameView& game);
void chapter3_complete_dialog(GameView& game);
void final_challenge_dialog(GameView& game);
void terminal_choices_dialog(GameView& game);
void settlement_dialog(GameView& game);
void revive_dialog(GameView& game);
void ad_dialog(GameView& game);
void add_better_upgrades(GameView& game, Dialog& dialog, const Value& run);
Button& add_ad_offer(GameView& game, Control& parent, const std::string& placement,
                     const std::string& caption, bool enabled);
// The story that ends a campaign, until it was told.
bool tells_time_sand(const GameView& game);
void time_sand_page(GameView& game);

// The journey, which lies under its dialogs.
void main_page(GameView& game);
void show_health(GameView& game, int64_t health);
// The places of the world, or the rooms of the floor.
void add_map_panel(GameView& game);

// What the run makes the player look at.
void error_dialog(GameView& game);
void debug_dialog(GameView& game);
void intro_dialog(GameView& game);
void battle_dialog(GameView& game);
void speed_offer_dialog(GameView& game);
// Whether the player may watch his battles at that speed.
bool can_have_speed(const GameView& game, int64_t speed);
// What changes in it with each step of the replay, and what flies over it.
void show_battle(GameView& game);
void animate_battle(GameView& game, const Value& visual_events, Control& above);
// Whom the prince will meet in a battle of that kind, such as "elite".
void add_enemy_preview(const GameView& game, Column& column, const std::string& encounter_id,
                       const std::string& battle_kind);
void receipt_dialog(GameView& game);
// What all receipts share: what has changed, with new things to be looked at, and their last
// button.
void add_changes(GameView& game, Dialog& dialog, const Value& receipt);
// The same for the prince's last answer, beneath the words that follow it in a talk.
void add_changes_of_answer(GameView& game, Dialog& dialog);
void acknowledge(GameView& game, const Value& receipt);
// Whether the night comes as soon as the receipt is put away.
bool day_ends(const GameView& game);
void choice_dialog(GameView& game);
void person_receipt_dialog(GameView& game);
void event_dialog(GameView& game);
void world_dialogue_dialog(GameView& game);
void day7_pursuer_dialog(GameView& game);
void day14_pursuer_dialog(GameView& game);
void day21_pursuer_dialog(GameView& game);

// A dungeon and its rooms.
void entry_dialog(GameView& game);
void stamina_intro_dialog(GameView& game);
void room_dialog(GameView& game);
void add_room_choices(GameView& game, Dialog& dialog, const Value& resolution);
void withdraw_dialog(GameView& game);
void stamina_loss_dialog(GameView& game);
// Darkens the screen while the prince is carried home.
void fade_stamina_return(GameView& game, const std::string& key);

// A place, and whom and what one finds there.
void location_dialog(GameView& game);
// The dungeons that one sets out for from a place itself.
Value ways_in(const GameView& game, const std::string& place);
// Who is where the prince stands because of a story that runs through all chapters.
Value strangers(const Value& chapter, const std::string& run_id);
void dragon_valley_dialog(GameView& game);
void open_person_page(GameView& game, const Value& object);
void person_dialog(GameView& game);
void half_dragon_dialog(GameView& game);
void beggar_dialog(GameView& game);
void hire_dialog(GameView& game);
void tactics_table_dialog(GameView& game);
void service_dialog(GameView& game);
// What a service takes, from what LocationService says of it.
std::string service_cost(const GameView& game, const Value& gate);
// What a hireling does in a fight: the last paragraph of what his own page says.
std::string use_of_hireling(const GameView& game, const Value& service);
// How much was taken off the price of the next one, and who would have to go; "" where there is
// nothing to tell.
std::string hire_discount(const GameView& game);
std::string who_goes_home(const GameView& game);
// How often it can be had, where that is only once a day and not yet done.
std::string limit_of(const Value& service, const Value& gate);
// How a service reads among the answers that somebody can be given: what it takes and gives, and
// why it can't be had any more.
struct ServiceOffer {
  std::string detail;
  bool is_open;
};
ServiceOffer service_offer(const GameView& game, const std::string& service_id);
void equipment_sale_dialog(GameView& game);
void add_artifact_shop(GameView& game, Dialog& dialog, const Value& gate);
void add_equipment_shop(GameView& game, Dialog& dialog, const Value& gate);
void use_service(GameView& game, const std::string& service_id, const std::string& option_id = "");
void back_to_person(GameView& game);

// What the player has opened.
void journal_dialog(GameView& game);
void character_dialog(GameView& game);
void move_dialog(GameView& game);
void next_day_dialog(GameView& game);
