// The pictures of people and fighters.
#include "engine/control/centered.h"
#include "engine/control/panel.h"
#include "ui_dev/art/chapter3_art.h"
#include "ui_dev/art/character_visuals.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/art/phase8_atlas_view.h"
#include "ui_dev/art/phase8_cast.h"

namespace {

// Named once because five rows of kOthers cut their animal out of this one sheet.
constexpr char kAnimals[] = "wilderness-creatures.png";

constexpr ArtName kPortraits[] = {
    {"unit_ch1_prince", "portrait-leon.png"},
    {"speaker_intro_prince", "portrait-leon.png"},
    {"speaker_old_hunter", "portrait-old-hunter.png"},
};
// Rectangles are position, then size, in pixels of the sheet: the wolf's runs from x 28 to 461 and
// from y 70 to 476. A row does two things here, since is_on_paper also reads this table: whoever
// is added is taken to stand on a light ground. The prince is in kPortraits as well, for his face;
// this row is his figure in battle.
constexpr ArtRegion kOthers[] = {
    {"unit_ch1_prince", "battle-reference-source.png", {{385, 762}, {177, 145}}},
    {"unit_ch1_wild_wolf", kAnimals, {{28, 70}, {433, 406}}},
    {"unit_ch1_wild_giant_wolf", kAnimals, {{476, 29}, {536, 461}}},
    {"unit_ch1_wild_wolf_king", kAnimals, {{1033, 43}, {476, 447}}},
    {"unit_ch1_wild_boar", kAnimals, {{25, 568}, {460, 382}}},
    {"unit_ch1_wild_bear", kAnimals, {{481, 497}, {520, 454}}},
};

// Whether the art of a figure stands on an opaque light ground.
bool is_on_paper(const std::string& id) {
  // The two ids of the second chapter are named because they have no row in kOthers.
  return find_row(std::span<const ArtRegion>(kOthers), id) || id == "unit_ch2_partner_karl" ||
         id == "unit_ch2_summon_stoneguard";
}

// The first of several tables that has a picture for an id.
std::shared_ptr<Picture> first_of(std::initializer_list<std::span<const ArtRegion>> tables,
                                  const std::string& id) {
  // A row whose picture can't be had does not end the search: the next table gets its turn, and
  // null comes back when none is left.
  for (const auto& table : tables) {
    const ArtRegion* const row = find_row(table, id);
    if (auto picture = row ? Phase8Art::region(*row) : nullptr) return picture;
  }
  return nullptr;
}

}  // namespace

// The order decides who wins: a unit's own battle picture, then the third chapter's sheets, then
// the shared sheets, where an alias takes on the figure it borrows.
std::shared_ptr<Picture> Phase8Art::battle_unit(const std::string& definition_id) {
  if (auto own = CharacterVisuals::texture_for(definition_id, "battle")) return own;
  if (auto later = first_of({Chapter3Art::UNITS}, definition_id)) return later;
  if (auto shared = first_of({Phase8Cast::UNITS}, Phase8Cast::canonical(definition_id))) {
    return shared;
  }
  // Asks for the id itself, not the canonical one, so a unit that borrows a figure needs its own
  // row to be found here.
  return first_of({kOthers}, definition_id);
}

// Must agree with battle_unit on whose own picture comes first; otherwise the same unit would look
// different depending on who draws it. After that, a figure with an outline is drawn through the
// outline, so that the neighbour reaching into its rectangle doesn't show.
std::unique_ptr<Control> Phase8Art::unit_view(const std::string& definition_id, Vec2 dimensions) {
  if (auto own = CharacterVisuals::texture_for(definition_id, "battle")) {
    return texture_view(std::move(own), dimensions);
  }
  const std::string figure = Phase8Cast::canonical(definition_id);
  std::vector<Vec2> clip = Phase8Cast::clip(figure);
  if (clip.empty()) {
    return texture_view(battle_unit(definition_id), dimensions, is_on_paper(definition_id));
  }
  // The row is used without a check: whoever has an outline in Phase8Cast::clip needs a row in
  // Phase8Cast::UNITS under the same canonical id.
  const ArtRegion& row = *find_row(Phase8Cast::UNITS, figure);
  auto view =
      std::make_unique<Phase8AtlasView>(texture(std::string(row.sheet)), row.rect, std::move(clip));
  view->set_min_size(dimensions);
  return view;
}

// Looks for the picture and not just for a row, so an id whose file gives no picture counts as
// having no portrait.
bool Phase8Art::has_portrait(const std::string& content_id) {
  return portrait_texture(content_id) != nullptr;
}

// A character's own portrait goes before those cut out of sheets, and these before the single
// files of kPortraits, which are shown whole.
std::shared_ptr<Picture> Phase8Art::portrait_texture(const std::string& content_id) {
  if (auto own = CharacterVisuals::texture_for(content_id, "portrait")) return own;
  if (auto cut = first_of({Chapter3Art::PORTRAITS, Phase8Cast::PORTRAITS}, content_id)) return cut;
  const std::string file = name_of(kPortraits, content_id);
  return file.empty() ? nullptr : texture(file);
}

std::unique_ptr<Control> Phase8Art::portrait(const std::string& content_id, Vec2 dimensions) {
  auto panel = std::make_unique<Panel>(frame(10));
  panel->set_min_size(dimensions).set_size(dimensions);
  // Without a portrait a null picture is handed on, and the caller still gets a framed panel of
  // the size asked for. Use has_portrait first where an empty frame is not wanted.
  panel->add(texture_view(portrait_texture(content_id), {}));
  return panel;
}

std::unique_ptr<Control> Phase8Art::dialogue_portrait(const std::string& content_id) {
  auto row = std::make_unique<Centered>();
  row->grow_width().add(portrait(content_id, DIALOGUE_PORTRAIT_SIZE));
  return row;
}
