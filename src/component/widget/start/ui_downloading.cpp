#include "component/widget/start/ui_downloading.h"

#include "game/game_config.h"
#include "game/subcontract.h"
#include "game/version_manager.h"

UIDownloading::UIDownloading() : loading_(GameConfig::run().isPre ? Downloads::PRE_MODULES : Downloads::MODULES) {}

// A module is announced by itself, or with others as a package. What has come as a package counts as up to date
// until the client restarts.
void UIDownloading::checkModule(const std::string& moduleName, const Handler<void()>& onReady) {
  auto* package = Subcontract::packageOf(moduleName);
  if (!package) return onReady();

  std::string name = moduleName;
  auto announced = VersionManager::getModuleVersionInfo(name);
  if (!announced && !package->finish) {
    name = package->moduleName;
    announced = VersionManager::getModuleVersionInfo(name);
  }
  if (!announced || Subcontract::getVersion(name) == announced->version) return onReady();

  moduleName_ = moduleName;
  announcedName_ = name;
  version_ = announced->version;
  onReady_ = onReady;
  loading_.load(announced->url, version_, handler(this, &UIDownloading::onLoaded));
}

// A module that was announced by itself brings no other one of its package.
void UIDownloading::onLoaded() {
  Subcontract::setVersion(announcedName_, version_);
  Subcontract::Package* package = Subcontract::packageOf(moduleName_);
  if (announcedName_ == package->moduleName) package->finish = true;
  onReady_();
}
