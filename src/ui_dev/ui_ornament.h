#pragma once

#include <string>
#include <utility>

#include "engine/control/chained.h"
#include "ui_dev/ui_design.h"

// A small drawing in ink where there is no picture: "paper" and "paper_frame" behind pages and
// dialogs, "prince_seal", the landscapes "terrain" and "dungeon_terrain", or a sign such as "camp".
// The same kind and size always give the same drawing. A frame is drawn 24 units beyond its own
// rectangle, so what holds it must not clip.
class UiOrnament : public Chained<UiOrnament> {
 public:
  explicit UiOrnament(std::string kind = "crown", const Color& ink = UiDesign::GOLD)
      : kind_(std::move(kind)), ink_(ink) {}

 protected:
  void draw(Canvas& canvas) override;

 private:
  std::string kind_;
  Color ink_;
};
