#include "ui_dev/game_screen/game_view.h"

#include <algorithm>

#include "engine/control/centered.h"
#include "engine/control/margins.h"
#include "services/builds/prince_skill.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/content/content_db.h"
#include "services/descriptions/artifact_presentation.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/descriptions/upgrade_presentation.h"
#include "services/rooms/dialogue_data.h"
#include "services/text/player_text.h"
#include "services/text/text_tools.h"
#include "ui_dev/art/character_visuals.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/audio/game_audio.h"
#include "ui_dev/game_screen/screen_shell.h"

namespace {

constexpr char kNothing[] = "text_code_ui_game_view_484d55613910";
constexpr char kPlainAttack[] = "text_code_ui_game_view_d90c73f75ac2";
constexpr char kCooldown[] = "text_code_ui_game_view_c07239631872";
constexpr char kUnknown[] = "text_code_ui_game_view_1f229e693c99";

}  // namespace

GameView::GameView(const ContentDB& content, ScreenShell& shell, GamePreferences& preferences,
                   GameAudio& audio)
    : content(content),
      preferences(preferences),
      audio(audio),
      shell(shell),
      column(shell.column),
      dialogs(shell.dialogs) {}

void GameView::begin_page() {
  old_map_ = map_ && map_->parent() ? map_->take_out() : nullptr;
  column.clear();
  dialog_.reset();
  if (speech_ && !speech_->is_revealing()) state.read_texts.insert(speech_->prose);
  speech_ = nullptr;
}

Dialog& GameView::open_dialog(const std::string& title, const std::string& key) {
  const std::string name = title.starts_with("text_") ? PlayerText::text(title) : title;
  dialog_ = std::make_unique<Dialog>(*this, name, key.empty() ? name : key);
  return *dialog_;
}

Dialog& GameView::open_person(const std::string& speaker_id, const std::string& display_name) {
  constexpr Vec2 kPortrait{248, 248};
  const std::string name =
      display_name.empty()
          ? content.get_text(DialogueData::speaker(content, speaker_id).text("name_text_id"))
          : display_name;
  if (!Phase8Art::has_portrait(speaker_id)) return open_dialog(name);
  Dialog& dialog = open_dialog(name, "person/" + speaker_id);
  dialog.keeps_height = true;
  dialog.scroll.set_offset(0);
  auto& place = dialog.body.add<Centered>().set_name("DialoguePortrait");
  const std::string look = CharacterVisuals::look_of(speaker_id, chapter().integer("day"));
  place.add(Phase8Art::portrait(look, kPortrait));
  return dialog;
}

// A press while a text still appears belongs to the text.
bool GameView::finish_speech(const Button& button) const {
  return speech_ && button.is_below(&dialogs) && speech_->finish_reveal() &&
         !button.note<bool>("confirm_while_revealing");
}

Button& GameView::add_action(Control& parent, const std::string& caption,
                             std::function<void()> call, bool enabled) {
  auto& button = parent.add<Button>(PlayerText::resolve(caption), 38);
  button.set_wraps(true)
      .set_min_height(UiDesign::BUTTON_HEIGHT)
      .grow_width()
      .set_cursor(Pointer::kHand)
      .set_disabled(!enabled || busy);
  button.on_press([this, &button, call = std::move(call)] {
    audio.click_player.play();
    if (!finish_speech(button)) call();
  });
  return Phase8Art::decorate_button(button);
}

Button& GameView::add_card(Control& parent, const std::string& title, const std::string& detail,
                           std::function<void()> call, bool enabled, const std::string& badge) {
  constexpr float kLeastHeight = 184;
  auto& card = add_action(parent, "", std::move(call), enabled);
  card.set_min_height(kLeastHeight);
  auto& column = card.add<Margins>(26).cover().add<Column>();
  column.set_content_align(Align::kCenter);
  card.set_note("choice_column", Weak<Control>(&column));
  if (!badge.empty()) column.add(UiDesign::text(badge, 28, UiDesign::GOLD));
  column.add(UiDesign::text(title, 42, enabled ? UiDesign::INK : UiDesign::MUTED));
  if (!detail.empty()) column.add(UiDesign::text(detail, 34, UiDesign::MUTED));
  return card;
}

UiNarrativeText& GameView::add_speech(Control& parent, const std::string& text) {
  const bool is_known = state.read_texts.contains(PlayerText::resolve(text));
  auto& speech = parent.add<UiNarrativeText>(text, is_known ? 0 : characters_per_second);
  speech_ = &speech;
  return speech;
}

ProgressBar& GameView::add_bar(Control& parent, int64_t value, int64_t most, const Color& fill) {
  const auto flat = [](const Color& color) { return UiDesign::box(color, color, 0, 0); };
  most = std::max<int64_t>(1, most);
  auto& bar = parent.add<ProgressBar>(static_cast<double>(std::clamp<int64_t>(value, 0, most)),
                                      static_cast<double>(most));
  return bar.set_min_height(10)
      .set_style(Part::kTrack, flat(UiDesign::BG))
      .set_style(Part::kFilled, flat(fill));
}

const Value& GameView::prince_build() const {
  if (!build_of_.same(chapter()) || build_.is_null()) {
    build_of_ = chapter();
    build_ = RuntimeBuildResolver::resolve_prince(content, build_of_);
  }
  return build_;
}

std::string GameView::name_of(const std::string& category, const std::string& id) const {
  if (id.empty()) return PlayerText::text(kNothing);
  if (category == "skills" && id == "normal_attack") return PlayerText::text(kPlainAttack);
  const std::string name = content.get_text(content.get_definition(category, id).text("text_id"));
  return name.empty() || name.starts_with("text_") ? PlayerText::text(kUnknown) : name;
}

std::string GameView::story_of(const std::string& category, const std::string& id) const {
  const std::string text_id = content.get_definition(category, id).text("description_text_id");
  return text_id.empty() ? "" : content.get_text(text_id);
}

std::string GameView::description_of(const std::string& category, const std::string& id,
                                     int64_t level, const Value& piece) const {
  const Value definition = content.get_definition(category, id);
  Value lines = Value::array();
  if (category == "artifacts") {
    lines = ArtifactPresentation::effect_lines(definition, &content);
  } else if (category == "upgrades") {
    lines = UpgradePresentation::effect_lines(content, definition, level);
  } else if (category == "equipment") {
    lines = EquipmentPresentation::effect_lines(definition, piece);
  } else if (category == "skills") {
    const Value skill = PrinceSkill::of(definition, prince_build()["profile"]);
    lines = EquipmentPresentation::skill_lines(skill);
    for (const Value& line : EquipmentPresentation::support_lines(skill)) lines.push(line);
    const int64_t rest = skill.integer("cooldown_actions");
    if (rest > 0) lines.insert(0, TextFormat::fill(PlayerText::text(kCooldown), {rest}));
  } else {
    lines.push(story_of(category, id));
  }
  // Each line is translated by itself. All together they could fit the pattern of another text.
  std::string text;
  for (const Value& line : lines) {
    const std::string plain = TextTools::short_shares(line.as_text());
    text += (text.empty() ? "" : "\n") + PlayerText::resolve(plain);
  }
  return text;
}
