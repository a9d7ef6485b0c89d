// What the player's fighting power is made of, how far each part has come, and the way to raise it.
#pragma once
#include "component/screen/basic_module.h"
#include "framework/table.h"

class FightingCapModule : public BasicModule {
 public:
  FightingCapModule();
};

class FightingCapMainPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "FightingCapMainPanel";
  explicit FightingCapMainPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Node& icon = root.find("icon");
    Text &name = root.find("nameTxt"), &info = root.find("infoTxt"), &percent = root.find("percentTxt");
    ProgressBar& bar = root.find("barBg/bar");
    Button& go = root.find("goBtn");
  };
  void onShowHandler() override;
  void refresh();
  void showRank();
  void drawMeasure(Line& line, const Row& measure, int index);
  void onTip(const Row& measure);
  void onGo(const Row& measure);
  void onRank();

  ListView& list = find("list");
};
