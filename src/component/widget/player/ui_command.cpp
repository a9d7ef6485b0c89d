#include "component/widget/player/ui_command.h"

#include "component/screen/press_is_for.h"
#include "component/widget/question.h"
#include "component/widget/trade/ui_recharge.h"
#include "component/widget/ui_icon.h"
#include "framework/time_utils.h"
#include "framework/timer_manager.h"
#include "game/game_ui.h"
#include "game/global_config.h"
#include "game/module_jump_manager.h"
#include "game/modules/player.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"

namespace {

using Power = PlayerPowerDefine;

struct Kind {
  int attribute, most;
  int name, question, soldOut;  // texts
};
constexpr Kind kinds[] = {{Power::POWER_energy, RoleProxy::energyMax, 200103, 507, 562},
                          {Power::POWER_crusadeEnergy, GlobalConfig::maxCrusadeEnergy, 200109, 565, 564}};
const Kind& of(CommandKind kind) { return kinds[int(kind)]; }

}  // namespace

// ---- the purchase

int UICommand::priceOf(CommandKind kind) {
  const auto& role = proxy<RoleProxy>();
  return kind == CommandKind::ENERGY ? role.getEnergyNeedMoney() : role.getCrusadeEnergyNeedMoney();
}
bool UICommand::isSoldOut(CommandKind kind) {
  if (priceOf(kind) >= 0) return false;
  say(of(kind).soldOut);
  return true;
}
void UICommand::buy(CommandKind kind) {
  if (isSoldOut(kind) || !UIRecharge::canPay(priceOf(kind))) return;
  auto& role = proxy<RoleProxy>();
  kind == CommandKind::ENERGY ? role.buyEnergy() : role.buyCrusadeEnergy();
}

void UICommand::confirm(CommandKind kind) {
  // Each purchase makes the next one dearer, a new day makes it cheaper: once the price has risen, this offer is taken.
  auto purchase = [kind, first = priceOf(kind)]() -> std::optional<Offer> {
    int price = priceOf(kind);
    if (price < 0 || price > first) return {};
    return Offer{.of = {int(kind)},
                 .gold = price,
                 .content = TextWords::get(of(kind).question, price),
                 .onYes = handler([kind] { buy(kind); })};
  };
  if (!isSoldOut(kind)) Question::ask(handler(purchase));
}

// ---- the ways to more

void UICommand::ask(CommandKind kind) {
  if (!isSoldOut(kind)) open<UICommand>("UICommand").fill(kind);
}

UICommand::UICommand(Node& layout) : TopPopup(layout) {
  frame.setTitle(TextWords::get(519));
  onTap(find("row1/buyBtn"), &UICommand::onBuy);
  onTap(find("row2/getBtn"), &UICommand::onGet);
  onTap(find("row3/lookBtn"), &UICommand::onLook);
  MsgCenter::addEventListener(AppEvent::PROXY_BUYEVENT_UPDATE, handler(this, &UICommand::close));
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &UICommand::draw));
  TimerManager::add(1000, handler(this, &UICommand::update));
}

void UICommand::fill(CommandKind kind) {
  kind_ = kind;
  draw();
}
// The price may have fallen: a new day is cheaper.
void UICommand::draw() {
  priceTxt.setText(TextWords::get(of(kind_).question, priceOf(kind_)));
  pressIsFor(find("row1/buyBtn"), {.gold = priceOf(kind_)});
  getTxt.setText(TextWords::get(133, TextWords::get(of(kind_).name)));
  update();
}
void UICommand::update() {
  const auto& role = proxy<RoleProxy>();
  const Kind& kind = of(kind_);
  bool isFull = role.getRoleAttrValue(kind.attribute) >= kind.most;
  growTxt.setText(TextWords::get(134, TextWords::get(kind.name)) +
                  (isFull ? TextWords::get(135)
                          : TimeUtils::getStandardFormatTimeString8(role.getRemainTimeByPower(kind.attribute))));
}

void UICommand::onGet() {
  GameUi::current().openModule(activityHall, {GameActivityOpen::FREE_SUPPLIES});
  close();
}
void UICommand::onLook() {
  ModuleJumpManager::jump(Modules::PersonInfoModule, "PersonInfoDetailsPanel");
  close();
}

// ---- both kinds

void UIBuyEnergy::show(bool asks) { open<UIBuyEnergy>("UIBuyEnergy").fill(asks); }

UIBuyEnergy::UIBuyEnergy(Node& layout) : TopPopup(layout) {
  frame.setTitle(TextWords::get(1605));
  MsgCenter::addEventListener(AppEvent::PROXY_BUYEVENT_UPDATE, handler(this, &UIBuyEnergy::close));
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &UIBuyEnergy::draw));
}
void UIBuyEnergy::fill(bool asks) {
  asks_ = asks;
  draw();
}
void UIBuyEnergy::draw() {
  constexpr int atOnce = 5;
  for (CommandKind kind : {CommandKind::ENERGY, CommandKind::CRUSADE_ENERGY}) {
    Node& row = find("row" + std::to_string(int(kind) + 1));
    Text &name = row.find("nameTxt"), &price = row.find("priceTxt");
    UIIcon::on(row.find("icon"))
        .updateData({GamePowerConfig::Resource, of(kind).attribute, atOnce}, {.isTouchable = false});
    name.setText(TextWords::get(of(kind).name));
    int gold = UICommand::priceOf(kind);
    price.setText(gold < 0 ? "—" : std::to_string(gold));
    onTap(row.find("buyBtn"), &UIBuyEnergy::onBuy, kind);
    pressIsFor(row.find("buyBtn"), {.gold = gold});
  }
}
void UIBuyEnergy::onBuy(CommandKind kind) {
  if (!asks_) return UICommand::buy(kind);
  UICommand::ask(kind);
  close();
}
