#include "component/screen/texture_manager.h"

#include "component/screen/basic_module.h"
#include "component/screen/scene_preload.h"
#include "framework/timer_manager.h"
#include "game/custom_head_manager.h"
#include "platform/core/fault.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"
#include "platform/scene/button.h"
#include "platform/scene/pictures.h"

namespace {

constexpr double kFrameFileDelay = 30;  // ms between two frame files

// What the manager put on a node last.
struct Shown {
  Node& node;
  std::string url = {};
  int cacheId = 0;
};

struct Preload : Owner {
  size_t texturesLeft = 0, nextFrameFile = 0;
  std::vector<std::string> frameFiles;
  Handler<void()> done;

  void onTexture() {
    --texturesLeft;
    if (texturesLeft == 0) addFrameFilesLater();
  }
  void addFrameFilesLater() {
    if (nextFrameFile < frameFiles.size()) {
      TimerManager::addOnce(kFrameFileDelay, handler(this, &Preload::addFrameFile));
    } else {
      done();
    }
  }
  void addFrameFile() {
    SpriteFrames::addFile(frameFiles[nextFrameFile]);
    ++nextFrameFile;
    addFrameFilesLater();
  }
  bool isOver() const { return texturesLeft == 0 && nextFrameFile == frameFiles.size(); }
};

struct State : Owner {
  State() {
    MsgCenter::addEventListener(AppEvent::CUSTOM_HEAD_FILE_UPDATE, handler(this, [](const std::string& file) {
                                  TextureManager::updeteCacheId(file);
                                  TextureManager::removeTextureForKey(file);
                                }));
  }
  std::map<std::string, int> cacheIds;
  std::map<std::string, std::vector<std::string>> effectTextures;
  std::vector<std::unique_ptr<Preload>> preloads;
};
UntilRestart<State> state;

// The picture of that name, or its stand-in; `url` becomes the one in use.
Frame pictureFor(std::string& url, const std::string& standIn) {
  if (Frame frame = Pictures::find(url)) return frame;
  if (url.starts_with("images/ui/")) reportFault("no picture named " + url);  // others come from tables and servers
  logger::info("获取的纹理资源不存在url:{}", url);
  url = standIn;
  return Pictures::find(url);
}

void noteTexture(const Frame& frame, const Node& view) {
  if (frame) TextureManager::addTextureKey2TopModule(frame.texture->key(), &view);
}

enum class Look { NORMAL, PRESSED };

// A button remembers only the last name, whichever of its pictures that was for. So both can't get the same picture:
// the second call does nothing. No caller needs that.
void updateButton(Button& button, Look look, const std::string& url, const std::string& standIn) {
  Shown& shown = button.getOrAttach<Shown>();
  if (shown.url == url) return;
  shown.url = url;
  std::string used = url;  // a button, unlike an image, doesn't look again for a picture that another one stands in for
  Frame frame = pictureFor(used, standIn);
  if (look == Look::PRESSED) {
    button.setPictures(button.picture(), frame);
  } else {
    button.setPictures(frame, button.pressedPicture());
  }
  noteTexture(frame, button);
}

}  // namespace

Size TextureManager::updateImageView(Sprite& view, const std::string& url, const std::string& standIn) {
  Shown& shown = view.getOrAttach<Shown>();
  if (shown.url == url) return view.size();
  shown.url = url;
  Frame frame = pictureFor(shown.url, standIn);  // after a stand-in, the next call looks for the picture again
  view.setFrame(frame);
  noteTexture(frame, view);
  return frame.size;
}

std::shared_ptr<Sprite> TextureManager::createImageView(const std::string& url) {
  auto view = std::make_shared<Sprite>();
  updateImageView(*view, url);
  return view;
}

std::shared_ptr<Sprite> TextureManager::createScale9ImageView(const std::string& url, const Insets& caps) {
  auto view = createImageView(url);
  view->setCaps(caps);
  return view;
}

