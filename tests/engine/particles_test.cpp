/*
 * Follows a stream of particles by the light it leaves on a canvas. With 30 steps a second, one
 * new particle and one pixel of way in each, the distance from the source is the age in steps, so
 * brightness at a height tells how old the particles there are.
 */
#include "engine/draw/particles.h"

#include "engine/drawn.h"

TEST(Particles, FlyInStepsAndFadeOverTheirLife) {
  Particles::Look look;
  look.picture = std::make_shared<Picture>(Pixels{1, 1, {255, 255, 255, 255}});
  look.count = 30;  // one in each step
  look.lifetime = 1;
  look.least_speed = look.most_speed = 30;  // one pixel in a step
  look.least_scale = look.most_scale = 3;
  look.opacities = {{0, 0}, {0.5f, 1}, {1, 0}};
  Particles particles(look);
  Drawn drawn;
  // The source is the middle of pixel 10, 10, so y 25 is 15 steps of age, half of the life and the
  // brightest point. At 43 the age would be 33, past the end at 30.
  const auto light_at = [&](int y) {
    drawn.canvas.clear(1);
    drawn.canvas.push(Transform::moved({10.5f, 10.5f}));
    particles.draw(drawn.canvas);
    drawn.canvas.pop();
    drawn.show();
    return drawn.at(10, y) & 0xff;
  };

  particles.advance(0.02);
  EXPECT_EQ(light_at(12), 0u) << "before the first step";
  particles.restart(2);
  EXPECT_GT(light_at(25), light_at(14));
  EXPECT_GT(light_at(25), light_at(36));
  EXPECT_EQ(light_at(43), 0u);

  particles.set_speed(0);
  particles.stop();
  particles.advance(5);
  EXPECT_GT(light_at(25), 0u) << "they stand still";
  particles.set_speed(1);
  // Eighteen steps without new ones: the youngest are now 18 pixels away, so 20 is dark while 36
  // is still lit.
  particles.advance(0.6);
  EXPECT_EQ(light_at(20), 0u) << "no new ones have come";
  EXPECT_GT(light_at(36), 0u);
  particles.advance(0.5);
  EXPECT_EQ(light_at(36), 0u);
}
