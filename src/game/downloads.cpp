#include "game/downloads.h"

#include <fmt/core.h>

#include <filesystem>

#include "game/game_config.h"
#include "game/subcontract.h"
#include "game/version_manager.h"
#include "platform/core/files.h"
#include "platform/core/key_value_store.h"
#include "platform/core/log.h"
#include "platform/core/package_download.h"
#include "platform/core/phone_bridge.h"

namespace {

constexpr Downloads::Kind all[] = {Downloads::PACKED, Downloads::PATCH, Downloads::MODULES, Downloads::PRE_PATCH,
                                   Downloads::PRE_MODULES};
constexpr std::string_view names[] = {"zipres", "tmpdir", "tmpres", "tmppre", "tmppreres"};  // of their folders

std::string unpackedKey() { return fmt::format("is_first_install{}", GameConfig::run().localVersion); }
constexpr int unpacked = 2;
// An earlier main version may have had the same sub-version: its files lay in another folder.
bool isUnpacked() {
  return KeyValueStore::versions().getInteger(unpackedKey()) == unpacked &&
         Files::exists(Downloads::folder(Downloads::PACKED));
}

std::string versionKey(Downloads::Kind patch) {
  return fmt::format("{}{}{}", patch == Downloads::PATCH ? "localVersion" : "preLocalVersion",
                     GameConfig::run().platformChanleId, GameConfig::build().mainVersion);
}

int ownVersion(Downloads::Kind patch) { return patch == Downloads::PATCH ? GameConfig::run().localVersion : 0; }

void dropModules(Downloads::Kind modules) {
  Downloads::remove(modules);
  Subcontract::removeAllSubcontract(modules == Downloads::PRE_MODULES ? "pre" : "");
}

// What was fetched for another main version is never read again, and may be hundreds of megabytes.
void removeOthers() {
  std::error_code none;
  for (const auto& entry : std::filesystem::directory_iterator(Files::writablePath(), none)) {
    const std::string file = entry.path().filename().string();
    const size_t digits = file.find_first_of("0123456789");
    const bool isFetched =
        digits != file.npos && std::ranges::count(names, std::string_view(file).substr(0, digits)) > 0;
    if (isFetched && std::atoi(file.c_str() + digits) != GameConfig::build().mainVersion)
      Files::remove(entry.path().string());
  }
}

// Lies there while the client runs with fetched files that may yet turn out to crash it (setProven). A file can be
// deleted on a full disk, too, where no setting could be changed.
std::string trialMark() { return Files::writablePath() + "update.trial"; }

}  // namespace

std::string Downloads::folder(Kind kind) {
  return fmt::format("{}{}{}", Files::writablePath(), names[kind], GameConfig::build().mainVersion);
}

void Downloads::search() {
  removeOthers();
  for (Kind kind : all) PackageDownload::finishInstall(folder(kind));
  if (Files::exists(trialMark())) {
    logger::error("上次启动时异常退出，更新包将重新下载");
    dropPreview();
    dropModules(MODULES);
    remove(PATCH);
  }
  // The last client may have been ended before it noted that it had removed them.
  for (Kind modules : {MODULES, PRE_MODULES})
    if (!Files::exists(folder(modules))) dropModules(modules);
  // Drops a patch that a newer package or patch has overtaken: its files would hide the newer ones.
  auto dropOld = [](Kind patch, int newer) {
    bool isOld = KeyValueStore::versions().getInteger(versionKey(patch)) <= newer;
    if (isOld || !Files::exists(folder(patch))) remove(patch);
  };
  dropOld(PATCH, GameConfig::run().localVersion);
  dropOld(PRE_PATCH, getVersion(PATCH));
  setProven();
  if (hasPreview() || Files::exists(folder(PATCH)) || Files::exists(folder(MODULES))) Files::writeFile(trialMark(), "");
  if (!isUnpacked()) {
    Files::remove(folder(PACKED));
    // With the note of an earlier main version, files that are only half unpacked would count as whole.
    KeyValueStore::versions().remove(unpackedKey());
    KeyValueStore::versions().flush();
  }
  for (Kind kind : all) {
    if (kind == PACKED && !isUnpacked()) continue;
    PackageDownload::search(folder(kind));
  }
}

void Downloads::setProven() {
  if (Files::exists(trialMark())) Files::remove(trialMark());
}

std::string Downloads::packedFiles() {
  bool isPhone = PhoneBridge::current().phone() == Phone::IOS;
  return isPhone && !isUnpacked() ? Files::find("source.zip") : "";
}
void Downloads::setUnpacked() {
  KeyValueStore::versions().setInteger(unpackedKey(), unpacked);
  KeyValueStore::versions().flush();
}

void Downloads::remove(Kind kind) {
  PackageDownload::remove(folder(kind));
  if (kind == PATCH || kind == PRE_PATCH) setVersion(kind, 0);
}

bool Downloads::hasPreview() { return Files::exists(folder(PRE_PATCH)) || Files::exists(folder(PRE_MODULES)); }
void Downloads::dropPreview() {
  remove(PRE_PATCH);
  dropModules(PRE_MODULES);
}

bool Downloads::isForeign(Kind patch) {
  const int version = getVersion(patch), wanted = VersionManager::getSubVersion();
  if (version == wanted || !Files::exists(folder(patch))) return false;
  bool isAhead = version > wanted;
  bool hasNext = VersionManager::getPackageInfo(VersionManager::packageName(version)).has_value();
  if (patch == PRE_PATCH) return isAhead || !hasNext;  // without it there are still the usual files to play with
  return isAhead && (hasNext || wanted <= ownVersion(patch));
}
bool Downloads::dropForeign(Kind patch) {
  const bool isPreview = patch == PRE_PATCH, isPatchForeign = isForeign(patch);
  const bool areModulesForeign = !Subcontract::areAnnounced(isPreview ? "pre" : "");
  if (isPatchForeign) remove(patch);
  if (areModulesForeign) dropModules(isPreview ? PRE_MODULES : MODULES);
  return isPatchForeign || areModulesForeign;
}

bool Downloads::dropDamaged() {
  if (hasPreview()) {
    dropPreview();
    return true;
  }
  constexpr auto dropped = "damagedFiles";
  constexpr int none = -1;  // 0 is the first package of a main version
  int version = getVersion(PATCH);
  const bool hasAny = std::ranges::any_of(all, [](Kind kind) { return Files::exists(folder(kind)); });
  const bool canDrop = hasAny && KeyValueStore::versions().getInteger(dropped, none) != version;
  KeyValueStore::versions().setInteger(dropped, canDrop ? version : none);  // the next start tries again
  if (canDrop) remove(PATCH), dropModules(MODULES), KeyValueStore::versions().remove(unpackedKey());
  return canDrop;
}

int Downloads::getVersion(Kind patch) {
  return std::max(ownVersion(patch), int(KeyValueStore::versions().getInteger(versionKey(patch))));
}
void Downloads::setVersion(Kind patch, int version) {
  KeyValueStore::versions().setInteger(versionKey(patch), version);
  KeyValueStore::versions().flush();
}
