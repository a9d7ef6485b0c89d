// A gift for each of the first days on which the player logs in.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/player/role_proxy.h"

class OpenServerGiftModule : public BasicModule {
 public:
  OpenServerGiftModule();
};

class OpenServerGiftPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "OpenServerGiftPanel";
  explicit OpenServerGiftPanel(const PanelPlace& place);
  void updateOpenServerView();

 private:
  struct Day {
    Node& root;
    Text &title = root.find("titleTxt"), &state = root.find("stateTxt");
    Button& btn = root.find("btn");
  };
  void onShowHandler() override;
  void onAfterActionHandler() override { onShowHandler(); }
  void drawDay(Day& row, const int& day, int index);
  void onTake(int day);
  ListView& list = find("list");
};
