/*
 * Finds a picture for an id, or makes one up. view prefers the icon file of that name, then the
 * item art, and otherwise returns a FeatureIconArt that draws itself later. Its draw lays down a
 * paper disc and an inked ring, lets draw_sign choose a sign by words in the id, and adds dots
 * counted from a hash of the id. At a given size the id alone decides how an emblem looks.
 */
#include "ui_dev/art/feature_icon_art.h"

#include <algorithm>
#include <array>
#include <numbers>
#include <string_view>
#include <vector>

#include "core/sha256.h"
#include "ui_dev/art/art_stream.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/art/phase8_item_art.h"

namespace {

constexpr Color kInk = Color::hex(0x775a37);
constexpr Color kRed = Color::hex(0x914e43);
constexpr Color kPaper = Color::hex(0xe8d9b7);

// Draws around a centre. Lengths are shares of the radius; strokes have their width in units.
struct Emblem {
  // Held by reference, so an emblem mustn't outlive the draw call that made it.
  Canvas& canvas;
  Vec2 center;
  float radius;

  void disc(Vec2 place, float size, const Color& color) const {
    canvas.disc(center + place * radius, size * radius, color);
  }
  void line(Vec2 from, Vec2 to, float width) const {
    canvas.line(center + from * radius, center + to * radius, kInk, width);
  }
};

void draw_drop(const Emblem& emblem) {
  std::array<Vec2, 4> corners = {Vec2{0, -1}, {-0.6f, 0.3f}, {0, 1}, {0.6f, 0.3f}};
  for (Vec2& corner : corners) corner = emblem.center + corner * emblem.radius;
  emblem.canvas.polygon(corners, kRed);
}

void draw_cross(const Emblem& emblem) {
  emblem.line({-0.75f, 0}, {0.75f, 0}, 9);
  emblem.line({0, -0.75f}, {0, 0.75f}, 9);
}

void draw_paw(const Emblem& emblem) {
  emblem.disc({0, 0.25f}, 0.42f, kInk);
  for (const float toe : {-0.6f, 0.0f, 0.6f}) emblem.disc({toe, -0.5f}, 0.19f, kInk);
}

void draw_star(const Emblem& emblem) {
  for (const Vec2 ray : {Vec2{1, 0}, {0, 1}, {-1, 0}, {0, -1}}) emblem.line({}, ray, 5);
  emblem.disc({}, 0.32f, kRed);
}

void draw_blade(const Emblem& emblem) {
  emblem.line({-0.65f, 0.8f}, {0.65f, -0.8f}, 7);
  emblem.line({-0.8f, 0.05f}, {0.05f, 0.75f}, 5);
}

// What is drawn for an id that holds one of the words. The first row that fits counts.
struct Rule {
  std::vector<std::string_view> words;
  void (*draw)(const Emblem& emblem);
};

void draw_sign(const Emblem& emblem, const std::string& id) {
  // Made on the first call and kept for good. Words match anywhere in the id, so the order of rows
  // matters: "bloodstone" has both blood and stone, and gets the drop.
  static const auto* const rules = new std::array<Rule, 4>{{
      {{"bleed", "blood", "wound", "lacerate"}, draw_drop},
      {{"heal", "bandage", "restore"}, draw_cross},
      {{"summon", "hound", "stone", "falcon"}, draw_paw},
      {{"magic", "flame", "arcane"}, draw_star},
  }};
  const auto fits = [&](const Rule& rule) {
    return std::ranges::any_of(rule.words,
                               [&](std::string_view word) { return id.find(word) != id.npos; });
  };
  const auto rule = std::ranges::find_if(*rules, fits);
  (rule == rules->end() ? draw_blade : rule->draw)(emblem);
}

}  // namespace

std::unique_ptr<Control> FeatureIconArt::view(const std::string& id, Vec2 dimensions) {
  const std::string path = "assets/art/icons/" + id + ".png";
  if (ArtStream::exists(path)) return Phase8Art::texture_view(ArtStream::texture(path), dimensions);
  if (Phase8ItemArt::has_item(id)) return Phase8ItemArt::view(id, dimensions);
  auto emblem = std::make_unique<FeatureIconArt>(id);
  emblem->set_min_size(dimensions);
  return emblem;
}

// The dots beneath tell those apart that share a sign.
void FeatureIconArt::draw(Canvas& canvas) {
  const Emblem emblem{canvas, size() / 2, 0.35f * std::min(size().x, size().y)};
  // 1.25 of the radius is about 0.44 of the shorter side, so the paper stays inside the control.
  emblem.disc({}, 1.25f, kPaper);
  constexpr float kRound = 2 * std::numbers::pi_v<float>;
  canvas.arc(emblem.center, 1.1f * emblem.radius, 0.1f, kRound - 0.2f, 32, kInk, 2);
  draw_sign(emblem, content_id_);
  // One to four dots. Sha256 gives the same number on every run, which std::hash doesn't promise.
  const uint32_t dots = 1 + Sha256::first_word(content_id_) % 4;
  for (uint32_t dot = 0; dot < dots; ++dot) {
    // Four places lie 9 apart, at -13.5, -4.5, 4.5 and 13.5 from the centre; fewer dots fill them
    // from the left.
    const Vec2 place{(static_cast<float>(dot) - 1.5f) * 9, 1.4f * emblem.radius};
    canvas.disc(emblem.center + place, 2, kInk);
  }
}
