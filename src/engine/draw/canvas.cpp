#include "engine/draw/canvas.h"

#include <cmath>

#include "engine/draw/glyph_cache.h"
#include "engine/draw/texture.h"

namespace {

// Writes a colour as the graphics processor reads it.
std::array<uint8_t, 4> bytes_of(const Color& color) {
  const auto byte = [](float part) {
    return static_cast<uint8_t>(std::clamp(part, 0.0f, 1.0f) * 255 + 0.5f);
  };
  return {byte(color.red), byte(color.green), byte(color.blue), byte(color.alpha)};
}

// Gives what lies in both clip rectangles; without one, everything does.
std::optional<Rect> common(const std::optional<Rect>& a, const std::optional<Rect>& b) {
  return a && b ? a->common(*b) : a ? a : b;
}

}  // namespace

void Canvas::clear(float scale) {
  scale_ = scale;
  glyphs_forgotten_ = glyph_cache().forgotten();
  sharp_ = false;
  begin_ = {1e9f, 1e9f};
  end_ = {-1e9f, -1e9f};
  corners_.clear();
  indices_.clear();
  batches_.clear();
  states_.clear();
  blend_ = Blend::kNormal;
  shader_ = nullptr;
}

bool Canvas::outdated() const {
  return sharp_ && glyphs_forgotten_ != glyph_cache().forgotten();
}

int Canvas::changes() const {
  int changes = 0;
  for (const Batch& batch : batches_) {
    if (batch.shader) changes += batch.shader->changes();
    for (const auto& texture : batch.textures) changes += texture->changes();
  }
  return changes;
}

// What holds for all that is drawn now.
const Canvas::State& Canvas::state() const {
  static const State kNothingPushed;
  return states_.empty() ? kNothingPushed : states_.back();
}

void Canvas::push(const Transform& transform, const Color& tint) {
  const State& around = state();
  states_.push_back({around.transform * transform, around.tint * tint, around.clip});
}

void Canvas::push_clip(const Rect& rect) {
  State inner = state();
  inner.clip = common(inner.clip, inner.transform(snapped(rect)));
  states_.push_back(inner);
}

void Canvas::pop() {
  states_.pop_back();
}

// Rounds a length to whole pixels, but keeps what would vanish.
float Canvas::snapped(float length) const {
  const float one = pixel();
  const float pixels = std::round(length / one);
  return pixels == 0 && length > 0 ? one : pixels * one;
}

// Moves a rectangle's edges onto whole pixels.
Rect Canvas::snapped(const Rect& rect) const {
  const float one = pixel();
  const Vec2 begin{std::round(rect.position.x / one) * one,
                   std::round(rect.position.y / one) * one};
  const Vec2 end{std::round(rect.end().x / one) * one, std::round(rect.end().y / one) * one};
  return {begin,
          {rect.size.x > 0 ? std::max(end.x - begin.x, one) : 0,
           rect.size.y > 0 ? std::max(end.y - begin.y, one) : 0}};
}

// Begins a batch in which nothing is drawn yet.
Canvas::Batch& Canvas::begin_batch(Batch batch) {
  batch.first_corner = static_cast<uint32_t>(corners_.size());
  batch.first_index = static_cast<uint32_t>(indices_.size());
  batch.textures.clear();
  return batches_.emplace_back(std::move(batch));
}

// Gives the last batch if it is like the one wanted, else begins that one.
Canvas::Batch& Canvas::batch_like(const Batch& wanted) {
  return !batches_.empty() && batches_.back().like(wanted) ? batches_.back() : begin_batch(wanted);
}

// Gives a texture's number in the batch, or kMostTextures if there is no place left.
uint8_t Canvas::number_in(Batch& batch, const std::shared_ptr<Texture>& texture) {
  const auto found = std::find(batch.textures.begin(), batch.textures.end(), texture);
  const auto number = static_cast<uint8_t>(found - batch.textures.begin());
  if (found == batch.textures.end() && number < kMostTextures) batch.textures.push_back(texture);
  return number;
}

