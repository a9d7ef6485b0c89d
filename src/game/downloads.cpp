#include "game/downloads.h"

#include <fmt/core.h>

#include "game/game_config.h"
#include "platform/core/files.h"
#include "platform/core/key_value_store.h"
#include "platform/core/package_download.h"
#include "platform/core/phone_bridge.h"

namespace {

constexpr Downloads::Kind all[] = {Downloads::PACKED, Downloads::PATCH, Downloads::MODULES, Downloads::PRE_PATCH,
                                   Downloads::PRE_MODULES};

std::string unpackedKey() { return fmt::format("is_first_install{}", GameConfig::run().localVersion); }
constexpr int unpacked = 2;
bool isUnpacked() { return KeyValueStore::getInteger(unpackedKey()) == unpacked; }

std::string versionKey(Downloads::Kind patch) {
  return fmt::format("{}{}{}", patch == Downloads::PATCH ? "localVersion" : "preLocalVersion",
                     GameConfig::run().platformChanleId, GameConfig::build().mainVersion);
}

}  // namespace

std::string Downloads::folder(Kind kind) {
  constexpr const char* names[] = {"zipres", "tmpdir", "tmpres", "tmppre", "tmppreres"};
  return fmt::format("{}{}{}", Files::writablePath(), names[kind], GameConfig::build().mainVersion);
}

void Downloads::search() {
  for (Kind kind : all) PackageDownload::finishInstall(folder(kind));
  // Drops a patch that a newer package or patch has overtaken: its files must not count before the new ones.
  auto dropOld = [](Kind patch, int newer) {
    bool isOld = KeyValueStore::getInteger(versionKey(patch)) <= newer;
    if (isOld && Files::exists(folder(patch))) remove(patch);
  };
  dropOld(PATCH, GameConfig::run().localVersion);
  dropOld(PRE_PATCH, getVersion(PATCH));
  if (!isUnpacked()) Files::remove(folder(PACKED));
  for (Kind kind : all) {
    if (kind == PACKED && !isUnpacked()) continue;
    Files::searchFirst(folder(kind));
    Files::searchFirst(folder(kind) + "/res");
  }
}

std::string Downloads::packedFiles() {
  bool isPhone = PhoneBridge::current().phone() == Phone::IOS;
  return isPhone && !isUnpacked() ? Files::find("source.zip") : "";
}
void Downloads::setUnpacked() {
  KeyValueStore::setInteger(unpackedKey(), unpacked);
  KeyValueStore::flush();
}

void Downloads::remove(Kind kind) {
  Files::remove(folder(kind));
  if (kind == PATCH || kind == PRE_PATCH) setVersion(kind, 0);
}

bool Downloads::dropDamagedPatch() {
  constexpr auto dropped = "damagedPatch";
  int version = getVersion(PATCH);
  bool canDrop = Files::exists(folder(PATCH)) && KeyValueStore::getInteger(dropped) != version;
  KeyValueStore::setInteger(dropped, canDrop ? version : 0);  // the next start tries again
  if (canDrop) remove(PATCH);
  return canDrop;
}

int Downloads::getVersion(Kind patch) {
  int own = patch == PATCH ? GameConfig::run().localVersion : 0;
  return std::max(own, int(KeyValueStore::getInteger(versionKey(patch))));
}
void Downloads::setVersion(Kind patch, int version) {
  KeyValueStore::setInteger(versionKey(patch), version);
  KeyValueStore::flush();
}
