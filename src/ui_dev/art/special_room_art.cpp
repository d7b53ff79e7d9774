/*
 * Asks SpecialRoomKinds for the picture file of a room's kind; an empty name gives null.
 */
#include "ui_dev/art/special_room_art.h"

#include "services/documents/special_room_kinds.h"
#include "ui_dev/art/phase8_art.h"

std::shared_ptr<Picture> SpecialRoomArt::texture_for_kind(const std::string& kind) {
  const std::string file(SpecialRoomKinds::kind_of(kind).picture);
  return file.empty() ? nullptr : Phase8Art::texture(file);
}
