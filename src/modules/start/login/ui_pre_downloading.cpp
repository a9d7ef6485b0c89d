#include "modules/start/login/ui_pre_downloading.h"

#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/version_manager.h"
#include "platform/core/http.h"
#include "platform/core/log.h"

// The version that the next package continues from. A preview patch that the server's packages can't update doesn't
// count: dropForeign() removes it.
static int installedVersion() {
  int preview = Downloads::isForeign(Downloads::PRE_PATCH) ? 0 : Downloads::getVersion(Downloads::PRE_PATCH);
  return std::max(Downloads::getVersion(Downloads::PATCH), preview);
}

// From here on the preview build's record answers all questions about versions.
void UIPreDownloading::onServerVersion(const HttpAnswer& answer) {
  const bool isLoaded =
      answer.isOk() && VersionManager::loadPreviewVersion(answer.body, GameConfig::build().pre_version_url);
  if (isLoaded) return checkPreVersion();

  logger::error("预览服版本信息获取失败：{} {}", answer.status, answer.error);
  GameUi::current().showSysMessage("获取版本信息异常，请重新登录");
}

void UIPreDownloading::checkPreVersion() {
  const int installedMain = GameConfig::build().mainVersion;
  const int serverMain = VersionManager::getMainVersion();
  if (serverMain > installedMain) {
    GameUi::current().showMessageBox(
        {.content = "服务器游戏版本历史太久远无法自动更新，请自行下载最新安装包。", .okText = "知道了"});
    return;
  }

  constexpr bool sameFiles = false;
  if (serverMain < installedMain) return done_(sameFiles);
  if (VersionManager::getSubVersion() > installedVersion())
    return Question::ask(this, &UIPreDownloading::newVersionOffer);

  const bool isChanged = Downloads::dropForeign(Downloads::PRE_PATCH);
  done_(isChanged);
}

std::optional<Offer> UIPreDownloading::newVersionOffer() {
  return Offer{.key = {VersionManager::getSubVersion()},
               .content = "服务器游戏版本有更新，是否进行更新？",
               .onYes = handler(this, &UIPreDownloading::update)};
}

void UIPreDownloading::update() {
  std::string name = VersionManager::packageName(installedVersion());
  if (auto package = VersionManager::getPackageInfo(name))
    return loading_.load(package->url, VersionManager::getSubVersion(), handler(this, &UIPreDownloading::onLoaded));
  logger::error("服务器没有更新包：{}", name);
  const bool isChanged = Downloads::dropForeign(Downloads::PRE_PATCH);
  done_(isChanged);
}

// Called when the new files have been fetched, in place of a check whether they are whole. The old ones are deleted
// only now, since the player needs them if the new ones can't be fetched.
bool UIPreDownloading::dropOldFiles(const std::string&) {
  Downloads::dropForeign(Downloads::PRE_PATCH);
  return true;
}

void UIPreDownloading::onLoaded(bool isNew) {
  Downloads::setVersion(Downloads::PRE_PATCH, VersionManager::getSubVersion());
  done_(isNew);
}
