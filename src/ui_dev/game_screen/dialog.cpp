#include "ui_dev/game_screen/dialog.h"

#include <algorithm>

#include "engine/control/centered.h"
#include "engine/control/stage.h"
#include "engine/window/layout.h"
#include "services/documents/chapter_context.h"
#include "services/text/player_text.h"
#include "services/text/text_tools.h"
#include "services/world/chapter2_world_dialogue_runtime.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/boot_loading_screen.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/ui_dialogue_options.h"
#include "ui_dev/ui_shade.h"
#include "ui_dev/vignette.h"

namespace {

constexpr char kMoment[] = "Moment";
constexpr float kWidth = 1008;
constexpr float kLeastHeight = 680;
constexpr float kMostHeight = 1816;
constexpr float kBelowBody = 24;
constexpr float kAround = 96;  // what stays free above and below together, in a low window half

float most_height(const Stage& stage) {
  const float height = stage.size().y;
  return std::min(kMostHeight, height - (height < Layout::SIZE.y ? kAround / 2 : kAround));
}

// Lays the paper into the middle of the darkened page. It needs a first child behind its content.
Panel& add_paper(Area& dialogs) {
  dialogs.set_hits(Hits::kStop);
  dialogs.add<UiShade>(Color{0.09f, 0.12f, 0.09f, 0.52f});
  auto& panel = dialogs.add<Centered>().cover().add<Panel>(Phase8Art::frame(36));
  panel.set_min_size({kWidth, most_height(*dialogs.stage())});
  panel.set_note("layout_viewport", dialogs.stage()->size());
  panel.add<Area>();
  panel.add<Column>(UiDesign::GAP);
  return panel;
}

// Puts the title on a slip of paper, which a long one fills.
Row& add_heading(Control& column, const std::string& title) {
  constexpr float kWidest = 736;
  constexpr float kBeside = 12;  // keeps the letters clear of the frame's corners
  auto& row = column.add<Row>(22);
  auto& badge = row.add<Panel>(Phase8Art::frame(16, Color::hex(0xf5ead3)));
  auto& label = badge.add<Margins>(Sides{kBeside, 0, kBeside, 0})
                    .add(UiDesign::text(title, 46, UiDesign::INK, false));
  if (label.needed_width() > kWidest) {
    label.set_wraps(true);
    badge.grow_width();
  } else {
    row.add(UiDesign::rule()).grow_width().set_align(Align::kFill, Align::kCenter);
  }
  return row;
}

ScrollArea& add_scroll(Control& column, float offset) {
  return UiDesign::configure_scroll(column.add<ScrollArea>()).grow_height().set_offset(offset);
}

// Where a talk takes place. The journey begins in a kitchen. Below the ground is nowhere on the
// map, and neither is the way into a new chapter.
Vignette::Scene surroundings(const GameView& game) {
  const Value& chapter = game.chapter();
  if (chapter["day"] == 1 && !chapter.flag("intro_seen", true)) {
    return {Phase8Art::texture("scene-kitchen.png"), true};
  }
  const std::string talk = ChapterContext::domain(game.run())["world_dialogue"].text("root_id");
  if (game.in_expedition() ||
      Chapter2WorldDialogueRuntime::begins_chapter(game.content, chapter, talk)) {
    return BootLoadingScreen::luggage();
  }
  const std::string place = chapter.text("location_id");
  if (ChapterContext::chapter_for_state(chapter) == 1) return Phase8Art::landmark(place);
  const std::string scene = Phase8Art::scene_file(place);
  return {scene.empty() ? nullptr : Phase8Art::texture(scene), true};
}

}  // namespace

Dialog::Dialog(GameView& game, const std::string& title, std::string name)
    : key(std::move(name)),
      panel(add_paper(game.dialogs)),
      heading(add_heading(column(), title)),
      scroll(add_scroll(column(), game.state.scroll_places[key])),
      body(scroll.add<Margins>(Sides{0, 0, 0, kBelowBody}).add<Column>(28)),
      footer(column().add<Row>(20)),
      game_(game) {}

Column& Dialog::column() const {
  return static_cast<Column&>(*panel.children()[1]);
}

