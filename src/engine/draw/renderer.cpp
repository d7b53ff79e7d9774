/*
 * Draws a canvas's batches into a part of the window with OpenGL ES, whose context must be current
 * for all of it. Each frame, show() frees old textures, uploads changed letters and all corners,
 * then draws batch after batch with its own program, pictures, blending and clip rectangle.
 * Programs are compiled when first needed and kept by shader source. Texture unit 0 belongs to the
 * letters, and the units from 1 on to the batch's pictures. Colours leave the shaders
 * premultiplied, which the blending relies on.
 */
#include "engine/draw/renderer.h"

#include <GLES3/gl3.h>

#include <cmath>
#include <cstddef>

#include "core/log.h"
#include "engine/draw/glyph_cache.h"
#include "engine/draw/texture.h"

namespace {

// The location numbers must match the attributes set up in the constructor. view holds a scale in
// xy and a shift in zw, set for each batch. source has to be flat, as GLSL doesn't interpolate
// integers.
const char kCornerProgram[] = R"(#version 300 es
layout(location = 0) in vec2 a_place;
layout(location = 1) in vec2 a_texture_place;
layout(location = 2) in vec4 a_color;
layout(location = 3) in vec4 a_limits;
layout(location = 4) in uvec4 a_source;
uniform vec4 view;
out vec2 texture_place;
out vec4 tint;
flat out vec4 limits;
flat out uvec4 source;

void main() {
  gl_Position = vec4(a_place * view.xy + view.zw, 0.0, 1.0);
  texture_place = a_texture_place;
  tint = a_color;
  limits = a_limits;
  source = a_source;
}
)";

// A picture that is shown smaller than it is is read several times for each pixel, so that nothing
// of it gets lost, and never outside of its limits.
const char kPixelProgramBegin[] = R"(#version 300 es
precision highp float;
precision highp sampler2DArray;
in vec2 texture_place;
in vec4 tint;
flat in vec4 limits;
flat in uvec4 source;
uniform sampler2DArray glyphs;
uniform sampler2D picture0, picture1, picture2, picture3, picture4, picture5, picture6;
out vec4 pixel;
vec2 spread;

vec4 read(vec2 at) {
  switch (source.x) {
    case 2u: return textureLod(picture0, at, 0.0);
    case 3u: return textureLod(picture1, at, 0.0);
    case 4u: return textureLod(picture2, at, 0.0);
    case 5u: return textureLod(picture3, at, 0.0);
    case 6u: return textureLod(picture4, at, 0.0);
    case 7u: return textureLod(picture5, at, 0.0);
    default: return textureLod(picture6, at, 0.0);
  }
}

vec2 texture_size() {
  switch (source.x) {
    case 2u: return vec2(textureSize(picture0, 0));
    case 3u: return vec2(textureSize(picture1, 0));
    case 4u: return vec2(textureSize(picture2, 0));
    case 5u: return vec2(textureSize(picture3, 0));
    case 6u: return vec2(textureSize(picture4, 0));
    case 7u: return vec2(textureSize(picture5, 0));
    default: return vec2(textureSize(picture6, 0));
  }
}

vec4 read_whole(vec2 at) {
  vec2 size = texture_size();
  vec2 margin = min(0.5 / size, (limits.zw - limits.xy) * 0.5);
  vec2 least = limits.xy + margin;
  vec2 most = limits.zw - margin;
  ivec2 count = clamp(ivec2(ceil(spread * size * 0.5 - 0.1)), ivec2(1), ivec2(4));
  vec2 distance = spread / vec2(count);
  vec2 first = at - spread * 0.5 + distance * 0.5;
  vec4 sum = vec4(0.0);
  for (int y = 0; y < count.y; ++y) {
    for (int x = 0; x < count.x; ++x) {
      sum += read(clamp(first + vec2(x, y) * distance, least, most));
    }
  }
  return sum / float(count.x * count.y);
}

vec4 picture(vec2 place) {
  if (source.x < 2u) return vec4(1.0);
  vec4 color = read_whole(mix(limits.xy, limits.zw, place));
  return vec4(color.rgb / max(color.a, 0.0001), color.a);
}
)";

