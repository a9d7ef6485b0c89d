// The fights for a lord city: the player's own ones, and everybody's. Each can be watched again.
#pragma once
#include "component/screen/page_of.h"
#include "component/widget/ui_tab_control.h"
#include "component/widget/war/fight_row.h"
#include "game/proxy/war/lord_city_affairs_proxy.h"
#include "modules/war/lord_city/lord_city_lists.h"

class LordCityRecordPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LordCityRecordPanel";
  explicit LordCityRecordPanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};

class LordCityRecords : public BasicPanel {
 protected:
  LordCityRecords(const PanelPlace& place, LordCityAffairsProxy::Report whose);

 private:
  void onShowHandler() override;
  void draw();
  void drawRow(FightRow& row, const LordCityReport& report);
  void onWatch(int battleId);

  LordCityAffairsProxy::Report whose_;
  ListView& list_ = find("list");
};
using LordCityRecordSinglePanel =
    PageOf<LordCityRecords, "LordCityRecordSinglePanel", LordCityAffairsProxy::Report::OWN>;
using LordCityRecordFullPanel = PageOf<LordCityRecords, "LordCityRecordFullPanel", LordCityAffairsProxy::Report::ALL>;

class LordCityRecordModule : public LordCityLists {
 public:
  LordCityRecordModule() { addPanels<LordCityRecordPanel>(); }
};
