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
  Scheduler::Id timer = 0;  // answers the requests, while there are any
  Owner owner;

  auto find(std::string_view key) {
    std::string_view stem = pictureStem(key);
    return std::find_if(textures.begin(), textures.end(), [=](auto& t) { return pictureStem(t->key()) == stem; });
  }
  void answerRequests() {
    while (!requests.empty()) {
      const bool isFinished = !requests.front().texture || requests.front().texture->isFilled();
      if (!isFinished) return;
      Request request = std::move(requests.front());
      requests.pop_front();
      request.done(request.texture && !request.texture->isBroken());
    }
    Scheduler::remove(std::exchange(timer, 0));
  }
};
UntilRestart<State> state;

}  // namespace

std::shared_ptr<Texture> TextureCache::load(const std::string& key) {
  auto cached = state->find(key);
  if (cached != state->textures.end()) return (*cached)->isBroken() ? PaintedPictures::texture(key) : *cached;
  const std::string path = findImage(key);
  const Size size = path.empty() ? Size{} : imageSize(path);
  if (size.width <= 0) return PaintedPictures::texture(key);

  auto texture = Texture::empty(int(size.width), int(size.height));
  texture->addPart(0, 0, [path] { return readImage(path); });  // if the file is damaged, the texture itself reports it
  add(key, texture);
  return texture;
}

void TextureCache::preload(const std::string& key, const Handler<void(bool)>& done) {
  state->requests.push_back({load(key), done});
  if (const auto& texture = state->requests.back().texture) texture->orderParts();
  if (!state->timer) state->timer = Scheduler::add(handler(&state->owner, [] { state->answerRequests(); }));
}

bool TextureCache::isReady(const std::string& key) {
  auto cached = state->find(key);
  return cached != state->textures.end() && (*cached)->isFilled() && !(*cached)->isBroken();
}

void TextureCache::add(const std::string& key, std::shared_ptr<Texture> texture) {
  remove(key);
  texture->setKey(key);
  state->textures.push_back(std::move(texture));
}

void TextureCache::remove(const std::string& key) {
  auto cached = state->find(key);
  if (cached == state->textures.end()) return;
  (*cached)->setKey({});
  state->textures.erase(cached);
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
  int totalKilobytes = 0;
  for (const auto& texture : state->textures) {
    int kilobytes = int(texture->bytes() / 1024);
    totalKilobytes += kilobytes;
    text += fmt::format("\"{}\" {} x {} => {} KB\n", texture->key(), texture->width(), texture->height(), kilobytes);
  }
  return text + fmt::format("{} textures, {:.1f} MB", state->textures.size(), totalKilobytes / 1024.0);
}
