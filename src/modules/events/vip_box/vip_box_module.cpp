#include "modules/events/vip_box/vip_box_module.h"

#include "component/screen/effects.h"
#include "component/widget/component_utils.h"
#include "component/widget/trade/ui_goods_panel.h"
#include "component/widget/ui_tip.h"
#include "framework/config_data_manager.h"
#include "framework/nth.h"
#include "game/proxy/events/vip_box_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/text_words.h"
#include "platform/scene/action.h"
#include "platform/scene/touch_area.h"

namespace {

constexpr float kSideDistance = 200;   // from the middle to a box at the side
constexpr const char* kGlows[][2] = {  // before and behind each box
    {"rgb-vipbx-tong", "rgb-vipbx-tongh"},
    {"rgb-vipbx-yin", "rgb-vipbx-yinh"},
    {"rgb-vipbx-jin", "rgb-vipbx-jinh"}};

}  // namespace

VipBoxPanel::VipBoxPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("vipBox");
  frame().setBgType(ModulePanelBgType::ACTIVITY);
  frame().setHelpHandle(handler(this, &VipBoxPanel::onHelp));
  setText("headTxt", TextWords::get(260005));  // 世间奇珍，尽在箱中。VIP等级越高，每日可购次数越多
  carousel_.onTouch(handler(this, &VipBoxPanel::onDrag));
  onGuardedTap(find("buyBtn"), &VipBoxPanel::onBuy);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &VipBoxPanel::onRole);
  listen(AppEvent::PROXY_UPDATE_VIPBOXVIEW, &VipBoxPanel::draw);
}

// A player with a higher VIP level can buy more.
void VipBoxPanel::onRole(const RoleInfoChange& change) {
  if (change.has(PlayerPowerDefine::POWER_vipLevel)) draw();
}

void VipBoxPanel::startAnew() {
  carousel_.stopActions();
  front_ = 0;
  placeBoxes(0);
  highlightFront();
}

void VipBoxPanel::draw() {
  if (!activity()) return;
  Row box = VIPBoxProxy::boxOf(activityId(), type());
  showPeriodWithoutCaption("timeTxt");
  setText("infoTxt", box.text("info"));
  ComponentUtils::renderRewards(find("rewards"), box.cells<RewardItem>("showreward"));
  setText("price/priceTxt", std::to_string(box.num("price")));
  setText("price/vipTxt", "VIP" + std::to_string(proxy<VipProxy>().getVipLevel()));
  setText("price/leftTxt", std::to_string(proxy<VIPBoxProxy>().getTimes(activityId(), type())));
}

// ---- the boxes, which go around with the finger

// `away`: how many places a box is from the front, to the right or, below 0, to the left. The rearmost box passes
// behind the others to the other side.
void VipBoxPanel::placeBoxes(float turn) {
  constexpr int zInFront = 5, zAtSide = 3, zBehind = 1;
  placesTurned_ = turn;
  for (int i = 0; i < BOXES; ++i) {
    float away = std::remainder(float(i) - turn, float(BOXES));
    float distance = std::abs(away);
    Node& box = boxes_[size_t(i)].root;
    const float side = away > 0 ? 1.f : -1.f;
    float fromMiddle = distance <= 1 ? away : side * (3 - 2 * distance);

    box.setX(carousel_.width() / 2 + kSideDistance * fromMiddle);
    box.setScale(1 - 0.4f * std::min(1.f, distance));
    box.setZ(distance <= 1 ? zAtSide : zBehind);
    if (distance < 0.5f) box.setZ(zInFront);
  }
}

void VipBoxPanel::onDrag(const TouchEvent& event) {
  constexpr float swipeLength = 50, turnTime = 0.15f;
  if (event.kind == TouchEvent::Press) {
    carousel_.stopActions();
  } else if (event.kind == TouchEvent::Move) {
    const float dragged = std::clamp((event.at.x - event.start.x) / kSideDistance, -1.f, 1.f);
    placeBoxes(float(front_) - dragged);
  } else {
    const int steps = -event.swipeDirection(swipeLength);
    front_ = wrapped(front_ + steps, BOXES);
    // The boxes take the shortest way from wherever they are: another finger may have dragged them, too.
    const float target = placesTurned_ + std::remainder(float(front_) - placesTurned_, float(BOXES));
    carousel_.run(act::change(turnTime, placesTurned_, target, handler(this, &VipBoxPanel::placeBoxes)));
    highlightFront();
    draw();
  }
}

void VipBoxPanel::highlightFront() {
  constexpr Color white{255, 255, 255};
  constexpr Color grey{125, 125, 125};
  for (int i = 0; i < BOXES; ++i) {
    Box& box = boxes_[size_t(i)];
    bool isFront = i == front_;
    box.picture.setTint(isFront ? white : grey);
    if (isFront && box.front.children().empty()) {
      Effects::play(kGlows[i][0], box.front);
      Effects::play(kGlows[i][1], box.back);
    }
    box.front.setVisible(isFront);
    box.back.setVisible(isFront);
  }
}

void VipBoxPanel::onHelp() {
  RichLabelLines lines;
  for (Row row : ConfigDataManager::table(ConfigData::VipBoxTipsConfig))
    lines.push_back({{std::string(row.text("info"))}});
  UITip::show(lines, TextWords::get(7501));  // 宝箱说明
}

void VipBoxPanel::onBuy() {
  if (!isOpenOrSay()) return;
  const std::optional<GoodsOffer> offer = purchaseOffer(type());
  if (offer && offer->most >= 1) {
    module().show<UIGoodsPanel>(handler(this, &VipBoxPanel::purchaseOffer, type()));
  } else {
    GameUi::current().showMessageBox({.content = TextWords::get(230114)});  // 今日没有可购次数，VIP等级越高次数越多
  }
}

std::optional<GoodsOffer> VipBoxPanel::purchaseOffer(int type) const {
  Row box = VIPBoxProxy::boxOf(activityId(), type);
  const auto& bought = box.cells<RewardItem>("reward");
  if (bought.empty()) return {};
  return GoodsOffer{
      .goods = bought[0],
      .price = box.num("price"),
      .most = proxy<VIPBoxProxy>().getTimes(activityId(), type),
      .onSure = handler([id = activityId(), type](int num) { return proxy<VIPBoxProxy>().buy(id, type, num); }),
      .closesWhenShortOfGold = true};
}
