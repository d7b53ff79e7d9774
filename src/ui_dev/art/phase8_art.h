#pragma once

#include <memory>
#include <string>

#include "engine/control/button.h"
#include "engine/control/picture_view.h"
#include "ui_dev/art/art_table.h"

// The game's pictures: scenes, people and fighters, icons, and the painted papers that dialogs and
// buttons lie on. An id without a picture gives nothing, "" or an empty control of the wanted size.
// Whatever still has to be fetched is laid out as it will stay, and fills in by itself.
struct Phase8Art {
  static constexpr const char* ROOT = "assets/art/phase8/";
  static constexpr size_t TEXTURE_CACHE_LIMIT = 32;
  static constexpr size_t REGION_CACHE_LIMIT = 128;
  static constexpr Vec2 DIALOGUE_PORTRAIT_SIZE{370, 370};

  // A file below ROOT; one without an ending is a PNG.
  static std::shared_ptr<Picture> texture(const std::string& file);
  // A rectangle of a file, or nothing without the file.
  static std::shared_ptr<Picture> region(const std::string& file, const Rect& rect);
  static std::shared_ptr<Picture> region(const ArtRegion& row) {
    return region(std::string(row.sheet), row.rect);
  }

  // The file that shows a place, a dungeon or a hidden room.
  static std::string scene_file(const std::string& content_id);
  // The file that shows a room of a dungeon: its own, or its dungeon's ornament.
  static std::string room_scene_file(const std::string& room_id, const std::string& dungeon_id);
  // The same for a stop where the prince can rest.
  static std::string stamina_scene_file(const std::string& kind, const std::string& dungeon_id);
  // The ground under one cell of a battle. Neighbours count their variations up, and so differ.
  static std::shared_ptr<Picture> battle_ground(const std::string& dungeon_id, int variation);
  static std::shared_ptr<Picture> battle_grass(int variation = 0);
  static std::shared_ptr<Picture> landmark(const std::string& map_id);

  // Art on an opaque light ground is multiplied onto the paper, so that its ground vanishes.
  static std::unique_ptr<PictureView> texture_view(std::shared_ptr<Picture> source, Vec2 dimensions,
                                                   bool multiply_paper = false);
  static std::unique_ptr<PictureView> picture(const std::string& file, Vec2 dimensions,
                                              Fit mode = Fit::kInside);
  static std::unique_ptr<PictureView> reference_detail(const Rect& region, Vec2 dimensions);

  // A sheet with an inked border, or the border alone. The wash colours it: white is plain paper.
  static Style frame(float padding = 22, const Color& wash = kWhite, bool border_only = false);
  // Makes a button of it, in a warmer tone if it is the one to choose.
  static Button& decorate_button(Button& button, bool selected = false);
  // The dark button for what leads on.
  static Button& decorate_primary(Button& button);

  static std::unique_ptr<PictureView> growth_icon(const std::string& direction,
                                                  Vec2 dimensions = {120, 132});
  static std::unique_ptr<PictureView> settings_icon(const std::string& kind,
                                                    Vec2 dimensions = {68, 68});

  // Somebody in a battle, by the id of the unit.
  static std::shared_ptr<Picture> battle_unit(const std::string& definition_id);
  static std::unique_ptr<Control> unit_view(const std::string& definition_id, Vec2 dimensions);
  // Somebody who talks, by the id of the speaker or of a partner's unit.
  static bool has_portrait(const std::string& content_id);
  static std::shared_ptr<Picture> portrait_texture(const std::string& content_id);
  static std::unique_ptr<Control> portrait(const std::string& content_id, Vec2 dimensions);
  static std::unique_ptr<Control> dialogue_portrait(const std::string& content_id);
};