// Copies the other canvas's triangles, batch by batch.
void Canvas::draw(const Canvas& drawn, const Color& tint) {
  const State& around = state();
  const Color whole_tint = around.tint * tint;
  if (drawn.empty() || whole_tint.alpha <= 0) return;
  Transform transform = around.transform;
  if (drawn.sharp_ && transform.x_axis.y == 0 && transform.y_axis.x == 0) {
    transform.origin = {std::round(transform.origin.x * scale_) / scale_,
                        std::round(transform.origin.y * scale_) / scale_};
  }
  const Rect bounds = transform(Rect::between(drawn.begin_, drawn.end_));
  std::optional<Rect> clip = around.clip;
  if (clip) {
    if (!clip->touches(bounds)) return;
    if (clip->common(bounds) == bounds) clip.reset();
  }
  begin_ = Vec2::smaller(begin_, bounds.position);
  end_ = Vec2::larger(end_, bounds.end());
  sharp_ |= drawn.sharp_;

  const std::array<uint8_t, 4> factors = bytes_of(whole_tint);
  const bool tinted = whole_tint != kWhite;
  for (size_t i = 0; i < drawn.batches_.size(); ++i) {
    const Batch& from = drawn.batches_[i];
    const bool last = i + 1 == drawn.batches_.size();
    const size_t corners_end = last ? drawn.corners_.size() : drawn.batches_[i + 1].first_corner;
    const size_t indices_end = last ? drawn.indices_.size() : drawn.batches_[i + 1].first_index;

    Batch wanted;
    wanted.multiplied = from.multiplied;
    wanted.shader = from.shader;
    wanted.clip = from.clip ? common(clip, transform(*from.clip)) : clip;
    std::array<uint8_t, kMostTextures> numbers{};
    const auto find_numbers = [&] {
      Batch& to = batch_like(wanted);
      for (size_t t = 0; t < from.textures.size(); ++t) {
        numbers[t] = number_in(to, from.textures[t]);
        if (numbers[t] == kMostTextures) return false;
      }
      return true;
    };
    if (!find_numbers()) {
      begin_batch(wanted);  // which has room for all of them
      find_numbers();
    }

    // Most corners are only moved, so each change is a loop of its own over the copy.
    const size_t first_corner = corners_.size();
    const size_t first_index = indices_.size();
    const auto moved = static_cast<uint32_t>(first_corner) - from.first_corner;
    corners_.insert(corners_.end(), drawn.corners_.begin() + from.first_corner,
                    drawn.corners_.begin() + static_cast<ptrdiff_t>(corners_end));
    indices_.insert(indices_.end(), drawn.indices_.begin() + from.first_index,
                    drawn.indices_.begin() + static_cast<ptrdiff_t>(indices_end));
    const std::span corners = std::span(corners_).subspan(first_corner);
    for (uint32_t& index : std::span(indices_).subspan(first_index)) index += moved;
    if (transform.x_axis == Vec2{1, 0} && transform.y_axis == Vec2{0, 1}) {
      for (Corner& corner : corners) corner.place += transform.origin;
    } else {
      for (Corner& corner : corners) corner.place = transform(corner.place);
    }
    if (!from.textures.empty()) {
      for (Corner& corner : corners) {
        if (corner.source >= kPicture) corner.source = kPicture + numbers[corner.source - kPicture];
      }
    }
    if (tinted) {
      for (Corner& corner : corners) {
        for (size_t part = 0; part < 4; ++part) {
          corner.color[part] =
              static_cast<uint8_t>((corner.color[part] * factors[part] + 127) / 255);
        }
      }
    }
  }
}

// Begins drawing in a colour, and gives what all its corners have in common.
Canvas::Corner Canvas::brush(const Color& color) {
  batch_like({0, 0, blend_ == Blend::kMultiply, shader_, state().clip, {}});
  return {{},     {}, bytes_of(state().tint * color), {0, 0, 65535, 65535},
          kPlain, 0,  blend_ == Blend::kAdd};
}

// Finds a part of a picture, given in that one's pixels, in the texture that holds it.
Canvas::Cutout Canvas::cut(const Picture& picture, const Rect& part) {
  Cutout cutout{&picture, {}, part};
  while (const Picture* const source = cutout.source->source().get()) {
    const Rect& window = cutout.source->part();
    cutout.limits.position += window.position;
    cutout.limits = cutout.limits.common(window);
    cutout.moved += window.position;
    cutout.source = source;
  }
  return cutout;
}

// The same as above with a part of a picture.
Canvas::Corner Canvas::brush(const Cutout& cutout, const Color& tint) {
  Corner corner = brush(tint);
  const std::shared_ptr<Texture>& texture = cutout.source->texture_;
  uint8_t number = number_in(batches_.back(), texture);
  if (number == kMostTextures) number = number_in(begin_batch(batches_.back()), texture);
  corner.source = kPicture + number;
  const auto limit = [](float place) {
    return static_cast<uint16_t>(std::clamp(place, 0.0f, 1.0f) * 65535 + 0.5f);
  };
  const Vec2 begin = cutout.limits.position / cutout.source->size();
  const Vec2 end = cutout.limits.end() / cutout.source->size();
  corner.limits = {limit(begin.x), limit(begin.y), limit(end.x), limit(end.y)};
  return corner;
}

// Adds a corner at a place and gives its number.
uint32_t Canvas::add(Corner corner, Vec2 place) {
  corner.place = state().transform(place);
  if (shader_ && corner.source == kPlain) {
    corner.texture_place = (corner.place - shaded_.position) / shaded_.size;
  }
  begin_ = Vec2::smaller(begin_, corner.place);
  end_ = Vec2::larger(end_, corner.place);
  corners_.push_back(corner);
  return static_cast<uint32_t>(corners_.size()) - 1;
}

// Fills what lies between three corners, given by their numbers.
void Canvas::triangle(uint32_t a, uint32_t b, uint32_t c) {
  indices_.insert(indices_.end(), {a, b, c});
}
