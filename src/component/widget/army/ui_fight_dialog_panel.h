// Asks before an attack that ends the player's protection. The player may turn the question off, here and in the
// settings.
//
//   if (UIFightDialogPanel::isOn()) module().show<UIFightDialogPanel>(handler(this, &X::onConfirmed));
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"

class CheckBox;

class UIFightDialogPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "UIFightDialogPanel";
  explicit UIFightDialogPanel(const PanelPlace& place);
  static bool isOn();
  void setSubject(const Handler<void()>& onConfirmed);

 private:
  std::optional<Offer> attackOffer();
  void onConfirm();
  void onCancel() { hide(); }

  Handler<void()> onConfirmed_;
  CheckBox& asksNoMore_ = find("checkBox");
};
