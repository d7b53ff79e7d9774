#include "core/host.h"
#include "engine/control/slider.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/audio/game_audio.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/settings/game_preferences.h"
#include "ui_dev/ui_interaction_feedback.h"
#include "ui_dev/ui_toggle_mark.h"

namespace {

using button_texts::kCancelSettings;

constexpr char kTitle[] = "text_code_ui_settings_dialog_df3d58c7d84b";
constexpr char kNotice[] = "SettingsNotice";
constexpr char kSample[] = "SettingsSample";

constexpr char kSound[] = "text_code_ui_settings_dialog_473400815c0f";
constexpr char kPlayMusic[] = "text_code_ui_settings_dialog_78495326f2d5";
constexpr char kPlaySound[] = "text_code_ui_settings_dialog_b7d548eb4438";
constexpr char kNoMusic[] = "text_code_ui_settings_dialog_4ad8a64380fd";
constexpr char kDisplay[] = "text_code_ui_settings_dialog_4e1449e7d5e5";
constexpr char kSampleText[] = "text_code_ui_settings_dialog_d8c75f5376f6";
constexpr char kAds[] = "text_code_ui_settings_dialog_2b5da333fbe0";
constexpr char kReset[] = "text_code_ui_settings_dialog_a00efe557ba7";
constexpr char kSave[] = "text_code_ui_settings_dialog_a3030bf8f16d";
constexpr char kIsOn[] = "text_code_ui_settings_dialog_c1ae4d590c04";
constexpr char kIsOff[] = "text_code_ui_settings_dialog_553115302996";

struct Volume {
  const char* key;
  const char* icon;
  const char* caption;
};
constexpr Volume kVolumes[] = {
    {"master_volume", "music", "text_code_ui_settings_dialog_2b9e1ab9a274"},
    {"music_volume", "music", "text_code_ui_settings_dialog_db9514212493"},
    {"sfx_volume", "sound", "text_code_ui_settings_dialog_5e9d80d0e3c3"},
    {"ambience_volume", "sound", "text_code_ui_settings_dialog_415c19b3db77"}};

struct Toggle {
  const char* key;
  const char* caption;
  const char* detail;
};
constexpr Toggle kMuted = {"muted", "text_code_ui_settings_dialog_7db2e189ecb0", ""};
constexpr Toggle kMotion[] = {{"screen_shake", "text_code_ui_settings_dialog_ef8123d8305a",
                               "text_code_ui_settings_dialog_baf2c8241dcb"},
                              {"reduce_motion", "text_code_ui_settings_dialog_5a481a1d637b",
                               "text_code_ui_settings_dialog_7247c716369d"}};

constexpr std::pair<const char*, const char*> kTextSpeeds[] = {
    {"slow", "text_code_ui_settings_dialog_42269e2627f4"},
    {"normal", "text_code_ui_settings_dialog_296de0e31f8c"},
    {"fast", "text_code_ui_settings_dialog_2846d6305575"},
    {"instant", "text_code_ui_settings_dialog_0bb7b18da597"}};
constexpr char kTextSpeed[] = "text_code_ui_settings_dialog_7a5aafc3d5a5";

// How fast the sample is written, as every text will be.
double sample_speed(const Value& draft) {
  return draft.flag("reduce_motion") ? 0 : GamePreferences::text_characters_per_second(draft);
}

// The page of all settings. It works on a draft, which is heard and seen at once and counts once it
// is saved.
class Settings {
 public:
  Settings(GameView& game, Dialog& dialog) : game_(game), dialog_(dialog) {}

  void add_volume(const Volume& volume) {
    const Value value = draft()[volume.key];
    auto& row = dialog_.body.add<Row>(20);
    row.add(Phase8Art::settings_icon(volume.icon, {62, 62}))
        .set_align(Align::kStart, Align::kCenter);
    auto& column = row.add<Column>(4).grow_width();
    const auto caption = [name = volume.caption](int64_t percent) {
      return TextFormat::fill("%s  %d%%", {PlayerText::resolve(name), percent});
    };
    auto& label = column.add(UiDesign::text(caption(value.as_int()), 34));
    column.add<Slider>(0, 100)
        .set_value(static_cast<double>(value.as_int()))
        .set_name(std::string("Settings_") + volume.key)
        .set_min_height(62)
        .set_picture(Part::kKnob, UiDesign::slider_knob())
        .set_style(Part::kTrack, rail(Color::hex(0xc5baa2), Color::hex(0x938572)))
        .set_style(Part::kFilled, rail(Color::hex(0x946b58), Color::hex(0x805c4c)))
        .on_change([&game = game_, &label, caption, key = volume.key](double now) {
          change(game, key, static_cast<int64_t>(now));
          label.set_text(caption(static_cast<int64_t>(now)));
        });
  }

  void add_toggle(const Toggle& toggle) {
    const bool is_on = draft().flag(toggle.key);
    const bool has_detail = *toggle.detail != '\0';
    auto& button = dialog_.body.add<Button>();
    const Style ground = UiDesign::box(Color::hex(0xe8deca), Color::hex(0xb5a48b), 2, 16);
    for (const Part part : {Part::kNormal, Part::kHover, Part::kPressed, Part::kDisabled}) {
      button.set_style(part, ground);
    }
    UiInteractionFeedback::bind(button)
        .set_toggles(true)
        .set_on(is_on)
        .set_name(std::string("Settings_") + toggle.key)
        .set_min_height(has_detail ? 138 : 112)
        .set_tooltip(hint(toggle, is_on));
    auto& row = button.add<Row>(20);
    row.add(Phase8Art::settings_icon(toggle.key, {64, 64}))
        .set_align(Align::kStart, Align::kCenter);
    auto& column = row.add<Column>().grow_width();
    column.set_content_align(Align::kCenter);
    column.add(UiDesign::text(toggle.caption, 34));
    if (has_detail) column.add(UiDesign::text(toggle.detail, 25, UiDesign::MUTED));
    auto& mark = row.add<UiToggleMark>(is_on);
    mark.set_min_size({142, 62}).set_align(Align::kEnd, Align::kCenter);
    button.on_toggle([&game = game_, &button, &mark, toggle](bool on) {
      change(game, toggle.key, on);
      button.set_tooltip(hint(toggle, on));
      mark.set_value(on);
    });
  }

