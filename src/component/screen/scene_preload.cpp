#include "component/screen/scene_preload.h"

#include <fmt/core.h>

#include "component/screen/texture_manager.h"
#include "game/audio_manager.h"
#include "platform/core/phone_bridge.h"
#include "platform/core/until_restart.h"
#include "platform/scene/image_file.h"
#include "platform/scene/pictures.h"

namespace {

constexpr const char* kScreenGround = "bg/newGuiBg/BgPanel.pvr.ccz";

std::string atlas(std::string_view group) { return atlasName(group, 0, TextureManager::file_type); }

std::vector<std::string> textures() {
  std::vector<std::string> all;
  for (const char* group :
       {"common", "guiScale9", "newGui1", "newGui2", "newGui9Scale", "newOriginal", "roleInfo", "toolbar", "mainScene"})
    all.push_back(atlas(group));

  for (int piece = 1; piece <= 10; ++piece) all.push_back(fmt::format("bg/scene/1_{:02}.pvr.ccz", piece));
  for (const char* ground : {"bg/dungeon/1/dungeon_bg1.jpg", "bg/dungeon/1/dungeon_bg2.jpg", "bg/map/map_bg.webp",
                             "bg/map/map-alpha.webp", "bg/ui/Bg_teamset.pvr.ccz", kScreenGround})
    if (!findImage(ground).empty()) all.push_back(ground);  // the others are painted when their screen opens

  for (const char* group :
       {"component", "titleIcon", "otherIcon", "region", "itemIcon", "skillIcon", "soldierIcon", "barrack2Icon",
        "barrackIcon", "productIcon", "headIcon", "building2Icon", "heroIcon", "littleIcon"})
    all.push_back(atlas(group));
  return all;
}

std::vector<std::string> frameFiles() {
  std::vector<std::string> all;
  for (const char* group :
       {"common",       "mainScene",   "roleInfo",    "toolbar",       "component", "newGui1",   "newGui2",
        "newGui9Scale", "newOriginal", "titleIcon",   "otherIcon",     "itemIcon",  "skillIcon", "soldierIcon",
        "barrack2Icon", "barrackIcon", "productIcon", "building2Icon", "heroIcon",  "littleIcon"})
    all.push_back(atlasName(group, 0, ".plist"));
  return all;
}

struct State : Owner {
  bool isStarted = false, isComplete = false;
  void onLoaded() { isComplete = true; }
};
UntilRestart<State> state;

}  // namespace

void ScenePreload::preLoadImage() {
  if (runsOnPhone()) AudioManager::clearAudioCache();
  state->isStarted = true;
  TextureManager::preLoadImage(textures(), frameFiles(), handler(&*state, &State::onLoaded));
}

bool ScenePreload::preLoadComplete() { return state->isComplete; }

bool ScenePreload::isRersistRes(std::string_view textureKey) {
  return state->isStarted &&
         (textureKey == atlas("itemIcon") || textureKey == atlas("soldierIcon") || textureKey == kScreenGround);
}
