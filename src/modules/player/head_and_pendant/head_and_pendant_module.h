// How the player looks to others: his head, what hangs on it, his titles and the frame around him.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/player/role_proxy.h"

class HeadAndPendantModule : public BasicModule {
 public:
  HeadAndPendantModule();

 private:
  void onSaved(const HeadAnswer& answer);
};

class HeadAndPendantPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "HeadAndPendantPanel";
  explicit HeadAndPendantPanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};
