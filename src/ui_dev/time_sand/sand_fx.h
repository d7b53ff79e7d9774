#pragma once

#include <memory>

#include "engine/control/area.h"
#include "engine/control/panel.h"
#include "engine/control/particle_view.h"
#include "engine/tree/signal.h"

// The time sand at its work: an hourglass whose sand falls, stands still and runs back up, until
// the page fades to paper. When it fails, the sand stands still and stays so.
//
//   auto& sand = cinematic.add<SandFx>();
//   sand.finished.connect([&] { … });
class RewindingLight;

class SandFx : public Chained<SandFx> {
 public:
  SandFx();

  // What counts is what stands here when it comes into the tree.
  bool failed = false;
  std::shared_ptr<Shader> scene_material;  // of the picture behind it, if that turns back too

  double elapsed = 0;  // in seconds
  Signal<> finished;   // once

 protected:
  void ready() override;
  void frame(double seconds) override;

 private:
  enum class Sand { kFalls, kStands, kReturns };

  void build_hourglass();
  void fit();
  void turn(Sand next);
  void show();

  Sand sand_ = Sand::kFalls;
  std::shared_ptr<Shader> glass_;
  std::shared_ptr<Shader> wash_;
  Area* picture_ = nullptr;  // 1080 × 1920, in the middle of the screen
  Area* hourglass_ = nullptr;
  Control* glow_ = nullptr;
  RewindingLight* light_ = nullptr;
  Panel* paper_ = nullptr;
  ParticleView* dust_ = nullptr;
  ParticleView* grains_ = nullptr;
};
