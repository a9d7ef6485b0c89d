#include "modules/start/loader/game_loader.h"

#include <fmt/core.h>

#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/downloads.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/sdk_manager.h"
#include "platform/core/http.h"
#include "platform/core/log.h"
#include "platform/core/phone_bridge.h"

namespace {

constexpr int kVersionPause = 3000;                   // ms between two requests for the version record
constexpr int kRetryPause = 2700;                     // ms after a failed update
constexpr bool kSameFiles = false, kNewFiles = true;  // for onReady

bool isDamage(PackageError error) { return error == PackageError::UNCOMPRESS || error == PackageError::INCOMPLETE; }

const char* reasonOf(PackageError error) {
  if (isDamage(error)) return "更新包已损坏";
  return error == PackageError::CREATE_FILE ? "空间不足" : "网络异常";
}

}  // namespace

void GameLoader::start() {
  if (Downloads::archiveToUnpack().empty()) return startCheckVersion();
  AudioManager::playMusic("BGM_login");
  unpack();
}

// ---- the installed files

void GameLoader::unpack() {
  const Unzip::Events events{.onProgress = handler(this, &GameLoader::onUnpacking),
                             .onSuccess = handler(this, &GameLoader::onUnpacked),
                             .onError = handler(this, &GameLoader::onDamaged)};
  unzip_ = std::make_unique<Unzip>(Downloads::archiveToUnpack(), Downloads::folder(Downloads::PACKED), events);
}

void GameLoader::onUnpacking(int percent) {
  constexpr int almostAll = 99;
  events_.onState(percent < almostAll ? "正在加载资源中，加载过程中不消耗流量" : "正在进入游戏中...");
  events_.onProgress(percent);
}

void GameLoader::onUnpacked() {
  Downloads::setUnpacked();
  events_.onReady(kNewFiles);
}

void GameLoader::onDamaged(const UnzipError& error) {
  logger::error("资源无法解压：{}", error.what);
  GameUi::current().showMessageBox(
      {.content = "资源解压失败，请检查手机的存储空间", .onButton = handler(this, &GameLoader::unpack)});
}

// ---- the version record

void GameLoader::startCheckVersion() {
  if (!runsOnPhone()) return events_.onReady(kSameFiles);  // a desktop plays with the files that it was built with

  hasServerVersion_ = false;
  GameConfig::run().clientVersion =
      fmt::format("{}.{}", GameConfig::build().mainVersion, Downloads::getVersion(Downloads::PATCH));
  getServerVersion();
  TimerManager::add(kVersionPause, handler(this, &GameLoader::countDown));
}

// Called every kVersionPause until a good answer has come, whether the server is silent or answers with errors.
void GameLoader::countDown() {
  GameUi::current().showSysMessage("正在努力获取版本信息，请主公稍安片刻！");
  getServerVersion();
}

void GameLoader::getServerVersion() {
  constexpr int mostRequests = 4;  // at a time: on a slow network, more would hold each other up
  if (openRequests_ == mostRequests) return;
  ++openRequests_;
  Http::get(GameConfig::build().version_url, {}, handler(this, &GameLoader::onServerVersion));
}

void GameLoader::onServerVersion(const HttpAnswer& answer) {
  --openRequests_;
  if (hasServerVersion_) return;
  const bool isLoaded =
      answer.isOk() && VersionManager::loadServerVersion(answer.body, GameConfig::build().version_url);
  if (!isLoaded) {
    logger::error("获取版本信息异常：{} {}", answer.status, answer.error);
    return GameUi::current().showSysMessage(fmt::format("获取版本信息异常，重新获取版本{}", answer.status));
  }

  hasServerVersion_ = true;
  TimerManager::remove(handler(this, &GameLoader::countDown));
  GameConfig::run().version = VersionManager::getServerSrcVersion();

  const int installedVersion = GameConfig::build().mainVersion;
  const int serverVersion = VersionManager::getMainVersion();
  if (installedVersion > serverVersion) return enter(kSameFiles);
  if (installedVersion == serverVersion) return handlerVersionPackage();
  askForNewPackage();
}

void GameLoader::askForNewPackage() {
  GameUi::current().showMessageBox({.content = "您当前游戏版本历史太久远无法自动更新，请自行下载最新安装包。",
                                    .onButton = handler(this, &GameLoader::downNewVersion),
                                    .okText = "知道了"});
}

