// The player's own page: who he is and how far he has come, his skills, his buildings and his war books.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/player/promotion_proxy.h"

class PersonInfoModule : public BasicModule {
 public:
  PersonInfoModule();

 private:
  void onOpenModule(const ExtraMsg&) override;
  void onPromoted(const Promotion& promotion);
};

class PersonInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "PersonInfoPanel";
  explicit PersonInfoPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { updateLevelUpTip(); }
  bool isUnlockedOrSay(std::string_view panel) const;
  void onTab();
  void onComment();
  void updateLevelUpTip();  // marks the skills' tab while a skill can be raised

  UITabControl tabs_{*this};
};
