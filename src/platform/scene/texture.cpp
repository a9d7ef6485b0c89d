#include "platform/scene/texture.h"

#include <utility>

#include <SDL2/SDL_opengles2.h>

#include "platform/core/clock.h"
#include "platform/core/log.h"
#include "platform/scene/worker.h"

namespace {

auto& textures = *new std::vector<Texture*>;  // all there are, never destroyed: a node may drop its own at the very end
int contextsLost = 0;  // how many graphics contexts have gone; what was made for them is made again
bool haveChanged = false;
std::vector<std::weak_ptr<Texture>> withPartsToOrder;

// Calls while all that is drawn goes into the texture. False where the graphics card refuses. Afterwards the target
// that was there before is bound again: on some phones the window isn't number 0.
template <class F>
bool asTarget(uint32_t id, const F& call) {
  GLint before = 0;
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
  GLuint buffer = 0;
  glGenFramebuffers(1, &buffer);
  glBindFramebuffer(GL_FRAMEBUFFER, buffer);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, id, 0);
  const bool isReady = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
  if (isReady) call();
  glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
  glDeleteFramebuffers(1, &buffer);
  return isReady;
}

}  // namespace

Texture::Texture(int width, int height, const void* pixels)
    : width_(width), height_(height), rowsNeeded_(height), drawnAt_(Clock::secondsAwake()) {
  textures.push_back(this);
  if (pixels) create(pixels);
}

Texture::~Texture() {
  std::erase(textures, this);
  glDeleteTextures(1, &id_);
}

// Without pixels the texture is clear.
void Texture::create(const void* pixels) {
  haveChanged = true;
  rows_ = rowsNeeded_;
  const GLint format = holdsLetters_ ? GL_LUMINANCE_ALPHA : GL_RGBA;
  auto upload = [&](const void* source) {
    glTexImage2D(GL_TEXTURE_2D, 0, format, width_, rows_, 0, GLenum(format), GL_UNSIGNED_BYTE, source);
  };

  glGenTextures(1, &id_);
  glBindTexture(GL_TEXTURE_2D, id_);
  upload(pixels);
  for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, filter, hasHardPixels_ ? GL_NEAREST : GL_LINEAR);
  for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
  if (pixels || holdsLetters_) return;  // each letter brings its clear edge

  // The card clears a large page in no time; sending it as many zeros takes milliseconds.
  const bool isCleared = asTarget(id_, [] {
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
  });
  if (!isCleared) upload(Image(width_, rows_).pixels.get());
}

std::shared_ptr<Texture> Texture::from(const Image& image) {
  auto texture = std::shared_ptr<Texture>(new Texture(image.width, image.height, image.pixels.get()));
  texture->saveInSleep();
  return texture;
}

std::shared_ptr<Texture> Texture::empty(int width, int height) {
  return std::shared_ptr<Texture>(new Texture(width, height, nullptr));
}

std::shared_ptr<Texture> Texture::letters(int width, int height) {
  auto texture = empty(width, height);
  texture->holdsLetters_ = true;
  return texture;
}

std::shared_ptr<Texture> Texture::page(int height) {
  auto texture = empty(0, height);
  texture->rowsNeeded_ = 0;
  return texture;
}

void Texture::reserveRows(int width, int rows) {
  if (rowsNeeded_ == 0) width_ = width;
  rowsNeeded_ = std::max(rowsNeeded_, rows);
}

std::shared_ptr<Texture> Texture::white() {
  static std::weak_ptr<Texture> shared;
  auto texture = shared.lock();
  if (!texture) {
    Image image(4, 4);
    std::fill_n(image.pixels.get(), 16, ~0u);
    texture = from(image);
    shared = texture;
  }
  return texture;
}

void Texture::write(int x, int y, const Image& part, int firstRow, int rows) {
  load();
  haveChanged = true;
  glBindTexture(GL_TEXTURE_2D, id_);
  auto send = [&](GLenum format, const void* pixels) {
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y + firstRow, part.width, rows, format, GL_UNSIGNED_BYTE, pixels);
  };
  if (!holdsLetters_) return send(GL_RGBA, part.row(firstRow));
  // Letters are white, so that the four bytes of a pixel are equal: two of them are enough.
  std::vector<uint16_t> pixels(part.row(firstRow), part.row(firstRow + rows));
  glPixelStorei(GL_UNPACK_ALIGNMENT, 2);
  send(GL_LUMINANCE_ALPHA, pixels.data());
  glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
}

void Texture::showHardPixels() {
  hasHardPixels_ = true;
  glBindTexture(GL_TEXTURE_2D, id_);
  for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
}

void Texture::addPart(int x, int y, std::function<Image()> make) {
  if (partsOrdered_ == parts_.size()) withPartsToOrder.push_back(weak_from_this());
  parts_.push_back({x, y, std::move(make)});
}

