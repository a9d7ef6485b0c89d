#include "game/sdk_manager.h"

#include <xxhash.h>

#include "game/game_config.h"

uint32_t SDKManager::getAccountSign(const std::string& account, int serverId) {
  const BuildSettings& build = GameConfig::build();
  std::string text = account + "_" + std::to_string(serverId) + "_" + build.accountSalt.reveal();
  return XXH32(text.data(), text.size(), build.accountSeed);
}

void SDKManager::sendExtendDataRoleLevelUp(int64_t) {}
void SDKManager::gameLogout() {}
void SDKManager::exitApp() {}
void SDKManager::showWebHtmlView(const std::string&) {}
