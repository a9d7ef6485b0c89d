#include "modules/gear/lottery_equip/lottery_equip_module.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/gear/equip_piece.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/audio_manager.h"
#include "game/modules/gear.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/action.h"
#include "platform/scene/touch_area.h"

namespace {

// When a piece of the best quality is sure to come.
std::string sureText(const EquipLotterInfo& info) {
  return (info.willNum > 0 ? TextWords::get(1803) + std::to_string(info.willNum) : TextWords::get(1802)) +  // 再招 / 本
         TextWords::get(1801);  // 次必得橙色装备
}

}  // namespace

LotteryEquipModule::LotteryEquipModule() {
  showActionType = ModuleShowType::LEFT;
  panels<LotteryEquipPanel>();
}

LotteryEquipPanel::LotteryEquipPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("zhaomu");
  top_.onTouch(handler(this, &LotteryEquipPanel::onTouch));
  onSafeTap(find("draws/leftBtn"), &LotteryEquipPanel::turn, -1);
  onSafeTap(find("draws/rightBtn"), &LotteryEquipPanel::turn, 1);
  onSafeTap(lookBtn_, &LotteryEquipPanel::onLook);
  onSafeTap(exitBtn_, &LotteryEquipPanel::onExit);
  listen(AppEvent::PROXY_LOTTERY_INFOS_CHANGE, &LotteryEquipPanel::refresh);
  listen(AppEvent::PROXY_BUY_LOTTERY, &LotteryEquipPanel::onDrawn);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &LotteryEquipPanel::showGold);
  showResult(false);
}

void LotteryEquipPanel::onShowHandler() {
  showGold();
  refresh();
}

void LotteryEquipPanel::onHideHandler() {
  isFresh_ = true;
  showResult(false);
}

void LotteryEquipPanel::showGold() {
  int64_t held = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold);
  gold_.setText(std::to_string(held));
}

// ---- the kinds

// The player finds the best free draw in front, or else the best kind.
void LotteryEquipPanel::refresh() {
  const auto& infos = proxy<LotteryProxy>();
  if (isFresh_ && infos.getInfo(LotteryProxy::KINDS)) {
    isFresh_ = false;
    kind_ = LotteryProxy::KINDS;
    for (int kind = 1; kind <= LotteryProxy::KINDS; ++kind)
      if (const EquipLotterInfo* info = infos.getInfo(kind); info && info->freeTimes > 0) kind_ = kind;
    placeKinds(0);
  }
  update();
  drawButtons();
}

void LotteryEquipPanel::update() {
  const auto& infos = proxy<LotteryProxy>();
  for (int i = 1; i <= LotteryProxy::KINDS; ++i) {
    const EquipLotterInfo* info = infos.getInfo(i);
    Kind& kind = kinds_[size_t(i) - 1];
    int64_t left = infos.getTimeLeft(i);
    kind.free.setVisible(info);
    kind.sure.setVisible(info && i == LotteryProxy::KINDS);
    if (!info) continue;
    kind.free.setText(info->freeTimes > 0
                          ? TextWords::get(Words::free) + std::to_string(info->freeTimes) + TextWords::get(1819)  // 次
                      : left > 0 ? TimeUtils::getStandardFormatTimeString(left) + TextWords::get(1830)  // 后免费
                                 : TextWords::get(1831));                                               // 暂无免费次数
    kind.sure.setText(sureText(*info));
  }
}

void LotteryEquipPanel::onTouch(const TouchEvent& touch) {
  const int way = touch.swiped(5);
  bool isOver = touch.kind == TouchEvent::Release || touch.kind == TouchEvent::Cancel;
  if (isOver && way != 0) turn(way);
}

void LotteryEquipPanel::turn(int by) {
  constexpr float slide = 0.2f;
  placeKinds(0);     // an earlier turn ends at once
  isFresh_ = false;  // he has chosen before the server has told which draw is free
  turnTo((kind_ - by - 1 + LotteryProxy::KINDS) % LotteryProxy::KINDS + 1, slide);
}

void LotteryEquipPanel::turnTo(int kind, float seconds) {
  kind_ = kind;
  placeKinds(seconds);
  drawButtons();
}

// The last place of the layout is the one in front.
void LotteryEquipPanel::placeKinds(float seconds) {
  constexpr float backScale = 0.65f;
  for (int i = 1; i <= LotteryProxy::KINDS; ++i) {
    size_t at = size_t(i - kind_ + 2 * LotteryProxy::KINDS - 1) % LotteryProxy::KINDS;
    bool isFront = i == kind_;
    Node& card = kinds_[size_t(i) - 1].root;
    card.setZ(isFront);
    const float scale = isFront ? 1 : backScale;
    card.stopActions();
    if (seconds == 0) {
      card.setPosition(places_[at]);
      card.setScale(scale);
    } else {
      card.run(act::together(act::moveTo(seconds, places_[at]), act::scaleTo(seconds, scale)));
    }
  }
}

void LotteryEquipPanel::PriceBtn::show(int cost) {
  price.setVisible(cost > 0);
  num.setText(std::to_string(cost));
}

