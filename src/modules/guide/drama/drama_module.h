// The story that a new player reads. A scroll slides by while its columns are written and its scenes change; in the end
// it burns.
#pragma once
#include "component/screen/basic_module.h"

class DramaPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "DramaPanel";
  explicit DramaPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void renderChar();
  void playFinishAnima();
  void onScrollBurnt();

  Node& page_ = find("panelMain");
  Sprite& scroll_ = find("panelMain/imgBg");
  Node& skipBtn_ = find("btnSkip");
  size_t charIndex_ = 0;  // of the next character to be written
  int scene_ = 0;         // the last one that has appeared, from 1; 0: none yet
};

class DramaModule : public BasicModule {
 public:
  DramaModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
};
