// The story that a new player reads: a scroll slides by while its columns are written and its scenes change, then fire
// takes it away.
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
  void onBurnt();
  Node& page = find("panelMain");
  Sprite& scroll = find("panelMain/imgBg");
  Node& skip = find("btnSkip");
  size_t charIndex = 0;
  int scene = 0;
};

class DramaModule : public BasicModule {
 public:
  DramaModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
};
