#include <fmt/format.h>

#include <deque>

#include "platform/core/per_run.h"
#include "platform/core/scheduler.h"
#include "platform/scene/image_file.h"
#include "platform/scene/painted_pictures.h"
#include "platform/scene/pictures.h"

namespace {

struct Entry {
  std::string key;
  std::shared_ptr<Texture> texture;
};
struct Request {
  std::shared_ptr<Texture> texture;
  Handler<void(bool)> done;
};

struct State {
  std::vector<Entry> textures;
  std::deque<Request> requests;
  Scheduler::Id answering = 0;
  Owner owner;

  auto find(std::string_view key) {
    std::string_view stem = pictureStem(key);
    return std::find_if(textures.begin(), textures.end(), [=](Entry& e) { return pictureStem(e.key) == stem; });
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
PerRun<State> state;

}  // namespace

std::shared_ptr<Texture> TextureCache::load(const std::string& key) {
  if (auto there = state->find(key); there != state->textures.end())
    return there->texture->isBroken() ? PaintedPictures::texture(key) : there->texture;
  if (std::string path = findImage(key); !path.empty())
    if (Size size = imageSize(path); size.width > 0) {
      auto texture = Texture::empty(int(size.width), int(size.height));
      texture->fill(0, 0, [path] {
        std::string fault;
        return readImage(path, fault);
      });
      add(key, texture);
      return texture;
    }
  return PaintedPictures::texture(key);
}

void TextureCache::loadLater(const std::string& key, const Handler<void(bool)>& done) {
  state->requests.push_back({load(key), done});
  if (const auto& texture = state->requests.back().texture) texture->fillNow();
  if (!state->answering) state->answering = Scheduler::add(handler(&state->owner, [] { state->answer(); }));
}

bool TextureCache::isThere(const std::string& key) {
  auto there = state->find(key);
  return there != state->textures.end() && there->texture->isFilled() && !there->texture->isBroken();
}

void TextureCache::add(const std::string& key, std::shared_ptr<Texture> texture) {
  remove(key);
  state->textures.push_back({key, std::move(texture)});
}

void TextureCache::remove(const std::string& key) {
  if (auto there = state->find(key); there != state->textures.end()) state->textures.erase(there);
}
void TextureCache::removeAll() { state->textures.clear(); }

std::vector<std::string> TextureCache::keys() {
  std::vector<std::string> keys;
  for (const Entry& e : state->textures) keys.push_back(e.key);
  return keys;
}

std::string TextureCache::keyOf(const Texture& texture) {
  for (const Entry& e : state->textures)
    if (e.texture.get() == &texture) return e.key;
  return {};
}

std::string TextureCache::report() {
  std::string text;
  int sum = 0;
  for (const Entry& e : state->textures) {
    int kilobytes = int(e.texture->bytes() / 1024);
    sum += kilobytes;
    text += fmt::format("\"{}\" {} x {} => {} KB\n", e.key, e.texture->width(), e.texture->height(), kilobytes);
  }
  return text + fmt::format("{} textures, {:.1f} MB", state->textures.size(), sum / 1024.0);
}
