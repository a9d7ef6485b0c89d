#include "component/widget/army/ui_fight_dialog_panel.h"

#include "component/widget/offer_button.h"
#include "game/game_config.h"
#include "game/proxy/player/setting_proxy.h"
#include "game/text_words.h"

UIFightDialogPanel::UIFightDialogPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(1445));              // 攻打确认
  setText("firstTxt", TextWords::get(1440));   // 您正受到保护，攻打其他玩家的城池或资源点
  setText("secondTxt", TextWords::get(1441));  // 会使保护失效。是否继续？
  setText("offTxt", TextWords::get(1443));     // 不再提示
  setText("hintTxt", TextWords::get(1444));    // （可在设置中重新开启）
  offerOn(find("okBtn"), this, &UIFightDialogPanel::attackOffer);
  onGuardedTap(find("cancelBtn"), &UIFightDialogPanel::onCancel);
}

bool UIFightDialogPanel::isOn() { return SettingProxy::getLocalStatusByKey(GameConfig::FIGHTRESTILE); }

void UIFightDialogPanel::setSubject(const Handler<void()>& onConfirmed) {
  onConfirmed_ = onConfirmed;
  asksNoMore_.setSelected(false);
}

std::optional<Offer> UIFightDialogPanel::attackOffer() {
  return Offer{.key = {"attack"}, .areCostsOnPage = true, .onYes = handler(this, &UIFightDialogPanel::onConfirm)};
}

void UIFightDialogPanel::onConfirm() {
  SettingProxy::setLocalStatus(GameConfig::FIGHTRESTILE, !asksNoMore_.isSelected());
  hide();
  onConfirmed_();
}
