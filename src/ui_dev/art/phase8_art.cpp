/*
 * Serves pictures from two caches and builds controls and styles from them. texture reads a whole
 * file, region cuts a rectangle out of what texture returns, and each looks in its own cache
 * before doing any work. The icon functions find a row in a table and pass its region on to
 * texture_view. frame makes nine-patch styles of an ink picture, which decorate_button sets for a
 * button's states; decorate_primary runs that first and then replaces part of it.
 */
#include "ui_dev/art/phase8_art.h"

#include "services/text/text_tools.h"
#include "ui_dev/art/art_stream.h"
#include "ui_dev/art/texture_budget.h"
#include "ui_dev/ui_design.h"
#include "ui_dev/ui_interaction_feedback.h"

namespace {

// The pictures that were used last, and what was cut out of them.
struct Kept {
  // Regions have more room, 128 against 32, as one sheet yields many of them.
  TextureCache files{Phase8Art::TEXTURE_CACHE_LIMIT};
  TextureCache regions{Phase8Art::REGION_CACHE_LIMIT};
};

constexpr char kGrowthSheet[] = "ui-growth-reference.png";
constexpr char kSettingsSheet[] = "ui-settings-reference.png";

// The first row of each is also for every id that has none.
constexpr ArtRegion kGrowthIcons[] = {
    {"might", kGrowthSheet, {{35, 257}, {64, 76}}},
    {"dexterity", kGrowthSheet, {{281, 257}, {63, 76}}},
    {"constitution", kGrowthSheet, {{35, 434}, {64, 68}}},
    {"willpower", kGrowthSheet, {{281, 432}, {65, 74}}},
    {"time", kGrowthSheet, {{38, 609}, {61, 75}}},
    {"starting_candidates", kGrowthSheet, {{283, 609}, {64, 76}}},
    {"critical_rate", kGrowthSheet, {{29, 802}, {73, 91}}},
    {"critical_damage", kGrowthSheet, {{278, 806}, {73, 79}}},
    {"constitution_potential", kGrowthSheet, {{33, 1020}, {65, 79}}},
    {"might_potential", kGrowthSheet, {{281, 1020}, {70, 83}}},
    {"willpower_potential", kGrowthSheet, {{32, 1206}, {68, 77}}},
    {"dexterity_potential", kGrowthSheet, {{279, 1203}, {70, 80}}},
};
constexpr ArtRegion kSettingsIcons[] = {
    {"music", kSettingsSheet, {{735, 187}, {52, 52}}},
    {"sound", kSettingsSheet, {{733, 388}, {58, 53}}},
    {"muted", kSettingsSheet, {{745, 502}, {46, 45}}},
    {"screen_shake", kSettingsSheet, {{53, 718}, {62, 69}}},
    {"reduce_motion", kSettingsSheet, {{60, 820}, {48, 63}}},
    {"reset", kSettingsSheet, {{228, 922}, {52, 55}}},
    {"cancel", kSettingsSheet, {{120, 1035}, {39, 43}}},
    {"save", kSettingsSheet, {{410, 1032}, {36, 49}}},
};

std::unique_ptr<PictureView> icon(std::span<const ArtRegion> icons, const std::string& id,
                                  Vec2 dimensions) {
  // An unknown id gets "might" among the growth icons and "music" among the settings.
  const ArtRegion* const row = find_row(icons, id);
  return Phase8Art::texture_view(Phase8Art::region(row ? *row : icons.front()), dimensions, true);
}

// Gives a button's caption the same colour in all states but the disabled one.
void set_caption(Button& button, const Color& color) {
  for (const Part part : {Part::kNormal, Part::kHover, Part::kPressed, Part::kFocus}) {
    button.set_color(part, color);
  }
}

}  // namespace

std::shared_ptr<Picture> Phase8Art::texture(const std::string& file) {
  TextureCache& cache = TextTools::catalog<Kept>().files;
  // The key is the name as given, so "a" and "a.png" are kept apart although both read a.png.
  if (cache.has(file)) return TextureBudget::read(cache, file);
  // A dot anywhere counts as an ending, even one in a folder's name.
  const char* const ending = file.find('.') == file.npos ? ".png" : "";
  return TextureBudget::store(cache, file, ArtStream::texture(ROOT + file + ending));
}