Column& Dialog::head() {
  if (!head_) head_ = &column().insert(scroll.index(), std::make_unique<Column>(UiDesign::GAP));
  return *head_;
}

Label& Dialog::add_text(const std::string& text, int font_size, const Color& tint) {
  return body.add(UiDesign::text(text, font_size, tint));
}

UiNarrativeText& Dialog::add_speech(const std::string& text) {
  return game_.add_speech(body, text);
}

Button& Dialog::add_action(const std::string& caption, std::function<void()> call, bool enabled) {
  return game_.add_action(body, caption, std::move(call), enabled);
}

Button& Dialog::add_card(const std::string& title, const std::string& detail,
                         std::function<void()> call, bool enabled, const std::string& badge) {
  return game_.add_card(body, title, detail, std::move(call), enabled, badge);
}

Button& Dialog::add_option(const std::string& kind, const std::string& title,
                           const std::string& detail, std::function<void()> call, bool enabled) {
  return UiDialogueOptions::mark(add_card(title, detail, std::move(call), enabled), kind);
}

void Dialog::add_scene(const std::string& content_id) {
  constexpr Vec2 kPainting{0, 600};
  constexpr Vec2 kDrawing{0, 300};
  const std::string file = Phase8Art::scene_file(content_id);
  auto picture = file.empty()
                     ? Phase8Art::texture_view(Phase8Art::landmark(content_id), kDrawing, true)
                     : Phase8Art::picture(file, kPainting, Fit::kCover);
  if (picture->shown()) body.insert(0, std::move(picture)).set_name("Scene_" + content_id);
}

void Dialog::add_moment(const std::string& file) {
  body.insert(0, Phase8Art::picture(file, {0, 260}, Fit::kCover)).set_name(kMoment);
}

Button& Dialog::add_way_on(const std::string& caption, std::function<void()> call, bool enabled) {
  return Phase8Art::decorate_button(game_.add_action(footer, caption, std::move(call), enabled),
                                    true);
}

Button& Dialog::add_way_back(const std::string& caption, std::function<void()> call) {
  auto& button = game_.add_action(footer, caption, std::move(call));
  button.set_note("confirm_while_revealing", true);
  return button;
}

void Dialog::use_free_room() {
  if (footer.children().empty()) {
    footer.set_visible(false);
    static_cast<Margins&>(*scroll.children().front()).set_margins({});
  }
  if (!keeps_height) {
    body.set_content_align(Align::kCenter);
    return;
  }
  const auto& parts = body.children();
  const auto options = std::ranges::find_if(
      parts, [](const auto& part) { return dynamic_cast<const Button*>(part.get()) != nullptr; });
  auto picture = std::make_unique<Vignette>([&game = game_] { return surroundings(game); });
  // The room below a text is the text's, so that a tap there shows all of it.
  UiNarrativeText* const speech = options == parts.begin()
                                      ? nullptr
                                      : dynamic_cast<UiNarrativeText*>(std::prev(options)->get());
  if (speech) {
    speech->grow_height();
    speech->add(std::move(picture));
  } else {
    body.insert(static_cast<size_t>(options - parts.begin()), std::move(picture));
  }
}

void Dialog::fit(Control& panel) {
  if (!panel.in_tree() || panel.children().size() < 2) return;
  const Control& column = *panel.children()[1]->as_control();
  const float most = most_height(*panel.stage());
  float height = column.needed_height(kWidth - 72) + 72;
  for (const auto& child : column.children()) {
    auto* const scroll = dynamic_cast<ScrollArea*>(child.get());
    if (!scroll || scroll->children().empty()) continue;
    auto& content = static_cast<Margins&>(*scroll->children().front());
    height += content.needed_height(kWidth - 72) - scroll->needed_height(kWidth - 72);
    // Nobody should have to scroll only for the margin.
    if (height > most && height <= most + kBelowBody) content.set_margins({});
  }
  if (auto* const moment = panel.find<Control>(kMoment); moment && height > most) {
    if (moment->visible()) {
      moment->hide();
      return fit(panel);
    }
  }
  panel.set_min_height(std::clamp(height, std::min(kLeastHeight, most), most));
}
