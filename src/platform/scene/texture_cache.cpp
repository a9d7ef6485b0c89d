#include <fmt/format.h>

#include <deque>

#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"
#include "platform/scene/image_file.h"
#include "platform/scene/painted_pictures.h"
#include "platform/scene/pictures.h"

namespace {

struct Request {
  std::shared_ptr<Texture> texture;
  Handler<void(bool)> done;
};

struct State {
  std::vector<std::shared_ptr<Texture>> textures;
  std::deque<Request> requests;
  Scheduler::Id answering = 0;  // the timer that answers them, while there are any
  Owner owner;

  auto find(std::string_view key) {
    std::string_view stem = pictureStem(key);
    return std::find_if(textures.begin(), textures.end(), [=](auto& t) { return pictureStem(t->key()) == stem; });
  }
  void answer() {
    while (!requests.empty() && (!requests.front().texture || requests.front().texture->isFilled())) {
      Request next = std::move(requests.front());
      requests.pop_front();
      next.done(next.texture && !next.texture->isBroken());
    }
    if (requests.empty()) Scheduler::remove(std::exchange(answering, 0));
  }
};
UntilRestart<State> state;

}  // namespace

std::shared_ptr<Texture> TextureCache::load(const std::string& key) {
  if (auto there = state->find(key); there != state->textures.end())
    return (*there)->isBroken() ? PaintedPictures::texture(key) : *there;
  if (std::string path = findImage(key); !path.empty()) {
    if (Size size = imageSize(path); size.width > 0) {
      auto texture = Texture::empty(int(size.width), int(size.height));
      texture->fill(0, 0, [path] {
        std::string fault;  // the texture itself tells that the file is damaged
        return readImage(path, fault);
      });
      add(key, texture);
      return texture;
    }
  }
  return PaintedPictures::texture(key);
}

void TextureCache::preload(const std::string& key, const Handler<void(bool)>& done) {
  state->requests.push_back({load(key), done});
  if (const auto& texture = state->requests.back().texture) texture->beginFilling();
  if (!state->answering) state->answering = Scheduler::add(handler(&state->owner, [] { state->answer(); }));
}

bool TextureCache::isReady(const std::string& key) {
  auto there = state->find(key);
  return there != state->textures.end() && (*there)->isFilled() && !(*there)->isBroken();
}

void TextureCache::add(const std::string& key, std::shared_ptr<Texture> texture) {
  remove(key);
  texture->setKey(key);
  state->textures.push_back(std::move(texture));
}

void TextureCache::remove(const std::string& key) {
  auto there = state->find(key);
  if (there == state->textures.end()) return;
  (*there)->setKey({});
  state->textures.erase(there);
}

void TextureCache::removeAll() {
  for (const auto& texture : state->textures) texture->setKey({});
  state->textures.clear();
}

std::vector<std::string> TextureCache::keys() {
  std::vector<std::string> keys;
  for (const auto& texture : state->textures) keys.push_back(texture->key());
  return keys;
}

std::string TextureCache::report() {
  std::string text;
  int sum = 0;
  for (const auto& texture : state->textures) {
    int kilobytes = int(texture->bytes() / 1024);
    sum += kilobytes;
    text += fmt::format("\"{}\" {} x {} => {} KB\n", texture->key(), texture->width(), texture->height(), kilobytes);
  }
  return text + fmt::format("{} textures, {:.1f} MB", state->textures.size(), sum / 1024.0);
}
