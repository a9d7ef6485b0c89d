#include "component/widget/player/ui_command.h"

#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/time_utils.h"
#include "game/global_config.h"
#include "game/module_jump_manager.h"
#include "game/modules/player.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/screen_ways.h"
#include "game/text_words.h"

namespace {

using Power = PlayerPowerDefine;

struct Kind {
  int attribute, most;
  int name, question, soldOut;  // texts
};
constexpr Kind kKinds[] = {
    // 体力, 是否花费{}元宝购买5点体力？, 今日体力购买次数已用完
    {Power::POWER_energy, RoleProxy::energyMax, 200103, 507, 562},
    // 讨伐令, 是否花费{}元宝购买5枚讨伐令？, 今日讨伐令购买次数已用完
    {Power::POWER_crusadeEnergy, GlobalConfig::maxCrusadeEnergy, 200109, 565, 564}};
const Kind& kindOf(CommandKind kind) { return kKinds[int(kind)]; }

}  // namespace

// ---- the purchase

int UICommand::priceOf(CommandKind kind) {
  const auto& role = proxy<RoleProxy>();
  return kind == CommandKind::ENERGY ? role.getEnergyNeedMoney() : role.getCrusadeEnergyNeedMoney();
}

Offer UICommand::offerOf(CommandKind kind) {
  const int price = priceOf(kind);
  auto buy = [kind] {
    auto& role = proxy<RoleProxy>();
    if (kind == CommandKind::ENERGY) {
      role.buyEnergy();
    } else {
      role.buyCrusadeEnergy();
    }
  };
  return {.key = {int(kind)},
          .gold = std::max(0, price),
          .onYes = handler(buy),
          .whyNot = price < 0 ? kindOf(kind).soldOut : 0};
}

void UICommand::askToBuy(CommandKind kind) {
  auto purchase = [kind]() -> std::optional<Offer> {
    Offer offer = offerOf(kind);
    offer.content = TextWords::get(kindOf(kind).question, offer.gold);
    return offer;
  };
  Question::ask(handler(purchase));
}

// ---- the ways to more

void UICommand::showWaysToMore(CommandKind kind) {
  if (int whyNot = offerOf(kind).whyNot) return say(whyNot);
  open<UICommand>("UICommand").fill(kind);
}

UICommand::UICommand(Node& layout) : TopPopup(layout) {
  frame_.setTitle(TextWords::get(519));  // 获取途径
  onTap(find("row2/getBtn"), &UICommand::onGet);
  onTap(find("row3/lookBtn"), &UICommand::showPlayerDetails);
  MsgCenter::addEventListener(AppEvent::PROXY_BUYEVENT_UPDATE, handler(this, &UICommand::closeOnAnswer));
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &UICommand::draw));
}

void UICommand::fill(CommandKind kind) {
  kind_ = kind;
  draw();
}

// The price may have fallen: a new day is cheaper.
void UICommand::draw() {
  priceTxt_.setText(TextWords::get(kindOf(kind_).question, priceOf(kind_)));
  offerOn(find("row1/buyBtn"), this, &UICommand::purchaseOffer);
  getTxt_.setText(TextWords::get(133, TextWords::get(kindOf(kind_).name)));  // 参加活动可免费获得{}
  update();
}

void UICommand::update() {
  const auto& role = proxy<RoleProxy>();
  const Kind& kind = kindOf(kind_);
  bool isFull = role.getRoleAttrValue(kind.attribute) >= kind.most;
  std::string next = TimeUtils::getStandardFormatTimeString8(role.getRemainTimeByPower(kind.attribute));
  if (isFull) next = TextWords::get(135);                                   // 已满
  growTxt_.setText(TextWords::get(134, TextWords::get(kind.name)) + next);  // 下一点{}恢复：
}

void UICommand::onGet() {
  if (ScreenWays::toGifts(GameActivityOpen::FREE_SUPPLIES)) close();
}

void UICommand::showPlayerDetails() {
  ModuleJumpManager::jump(Modules::PersonInfoModule, "PersonInfoDetailsPanel");
  close();
}

// ---- both kinds

void UIBuyEnergy::show(Buttons buttons) { open<UIBuyEnergy>("UIBuyEnergy").fill(buttons); }

UIBuyEnergy::UIBuyEnergy(Node& layout) : TopPopup(layout) {
  frame_.setTitle(TextWords::get(1605));  // 购买体力与讨伐令
  MsgCenter::addEventListener(AppEvent::PROXY_BUYEVENT_UPDATE, handler(this, &UIBuyEnergy::closeOnAnswer));
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &UIBuyEnergy::draw));
}

void UIBuyEnergy::fill(Buttons buttons) {
  buttons_ = buttons;
  draw();
}

void UIBuyEnergy::draw() {
  constexpr int bought = 5;  // by one purchase
  for (CommandKind kind : {CommandKind::ENERGY, CommandKind::CRUSADE_ENERGY}) {
    Node& row = find("row" + std::to_string(int(kind) + 1));
    Text& name = row.find("nameTxt");
    Text& price = row.find("priceTxt");
    UIIcon::on(row.find("icon"))
        .updateData({GamePowerConfig::Resource, kindOf(kind).attribute, bought}, {.isTouchable = false});
    name.setText(TextWords::get(kindOf(kind).name));

    int gold = UICommand::priceOf(kind);
    price.setText(gold < 0 ? "—" : std::to_string(gold));

    Node& button = row.find("buyBtn");
    if (buttons_ == BUTTONS_TO_WAYS) {
      onTap(button, &UIBuyEnergy::onWays, kind);
    } else {
      offerOn(button, this, &UIBuyEnergy::purchaseOffer, kind);
    }
  }
}

void UIBuyEnergy::onWays(CommandKind kind) {
  if (const int whyNot = UICommand::offerOf(kind).whyNot) return say(whyNot);
  UICommand::showWaysToMore(kind);
  close();
}
