// A gift for each of the first days on which the player logs in.
#pragma once
#include "component/screen/screen_of.h"
#include "game/proxy/events/open_server_gift_proxy.h"

class OpenServerGiftPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "OpenServerGiftPanel";
  explicit OpenServerGiftPanel(const PanelPlace& place);

 private:
  struct Gift {
    int day = 0;
    OpenServerData::DayState state = {};
  };
  struct Day {
    Node& root;
    Text& title = root.find("titleTxt");
    Text& state = root.find("stateTxt");
    Button& btn = root.find("btn");
  };
  void updateOpenServerView();
  void onShowHandler() override;
  void onHideHandler() override { mustScroll_ = true; }
  void onAfterActionHandler() override { onShowHandler(); }
  void drawDay(Day& row, const Gift& gift);
  void onTake(int day);
  bool mustScroll_ = true;  // the list hasn't been scrolled since the page was opened
  ListView& list_ = find("list");
};

using OpenServerGiftModule = ScreenOf<ModuleShowType::LEFT, OpenServerGiftPanel>;
