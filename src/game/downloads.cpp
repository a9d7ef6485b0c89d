#include "game/downloads.h"

#include <fmt/core.h>

#include <filesystem>
#include <span>

#include "game/game_config.h"
#include "game/subcontract.h"
#include "game/version_manager.h"
#include "platform/core/files.h"
#include "platform/core/key_value_store.h"
#include "platform/core/log.h"
#include "platform/core/package_download.h"
#include "platform/core/phone_bridge.h"

namespace {

constexpr Downloads::Kind kKinds[] = {Downloads::PACKED, Downloads::PATCH, Downloads::MODULES, Downloads::PRE_PATCH,
                                      Downloads::PRE_MODULES};
constexpr std::span kFetchedKinds = std::span(kKinds).subspan(1);
constexpr std::string_view kFolderNames[] = {"zipres", "tmpdir", "tmpres", "tmppre", "tmppreres"};

std::string unpackedKey() { return fmt::format("is_first_install{}", GameConfig::run().localVersion); }
constexpr int kUnpacked = 2;  // its value once the archive is unpacked

std::string versionKey(Downloads::Kind patch) {
  return fmt::format("{}{}{}", patch == Downloads::PATCH ? "localVersion" : "preLocalVersion",
                     GameConfig::run().platformChanleId, GameConfig::build().mainVersion);
}

std::string fileCountKey(Downloads::Kind kind) {
  return fmt::format("files.{}{}", kFolderNames[kind], GameConfig::build().mainVersion);
}

int versionWithoutPatch(Downloads::Kind patch) {
  return patch == Downloads::PATCH ? GameConfig::run().localVersion : 0;
}

bool hasFolder(Downloads::Kind kind) { return Files::exists(Downloads::folder(kind)); }

// What was fetched for another main version is never read again, and may be hundreds of megabytes.
void removeOtherVersions() {
  std::error_code ignored;
  for (const auto& entry : std::filesystem::directory_iterator(Files::writablePath(), ignored)) {
    const std::string file = entry.path().filename().string();
    const size_t digits = file.find_first_of("0123456789");
    if (digits == file.npos) continue;
    const bool isFetched = std::ranges::count(kFolderNames, std::string_view(file).substr(0, digits)) > 0;
    const int mainVersion = std::atoi(file.c_str() + digits);
    if (isFetched && mainVersion != GameConfig::build().mainVersion) Files::remove(entry.path().string());
  }
}

// One of these two files lies there while the client runs with fetched files that may yet turn out to crash it
// (setProven): the second one if the last start has ended early, too. An empty file can be made and deleted on a full
// disk, where no setting could be changed.
std::string trialMark() { return Files::writablePath() + "update.trial"; }
std::string secondTrialMark() { return Files::writablePath() + "update.trial2"; }
void removeTrialMarks() {
  for (const std::string& mark : {trialMark(), secondTrialMark()})
    if (Files::exists(mark)) Files::remove(mark);
}

}  // namespace

std::string Downloads::folder(Kind kind) {
  return fmt::format("{}{}{}", Files::writablePath(), kFolderNames[kind], GameConfig::build().mainVersion);
}

// A client may be ended while it unpacks or removes files, so the files and the note of them have to be there. A patch
// that a newer package or patch has overtaken doesn't count, nor do screens that a full package has itself: their files
// would hide the newer ones.
bool Downloads::isInstalled(Kind kind) {
  auto stored = [](const std::string& key) { return KeyValueStore::versions().getInteger(key); };
  if (!hasFolder(kind)) return false;

  if (kind == PACKED) return stored(unpackedKey()) == kUnpacked;
  if (kind == PATCH) return stored(versionKey(PATCH)) > GameConfig::run().localVersion;
  if (kind == PRE_PATCH) return stored(versionKey(PRE_PATCH)) > getVersion(PATCH);
  return !GameConfig::run().isFullPackage;
}