void Texture::orderAllParts() {
  for (const auto& waiting : std::exchange(withPartsToOrder, {}))
    if (auto texture = waiting.lock()) texture->orderParts();
}

void Texture::orderParts() {
  if (partsOrdered_ < parts_.size()) load();
  for (; partsOrdered_ < parts_.size(); ++partsOrdered_) order(parts_[partsOrdered_]);
}

void Texture::order(const Part& part) {
  ++partsInWork_;
  struct Made {
    Image image;
    int rowsSent = 0;  // to the card
  };
  auto made = std::make_shared<Made>();
  std::weak_ptr<Texture> self = weak_from_this();  // nothing is made for a texture that is gone

  auto work = [made, self, make = part.make] {
    if (!self.expired()) made->image = make();
    return int64_t(made->image.width) * made->image.height * 4;
  };

  // Sends the card as many rows as this frame has `bytes` left for. False: the rest follows in the next frame.
  Worker::add(work, [made, self, x = part.x, y = part.y, lostBefore = contextsLost](int64_t& bytes) {
    auto texture = lostBefore == contextsLost ? self.lock() : nullptr;
    const Image& image = made->image;
    if (texture && image) {
      const int64_t bytesPerRow = int64_t(image.width) * 4;
      const int rowsLeft = image.height - made->rowsSent;
      const int rows = int(std::clamp<int64_t>(bytes / bytesPerRow, 1, rowsLeft));
      texture->write(x, y, image, made->rowsSent, rows);
      made->rowsSent += rows;
      bytes -= rows * bytesPerRow;
      if (made->rowsSent < image.height) return false;
    }
    if (texture) texture->onMade(bool(image));
    return true;
  });
}

void Texture::onMade(bool successfully) {
  --partsInWork_;
  if (successfully) return;
  isBroken_ = true;
  logger::error("图片文件已损坏：{}", key_);
}

void Texture::prepareToDraw() {
  drawnAt_ = Clock::secondsAwake();
  load();
}

bool Texture::drawInto(const std::function<void()>& draw) {
  prepareToDraw();
  haveChanged = true;
  return asTarget(id_, draw);
}

bool Texture::takeChanges() { return std::exchange(haveChanged, false); }

void Texture::unload() {
  glDeleteTextures(1, &id_);
  id_ = 0;
  rows_ = 0;
}

// The card copies what a page already holds. All else is made anew.
void Texture::load() {
  if (rows_ == rowsNeeded_) return;
  const uint32_t oldId = id_;
  auto copyOldRows = [this, oldRows = rows_] {
    glBindTexture(GL_TEXTURE_2D, id_);
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, width_, oldRows);
  };

  create(nullptr);
  const bool isCopied = oldId != 0 && asTarget(oldId, copyOldRows);
  glDeleteTextures(1, &oldId);
  if (isCopied) return;
  partsOrdered_ = 0;
  withPartsToOrder.push_back(weak_from_this());
}

int64_t Texture::memory() {
  int64_t bytes = 0;
  for (const Texture* texture : textures) bytes += texture->bytes();
  return bytes;
}

void Texture::unloadUnused() {
  constexpr int64_t most = 192 << 20;  // bytes; the city and one more screen of a large phone take as much
  unloadUnused(most);
}

void Texture::unloadUnused(int64_t most) {
  constexpr double longestUnseen = 10;  // s
  int64_t bytes = memory();
  if (bytes <= most) return;

  std::vector<Texture*> unused;
  for (Texture* texture : textures) {
    const bool isOnePicture = texture->parts_.size() == 1;  // or else it is a page
    const bool canBeMadeAgain = isOnePicture && texture->isFilled() && !texture->isBroken_;
    if (canBeMadeAgain && Clock::secondsAwake() - texture->drawnAt_ > longestUnseen) unused.push_back(texture);
  }

  std::ranges::sort(unused, {}, &Texture::drawnAt_);
  for (size_t i = 0; i < unused.size() && bytes > most; ++i) {
    bytes -= unused[i]->bytes();
    unused[i]->unload();
  }
}

void Texture::saveAll() {
  for (Texture* texture : textures) {
    if (!texture->isSavedInSleep_) continue;
    texture->saved_ = Image(texture->width_, texture->height_);
    asTarget(texture->id_, [texture] {
      glReadPixels(0, 0, texture->width_, texture->height_, GL_RGBA, GL_UNSIGNED_BYTE, texture->saved_.pixels.get());
    });
  }
}

void Texture::renewAll() {
  ++contextsLost;
  for (Texture* texture : textures) {
    const bool wasLoaded = texture->rows_ > 0;
    texture->rows_ = 0;
    texture->id_ = 0;
    if (!wasLoaded) continue;              // it is made again when it is needed
    if (texture->holdsLetters_) continue;  // texts draw their letters on a new page
    texture->partsInWork_ = 0;
    if (texture->parts_.empty()) {
      texture->create(texture->saved_.pixels.get());
      texture->saved_ = {};
    } else {
      texture->load();
    }
  }
}
