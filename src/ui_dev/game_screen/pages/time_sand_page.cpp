// The end of a campaign at the Emperor's gate, from the pursuer's last words to the first morning.
#include <memory>

#include "services/campaign/cycle_progression_rules.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/time_sand/sand_fx.h"
#include "ui_dev/time_sand/time_sand_story.h"
#include "ui_dev/ui_motion.h"

namespace {

using button_texts::kGoOn;
using button_texts::kSkipTimeSand;

constexpr char kSpeaker[] = "speaker_ch3_severin";
constexpr char kTalk[] = "text_code_ui_time_sand_page_3f5dc7fad0c0";
constexpr char kName[] = "text_code_ui_time_sand_page_7a401d3150ed";

// What is read before the sand is turned, and after it has failed.
struct Moment {
  bool is_spoken;
  const char* text;
  const char* answer;
  bool looks_back = false;
  const char* silent_text = nullptr;  // for whoever carries a glass that doesn't sing
};
constexpr Moment kMoments[] = {
    {true, "text_code_ui_time_sand_page_5cef1692300e", "text_code_ui_time_sand_page_f75a13f21d63"},
    {false, "text_code_ui_time_sand_page_fa08e5aff144", kGoOn, true},
    {false, "text_code_ui_time_sand_page_ab51e0b4dfff", kGoOn, false, "text_ch3_sand_found"},
    {true, "text_code_ui_time_sand_page_7ba73160647e", kGoOn},
};
constexpr Moment kFailure = {true, "text_code_ui_time_sand_page_0159586269f8",
                             "text_code_ui_time_sand_page_9fd40cf4228d"};
constexpr size_t kTurning = std::size(kMoments);  // the page on which the sand is turned

// The gate behind the hourglass, which trembles while its days run backwards.
constexpr char kRewind[] = R"(
uniform float strength;
uniform float phase;
vec4 shade(vec2 place) {
  vec2 away = place - vec2(0.5, 0.45);
  float far = length(away);
  float wave = sin(far * 34.0 - phase * 3.4) * 0.007 * strength;
  float turn = 0.07 * strength * sin(phase * 0.6) * smoothstep(0.7, 0.0, far);
  vec2 turned = mat2(cos(turn), -sin(turn), sin(turn), cos(turn)) * away;
  vec4 color = picture(vec2(0.5, 0.45) + turned * (1.0 + wave));
  float grey = dot(color.rgb, vec3(0.3, 0.59, 0.11));
  vec3 faded = mix(vec3(0.22, 0.16, 0.12), vec3(0.93, 0.84, 0.66), grey);
  float gloom = 1.0 - 0.5 * strength * smoothstep(0.15, 0.75, far);
  return vec4(mix(color.rgb, faded, 0.8 * strength) * gloom, color.a);
}
)";

std::string key_of(const GameView& game) {
  return game.cycle.text("profile_id") + "/" + TimeSandStory::identity(game.run());
}

bool fails(const GameView& game) {
  return CycleProgressionRules::number(game.run()) >= CycleProgressionRules::FIRST_FINAL_CYCLE;
}

std::string seen_behind_him(const GameView& game) {
  std::string seen = game.content.get_text("text_ending_look_back") + "\n";
  for (const Value& text_id : TimeSandStory::look_back(game.run())) {
    seen += game.content.get_text(text_id.as_text()) + "\n";
  }
  return seen + "\n";
}

void tell(GameView& game, const Moment& moment, const std::function<void()>& go_on) {
  Dialog& dialog =
      moment.is_spoken ? game.open_person(kSpeaker, kTalk) : game.open_dialog("", "time_sand");
  if (moment.is_spoken) {
    dialog.add_text(kName, 48).set_text_align(Align::kCenter, Align::kStart);
    dialog.body.add(UiDesign::rule());
  } else {
    dialog.heading.hide();
  }
  dialog.keeps_height = false;
  dialog.add_scene("map_ch3_gate");
  const bool is_silent = moment.silent_text && TimeSandStory::is_silent(game.run());
  dialog.add_speech(
      (moment.looks_back ? seen_behind_him(game) : "") +
      (is_silent ? game.content.get_text(moment.silent_text) : PlayerText::text(moment.text)));
  dialog.add_card(moment.answer, "", go_on).set_name("TimeSandStoryChoice");
}

// Leads on once the sand has come to rest, or the player has seen enough. In the later cycles it
// fails. Otherwise the days are over, and the campaign with them: the hourglass stands until it has
// ended, and only whoever can't end it sees the page behind.
void finish_turning(GameView& game) {
  ScreenState& state = game.state;
  if (state.sand_page != kTurning) return;
  ++state.sand_page;
  if (fails(game)) {
    game.redraw();
    return;
  }
  state.sand_told.insert(state.sand_story);
  game.when_idle([&game] {
    const bool is_still_due = game.state.shell_page.empty() && game.lifecycle() == "active_run" &&
                              key_of(game) == game.state.sand_story;
    if (is_still_due) game.send({"Chapter1Service.end_completed_campaign"});
  });
}

// Who wants less motion doesn't see the sand turn.
void read_on(GameView& game) {
  if (game.state.sand_page >= kTurning) return;  // the last answer stands there until the end
  if (++game.state.sand_page == kTurning && UiMotion::reduced_motion) {
    finish_turning(game);
  } else {
    game.redraw();
  }
}

void show_turning(GameView& game) {
  game.dialogs.set_hits(Hits::kStop);
  auto& cinematic =
      game.dialogs.add<Area>().cover().set_hits(Hits::kStop).set_name("TimeSandCinematic");
  cinematic.add<Panel>(Style::flat(Color::hex(0x1d1611))).cover();
  const auto rewind = std::make_shared<Shader>(kRewind);
  cinematic.add(Phase8Art::picture("scene-ch3-gate.png", {}, Fit::kCover))
      .cover()
      .set_shader(rewind);
  auto& sand = cinematic.add<SandFx>();
  sand.failed = fails(game);
  sand.scene_material = rewind;
  sand.finished.connect([&game] { finish_turning(game); });
  game.add_action(cinematic, kSkipTimeSand, [&game] { finish_turning(game); })
      .set_min_size({248, 96})
      .pin({1, 0, 1, 0}, {-280, 32, -32, 128})
      .set_name("TimeSandSkip");
}

}  // namespace

bool tells_time_sand(const GameView& game) {
  return TimeSandStory::eligible(game.run()) && !game.state.sand_told.contains(key_of(game));
}

void time_sand_page(GameView& game) {
  ScreenState& state = game.state;
  if (std::string key = key_of(game); state.sand_story != key) {
    state.sand_story = std::move(key);
    state.sand_page = 0;
  }
  if (state.sand_page < kTurning) {
    tell(game, kMoments[state.sand_page], [&game] { read_on(game); });
  } else if (state.sand_page > kTurning) {
    tell(game, kFailure, [&game] {
      game.state.sand_told.insert(game.state.sand_story);
      game.redraw();
    });
  } else {
    show_turning(game);
  }
}
