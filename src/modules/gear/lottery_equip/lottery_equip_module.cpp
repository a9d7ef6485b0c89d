#include "modules/gear/lottery_equip/lottery_equip_module.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/gear/equip_piece.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "framework/nth.h"
#include "framework/time_utils.h"
#include "game/audio_manager.h"
#include "game/modules/gear.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/action.h"
#include "platform/scene/touch_area.h"

namespace {

int kindOf(int type) { return std::clamp(type, 1, LotteryProxy::KINDS); }  // NINE is of the last kind

// When a piece of the best quality is sure to come.
std::string sureText(const EquipLotterInfo& info) {
  const std::string sure = TextWords::get(1801);                      // 次必得橙色装备
  if (info.willNum <= 0) return TextWords::get(1802) + sure;          // 本
  return TextWords::get(1803) + std::to_string(info.willNum) + sure;  // 再招
}

// `secondsLeft`: until the next free draw.
std::string freeText(const EquipLotterInfo& info, int64_t secondsLeft) {
  if (info.freeTimes > 0)
    return TextWords::get(Words::free) + std::to_string(info.freeTimes) + TextWords::get(1819);            // 次
  if (secondsLeft > 0) return TimeUtils::getStandardFormatTimeString(secondsLeft) + TextWords::get(1830);  // 后免费
  return TextWords::get(1831);  // 暂无免费次数
}

}  // namespace

LotteryEquipModule::LotteryEquipModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<LotteryEquipPanel>();
}

LotteryEquipPanel::LotteryEquipPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("zhaomu");
  cardArea_.onTouch(handler(this, &LotteryEquipPanel::onTouch));
  onTap(find("draws/leftBtn"), &LotteryEquipPanel::turnBy, -1);
  onTap(find("draws/rightBtn"), &LotteryEquipPanel::turnBy, 1);
  onTap(lookBtn_, &LotteryEquipPanel::openEquipment);
  onTap(exitBtn_, &LotteryEquipPanel::onExit);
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
  isKindChosen_ = false;
  showResult(false);
}

void LotteryEquipPanel::showGold() {
  int64_t ownedGold = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold);
  gold_.setText(std::to_string(ownedGold));
}

// ---- the kinds

// The player finds the best free draw in front, or else the best kind.
void LotteryEquipPanel::refresh() {
  const auto& infos = proxy<LotteryProxy>();
  if (!isKindChosen_ && infos.getInfo(LotteryProxy::KINDS)) {
    isKindChosen_ = true;
    kind_ = LotteryProxy::KINDS;
    for (int kind = 1; kind <= LotteryProxy::KINDS; ++kind) {
      const EquipLotterInfo* info = infos.getInfo(kind);
      if (info && info->freeTimes > 0) kind_ = kind;
    }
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
    kind.free.setVisible(info);
    kind.sure.setVisible(info && i == LotteryProxy::KINDS);
    if (!info) continue;

    kind.free.setText(freeText(*info, infos.getTimeLeft(i)));
    kind.sure.setText(sureText(*info));
  }
}

void LotteryEquipPanel::onTouch(const TouchEvent& touch) {
  constexpr float leastSwipe = 5;
  const int direction = touch.swipeDirection(leastSwipe);
  if (touch.isOver() && direction != 0) turnBy(direction);
}

void LotteryEquipPanel::turnBy(int direction) {
  constexpr float slideTime = 0.2f;
  placeKinds(0);         // an earlier turn ends at once
  isKindChosen_ = true;  // the server may not have told yet which draw is free
  turnTo(inRing(kind_ - direction, LotteryProxy::KINDS), slideTime);
}

void LotteryEquipPanel::turnTo(int kind, float seconds) {
  kind_ = kind;
  placeKinds(seconds);
  drawButtons();
}

void LotteryEquipPanel::placeKinds(float seconds) {
  constexpr float backScale = 0.65f;
  constexpr int frontPlace = LotteryProxy::KINDS - 1;  // the last one of the layout
  for (int kind = 1; kind <= LotteryProxy::KINDS; ++kind) {
    const Vec2 place = places_[size_t(wrapped(frontPlace + kind - kind_, LotteryProxy::KINDS))];
    const bool isFront = kind == kind_;
    Node& card = kinds_[size_t(kind) - 1].root;
    card.setZ(isFront);
    const float scale = isFront ? 1 : backScale;

    card.stopActions();
    if (seconds == 0) {
      card.setPosition(place);
      card.setScale(scale);
    } else {
      card.run(act::together(act::moveTo(seconds, place), act::scaleTo(seconds, scale)));
    }
  }
}

void LotteryEquipPanel::PriceBtn::show(int gold) {
  price.setVisible(gold > 0);
  num.setText(std::to_string(gold));
}

