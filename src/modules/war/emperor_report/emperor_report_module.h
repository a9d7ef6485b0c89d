// The fights of the imperial war: all that the server reports, and the player's own among them.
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
 public:
  enum class Fights { ALL, OWN };

 protected:
  EmperorReportList(const PanelPlace& place, Fights fights) : BasicPanel(place, "EmperorReportList"), fights_(fights) {}

 private:
  struct Line {
    Node& root;
    Text& sentence = root.find("txt");
    Text& place = root.find("placeTxt");
    Text& time = root.find("timeTxt");
    Node& watch = root.find("watchBtn");
  };
  void onShowHandler() override;
  void drawFight(Line& line, const EmperorFightInfo& fight);
  void onWatch(int battleId);
  Fights fights_;
};
using EmperorLegionPanel = PageOf<EmperorReportList, "EmperorLegionPanel", EmperorReportList::Fights::ALL>;
using EmperorPersonPanel = PageOf<EmperorReportList, "EmperorPersonPanel", EmperorReportList::Fights::OWN>;

using EmperorReportModule = ScreenOf<ModuleShowType::NONE, EmperorReportPanel>;
