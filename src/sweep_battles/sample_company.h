#pragma once

#include <array>
#include <functional>
#include <string>
#include <string_view>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/xoshiro128ss.h"

// A prince as he could be in some chapter and at some level, made by somebody with one way to win
// in mind and not much luck, and whoever goes with him. Nobody and nothing comes from a later
// chapter.
class SampleCompany {
 public:
  // The build tags that a way can be.
  static constexpr std::array<std::string_view, 7> kWays = {"physical", "bleed", "defense", "magic",
                                                            "summon",   "speed", "survival"};

  // `growth`: how far the profile has raised each of the prince's attributes in earlier runs.
  SampleCompany(const ContentDB& content, int64_t chapter, std::string_view way, int64_t level,
                int64_t growth, Xoshiro128SS& dice);

  // A prince on the first morning of a chapter who has won nothing yet.
  static Value first_morning(int64_t chapter, int64_t growth = 0);
  // The number of the chapter that a definition belongs to.
  static int64_t chapter_of(const Value& definition);

  // The run's chapter state.
  const Value& chapter() const { return chapter_; }

 private:
  void equip();
  void learn();
  void remember();
  void grow();
  void collect();
  void invite();
  using Fits = std::function<bool(const Value& definition)>;
  // One of the definitions that fit and are known by now, more likely one that serves the way.
  Value pick(std::string_view category, const Fits& fits);

  const ContentDB& content_;
  const int64_t number_;  // of the chapter
  const std::string way_;
  const int64_t level_;
  Xoshiro128SS& dice_;
  Value chapter_;
};