void LotteryEquipPanel::drawButtons() {
  const EquipLotterInfo* info = proxy<LotteryProxy>().getInfo(kind_);
  bool hasNine = kind_ == LotteryProxy::KINDS;
  for (PriceBtn* nine : {&ten_, &nineAgain_}) {
    nine->btn.setVisible(hasNine);
    nine->show(hasNine && info ? PRIZES * info->cost : 0);
    offerOn(nine->btn, this, &LotteryEquipPanel::draw, LotteryProxy::NINE);
  }
  for (Node* alone : {static_cast<Node*>(&normal_.btn), &normal_.price})
    alone->setX(hasNine ? draws_.width() - ten_.btn.x() : draws_.width() / 2);
  const float aside = (hasNine ? nineAgain_ : ten_).btn.x();  // without the nine, two buttons share the row
  exitBtn_.setX(result_.width() - aside);
  for (Node* again : {static_cast<Node*>(&onceAgain_.btn), &onceAgain_.price})
    again->setX(hasNine ? result_.width() / 2 : aside);
  bool isFree = info && info->freeTimes > 0;
  normal_.btn.setText(TextWords::get(isFree ? Words::free : 1821));  // 招募一次
  for (PriceBtn* one : {&normal_, &onceAgain_}) {
    one->show(isFree || !info ? 0 : info->cost);
    offerOn(one->btn, this, &LotteryEquipPanel::draw, kind_);
  }
  if (!info) return;
  sureTxt_.setVisible(hasNine || isFree);
  // 剩余免费次数：
  sureTxt_.setText(hasNine ? sureText(*info) : TextWords::get(1824) + std::to_string(info->freeTimes));
}

// ---- a draw

std::optional<Offer> LotteryEquipPanel::draw(int type) const {
  bool isNine = type == LotteryProxy::NINE;
  const EquipLotterInfo* info = proxy<LotteryProxy>().getInfo(isNine ? LotteryProxy::KINDS : type);
  if (!info) return {};
  int price = isNine ? PRIZES * info->cost : info->freeTimes > 0 ? 0 : info->cost;
  return Offer{.of = {type},
               .gold = price,
               .isOnlyAboutGold = true,
               .content = TextWords::get(Words::spendGoldToBuy, price),
               .onYes = handler([type] {
                 if (proxy<LotteryProxy>().draw(type)) AudioManager::playEffect("yx_equip");
               })};
}

void LotteryEquipPanel::showResult(bool on) {
  if (!on) reveal_.breakOff();
  draws_.setVisible(!on);
  result_.setVisible(on);
  frame().getCloseBtn().setVisible(!on);
}

Won LotteryEquipPanel::onDrawn(const LotteryDraw& drawn) {
  constexpr float stagger = 0.09f, aloneScale = 1.6f, turnTime = 0.3f;
  constexpr size_t middle = PRIZES / 2;
  if (drawn.equips.empty()) {
    refresh();
    return Won::NOT_SHOWN;
  }
  reveal_.begin(drawn.won());
  result_.stopActions();
  result_.run(act::after(turnTime + stagger * float(drawn.equips.size()), handler(this, [this] { reveal_.end(); })));
  bool isNine = drawn.type == LotteryProxy::NINE;
  turnTo(std::clamp(drawn.type, 1, LotteryProxy::KINDS), 0);  // another kind may be in front; "again" means this one
  for (size_t i = 0; i < prizes_.size(); ++i) {
    bool isUsed = isNine ? i < drawn.equips.size() : i == middle;
    prizes_[i].root.setVisible(isUsed);
    if (!isUsed) continue;
    if (isNine) {
      turnOver(prizes_[i], drawn.equips[i], 1, stagger * float(i));
    } else {
      turnOver(prizes_[i], drawn.equips.back(), aloneScale, 0);
    }
  }
  showResult(true);
  refresh();
  return Won::SHOWN;
}

// A card lies on its face, and is turned to show the prize.
void LotteryEquipPanel::turnOver(Prize& prize, int typeId, float size, float delay) {
  constexpr float halfTurn = 0.15f;
  constexpr int dearQuality = 4;
  auto& icon = UIIcon::on(prize.icon);
  icon.updateData({GamePowerConfig::General, typeId, 1}, {.showNum = false, .effectDelay = (delay + halfTurn) * 1000});
  icon.writeName(prize.name);
  Row row = ConfigDataManager::find(ConfigData::WarriorsConfig, typeId);
  int attribute = row.num("upproperty");
  prize.sign.setVisible(attribute > 0);
  if (attribute > 0) TextureManager::updateImageView(prize.sign, EquipPiece::signOf(attribute));
  prize.face.setVisible(false);
  prize.back.setVisible(true);
  prize.root.stopActions();
  prize.root.setScale(size);
  prize.root.run(act::sequence(act::delay(delay), act::scaleTo(halfTurn, 0, size),
                               act::call(handler(this,
                                                 [&prize, isDear = row.num("quality") >= dearQuality] {
                                                   prize.face.setVisible(true);
                                                   prize.back.setVisible(false);
                                                   if (isDear) {
                                                     Effects::play("rgb-qianghua", prize.root, {.once = true})
                                                         .setPosition(prize.root.width() / 2, prize.root.height() / 2);
                                                   }
                                                 })),
                               act::scaleTo(halfTurn, size, size)));
}

void LotteryEquipPanel::onLook() { GameUi::current().openModule(Modules::EquipModule); }
