// The loading screen: while the client brings itself up to date, and while the game world is prepared.
#pragma once
#include "component/screen/basic_module.h"
#include "framework/app_event.h"
#include "modules/start/loader/game_loader.h"

class LoaderPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LoaderPanel";
  explicit LoaderPanel(const PanelPlace& place);
  void setProgress(const LoaderProgress& progress);
  void setUpdateFileSize(double bytes);  // the size of the package that is being fetched
  void setStateLabel(const std::string& text);

 private:
  void showPercent(float percent);
  ProgressBar& bar_ = find("mainPanel/stateBar");
  Node& glow_ = find("mainPanel/glow");
  Text& state_ = find("mainPanel/stateTxt");
  double fileSize_ = 0;  // of the package that is being fetched, in bytes; 0: there is none
};

class LoaderModule : public BasicModule {
 public:
  LoaderModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void startUpdate() { loader_.start(); }
  void onPackage(const PackageInfo& package);
  void onProgress(int percent);
  void onState(const std::string& text);
  void enterGame(bool isChanged);  // true: files have changed, so the client has to start again
  GameLoader loader_;
};