  void add_text_speed() {
    dialog_.add_text(kTextSpeed, 34);
    auto& row = dialog_.body.add<Row>(14);
    const std::string chosen = draft().text("text_speed");
    for (const auto& [speed, caption] : kTextSpeeds) {
      auto& button = game_.add_action(row, caption, [&game = game_, &row, speed = speed] {
        change(game, "text_speed", speed);
        mark_speed(row, speed);
      });
      button.set_name(speed).set_min_height(92);
      button.set_font_size(34);
    }
    mark_speed(row, chosen);
  }

  Button& add_icon_action(Control& parent, const char* caption, const char* icon,
                          std::function<void()> call) {
    auto& button = game_.add_action(parent, caption, std::move(call));
    button.set_font_size(34).set_text_align(Align::kCenter, Align::kCenter);
    button.add<Row>()
        .add(Phase8Art::settings_icon(icon, {48, 48}))
        .set_align(Align::kStart, Align::kCenter);
    return button;
  }

 private:
  Value& draft() const { return game_.state.settings_draft; }

  static Style rail(const Color& fill, const Color& border) {
    Style rail = UiDesign::box(fill, border, 1, 5);
    rail.corner_radius = 8;
    rail.shadow_size = 0;
    rail.shadow = kClear;
    return rail;
  }
  static std::string hint(const Toggle& toggle, bool on) {
    return PlayerText::resolve(toggle.caption) + PlayerText::resolve(on ? kIsOn : kIsOff);
  }
  static void mark_speed(Row& row, const std::string& chosen) {
    for (const auto& child : row.children()) {
      auto& button = static_cast<Button&>(*child);
      Phase8Art::decorate_button(button, button.name() == chosen);
    }
  }
  // Has the player hear or see what he has changed.
  static void change(GameView& game, const char* key, const Value& value) {
    Value& draft = game.state.settings_draft;
    draft.set(key, value);
    GamePreferences::apply(draft);
    auto* const sample = game.dialogs.find<UiNarrativeText>(kSample);
    if (!sample) return;
    sample->characters_per_second = sample_speed(draft);
    sample->start_again();
  }

  GameView& game_;
  Dialog& dialog_;
};

// Tells where there is no music. A warning about something else stays while it plays.
void play_music(GameView& game) {
  auto* const notice = game.dialogs.find<Label>(kNotice);
  const std::string no_music = PlayerText::resolve(kNoMusic);
  const bool plays = game.audio.play_preview();
  if (!notice || (plays && notice->text() != no_music)) return;
  notice->set_visible(!plays);
  notice->set_text(plays ? "" : no_music);
}

}  // namespace

void open_settings(GameView& game) {
  game.state.settings_draft = game.preferences.values;
  game.state.settings_error = game.preferences.warning;
  game.open_shell("settings");
}

// What the player can set: how loud it is, how fast texts appear, how much moves.
void settings_dialog(GameView& game) {
  ScreenState& state = game.state;
  if (state.settings_draft.empty()) state.settings_draft = game.preferences.values;
  Dialog& dialog = game.open_dialog(kTitle);
  dialog.body.set_gap(24);
  dialog.add_text(state.settings_error, 30, UiDesign::RED)
      .set_name(kNotice)
      .set_visible(!state.settings_error.empty());
  Settings page(game, dialog);
  dialog.add_text(kSound, UiDesign::BODY, UiDesign::GOLD);
  for (const Volume& volume : kVolumes) page.add_volume(volume);
  page.add_toggle(kMuted);
  auto& samples = dialog.body.add<Row>(18);
  page.add_icon_action(samples, kPlayMusic, "music", [&game] { play_music(game); });
  page.add_icon_action(samples, kPlaySound, "sound", [] {});  // each button clicks

  dialog.body.add(UiDesign::rule());
  dialog.add_text(kDisplay, UiDesign::BODY, UiDesign::GOLD);
  page.add_text_speed();
  dialog.body.add<UiNarrativeText>(kSampleText, sample_speed(state.settings_draft))
      .set_name(kSample);
  for (const Toggle& toggle : kMotion) page.add_toggle(toggle);
  if (has_tag("android") && has_tag("taptap")) {
    dialog.add_action(kAds, [&game] { game.open_shell("ad_settings"); });
  }
  page.add_icon_action(dialog.body, kReset, "reset", [&game] {
    game.audio.stop_preview();
    game.state.settings_draft = GamePreferences::DEFAULTS;
    GamePreferences::apply(game.state.settings_draft);
    game.redraw();
  });

  page.add_icon_action(dialog.footer, kCancelSettings, "cancel", [&game] {
    game.audio.stop_preview();
    GamePreferences::apply(game.preferences.values);
    game.open_shell("main");
  });
  Phase8Art::decorate_button(
      page.add_icon_action(dialog.footer, kSave, "save", [&game] { game.save_settings(); }), true);
}
