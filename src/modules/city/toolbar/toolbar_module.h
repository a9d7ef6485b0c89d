// The heads-up display over the home city and the world map: everything that leads to other screens.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/question.h"
#include "game/proxy/player/role_proxy.h"

class ToolbarModule : public BasicModule {
 public:
  ToolbarModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onShowAllModule(const std::string& opened);  // called for each module that opens
  void showScene(const std::string& scene);
  void onLogin();
  void onLegionLeft();
  void onMembershipChanged(const LegionMembership& change);
  void offerFurtherQueue();
  void onInvited(int cityId);

  bool isFirstOpen_ = true;
};
