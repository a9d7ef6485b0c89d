#include "platform/scene/texture.h"

#include <GLES2/gl2.h>

Texture::Texture(int width, int height, const void* pixels) : width_(width), height_(height) {
  glGenTextures(1, &id_);
  glBindTexture(GL_TEXTURE_2D, id_);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
  for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
  for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
}
Texture::~Texture() { glDeleteTextures(1, &id_); }

std::shared_ptr<Texture> Texture::from(const Image& image) {
  return std::shared_ptr<Texture>(new Texture(image.width, image.height, image.pixels.get()));
}
std::shared_ptr<Texture> Texture::empty(int width, int height) {
  Image clear(width, height);
  return from(clear);
}

std::shared_ptr<Texture> Texture::white() {
  static std::weak_ptr<Texture> shared;
  auto texture = shared.lock();
  if (!texture) {
    Image image(4, 4);
    std::fill_n(image.pixels.get(), 16, ~0u);
    shared = texture = from(image);
  }
  return texture;
}

void Texture::write(int x, int y, const Image& part) {
  glBindTexture(GL_TEXTURE_2D, id_);
  glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, part.width, part.height, GL_RGBA, GL_UNSIGNED_BYTE, part.pixels.get());
}

void Texture::setNearest() {
  glBindTexture(GL_TEXTURE_2D, id_);
  for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
}