std::shared_ptr<Picture> Phase8Art::region(const std::string& file, const Rect& rect) {
  TextureCache& cache = TextTools::catalog<Kept>().regions;
  // The key is the file with x, y, width and height, so the icon for might is kept under
  // "ui-growth-reference.png/35.000000/257.000000/64.000000/76.000000".
  std::string key = file;
  for (const float side : {rect.position.x, rect.position.y, rect.size.x, rect.size.y}) {
    key += "/" + std::to_string(side);
  }
  // Asked before the sheet, so a cut that is still kept doesn't fetch the sheet again.
  if (cache.has(key)) return TextureBudget::read(cache, key);
  const std::shared_ptr<Picture> sheet = texture(file);
  // Without a sheet, a null goes to store in place of a cut.
  return TextureBudget::store(cache, key, sheet ? std::make_shared<Picture>(sheet, rect) : nullptr);
}

std::unique_ptr<PictureView> Phase8Art::texture_view(std::shared_ptr<Picture> source,
                                                     Vec2 dimensions, bool multiply_paper) {
  auto view = std::make_unique<PictureView>(std::move(source), dimensions);
  if (multiply_paper) view->set_blend(Blend::kMultiply);
  return view;
}

std::unique_ptr<PictureView> Phase8Art::picture(const std::string& file, Vec2 dimensions,
                                                Fit mode) {
  auto view = std::make_unique<PictureView>(texture(file), dimensions, mode);
  // texture_view leaves out this step: here the control gets its size at once, besides passing it
  // to the constructor.
  view->set_size(dimensions);
  return view;
}

std::unique_ptr<PictureView> Phase8Art::reference_detail(const Rect& region, Vec2 dimensions) {
  return texture_view(Phase8Art::region("menu-reference-source.png", region), dimensions);
}

Style Phase8Art::frame(float padding, const Color& wash, bool border_only) {
  const char* const file = border_only ? "ink-border.svg" : "ink-panel.svg";
  // The outer 28 on each side keep their scale in a nine-patch, so the corners aren't stretched
  // with the button.
  Style style = Style::nine_patch(texture(file), Sides::all(28), padding);
  style.wash = wash;
  return style;
}

Button& Phase8Art::decorate_button(Button& button, bool selected) {
  constexpr Color kChosen = Color::hex(0xc09a70);
  // Nothing but the border is left of this box: the fill and the shadow are clear.
  Style focus = UiDesign::box(kClear, Color::hex(0x8e6650), 2, 0);
  focus.shadow = kClear;
  focus.shadow_size = 0;
  set_caption(button, UiDesign::INK);
  // A selected button looks alike at rest and under the pointer, as both get kChosen.
  return UiInteractionFeedback::bind(button)
      .set_style(Part::kNormal, frame(20, selected ? kChosen : kWhite))
      .set_style(Part::kHover, frame(20, selected ? kChosen : Color::hex(0xefdfc5)))
      .set_style(Part::kPressed, frame(20, kChosen))
      .set_style(Part::kDisabled, frame(20, Color::hex(0xd9d7cf)))
      .set_style(Part::kFocus, focus);
}

Button& Phase8Art::decorate_primary(Button& button) {
  // Comes after decorate_button, which would set the caption back to dark ink. The disabled and
  // focus styles stay as it made them.
  set_caption(decorate_button(button, true), Color::hex(0xfff4d8));
  const Style ground = frame(22, Color::hex(0x78674e));
  return button.set_style(Part::kNormal, ground)
      .set_style(Part::kHover, ground)
      .set_style(Part::kPressed, frame(22, Color::hex(0x65543f)));
}

std::unique_ptr<PictureView> Phase8Art::growth_icon(const std::string& direction, Vec2 dimensions) {
  return icon(kGrowthIcons, direction, dimensions);
}

std::unique_ptr<PictureView> Phase8Art::settings_icon(const std::string& kind, Vec2 dimensions) {
  return icon(kSettingsIcons, kind, dimensions);
}
