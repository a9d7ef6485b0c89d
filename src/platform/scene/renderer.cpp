#include "platform/scene/renderer.h"

#include <SDL2/SDL_opengles2.h>

#include <span>
#include <utility>
#include <vector>

#include "platform/core/fault.h"
#include "platform/scene/draw_list.h"
#include "platform/scene/screen.h"
#include "platform/scene/texture.h"

namespace {

constexpr uint32_t kMaxQuads = 16384;  // what 16-bit indices reach

constexpr const char* kVertexShader = R"(
attribute vec2 place; attribute vec2 uv; attribute vec4 colour;
uniform vec4 view;
varying vec2 at; varying vec4 tint;
void main() {
  gl_Position = vec4(place * view.xy + view.zw, 0.0, 1.0);
  at = uv;
  tint = colour;
})";

// Ten bits, all that mediump promises, don't tell the pixels of a page of 2048 apart.
constexpr const char* kHeader = R"(
#ifdef GL_ES
precision mediump float;
#endif
#ifdef GL_FRAGMENT_PRECISION_HIGH
#define PLACE highp
#else
#define PLACE mediump
#endif
varying PLACE vec2 at; varying vec4 tint;
uniform sampler2D picture; uniform vec4 values; uniform PLACE vec2 texel;
)";
constexpr const char* kPlain = "void main() { gl_FragColor = texture2D(picture, at) * tint; }";
constexpr const char* kBrightness = "void main() { gl_FragColor = texture2D(picture, at) * tint * values; }";
// A rim where the picture is clear and something opaque lies at the radius, in one of twelve directions.
constexpr const char* kOutline = R"(
void main() {
  vec4 c = texture2D(picture, at);
  float rim = 0.0;
  for (int i = 0; i < 12; i++) {
    float a = float(i) * 0.5235988;
    rim = max(rim, texture2D(picture, at + vec2(cos(a), sin(a)) * texel * values.w).a);
  }
  gl_FragColor = (c + vec4(values.rgb, 1.0) * rim * (1.0 - c.a)) * tint;
})";
// Samples along a spiral, each turned by the golden angle from the one before: so they cover the disc evenly. Nearer
// ones count more.
constexpr const char* kBlur = R"(
void main() {
  vec4 sum = texture2D(picture, at);
  float weights = 1.0;
  vec2 way = vec2(1.0, 0.0);
  for (int i = 1; i < 24; i++) {
    float r = sqrt(float(i) / 23.0), w = 1.0 - 0.8 * r * r;
    way = vec2(-0.7373688 * way.x - 0.6754903 * way.y, 0.6754903 * way.x - 0.7373688 * way.y);
    sum += texture2D(picture, at + way * (r * values.x) * texel) * w;
    weights += w;
  }
  gl_FragColor = sum / weights * tint;
})";

struct Program {
  GLuint id = 0;
  GLint view = -1, values = -1, texel = -1;

  explicit operator bool() const { return id != 0; }
  static GLuint compile(GLenum kind, std::initializer_list<const char*> parts) {
    GLuint shader = glCreateShader(kind);
    std::vector<const char*> all(parts);
    glShaderSource(shader, GLsizei(all.size()), all.data(), nullptr);
    glCompileShader(shader);
    return shader;
  }
  void build(const char* fragment) {
    id = glCreateProgram();
    GLuint parts[] = {compile(GL_VERTEX_SHADER, {kVertexShader}), compile(GL_FRAGMENT_SHADER, {kHeader, fragment})};
    for (GLuint part : parts) glAttachShader(id, part);
    glBindAttribLocation(id, 0, "place");
    glBindAttribLocation(id, 1, "uv");
    glBindAttribLocation(id, 2, "colour");
    glLinkProgram(id);
    for (GLuint part : parts) glDeleteShader(part);
    GLint linked = 0;
    glGetProgramiv(id, GL_LINK_STATUS, &linked);
    if (!linked) {
      char log[512] = "";
      glGetProgramInfoLog(id, sizeof log, nullptr, log);
      reportFault(std::string("a shader does not link: ") + log);
      glDeleteProgram(std::exchange(id, 0));
      return;
    }
    view = glGetUniformLocation(id, "view");
    values = glGetUniformLocation(id, "values");
    texel = glGetUniformLocation(id, "texel");
  }
};

}  // namespace

