// The legion's chronicle: its fights, what its members do, and its honours.
#pragma once
#include "component/screen/basic_module.h"
#include "component/screen/page_of.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/legion/legion_task_proxy.h"

class LegionAdviceModule : public BasicModule {
 public:
  LegionAdviceModule();

 private:
  void onOpenModule(const ExtraMsg&) override { proxy<LegionTaskProxy>().askNews(); }
};

class LegionAdvicePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionAdvicePanel";
  explicit LegionAdvicePanel(const PanelPlace& place);

 private:
  void onShowHandler() override { secondsShown_ = 0; }
  void update() override;

  int secondsShown_ = 0;
  UITabControl tabs_{*this};
};

class LegionNewsPage : public BasicPanel {
 protected:
  LegionNewsPage(const PanelPlace& place, LegionNewsInfo::Kind kind);

 private:
  struct Line {
    Node& root;
    Sprite& picture = root.find("picture");
    Text& text = root.find("txt");
    Text& time = root.find("timeTxt");
  };

  void onShowHandler() override { refresh(); }
  void refresh();
  void drawNews(Line& line, const LegionNewsInfo& news);

  LegionNewsInfo::Kind kind_;
  ListView& list_ = find("list");
};
using LegionAdviceArmyPanel = PageOf<LegionNewsPage, "LegionAdviceArmyPanel", LegionNewsInfo::ARMY>;
using LegionAdvicePeoplePanel = PageOf<LegionNewsPage, "LegionAdvicePeoplePanel", LegionNewsInfo::PEOPLE>;
using LegionAdviceHonourPanel = PageOf<LegionNewsPage, "LegionAdviceHonourPanel", LegionNewsInfo::HONOUR>;