// source.x chooses what is drawn: 0 the tint alone, 1 a letter from sheet source.y, 2 and above
// the picture of number source.x - 2. spread must be set before read_whole(), which takes its
// number of reads from it: at 4 texels a pixel, ceil(4 * 0.5 - 0.1) gives 2 for each axis. A
// source.z other than 0 clears the alpha but keeps the colour, so ordinary blending adds it to the
// ground.
const char kPlainPixels[] = R"(
void main() {
  spread = fwidth(texture_place);
  pixel = vec4(tint.rgb, 1.0) * tint.a;
  if (source.x == 1u) {
    pixel *= textureLod(glyphs, vec3(texture_place, float(source.y)), 0.0).r;
  } else if (source.x > 1u) {
    pixel *= read_whole(texture_place);
  }
  if (source.z != 0u) pixel.a = 0.0;
}
)";

// shade() gets its place relative to the limits, and picture() maps it back and divides the colour
// by its alpha. So the result is not premultiplied until the last steps here. For letters
// picture() gives white, and their coverage goes into the alpha.
const char kShadedPixels[] = R"(
void main() {
  spread = fwidth(texture_place);
  vec4 color = shade((texture_place - limits.xy) / (limits.zw - limits.xy)) * tint;
  if (source.x == 1u) color.a *= textureLod(glyphs, vec3(texture_place, float(source.y)), 0.0).r;
  pixel = vec4(color.rgb, 1.0) * color.a;
  if (source.z != 0u) pixel.a = 0.0;
}
)";

// Compiles one half of a program, and tells the log of any fault in it.
GLuint compiled(GLenum kind, const std::string& source) {
  const GLuint name = glCreateShader(kind);
  const char* const text = source.c_str();
  glShaderSource(name, 1, &text, nullptr);
  glCompileShader(name);
  GLint fine = 0;
  glGetShaderiv(name, GL_COMPILE_STATUS, &fine);
  // A fault is only logged; the caller gets the name all the same and goes on to link it.
  if (!fine) {
    char message[1000] = "";
    glGetShaderInfoLog(name, sizeof message, nullptr, message);
    Log::error(std::string("A shader does not compile: ") + message);
  }
  return name;
}

}  // namespace

Renderer::Renderer() {
  // Names from an earlier graphics memory mean nothing in this one. This makes each texture notice
  // that when its name is next asked for, and bring its image again.
  Texture::forget_all();
  glGenVertexArrays(1, &layout_);
  // The vertex array has to be bound first: it records the index buffer and the attributes set
  // below. Each attribute also remembers the corner buffer that is bound at that moment.
  glBindVertexArray(layout_);
  glGenBuffers(1, &corners_);
  glBindBuffer(GL_ARRAY_BUFFER, corners_);
  glGenBuffers(1, &indices_);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices_);
  using Corner = Canvas::Corner;
  const auto part = [](GLuint number, int count, GLenum type, bool scaled, size_t offset) {
    glEnableVertexAttribArray(number);
    glVertexAttribPointer(number, count, type, scaled, sizeof(Corner),
                          reinterpret_cast<const void*>(offset));
  };
  part(0, 2, GL_FLOAT, false, offsetof(Corner, place));
  part(1, 2, GL_FLOAT, false, offsetof(Corner, texture_place));
  // Scaled integers reach the shader as 0 to 1: a colour byte of 255 and a limit of 65535 both
  // become 1.
  part(2, 4, GL_UNSIGNED_BYTE, true, offsetof(Corner, color));
  part(3, 4, GL_UNSIGNED_SHORT, true, offsetof(Corner, limits));
  glEnableVertexAttribArray(4);
  glVertexAttribIPointer(4, 4, GL_UNSIGNED_BYTE, sizeof(Corner),
                         reinterpret_cast<const void*>(offsetof(Corner, source)));

  glGenTextures(1, &nothing_);
  glBindTexture(GL_TEXTURE_2D, nothing_);
  const uint8_t clear[4] = {};
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, clear);
  Texture::read_smoothly(GL_TEXTURE_2D);
  // Sheets of letters have one byte a pixel. With the default alignment of 4, rows whose length is
  // no multiple of four would be read with padding.
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
}