struct Renderer::Programs {
  Program plain, effects[3];
};

Renderer::Renderer() : programs_(std::make_unique<Programs>()) {
  programs_->plain.build(kPlain);
  programs_->effects[ShaderEffect::Outline].build(kOutline);
  programs_->effects[ShaderEffect::Brightness].build(kBrightness);
  programs_->effects[ShaderEffect::Blur].build(kBlur);

  std::vector<uint16_t> corners;
  corners.reserve(kMaxQuads * 6);
  for (uint32_t i = 0; i < kMaxQuads; ++i)
    for (uint32_t k : {0u, 1u, 2u, 2u, 1u, 3u}) corners.push_back(uint16_t(i * 4 + k));

  glGenBuffers(1, &vertices_);
  glGenBuffers(1, &indices_);
  glBindBuffer(GL_ARRAY_BUFFER, vertices_);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices_);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(corners.size() * 2), corners.data(), GL_STATIC_DRAW);
  for (GLuint i = 0; i < 3; ++i) glEnableVertexAttribArray(i);
  glEnable(GL_BLEND);
}

Renderer::~Renderer() {
  glDeleteBuffers(1, &vertices_);
  glDeleteBuffers(1, &indices_);
  for (Program* p : {&programs_->plain, &programs_->effects[0], &programs_->effects[1], &programs_->effects[2]})
    glDeleteProgram(p->id);
}

namespace {

// What a screen wider than the canvas has on its sides: boards of dark wood, with a golden edge towards the game.
void drawSides(Size frame, const Rect& port) {
  constexpr float wood[] = {0.118f, 0.075f, 0.051f};
  constexpr float gold[] = {0.42f, 0.30f, 0.13f};
  constexpr float gap[] = {0.039f, 0.024f, 0.016f};
  constexpr int boards = 9;
  constexpr float shades[] = {1, 0.86f, 1.12f, 0.94f};

  auto fill = [](float x, float y, float width, float height, const float(&tone)[3], float shade = 1) {
    glScissor(GLint(std::lround(x)), GLint(std::lround(y)), GLsizei(std::lround(width)), GLsizei(std::lround(height)));
    glClearColor(tone[0] * shade, tone[1] * shade, tone[2] * shade, 1);
    glClear(GL_COLOR_BUFFER_BIT);
  };

  float joint = std::max(1.f, frame.height / 480);
  float high = frame.height / boards;
  glEnable(GL_SCISSOR_TEST);
  for (float y : {0.f, port.top()}) {  // a window that has become taller shows boards below and above the game
    if (port.y < 1) continue;
    fill(0, y, frame.width, port.y, wood);
    fill(0, y == 0 ? port.y - 2 * joint : y, frame.width, 2 * joint, gold);
  }

  for (float x : {0.f, port.right()}) {
    if (port.x < 1) continue;
    for (int i = 0; i < boards; ++i) {
      fill(x, high * float(i), port.x, high, wood, shades[i % std::size(shades)]);
      fill(x, high * float(i), port.x, joint, gap);
    }
    fill(x == 0 ? port.x - 2 * joint : x, 0, 2 * joint, frame.height, gold);
  }
  glDisable(GL_SCISSOR_TEST);
}

}  // namespace

void Renderer::draw(const DrawList& list) {
  ++pictures_;
  const Size seen = Screen::size();
  const Rect port = Screen::viewport();
  glClearColor(0, 0, 0, 1);
  glClear(GL_COLOR_BUFFER_BIT);
  if (port.x >= 1 || port.y >= 1) drawSides(Screen::window(), port);
  constexpr bool isFlipped = false;
  issue(list, {0, 0, seen.width, seen.height}, port, isFlipped);
}

void Renderer::drawInto(Texture& target, const DrawList& list, const Rect& area) {
  for (const Batch& b : list.batches()) b.texture->prepareToDraw();
  const Rect whole{0, 0, float(target.width()), float(target.height())};
  constexpr bool isFlipped = true;  // textures begin with their top row
  target.drawInto([&] { issue(list, area, whole, isFlipped); });
}

