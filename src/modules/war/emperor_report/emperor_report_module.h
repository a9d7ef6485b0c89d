// The fights of the imperial war: all of them, and the player's own.
#pragma once
#include "component/screen/page_of.h"
#include "component/screen/screen_of.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/war/emperor_city_proxy.h"
#include "platform/scene/text.h"

class EmperorReportPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EmperorReportPanel";
  explicit EmperorReportPanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};

class EmperorReportList : public BasicPanel {
 protected:
  EmperorReportList(const PanelPlace& place, bool isOwn) : BasicPanel(place, "EmperorReportList"), isOwn_(isOwn) {}

 private:
  struct Line {
    Node& root;
    Text& what = root.find("txt");
    Text& place = root.find("placeTxt");
    Text& time = root.find("timeTxt");
    Node& watch = root.find("watchBtn");
  };
  void onShowHandler() override;
  void draw(Line& line, const EmperorFightInfo& fight);
  void onWatch(int battleId);
  bool isOwn_;
};
using EmperorLegionPanel = PageOf<EmperorReportList, "EmperorLegionPanel", false>;
using EmperorPersonPanel = PageOf<EmperorReportList, "EmperorPersonPanel", true>;

using EmperorReportModule = ScreenOf<ModuleShowType::NONE, EmperorReportPanel, EmperorLegionPanel, EmperorPersonPanel>;