void LotteryEquipPanel::drawButtons() {
  const EquipLotterInfo* info = proxy<LotteryProxy>().getInfo(kind_);
  bool hasNine = kind_ == LotteryProxy::KINDS;
  placeButtons(hasNine);

  for (PriceBtn* button : {&nine_, &nineAgain_}) {
    button->btn.setVisible(hasNine);
    button->show(hasNine && info ? PRIZES * info->cost : 0);
    offerOn(button->btn, this, &LotteryEquipPanel::drawOffer, LotteryProxy::NINE);
  }

  bool isFree = info && info->freeTimes > 0;
  once_.btn.setText(TextWords::get(isFree ? Words::free : 1821));  // 招募一次
  for (PriceBtn* button : {&once_, &onceAgain_}) {
    button->show(isFree || !info ? 0 : info->cost);
    offerOn(button->btn, this, &LotteryEquipPanel::drawOffer, kind_);
  }

  if (!info) return;
  sureTxt_.setVisible(hasNine || isFree);
  // 剩余免费次数：
  sureTxt_.setText(hasNine ? sureText(*info) : TextWords::get(1824) + std::to_string(info->freeTimes));
}

// Without the nine draws, the single one stands alone, and shares the row below its result with the exit.
void LotteryEquipPanel::placeButtons(bool hasNine) {
  auto place = [](PriceBtn& button, float x) {
    button.btn.setX(x);
    button.price.setX(x);
  };
  const float right = nine_.btn.x();
  place(once_, hasNine ? draws_.width() - right : draws_.width() / 2);
  place(onceAgain_, hasNine ? result_.width() / 2 : right);
  exitBtn_.setX(result_.width() - (hasNine ? nineAgain_.btn.x() : right));
}

// ---- a draw

std::optional<Offer> LotteryEquipPanel::drawOffer(int type) const {
  bool isNine = type == LotteryProxy::NINE;
  const EquipLotterInfo* info = proxy<LotteryProxy>().getInfo(kindOf(type));
  if (!info) return {};

  const bool isFree = !isNine && info->freeTimes > 0;
  const int draws = isNine ? PRIZES : 1;
  const int price = isFree ? 0 : info->cost * draws;
  return Offer{.key = {type},
               .gold = price,
               .isOnlyAboutGold = true,
               .content = TextWords::get(Words::spendGoldToBuy, price),
               .onYes = handler([type] {
                 const bool isSent = proxy<LotteryProxy>().draw(type);
                 if (isSent) AudioManager::playEffect("yx_equip");
               })};
}

void LotteryEquipPanel::showResult(bool isShown) {
  if (!isShown) reveal_.breakOff();
  draws_.setVisible(!isShown);
  result_.setVisible(isShown);
  frame().getCloseBtn().setVisible(!isShown);
}

WinningsShown LotteryEquipPanel::onDrawn(const LotteryDraw& drawn) {
  constexpr float stagger = 0.09f, aloneScale = 1.6f, turnTime = 0.3f;
  constexpr size_t middle = PRIZES / 2;
  if (drawn.equips.empty()) {  // a damaged answer
    refresh();
    return WinningsShown::NO;
  }

  reveal_.begin(drawn.won());
  const float revealTime = turnTime + stagger * float(drawn.equips.size());
  result_.stopActions();
  result_.run(act::after(revealTime, handler(this, [this] { reveal_.end(); })));

  bool isNine = drawn.type == LotteryProxy::NINE;
  turnTo(kindOf(drawn.type), 0);  // another kind may be in front, but the buttons below the result repeat this draw
  for (size_t i = 0; i < prizes_.size(); ++i) {
    bool isUsed = isNine ? i < drawn.equips.size() : i == middle;
    prizes_[i].root.setVisible(isUsed);
    if (!isUsed) continue;
    if (isNine) {
      revealPrize(prizes_[i], drawn.equips[i], 1, stagger * float(i));
    } else {
      revealPrize(prizes_[i], drawn.equips.back(), aloneScale, 0);  // the game shows the last one, should there be more
    }
  }

  showResult(true);
  refresh();
  return WinningsShown::YES;
}

// A card lies on its face, and is turned to show the prize.
void LotteryEquipPanel::revealPrize(Prize& prize, int typeId, float size, float delay) {
  constexpr float halfTurn = 0.15f;
  constexpr int dearQuality = 4;
  UIIcon::on(prize.icon)
      .updateWithName({GamePowerConfig::General, typeId, 1}, prize.name,
                      {.showNum = false, .effectDelay = (delay + halfTurn) * 1000});

  Row row = ConfigDataManager::find(ConfigData::WarriorsConfig, typeId);
  int attribute = row.num("upproperty");
  prize.sign.setVisible(attribute > 0);
  if (attribute > 0) TextureManager::updateImageView(prize.sign, EquipPiece::signOf(attribute));

  prize.face.setVisible(false);
  prize.back.setVisible(true);
  prize.root.stopActions();
  prize.root.setScale(size);

  const bool isDear = row.num("quality") >= dearQuality;
  auto showFace = [&prize, isDear] {
    prize.face.setVisible(true);
    prize.back.setVisible(false);
    if (!isDear) return;
    Effects::playInMiddle("rgb-qianghua", prize.root, {.once = true});
  };
  prize.root.run(act::sequence(act::delay(delay), act::scaleTo(halfTurn, 0, size), act::call(handler(this, showFace)),
                               act::scaleTo(halfTurn, size, size)));
}

void LotteryEquipPanel::openEquipment() { GameUi::current().openModule(Modules::EquipModule); }
