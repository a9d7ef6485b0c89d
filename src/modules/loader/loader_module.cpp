#include "modules/loader/loader_module.h"

#include "framework/timer_manager.h"
#include "game/text_words.h"
#include "game/version_manager.h"
#include "platform/scene/action.h"
#include "platform/scene/button.h"

LoaderPanel::LoaderPanel(const PanelPlace& place) : BasicPanel(place) {
  Text& version = find("versionTxt");
  version.setText(TextWords::get(116, VersionManager::getVersionStr()));
  Text& licence = find("isbnTxt");
  licence.setText(VersionManager::getISBNName());
  Text& warning = find("warnTxt");
  warning.setText(TextWords::get(132));
  state.setVisible(false);
  showPercent(0);
}

void LoaderPanel::showPercent(float percent) {
  bar.setPercent(percent);
  glow.setX(bar.x() + (percent / 100 - 0.5f) * bar.width());
  if (fileSize > 0) setUpdateFileSize(fileSize);
}

void LoaderPanel::setProgress(const LoaderProgress& progress) {
  bar.stopActions();
  if (progress.noAction) return showPercent(progress.percent);
  float percent = progress.percent == 90 ? 100 : progress.percent;  // the last steps are quick
  bar.run(act::change(progress.delay > 0 ? progress.delay : 0.2f, bar.percent(), percent,
                      handler(this, &LoaderPanel::showPercent)));
}

void LoaderPanel::setUpdateFileSize(double bytes) {
  fileSize = bytes;
  state.setVisible(true);
  state.setText(TextWords::get(114, VersionManager::getVersionName(), bytes / 1024 / 1024, int(bar.percent())));
}

LoaderModule::LoaderModule() {
  moduleLevel = ModuleLevel::FREE_LEVEL;
  isFullScreen = false;
  uiLayerName = GameUi::current().getState() == GameStates::Scene ? ModuleLayer::UI_POP_LAYER : ModuleLayer::UI_TOP_LAYER;
  panels<LoaderPanel>();
  listen(AppEvent::LOADER_UPDATE_PROGRESS, &LoaderPanel::setProgress);
}

void LoaderModule::onOpenModule(const ExtraMsg&) {
  if (GameUi::current().getState() == GameStates::Scene) return setLocalZOrder(2001);
  TimerManager::addOnce(30, handler(this, &LoaderModule::enterGame));
}

void LoaderModule::enterGame() {
  hideSelf();
  GameUi::current().changeState(GameStates::Login);
}
