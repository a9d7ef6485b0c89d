// Registers the player's real name, and shows what limits those who are not registered or are minors.
#pragma once
#include "component/screen/screen_of.h"
#include "platform/scene/edit_box.h"

class RealNamePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "RealNamePanel";
  explicit RealNamePanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void fillForm();
  void onInfo();
  void showState();
  void onSubmit();
  void leave() { module().hideSelf(); }

  Node& form_ = find("form");
  Node& done_ = find("done");
  EditBox& nameBox_ = find("form/nameBox");
  EditBox& numberBox_ = find("form/numberBox");
  Text& limitsTxt_ = find("form/limitsTxt");
};

using RealNameModule = PopupOf<RealNamePanel>;