Renderer::~Renderer() {
  for (const auto& [source, program] : programs_) glDeleteProgram(program.name);
  glDeleteBuffers(1, &corners_);
  glDeleteBuffers(1, &indices_);
  glDeleteVertexArrays(1, &layout_);
  glDeleteTextures(1, &nothing_);
  glDeleteTextures(1, &glyphs_);
}

// Gives the program that colours pixels as the shader says, or plainly without one.
Renderer::Program& Renderer::program_for(const Shader* shader) {
  const std::string_view source = shader ? shader->source_ : std::string_view();
  const auto known = programs_.find(source);
  if (known != programs_.end()) return known->second;
  // The map's entries never move, so the reference that is given back stays valid when other
  // programs are added.
  Program& program = programs_[std::string(source)];
  program.name = glCreateProgram();
  const std::string pixels = shader ? kPixelProgramBegin + shader->source_ + kShadedPixels
                                    : std::string(kPixelProgramBegin) + kPlainPixels;
  for (const GLuint half :
       {compiled(GL_VERTEX_SHADER, kCornerProgram), compiled(GL_FRAGMENT_SHADER, pixels)}) {
    glAttachShader(program.name, half);
    // An attached shader is only marked here, and goes together with its program.
    glDeleteShader(half);
  }
  glLinkProgram(program.name);
  // glUniform1i sets values in the current program, so this has to come before the texture units
  // are given out.
  glUseProgram(program.name);
  program.view = glGetUniformLocation(program.name, "view");
  glUniform1i(glGetUniformLocation(program.name, "glyphs"), 0);
  for (int i = 0; i < static_cast<int>(Canvas::kMostTextures); ++i) {
    const std::string name = "picture" + std::to_string(i);
    glUniform1i(glGetUniformLocation(program.name, name.c_str()), i + 1);
  }
  return program;
}

// Brings the letters that are new into the graphics memory.
void Renderer::load_glyphs() {
  std::vector<GlyphCache::Sheet>& sheets = glyph_cache().sheets_;
  constexpr int kSide = GlyphCache::kSide;
  glActiveTexture(GL_TEXTURE0);
  if (!glyphs_) glGenTextures(1, &glyphs_);
  glBindTexture(GL_TEXTURE_2D_ARRAY, glyphs_);
  if (sheets.size() > glyph_sheets_ || !glyph_sheets_) {
    // Room at least doubles, so that it is seldom made anew: from 2 with 5 sheets it goes to 4,
    // then 8. New storage has no content, hence every sheet is marked as changed in full.
    glyph_sheets_ = std::max<size_t>(2 * glyph_sheets_, 1);
    while (glyph_sheets_ < sheets.size()) glyph_sheets_ *= 2;
    glTexImage3D(GL_TEXTURE_2D_ARRAY, 0, GL_R8, kSide, kSide, static_cast<GLsizei>(glyph_sheets_),
                 0, GL_RED, GL_UNSIGNED_BYTE, nullptr);
    Texture::read_smoothly(GL_TEXTURE_2D_ARRAY);
    for (GlyphCache::Sheet& sheet : sheets) {
      sheet.changed_from = 0;
      sheet.changed_to = kSide;
    }
  }
  for (size_t i = 0; i < sheets.size(); ++i) {
    GlyphCache::Sheet& sheet = sheets[i];
    const int from = std::max(0, sheet.changed_from - 1);  // with the gap around the letters
    const int to = std::min(kSide, sheet.changed_to + 1);
    // This tests the range before it was widened, as an empty one would not look empty afterwards.
    // Changed rows 10 up to 20 are sent as 9 up to 21.
    if (sheet.changed_from >= sheet.changed_to) continue;
    glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, 0, from, static_cast<GLint>(i), kSide, to - from, 1,
                    GL_RED, GL_UNSIGNED_BYTE, &sheet.coverage[size_t{kSide} * from]);
    sheet.changed_from = kSide;
    sheet.changed_to = 0;
  }
}

