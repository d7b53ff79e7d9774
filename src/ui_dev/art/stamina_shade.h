#pragma once

#include <memory>

#include "core/value.h"
#include "engine/control/chained.h"

// How tired the prince is, on the map of a dungeon's floor: the edges darken and the scene beneath
// loses its colours.
//
//   auto& shade = floor.add<StaminaShade>();
//   shade.attach_background(scene);
//   shade.update_stamina(exploration);  // now, and whenever the expedition has changed
class StaminaShade : public Chained<StaminaShade> {
 public:
  StaminaShade() { cover(); }

  // From 0, fresh, to 1.
  float strength() const { return strength_; }
  void set_strength(float strength);
  void attach_background(Control& picture);
  void update_stamina(const Value& exploration);

 protected:
  void draw(Canvas& canvas) override;

 private:
  float strength_ = 0;
  std::shared_ptr<Shader> shader_;
  Animation transition_;
};
