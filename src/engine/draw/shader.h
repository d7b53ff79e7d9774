#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>

// A small program that decides the colour of each pixel, with parameters that may change from frame
// to frame without drawing anew. It is written in GLSL ES 3.00 as its parameters and one function:
//
//   uniform float fatigue;
//   vec4 shade(vec2 place) {             // from (0, 0) at the top left to (1, 1)
//     vec4 color = picture(place);       // white where no picture is drawn
//     return vec4(color.rgb * (1.0 - fatigue), color.a);
//   }
//
// Colours are not premultiplied, and the tint comes on top.
class Shader {
 public:
  explicit Shader(std::string source) : source_(std::move(source)) {}

  void set(const std::string& parameter, float value) {
    float& known = parameters_[parameter];
    if (std::exchange(known, value) != value) ++changes_;
  }
  float get(const std::string& parameter) const {
    const auto found = parameters_.find(parameter);
    return found == parameters_.end() ? 0 : found->second;
  }
  // Grows whenever a parameter gets another value.
  int changes() const { return changes_; }

 private:
  friend class Renderer;

  std::string source_;
  std::map<std::string, float> parameters_;
  int changes_ = 0;
};
