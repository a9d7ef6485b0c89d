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
  GLint view = -1, values = -1, texel = -1;  // where its uniforms of these names lie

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
  Program plain, effects[3];  // by ShaderEffect::Kind
};

Renderer::Renderer() : programs_(std::make_unique<Programs>()) {
  programs_->plain.build(kPlain);
  programs_->effects[ShaderEffect::Outline].build(kOutline);
  programs_->effects[ShaderEffect::Brightness].build(kBrightness);
  programs_->effects[ShaderEffect::Blur].build(kBlur);

  std::vector<uint16_t> indices;
  indices.reserve(kMaxQuads * 6);
  for (uint32_t quad = 0; quad < kMaxQuads; ++quad)  // two triangles each, of its four corners
    for (uint32_t corner : {0u, 1u, 2u, 2u, 1u, 3u}) indices.push_back(uint16_t(quad * 4 + corner));

  glGenBuffers(1, &vertexBuffer_);
  glGenBuffers(1, &indexBuffer_);
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer_);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 2), indices.data(), GL_STATIC_DRAW);
  for (GLuint attribute = 0; attribute < 3; ++attribute) glEnableVertexAttribArray(attribute);  // as in setFirstQuad()
  glEnable(GL_BLEND);
}

Renderer::~Renderer() {
  glDeleteBuffers(1, &vertexBuffer_);
  glDeleteBuffers(1, &indexBuffer_);
  glDeleteProgram(programs_->plain.id);
  for (const Program& effect : programs_->effects) glDeleteProgram(effect.id);
}

namespace {

// What a screen wider than the canvas has on its sides: boards of dark wood, with a golden edge towards the game, which
// is shown in `viewport`.
void drawSides(Size window, const Rect& viewport) {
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

  const float gapWidth = std::max(1.f, window.height / 480);
  const float edgeWidth = 2 * gapWidth;
  const float boardHeight = window.height / boards;
  glEnable(GL_SCISSOR_TEST);
  for (float y : {0.f, viewport.top()}) {  // a window that has become taller shows boards below and above the game
    if (viewport.y < 1) continue;
    fill(0, y, window.width, viewport.y, wood);
    fill(0, y == 0 ? viewport.y - edgeWidth : y, window.width, edgeWidth, gold);
  }

  for (float x : {0.f, viewport.right()}) {
    if (viewport.x < 1) continue;
    for (int i = 0; i < boards; ++i) {
      fill(x, boardHeight * float(i), viewport.x, boardHeight, wood, shades[i % std::size(shades)]);
      fill(x, boardHeight * float(i), viewport.x, gapWidth, gap);
    }
    fill(x == 0 ? viewport.x - edgeWidth : x, 0, edgeWidth, window.height, gold);
  }
  glDisable(GL_SCISSOR_TEST);
}

}  // namespace

void Renderer::draw(const DrawList& list) {
  ++pictures_;
  const Size seen = Screen::size();
  const Rect viewport = Screen::viewport();
  glClearColor(0, 0, 0, 1);
  glClear(GL_COLOR_BUFFER_BIT);
  if (viewport.x >= 1 || viewport.y >= 1) drawSides(Screen::window(), viewport);
  constexpr bool isFlipped = false;
  drawArea(list, {0, 0, seen.width, seen.height}, viewport, isFlipped);
}

void Renderer::drawInto(Texture& target, const DrawList& list, const Rect& area) {
  for (const Batch& batch : list.batches()) batch.texture->prepareToDraw();
  const Rect whole{0, 0, float(target.width()), float(target.height())};
  constexpr bool isFlipped = true;  // textures begin with their top row
  target.drawInto([&] { drawArea(list, area, whole, isFlipped); });
}

namespace {

// Additive doesn't come here: DrawList draws light as Normal, in colours without opacity.
void setBlend(Blend blend) {
  if (blend == Blend::Normal) glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  if (blend == Blend::Erase) glBlendFunc(GL_ZERO, GL_SRC_ALPHA);
}

// Lets the card count vertices from this quad on. The numbers of the attributes are those in Program::build().
void setFirstQuad(uint32_t quad) {
  auto place = [&](size_t offset) { return reinterpret_cast<const void*>(size_t(quad) * 4 * sizeof(Vertex) + offset); };
  glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), place(offsetof(Vertex, x)));
  glVertexAttribPointer(1, 2, GL_UNSIGNED_SHORT, GL_TRUE, sizeof(Vertex), place(offsetof(Vertex, u)));
  glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), place(offsetof(Vertex, color)));
}

}  // namespace

void Renderer::drawArea(const DrawList& list, const Rect& area, const Rect& viewport, bool isFlipped) {
  calls_.arrange(list, area);
  const std::span<const Vertex> corners = calls_.vertices();
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(corners.size_bytes()), corners.data(), GL_STREAM_DRAW);

  // The card counts places from -1 to 1: they are scaled by the first two numbers, and moved by the others.
  float scaleX = 2 / area.width;
  float scaleY = (isFlipped ? -2 : 2) / area.height;
  float view[] = {scaleX, scaleY, -1 - area.x * scaleX, (isFlipped ? 1 : -1) - area.y * scaleY};
  glViewport(GLint(viewport.x), GLint(viewport.y), GLsizei(viewport.width), GLsizei(viewport.height));

  auto clipTo = [&](const Rect& clip) {
    float pixelsX = viewport.width / area.width;  // a unit
    float pixelsY = viewport.height / area.height;
    float y = isFlipped ? area.top() - clip.top() : clip.y - area.y;
    glScissor(GLint(std::lround(viewport.x + (clip.x - area.x) * pixelsX)),
              GLint(std::lround(viewport.y + y * pixelsY)), GLsizei(std::lround(clip.width * pixelsX)),
              GLsizei(std::lround(clip.height * pixelsY)));
  };
  drawCalls_ = 0;

  // What the card is set to. Each change costs the driver more than the drawing.
  constexpr int unknownClip = -2;
  const Program* program = nullptr;
  const ShaderEffect* effect = nullptr;
  int clip = unknownClip;
  uint32_t firstQuad = 0;  // from which the card counts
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
        clipTo(list.clip(clip));
      }
    }
    if (batch.blend != blend || drawCalls_ == 0) {
      blend = batch.blend;
      setBlend(blend);
    }

    glBindTexture(GL_TEXTURE_2D, batch.texture->id());
    for (uint32_t first = batch.first, left = batch.count; left > 0;) {
      uint32_t count = std::min(left, kMaxQuads);
      if (drawCalls_ == 0 || first + count - firstQuad > kMaxQuads) {
        firstQuad = first;
        setFirstQuad(firstQuad);
      }
      const size_t firstIndex = size_t(first - firstQuad) * 6;
      glDrawElements(GL_TRIANGLES, GLsizei(count * 6), GL_UNSIGNED_SHORT,
                     reinterpret_cast<const void*>(firstIndex * sizeof(uint16_t)));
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
  // The card gives the lowest row first, and an opacity that means nothing.
  for (int y = 0; y < height / 2; ++y) std::swap_ranges(image.row(y), image.row(y) + width, image.row(height - 1 - y));
  for (int i = 0; i < width * height; ++i) image.pixels[size_t(i)] |= 0xff000000;
  return image;
}