// Makes the batch's pictures and its way of blending the current ones.
void Renderer::bind(const Canvas::Batch& batch) {
  for (size_t i = 0; i < batch.textures.size(); ++i) {
    // The unit is chosen before name() is called, because name() may bind and fill the texture in
    // whichever unit is active.
    glActiveTexture(GL_TEXTURE1 + static_cast<GLenum>(i));
    const unsigned name = batch.textures[i]->name();
    glBindTexture(GL_TEXTURE_2D, name ? name : nothing_);
  }
  // Multiplying gives source * ground + ground * (1 - alpha). White at alpha 0 leaves the ground
  // alone, and a premultiplied 0.25 at alpha 0.5 turns 0.8 into 0.2 + 0.4 = 0.6.
  glBlendFunc(batch.multiplied ? GL_DST_COLOR : GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

// Leaves out what lies outside of a rectangle of the window.
void Renderer::clip_to(const Rect& pixels, Vec2 window) {
  const auto whole = [](float place) { return static_cast<GLint>(std::lround(place)); };
  const Vec2 begin = pixels.position;
  const Vec2 end = pixels.end();
  // The edges are rounded, not the size, so neighbours meet without a gap: 10.4 to 20.6 becomes 10
  // to 21, and the next one begins at 21. OpenGL counts from the bottom, so y comes from the lower
  // edge.
  glScissor(whole(begin.x), whole(window.y - end.y), whole(end.x) - whole(begin.x),
            whole(end.y) - whole(begin.y));
}

void Renderer::show(const Canvas& canvas, Vec2 window, const Rect& part, const Color& ground) {
  Texture::free_released();
  load_glyphs();
  glViewport(0, 0, static_cast<GLsizei>(window.x), static_cast<GLsizei>(window.y));
  // Clearing obeys the scissor rectangle, and the last batch of the frame before left one behind.
  glDisable(GL_SCISSOR_TEST);
  glClearColor(ground.red, ground.green, ground.blue, 1);
  glClear(GL_COLOR_BUFFER_BIT);
  glEnable(GL_SCISSOR_TEST);
  glEnable(GL_BLEND);
  glBindVertexArray(layout_);
  glBindBuffer(GL_ARRAY_BUFFER, corners_);
  const auto size_of = [](const auto& list) {
    return static_cast<GLsizeiptr>(list.size() * sizeof(list[0]));
  };
  glBufferData(GL_ARRAY_BUFFER, size_of(canvas.corners_), canvas.corners_.data(), GL_STREAM_DRAW);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, size_of(canvas.indices_), canvas.indices_.data(),
               GL_STREAM_DRAW);

  // Window pixels become OpenGL's -1 to 1, with y turned over. In a window 800 wide with the part
  // at 100, step.x is 0.0025 and shift.x is -0.75; at scale 2 a corner at 50 lands on -0.5, which
  // is pixel 200.
  const Vec2 step = Vec2{2, -2} / window;
  const Vec2 shift = part.position * step + Vec2{-1, 1};
  for (size_t i = 0; i < canvas.batches_.size(); ++i) {
    const Canvas::Batch& batch = canvas.batches_[i];
    // A batch stores only its beginning; it ends where the next one begins, or with the list.
    const size_t end = i + 1 < canvas.batches_.size() ? canvas.batches_[i + 1].first_index
                                                      : canvas.indices_.size();
    const Program& program = program_for(batch.shader.get());
    glUseProgram(program.name);
    glUniform4f(program.view, step.x * canvas.scale(), step.y * canvas.scale(), shift.x, shift.y);
    if (batch.shader) {
      // Shaders with the same source share a program, so the values are set anew for each batch. A
      // name that the program doesn't use gets location -1, which OpenGL ignores.
      for (const auto& [name, value] : batch.shader->parameters_) {
        glUniform1f(glGetUniformLocation(program.name, name.c_str()), value);
      }
    }
    bind(batch);
    const Transform to_pixels{{canvas.scale(), 0}, {0, canvas.scale()}, part.position};
    clip_to(batch.clip ? part.common(to_pixels(*batch.clip)) : part, window);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(end - batch.first_index), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(batch.first_index * sizeof(uint32_t)));
  }
  // Only after drawing, since the corners of this canvas refer to the sheets by number.
  GlyphCache& cache = glyph_cache();
  if (cache.sheets_.size() > GlyphCache::kMostSheets) cache.forget_all();
}