void TextureManager::updateButtonNormal(Button& button, const std::string& url, const std::string& standIn) {
  updateButton(button, Look::NORMAL, url, standIn);
}

void TextureManager::updateButtonPressed(Button& button, const std::string& url, const std::string& standIn) {
  updateButton(button, Look::PRESSED, url, standIn);
}

void TextureManager::onUpdateSoldierImg(Sprite& view, int soldierType) {
  view.setScale(0.8f);
  updateImageView(view, "images/barrackIcon/" + std::to_string(soldierType) + ".png");
}

// ---- files

Size TextureManager::updateImageViewFile(Sprite& view, const std::string& path) {
  Shown& shown = view.getOrAttach<Shown>();
  if (shown.url == path && shown.cacheId == getCacheId(path)) return view.size();
  shown.url = path;
  shown.cacheId = getCacheId(path);
  Frame frame = Pictures::find(path);
  view.setFrame(frame);
  noteTexture(frame, view);
  return frame.size;
}

std::shared_ptr<Sprite> TextureManager::createImageViewFile(const std::string& path) {
  auto view = std::make_shared<Sprite>();
  updateImageViewFile(*view, path);
  return view;
}

int TextureManager::getCacheId(const std::string& path) {
  auto known = state->cacheIds.find(path);
  return known == state->cacheIds.end() ? 1 : known->second;
}

void TextureManager::updeteCacheId(const std::string& path) { state->cacheIds[path] = getCacheId(path) + 1; }

// ---- textures

void TextureManager::addTextureKey2TopModule(const std::string& key, const Node* view) {
  if (key.find(".plist") != key.npos)
    return logger::error("~~~~~~~~~~~不把plist加入到释放队列中去~~~~:{}~~~~~~~~", key);
  ModuleRegistry* modules = ModuleRegistry::current();
  if (!modules) return;
  ScreenModule* module = view ? BasicModule::of(*view) : nullptr;
  if (!module) module = modules->getModule(modules->getCurShowModuleName());
  if (module) modules->addTextureKey(*module, key);
}

void TextureManager::removeTextureForKey(const std::string& key) {
  if (ScenePreload::isRersistRes(key)) return logger::error("~~~持久资源，不释放:{}~~~~~~~~~~", key);
  logger::error("~~~~~~~释放资源:{}~~~~~~~~~~", key);
  TextureCache::remove(key);
}

std::vector<std::string> TextureManager::addDiffTextureKey(const std::function<void()>& load, bool belongs) {
  const std::vector<std::string> before = TextureCache::keys();
  load();

  std::vector<std::string> added;
  for (std::string& key : TextureCache::keys())
    if (std::find(before.begin(), before.end(), key) == before.end()) added.push_back(std::move(key));
  if (belongs)
    for (const std::string& key : added) addTextureKey2TopModule(key);
  return added;
}

void TextureManager::addEffectTextureKeys(const std::string& effect, const std::vector<std::string>& keys,
                                          const Node* view) {
  const auto known = state->effectTextures.try_emplace(effect, keys).first;
  for (const std::string& key : known->second) addTextureKey2TopModule(key, view);
}

void TextureManager::preLoadImage(const std::vector<std::string>& textures, const std::vector<std::string>& frameFiles,
                                  const Handler<void()>& done) {
  std::erase_if(state->preloads, [](auto& preload) { return preload->isOver(); });
  Preload& preload = *state->preloads.emplace_back(std::make_unique<Preload>());
  preload.texturesLeft = textures.size();
  preload.frameFiles = frameFiles;
  preload.done = done;

  if (textures.empty()) return preload.addFrameFilesLater();
  for (const std::string& key : textures) TextureCache::preload(key, handler(&preload, &Preload::onTexture));
}

void TextureManager::writeCachedTextureInfo() {
  logger::error("~~~~~~~~writeCachedTextureInfo:{}~~~~~~~~", TextureCache::report());
}
