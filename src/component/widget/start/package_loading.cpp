#include "component/widget/start/package_loading.h"

#include <fmt/core.h>

#include "game/game_config.h"
#include "game/game_ui.h"
#include "platform/core/log.h"

constexpr bool kNew = true, kUnchanged = false;  // what load() calls `onReady` with

static const char* reasonOf(PackageError error) {
  if (error == PackageError::CREATE_FILE) return "创建文件失败";
  return error == PackageError::NETWORK ? "网络异常" : "解压失败";
}

// The answer of version.php says whether a package has changed since it was installed. The package's own address comes
// with load().
PackageLoading::PackageLoading(Downloads::Kind kind, const Handler<bool(std::string)>& isWhole)
    : download_(GameConfig::build().admincenter_api_url + "version/version.php", Downloads::folder(kind),
                {handler(this, &PackageLoading::onProgress), handler(this, &PackageLoading::onSuccess),
                 handler(this, &PackageLoading::onError), isWhole}) {}

void PackageLoading::load(const std::string& url, int version, const Handler<void(bool)>& onReady) {
  onReady_ = onReady;
  onProgress(0);
  download_.setPackage(url, version);
  download_.update();
}

void PackageLoading::onProgress(int percent) { GameUi::current().showLoading(fmt::format("加载中 ({}%)", percent)); }

void PackageLoading::onSuccess() {
  GameUi::current().hideLoading();
  onReady_(kNew);
}

void PackageLoading::onError(PackageError error) {
  GameUi::current().hideLoading();
  if (error == PackageError::NO_NEW_VERSION) return onReady_(kUnchanged);
  logger::error("资源包无法安装：{}", reasonOf(error));
  GameUi::current().showMessageBox({.content = error == PackageError::CREATE_FILE
                                                   ? "资源无法保存，请检查手机的存储空间"
                                                   : "您当前的网络环境不稳定，无法下载资源"});
}
