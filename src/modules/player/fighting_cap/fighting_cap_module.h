// What the player's fighting power is made of, how far each part has come, and the way to raise it.
#pragma once
#include "component/screen/screen_of.h"
#include "framework/table.h"

class FightingCapMainPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "FightingCapMainPanel";
  explicit FightingCapMainPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& info = root.find("infoTxt");
    Text& percent = root.find("percentTxt");
    ProgressBar& bar = root.find("barBg/bar");
    Button& go = root.find("goBtn");
  };
  void onShowHandler() override;
  void refresh();
  void showRank();
  void drawMeasure(Line& line, const Row& measure);
  void showMeasureTip(const Row& measure);
  void onGo(const Row& measure);
  void openRanking();

  ListView& list_ = find("list");
};

using FightingCapModule = ScreenOf<ModuleShowType::LEFT, FightingCapMainPanel>;
