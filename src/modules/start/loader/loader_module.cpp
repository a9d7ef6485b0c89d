#include "modules/start/loader/loader_module.h"

#include "component/screen/game_base_state.h"
#include "component/widget/start/legal_lines.h"
#include "framework/timer_manager.h"
#include "game/downloads.h"
#include "game/installation.h"
#include "game/sdk_manager.h"
#include "game/text_words.h"
#include "platform/scene/action.h"

LoaderPanel::LoaderPanel(const PanelPlace& place) : BasicPanel(place) {
  showLegalLines(find("legalPanel"));
  showPercent(0);
  listen(AppEvent::LOADER_UPDATE_PROGRESS, &LoaderPanel::setProgress);
}

void LoaderPanel::showPercent(float percent) {
  bar_.setPercent(percent);
  const float fromMiddle = percent / 100 - 0.5f;
  glow_.setX(bar_.x() + fromMiddle * bar_.width());

  // {} 更新包{:.2f}MB，已下载{}%
  constexpr double megabyte = 1024 * 1024;
  if (fileSize_ > 0)
    state_.setText(TextWords::get(114, VersionManager::getVersionName(), fileSize_ / megabyte, int(percent)));
}

void LoaderPanel::setProgress(const LoaderProgress& progress) {
  bar_.stopActions();
  if (progress.noAction) return showPercent(progress.percent);

  constexpr float onlySoundsLeft = 90;  // of the game world (app/states/scene_loader.cpp): they load quickly
  const bool isWorld = GameUi::current().getState() == GameStates::Scene;
  float percent = isWorld && progress.percent == onlySoundsLeft ? 100 : progress.percent;

  constexpr float usualTime = 0.2f;  // s
  float seconds = progress.delay > 0 ? progress.delay : usualTime;
  bar_.run(act::change(seconds, bar_.percent(), percent, handler(this, &LoaderPanel::showPercent)));
}

void LoaderPanel::setStateLabel(const std::string& text) {
  fileSize_ = 0;  // so that showPercent() doesn't replace this text
  state_.setText(text);
}

void LoaderPanel::setUpdateFileSize(double bytes) {
  fileSize_ = bytes;
  showPercent(0);
  showLegalLines(find("legalPanel"));  // the lines are in the server's version record
}

LoaderModule::LoaderModule()
    : loader_({handler(this, &LoaderModule::onPackage), handler(this, &LoaderModule::onProgress),
               handler(this, &LoaderModule::onState), handler(this, &LoaderModule::enterGame)}) {
  isFullScreen = false;
  bool isInScene = GameUi::current().getState() == GameStates::Scene;
  uiLayerName = isInScene ? ModuleLayer::UI_POP_LAYER : ModuleLayer::UI_TOP_LAYER;
  addPanels<LoaderPanel>();
}

void LoaderModule::onOpenModule(const ExtraMsg&) {
  constexpr int frontmost = 2001;
  constexpr int delay = 30;  // ms, so that the screen is seen before the update begins
  if (GameUi::current().getState() == GameStates::Scene) return setLocalZOrder(frontmost);
  TimerManager::addOnce(delay, handler(this, &LoaderModule::startUpdate));
}

void LoaderModule::onPackage(const PackageInfo& package) {
  callIfShown(&LoaderPanel::setUpdateFileSize, package.filesize);
}

void LoaderModule::onProgress(int percent) {
  callIfShown(&LoaderPanel::setProgress, LoaderProgress{.percent = float(percent), .delay = 0.02f});
}

void LoaderModule::onState(const std::string& text) { callIfShown(&LoaderPanel::setStateLabel, text); }

void LoaderModule::enterGame(bool isChanged) {
  const bool isDamaged = !isChanged && !isInstallationWhole();
  const bool hasDroppedFiles = isDamaged && Downloads::dropDamaged();
  if (isChanged || hasDroppedFiles) return GameBaseState::current().reLoadGame();
  if (isDamaged) {
    GameUi::current().showMessageBox(
        {.content = "游戏文件已损坏，请重新安装游戏。", .onButton = handler(&SDKManager::exitApp), .okText = "知道了"});
    return;
  }
  hideSelf();
  GameUi::current().changeState(GameStates::Login);
}
