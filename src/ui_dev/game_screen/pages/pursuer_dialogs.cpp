// What awaits the prince at the end of each chapter.
#include <algorithm>
#include <iterator>

#include "services/content/content_db.h"
#include "services/documents/chapter_context.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/time_sand/time_sand_story.h"

namespace {

using button_texts::kFight;

constexpr char kDay7[] = "text_code_ui_pursuer_dialogs_e30d9a6d510c";
constexpr char kDay7Text[] = "text_code_ui_pursuer_dialogs_48ca2fd88ff5";
constexpr char kDay14[] = "text_code_ui_pursuer_dialogs_0e17afbac80e";
constexpr char kDay14Text[] = "text_code_ui_pursuer_dialogs_7627af3242bf";
constexpr char kDay21[] = "text_code_ui_pursuer_dialogs_49f469513953";
constexpr char kDay21Text[] = "text_code_ui_pursuer_dialogs_8aacad77c5e0";

// What the auctioneer finds in the evening, by the bid that the prince took in the morning.
struct Evening {
  // Both fields point at the string literals of the table below, so nothing is copied or owned.
  std::string_view bid;
  const char* text;
};
// The bid is the key, and each stands here once. The order has no meaning, as the search compares
// bids one by one.
constexpr Evening kEvenings[] = {
    {"karl", "text_ch2_evening_karl"},     {"olivia", "text_ch2_evening_olivia"},
    {"gray", "text_ch2_evening_gray"},     {"boot", "text_ch2_evening_boot"},
    {"nobody", "text_ch2_evening_nobody"}, {"horse", "text_ch2_evening_horse"},
    {"post", "text_ch2_evening_post"},     {"beast", "text_ch2_evening_beast"},
    {"eleven", "text_ch2_evening_eleven"}, {"bone", "text_ch2_evening_bone"},
    {"song", "text_ch2_evening_song"},     {"half", "text_ch2_evening_half"},
    {"duck", "text_ch2_evening_duck"},     {"potato", "text_ch2_evening_potato"},
    {"ogre", "text_ch2_evening_ogre"}};

// With the bid "karl" the result is the common text, a line break and the text of
// "text_ch2_evening_karl". A bid that is missing or not in the table gives the common text alone.
std::string auction_text(const GameView& game) {
  const std::string text = PlayerText::text(kDay14Text);
  const Value domain = ChapterContext::domain(game.run());
  const auto* const evening = std::ranges::find(kEvenings, domain.text("bid"), &Evening::bid);
  if (evening == std::end(kEvenings)) return text;
  return text + "\n" + game.content.get_text(evening->text);
}

// The command is kept as a bare pointer until the button is pressed, long after this function has
// returned. It must therefore be a string literal or live as long, as those of the three callers
// do.
void open_pursuer(GameView& game, const char* title, const char* unit_id, const std::string& text,
                  const char* command) {
  constexpr Vec2 kFigure{0, 420};
  Dialog& dialog = game.open_dialog(title);
  dialog.body.add(Phase8Art::unit_view(unit_id, kFigure));
  dialog.add_speech(text);
  // There is nothing else to choose, so one press is enough.
  dialog.add_way_on(kFight, [&game, command] { game.send({command}); })
      .set_note("confirm_while_revealing", true);
}

}  // namespace

// Nothing is joined to this text, so its code is passed on as it is. The other two days look
// theirs up first, because more words are put together with it.
void day7_pursuer_dialog(GameView& game) {
  open_pursuer(game, kDay7, "unit_ch1_pursuer_captain", kDay7Text,
               "Chapter1Service.start_day7_pursuer");
}

void day14_pursuer_dialog(GameView& game) {
  open_pursuer(game, kDay14, "unit_ch2_pursuer_victor", auction_text(game),
               "Chapter1Service.start_day14_pursuer");
}

void day21_pursuer_dialog(GameView& game) {
  // Only the first part depends on whether the story is silent. The text of kDay21Text follows in
  // both cases.
  const char* const text =
      TimeSandStory::is_silent(game.run()) ? "text_ch3_day21_silent" : "text_ch3_day21";
  open_pursuer(game, kDay21, "unit_ch3_pursuer_severin",
               game.content.get_text(text) + "\n" + PlayerText::text(kDay21Text),
               "Chapter1Service.start_day21_pursuer");
}