void Downloads::search() {
  removeOtherVersions();

  // The last client may have been ended before it could note the version, or in the middle of an installation.
  for (Kind patch : {PATCH, PRE_PATCH})
    if (int version = PackageDownload::wholeVersion(folder(patch))) setVersion(patch, version);
  for (Kind kind : kKinds) PackageDownload::finishInstall(folder(kind));

  const bool hasEndedEarly = Files::exists(trialMark());
  if (Files::exists(secondTrialMark())) {
    logger::error("上次启动时异常退出，更新包将重新下载");
    for (Kind kind : kFetchedKinds) remove(kind);
  }

  for (Kind kind : kKinds) {
    // A phone, or an app that tidies it up, may delete some of the files: then old and new tables would play together.
    const int64_t files = PackageDownload::countFiles(folder(kind));
    const bool hasLostFiles = files < KeyValueStore::versions().getInteger(fileCountKey(kind));
    if (isInstalled(kind) && !hasLostFiles) {
      KeyValueStore::versions().setInteger(fileCountKey(kind), files);  // for the next start
    } else {
      remove(kind);
    }
  }

  removeTrialMarks();
  if (std::ranges::any_of(kFetchedKinds, hasFolder))
    Files::writeFile(hasEndedEarly ? secondTrialMark() : trialMark(), "");

  if (isInstalled(PACKED)) PackageDownload::search(folder(PACKED));  // not while they are being unpacked
  for (Kind kind : kFetchedKinds) PackageDownload::search(folder(kind));
}

void Downloads::setProven() { removeTrialMarks(); }

void Downloads::dropArchives() {
  for (Kind kind : kFetchedKinds) PackageDownload::dropArchive(folder(kind));
}

std::string Downloads::archiveToUnpack() {
  return runsOn(Phone::IOS) && !isInstalled(PACKED) ? Files::find("source.zip") : "";
}

void Downloads::setUnpacked() {
  KeyValueStore::versions().setInteger(unpackedKey(), kUnpacked);
  KeyValueStore::versions().flush();
}

void Downloads::remove(Kind kind) {
  PackageDownload::remove(folder(kind));
  KeyValueStore::versions().remove(fileCountKey(kind));
  switch (kind) {
    case PACKED:
      KeyValueStore::versions().remove(unpackedKey());
      return KeyValueStore::versions().flush();
    case PATCH:
    case PRE_PATCH:
      return setVersion(kind, 0);
    case MODULES:
      return Subcontract::removeAllSubcontract("");
    case PRE_MODULES:
      return Subcontract::removeAllSubcontract("pre");
  }
}

bool Downloads::hasPreview() { return hasFolder(PRE_PATCH) || hasFolder(PRE_MODULES); }

void Downloads::dropPreview() {
  for (Kind kind : {PRE_PATCH, PRE_MODULES}) remove(kind);
}

bool Downloads::isForeign(Kind patch) {
  const int version = getVersion(patch);
  const int wanted = VersionManager::getSubVersion();
  if (version == wanted || !hasFolder(patch)) return false;

  bool isAhead = version > wanted;
  // From this patch to the wanted version the client fetches a step, or the whole patch if this one is ahead.
  bool hasPackage = VersionManager::getPackageInfo(VersionManager::packageName(version)).has_value();
  if (patch == PRE_PATCH) return isAhead || !hasPackage;  // the player can do without a preview
  const bool canDoWithout = hasPackage || wanted <= versionWithoutPatch(patch);
  return isAhead && canDoWithout;
}

bool Downloads::dropForeign(Kind patch) {
  const bool isPreview = patch == PRE_PATCH;
  const bool isPatchForeign = isForeign(patch);
  const bool areModulesForeign = !Subcontract::areAnnounced(isPreview ? "pre" : "");

  if (isPatchForeign && !isPreview) dropPreview();  // a preview builds on the patch
  if (isPatchForeign) remove(patch);
  if (areModulesForeign) remove(isPreview ? PRE_MODULES : MODULES);
  return isPatchForeign || areModulesForeign;
}

bool Downloads::dropDamaged() {
  if (hasPreview()) {
    dropPreview();
    return true;
  }

  constexpr auto triedVersion = "damagedFiles";  // the patch's version when this was tried last
  constexpr int none = -1;                       // not 0, which is the first package of a main version
  int version = getVersion(PATCH);
  const bool wasTried = KeyValueStore::versions().getInteger(triedVersion, none) == version;
  const bool canDrop = !wasTried && std::ranges::any_of(kKinds, hasFolder);
  KeyValueStore::versions().setInteger(triedVersion, canDrop ? version : none);  // the next start tries again
  if (canDrop)
    for (Kind kind : {PACKED, PATCH, MODULES}) remove(kind);
  return canDrop;
}

int Downloads::getVersion(Kind patch) {
  return std::max(versionWithoutPatch(patch), int(KeyValueStore::versions().getInteger(versionKey(patch))));
}

void Downloads::setVersion(Kind patch, int version) {
  KeyValueStore::versions().setInteger(versionKey(patch), version);
  // An update may leave fewer files, as when one replaces a folder: then none have been lost.
  KeyValueStore::versions().remove(fileCountKey(patch));
  KeyValueStore::versions().flush();
}