// Only an iPhone has a store page to open. On Android the player fetches the package himself, as he was told.
void GameLoader::downNewVersion() {
  if (runsOn(Phone::ANDROID)) return SDKManager::exitApp();
  SDKManager::openAppStore(GameConfig::build().myAppId);
  askForNewPackage();  // the player may come back without it
}

void GameLoader::handlerVersionPackage() {
  // The name is taken before dropForeign() changes the installed version. If the installed patch is newer than the
  // server's, this is the name of the server's whole patch, and dropForeign() removes the newer one if the whole one
  // can be fetched. Taken afterwards, the name could be that of a smaller package, which the server may lack.
  const std::string name = VersionManager::packageName(Downloads::getVersion(Downloads::PATCH));
  const bool isChanged = Downloads::dropForeign(Downloads::PATCH);
  if (VersionManager::getSubVersion() > Downloads::getVersion(Downloads::PATCH)) {
    if (auto package = VersionManager::getPackageInfo(name)) return update(name, *package);
    logger::error("服务器没有更新包：{}", name);  // a gap in the server's list must not lock every player out
  }
  enter(isChanged);
}

// The player may have fetched a preview of the next build, which some servers run. Its files count before all others
// from the start on. They are deleted if the preview's version record is gone or belongs to another package; without an
// answer they stay.
void GameLoader::enter(bool isChanged) {
  Downloads::dropArchives();
  if (!Downloads::hasPreview()) return events_.onReady(isChanged);
  Http::get(GameConfig::build().pre_version_url, {}, handler(this, &GameLoader::onPreviewVersion, isChanged));
}

void GameLoader::onPreviewVersion(bool isChanged, const HttpAnswer& answer) {
  const BuildSettings& build = GameConfig::build();
  constexpr int notFound = 404;
  bool hasRecord = false;
  if (answer.isOk()) hasRecord = VersionManager::loadPreviewVersion(answer.body, build.pre_version_url);
  if (!hasRecord && answer.status != notFound) return events_.onReady(isChanged);

  const bool isOfThisPackage = hasRecord && VersionManager::getMainVersion() == build.mainVersion;
  if (isOfThisPackage) {
    const bool hasDropped = Downloads::dropForeign(Downloads::PRE_PATCH);
    isChanged = isChanged || hasDropped;
  } else {
    Downloads::dropPreview();
    isChanged = true;
  }
  VersionManager::endPreview();
  events_.onReady(isChanged);
}

// ---- the patch

void GameLoader::update(const std::string& packageName, const PackageInfo& package) {
  downloadName_ = packageName;
  events_.onPackage(package);

  const PackageDownload::Events events{.onProgress = events_.onProgress,
                                       .onSuccess = handler(this, &GameLoader::onSuccess),
                                       .onError = handler(this, &GameLoader::onError),
                                       .isWhole = handler(this, &GameLoader::checkVersionFile),
                                       .onUnpacking = handler(this, &GameLoader::onUnpacking)};
  download_ =
      std::make_unique<PackageDownload>(GameConfig::build().version_url, Downloads::folder(Downloads::PATCH), events);

  download_->setPackage(package.url, VersionManager::getSubVersion());
  download_->update();
}

bool GameLoader::checkVersionFile(const std::string& folder) const {
  return VersionManager::checkDownloadFile(downloadName_, folder);
}

void GameLoader::onSuccess() {
  Downloads::setVersion(Downloads::PATCH, VersionManager::getSubVersion());
  events_.onReady(kNewFiles);
}

void GameLoader::onError(PackageError error) {
  // The package is installed already: the client was ended before it could note the new version.
  if (error == PackageError::NO_NEW_VERSION) {
    Downloads::setVersion(Downloads::PATCH, VersionManager::getSubVersion());
    return events_.onReady(kSameFiles);
  }

  logger::error("更新失败：{} {}", downloadName_, reasonOf(error));
  // After a damaged patch everything is fetched anew, in one patch that may be sound. After a broken link the same one
  // is fetched again.
  if (isDamage(error)) Downloads::remove(Downloads::PATCH);

  const bool cantWrite = error == PackageError::CREATE_FILE;
  auto tryAgain = handler(this, &GameLoader::checkVersionLater);
  GameUi::current().showMessageBox({.content = cantWrite ? "更新异常，请检查手机的存储空间" : "更新异常，请检测网络",
                                    .onOk = tryAgain,
                                    .onCancel = tryAgain});
}

void GameLoader::checkVersionLater() {
  TimerManager::addOnce(kRetryPause, handler(this, &GameLoader::startCheckVersion));
}
