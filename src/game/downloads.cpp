#include "game/downloads.h"

#include <fmt/core.h>

#include "game/game_config.h"
#include "platform/core/files.h"
#include "platform/core/key_value_store.h"
#include "platform/core/package_download.h"

namespace {

constexpr Downloads::Kind all[] = {Downloads::PATCH, Downloads::MODULES, Downloads::PRE_PATCH, Downloads::PRE_MODULES};

std::string versionKey(Downloads::Kind patch) {
  return fmt::format("{}{}{}", patch == Downloads::PATCH ? "localVersion" : "preLocalVersion",
                     GameConfig::run().platformChanleId, GameConfig::build().mainVersion);
}

}  // namespace

std::string Downloads::folder(Kind kind) {
  constexpr const char* names[] = {"tmpdir", "tmpres", "tmppre", "tmppreres"};
  return fmt::format("{}{}{}", Files::writablePath(), names[kind], GameConfig::build().mainVersion);
}

void Downloads::search() {
  for (Kind kind : all) {
    PackageDownload::finishInstall(folder(kind));
    Files::searchFirst(folder(kind));
    Files::searchFirst(folder(kind) + "/res");
  }
}

void Downloads::remove(Kind kind) {
  Files::remove(folder(kind));
  if (kind == PATCH || kind == PRE_PATCH) setVersion(kind, 0);
}

int Downloads::getVersion(Kind patch) {
  int own = patch == PATCH ? GameConfig::run().localVersion : 0;
  return std::max(own, int(KeyValueStore::getInteger(versionKey(patch))));
}
void Downloads::setVersion(Kind patch, int version) {
  KeyValueStore::setInteger(versionKey(patch), version);
  KeyValueStore::flush();
}
