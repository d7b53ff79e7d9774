/*
 * Holds the table of all cues, built by three helpers that fix the bus, the looping and the kind,
 * so that a row says little more than its name, file and loudness. Cues are looked up here by id,
 * and by AudioFiles by path, to learn a file's kind and bus. Such a search stops at the first row
 * with the path, so rows that share a file should agree in bus and kind.
 */
#include "ui_dev/audio/audio_cue_catalog.h"

#include <algorithm>

namespace {

using Cue = AudioCueCatalog::Cue;
using Kind = AudioCueCatalog::Kind;

constexpr Cue music(std::string_view id, std::string_view path) {
  return {id, path, Bus::kMusic, true, -3, Kind::kMusic};
}
// Quieter than music by one decibel unless the row says otherwise, as the forge does with -6.
constexpr Cue place(std::string_view id, std::string_view path, float gain_db = -4) {
  return {id, path, Bus::kAmbience, true, gain_db, Kind::kAmbience};
}
// Plays once and has no usual loudness: each effect must state its own.
constexpr Cue effect(std::string_view id, std::string_view path, float gain_db) {
  return {id, path, Bus::kSfx, false, gain_db, Kind::kSfx};
}

}  // namespace

// The number of rows is part of the type, here and in the header, and must grow with them. The
// danger pulse is written out in full because no helper fits: it loops on the music bus but has a
// kind of its own. "shield" and "resist" are the sound of "hit", 4 and 6 decibels quieter.
const std::array<Cue, 34> AudioCueCatalog::CUES = {{
    music("menu", "music/menu.ogg"),
    music("journey", "music/journey.ogg"),
    music("dungeon", "music/dungeon.ogg"),
    music("boss", "music/boss.ogg"),
    music("haven", "music/haven.ogg"),
    place("amb_forest", "ambience/amb_forest.ogg"),
    place("amb_town", "ambience/amb_town.ogg"),
    place("amb_fire", "ambience/amb_fire.ogg"),
    place("amb_stone", "ambience/amb_stone.ogg"),
    place("amb_forge", "ambience/amb_forge.ogg", -6),
    place("amb_archive", "ambience/amb_archive.ogg"),
    place("amb_throne", "ambience/amb_throne.ogg"),
    place("amb_demon", "ambience/amb_demon.ogg", -6),
    place("amb_mine", "ambience/amb_mine.ogg"),
    place("amb_fortress", "ambience/amb_fortress.ogg"),
    place("amb_abbey", "ambience/amb_abbey.ogg"),
    place("amb_hall", "ambience/amb_hall.ogg"),
    place("amb_yard", "ambience/amb_yard.ogg"),
    place("amb_wind", "ambience/amb_wind.ogg"),
    place("amb_refuge", "ambience/amb_refuge.ogg"),
    {"danger_pulse", "ambience/danger_pulse.ogg", Bus::kMusic, true, -6, Kind::kDanger},
    effect("ui_click", "sfx/ui_click.wav", -9),
    effect("page", "sfx/page.wav", -10),
    effect("move", "sfx/move.wav", -9),
    effect("hit", "sfx/hit.wav", -5),
    effect("heal", "sfx/heal.wav", -6),
    effect("reward", "sfx/reward.wav", -5),
    effect("defeat", "sfx/defeat.wav", -4),
    effect("denied", "sfx/ui_click.wav", -13),
    effect("shield", "sfx/hit.wav", -9),
    effect("resist", "sfx/hit.wav", -11),
    effect("magic", "sfx/heal.wav", -10),
    effect("summon", "sfx/heal.wav", -8),
    effect("level_up", "sfx/level_up.wav", -4),
}};

// The pointer leads into the table itself, so it stays good and nobody has to free it.
const Cue* AudioCueCatalog::find(std::string_view id) {
  const auto* const found = std::ranges::find(CUES, id, &Cue::id);
  return found == CUES.end() ? nullptr : found;
}
