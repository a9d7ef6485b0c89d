#include "modules/social/chat/ui_ret_packet.h"

#include "component/screen/effects.h"
#include "component/widget/ui_head_img.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/action.h"

namespace {

std::string unitOf(int resource) {
  if (resource == PlayerPowerDefine::POWER_tael) return TextWords::get(524);  // 银两
  if (resource == PlayerPowerDefine::POWER_gold) return TextWords::get(Words::gold);
  return "";
}

std::string amountOf(const RedPacketReward& reward) { return std::to_string(reward.num) + unitOf(reward.typeid_); }

}  // namespace

// ---- what both kinds of packets share

void BurstingPacket::showContent(bool isBursting) {
  content_.stopActions();
  content_.setOpacity(isBursting ? 0 : 255);
  if (isBursting)
    Effects::play("shared/packetBurst", burst_, {.once = true, .onCue = handler(this, &BurstingPacket::fadeContentIn)});
}

void BurstingPacket::fadeContentIn() { content_.run(act::fadeIn(0.3f)); }
void BurstingPacket::onHideHandler() { burst_.removeChildren(); }

// ---- packets of the server

UIRetPacket::UIRetPacket(const PanelPlace& place) : BurstingPacket(place) { setTitleImg("redbag"); }

void UIRetPacket::setSubject(const RedPackageView& view) {
  bool hasGot = view.showNum > 0;
  showContent(hasGot);
  find("content/got")->setVisible(hasGot);
  find("content/missed")->setVisible(!hasGot);
  setText("content/lab_tips", hasGot ? TextWords::get(250012, view.showNum) : "");  // 抢到{}元红包
  setText("content/lab_target", view.name + TextWords::get(250014));                // 发的红包
  fillRows(find("content/listview_info"), view.rbrInfo, &UIRetPacket::drawGrab);
}

void UIRetPacket::drawGrab(Line& row, const RedPackageView::Grab& grab) {
  row.name.setText(grab.name);
  row.info.setText(std::to_string(grab.num) + TextWords::get(250013));  // 元
}

// ---- packets of players

UIRetPacketNew::UIRetPacketNew(const PanelPlace& place) : BurstingPacket(place) { setTitleImg("redbag"); }

void UIRetPacketNew::setSubject(const PersonRedPacketView& view) {
  Row kind = ConfigDataManager::find(ConfigData::RedPacketConfig, view.line.redBag.typeId);
  RewardItem sum = kind.cell<RewardItem>("sum");
  UIHeadImg::on(find("content/infoImg")).updateData({.icon = view.line.iconId, .playerId = view.line.playerId});
  setText("content/redFromLab", TextWords::get(391004, view.line.name));  // {}的红包
  setText("content/blessingLab", kind.text("describes"));

  bool hasGot = view.reward.num > 0;
  showContent(hasGot);
  setText("content/resultLab", hasGot ? TextWords::get(391006) : "");  // 恭喜主公抢到
  setText("content/getMoneyLab", hasGot ? amountOf(view.reward) : "");
  int missedText =
      view.errorCode == PersonRedPacketView::EMPTY ? 391012 : 391008;  // 手慢了，红包已被抢完 / 这次没有抢到
  setText("content/redWordsLab", hasGot ? "" : TextWords::get(missedText));

  // {}份红包，共{}{}
  setText("content/redInfoLab", TextWords::get(391007, kind.num("numLimit"), sum.num, unitOf(sum.typeid_)));
  bestHand_ = view.bestHand;
  fillRows(find("content/listview_info"), view.info, &UIRetPacketNew::drawGrab);
}

void UIRetPacketNew::drawGrab(Line& row, const RedPacketGrabInfo& grab) {
  UIHeadImg::on(row.head).updateData({.icon = grab.icon, .playerId = grab.playerId});
  row.name.setText(grab.name);
  row.time.setText(TimeUtils::setTimestampToString4(grab.time));
  row.num.setText(amountOf(grab.reward));
  row.best.setVisible(grab.playerId == bestHand_);
}