namespace {

// Additive doesn't come here: DrawList draws light as Normal, in colours without opacity.
void setBlend(Blend blend) {
  if (blend == Blend::Normal) glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  if (blend == Blend::Erase) glBlendFunc(GL_ZERO, GL_SRC_ALPHA);
}

// Lets the card count vertices from this quad on.
void beginAt(uint32_t quad) {
  auto at = [&](size_t offset) { return reinterpret_cast<const void*>(size_t(quad) * 4 * sizeof(Vertex) + offset); };
  glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), at(offsetof(Vertex, x)));
  glVertexAttribPointer(1, 2, GL_UNSIGNED_SHORT, GL_TRUE, sizeof(Vertex), at(offsetof(Vertex, u)));
  glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), at(offsetof(Vertex, color)));
}

}  // namespace

void Renderer::issue(const DrawList& list, const Rect& area, const Rect& port, bool isFlipped) {
  calls_.arrange(list, area);
  const std::span<const Vertex> corners = calls_.vertices();
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(corners.size_bytes()), corners.data(), GL_STREAM_DRAW);

  float sx = 2 / area.width;
  float sy = (isFlipped ? -2 : 2) / area.height;
  float view[] = {sx, sy, -1 - area.x * sx, (isFlipped ? 1 : -1) - area.y * sy};
  glViewport(GLint(port.x), GLint(port.y), GLsizei(port.width), GLsizei(port.height));

  auto cutTo = [&](const Rect& r) {
    float kx = port.width / area.width;
    float ky = port.height / area.height;
    float y = isFlipped ? area.top() - r.top() : r.y - area.y;
    glScissor(GLint(std::lround(port.x + (r.x - area.x) * kx)), GLint(std::lround(port.y + y * ky)),
              GLsizei(std::lround(r.width * kx)), GLsizei(std::lround(r.height * ky)));
  };
  drawCalls_ = 0;

  // What the card is set to. Each change costs the driver more than the drawing.
  constexpr int unknownClip = -2;
  const Program* program = nullptr;
  const ShaderEffect* effect = nullptr;
  int clip = unknownClip;
  uint32_t base = 0;  // the quad from which the card counts
  Blend blend = Blend::Erase;

  for (const Batch& batch : calls_.calls()) {
    const Program& wanted = batch.effect ? programs_->effects[batch.effect->kind] : programs_->plain;
    if (&wanted != program) {
      program = &wanted;
      glUseProgram(program->id);
      glUniform4fv(program->view, 1, view);
      effect = nullptr;
    }
    if (batch.effect && batch.effect != effect) glUniform4fv(program->values, 1, batch.effect->values);
    if (batch.effect) glUniform2f(program->texel, 1 / float(batch.texture->width()), 1 / float(batch.texture->rows()));
    effect = batch.effect;

    if (batch.clip != clip) {
      clip = batch.clip;
      if (clip == Batch::noClip) {
        glDisable(GL_SCISSOR_TEST);
      } else {
        glEnable(GL_SCISSOR_TEST);
        cutTo(list.clip(clip));
      }
    }
    if (batch.blend != blend || drawCalls_ == 0) {
      blend = batch.blend;
      setBlend(blend);
    }

    glBindTexture(GL_TEXTURE_2D, batch.texture->id());
    for (uint32_t first = batch.first, left = batch.count; left > 0;) {
      uint32_t count = std::min(left, kMaxQuads);
      if (drawCalls_ == 0 || first + count - base > kMaxQuads) {
        base = first;
        beginAt(base);
      }
      glDrawElements(GL_TRIANGLES, GLsizei(count * 6), GL_UNSIGNED_SHORT,
                     reinterpret_cast<const void*>(size_t(first - base) * 6 * sizeof(uint16_t)));
      ++drawCalls_;
      first += count;
      left -= count;
    }
  }
  glDisable(GL_SCISSOR_TEST);
}

Image Renderer::shot(const DrawList& list) {
  const int width = int(Screen::window().width);
  const int height = int(Screen::window().height);
  Image image(width, height);
  Texture::empty(width, height)->drawInto([&] {
    draw(list);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.get());
  });
  for (int y = 0; y < height / 2; ++y) std::swap_ranges(image.row(y), image.row(y) + width, image.row(height - 1 - y));
  for (int i = 0; i < width * height; ++i) image.pixels[size_t(i)] |= 0xff000000;
  return image;
}
