/*
 * Builds one themed column that shows the drawn art: portraits, fighters, signs, a dungeon scene
 * under two levels of stamina, the option cards of a talk and a primary button. art_page owns the
 * column and hands it over at the end, while the helpers only add to it by reference. What is
 * added first stands highest, so the order of the calls is the order on the page.
 */
#include "engine/control/area.h"
#include "engine/control/flow.h"
#include "engine/control/panel.h"
#include "ui_dev/art/expedition_art.h"
#include "ui_dev/art/feature_icon_art.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/art/stamina_shade.h"
#include "ui_dev/gallery/paper_page.h"
#include "ui_dev/ui_design.h"
#include "ui_dev/ui_dialogue_options.h"

namespace {

constexpr Vec2 kGap{12, 12};
constexpr char kCamp[] = "dungeon_ch1_goblin_camp";

// What the prince can say, each with its kind.
void add_options(Column& page) {
  auto& options = page.add<Column>(12);
  for (const char* const kind : {"leave", "talk", "trade", "task"}) {
    auto& card = options.add<Button>();
    auto& column = card.add<Column>(8);
    column.add(UiDesign::text("你还记得那条山路吗？", 34));
    // The note refers to the inner column weakly, so it does not keep the column alive once the
    // card is gone.
    card.set_note("choice_column", Weak<Control>(&column));
    Phase8Art::decorate_button(UiDialogueOptions::mark(card, kind));
  }
  // This comes after the loop, when all four cards are in the column and marked with their kinds.
  UiDialogueOptions::arrange(options);
}

// A dungeon's scene as somebody fresh and as somebody tired sees it.
void add_scenes(Column& page) {
  auto& row = page.add<Row>(12);
  for (const int left : {4, 1}) {
    auto& floor = row.add<Area>().set_min_height(360).grow_width();
    auto& scene = floor.add(Phase8Art::picture(Phase8Art::scene_file(kCamp), {}, Fit::kCover));
    scene.cover();
    auto& shade = floor.add<StaminaShade>();
    // The shade is added after the picture, and it knows its background before the first stamina
    // value reaches it.
    shade.attach_background(scene);
    shade.update_stamina(Object{{"exploration_type", "dungeon"},
                                {"dungeon_id", kCamp},
                                {"stamina", Object{{"current", left}}}});
  }
}

}  // namespace

std::unique_ptr<Control> art_page() {
  auto page = std::make_unique<Column>(UiDesign::GAP);
  page->set_theme(UiDesign::make_theme());
  auto& people = page->add<Flow>(kGap);
  for (const char* const id : {"speaker_intro_prince", "speaker_hearn", "speaker_ailin"}) {
    people.add(Phase8Art::portrait(id, {228, 228}));
  }
  auto& fighters = page->add<Flow>(kGap);
  for (const char* const id : {"unit_ch1_prince", "unit_ch1_goblin", "unit_ch1_skeleton_soldier",
                               "unit_ch1_wild_bear", "unit_ch1_pursuer_captain"}) {
    fighters.add(Phase8Art::unit_view(id, {180, 150}));
  }
  auto& signs = page->add<Flow>(kGap);
  for (const char* const id : {"lacerate", "bandage", "hound", "flame", "thrust", "parry"}) {
    signs.add(FeatureIconArt::view(id, {112, 112}));
  }
  // These two go into the same flow as the six feature icons, so all eight signs wrap together.
  for (const char* const direction : {"might", "time"}) {
    signs.add(Phase8Art::growth_icon(direction, {112, 112}));
  }
  add_scenes(*page);
  add_options(*page);
  Button& primary = page->add<Button>("启程", 40).set_min_height(UiDesign::BUTTON_HEIGHT);
  Phase8Art::decorate_primary(primary);
  return page;
}
