// Proclaims that the player has decided an event of the world: whom he has beaten, and what that means. So far there is
// one such event, the end of the bandits' last camp.
#pragma once
#include "component/screen/basic_module.h"

class TellTheWorldModule : public BasicModule {
 public:
  TellTheWorldModule();

 private:
  void onOpenModule(const ExtraMsg&) override { setLocalZOrder(UI_Z_ORDER_TOP); }
};

class TellTheWorldPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TellTheWorldPanel";
  explicit TellTheWorldPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void updateViewInfo();
  void playAnimation(std::string_view effect, const Handler<void()>& done);
  void showWindow() { windowBg_.setVisible(true); }
  void isReadBtnTap();  // the player has tapped the button that says he has read it
  void closeThisModule() { module().hideSelf(); }

  Node& mainPanel_ = find("mainPanel");
  Node& windowBg_ = find("mainPanel/windowBg");
};
