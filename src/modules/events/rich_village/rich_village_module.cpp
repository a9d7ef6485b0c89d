#include "modules/events/rich_village/rich_village_module.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/audio_manager.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/reward_manager.h"
#include "game/rich_village.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/scene/touch_area.h"

namespace {

constexpr int kTopFace = 6;  // of a die: the one that wins

int64_t ownedCount(const RewardItem& item) { return proxy<RoleProxy>().getRolePowerValue(item); }

std::string sixesText(int sixes) { return TextWords::get(540047 + sixes); }  // 1个 ... 6个

// What this many sixes win, with its number.
std::string prizeText(int activityId, int sixes) {
  const RewardItem prize = proxy<RichManorProxy>().getPrize(activityId, sixes);
  return fmt::format("{} ×{}", RewardManager::getRewardConfig(prize).shown.name, prize.num);
}

// All numbers of sixes win the same item, only more or less of it. It pays for the goods on the other tab; this shows
// how many the player has.
void showPrizeItem(Node& place, int activityId) {
  RewardItem prize = proxy<RichManorProxy>().getPrize(activityId, 1);
  place.setVisible(prize.power != 0);
  if (prize.power == 0) return;
  prize.num = ownedCount(prize);
  UIIcon::on(place.find("icon")).updateData(prize, {.showNum = false});
  Text& num = place.find("numTxt");
  num.setText(fmt::format("{} {}", RewardManager::getRewardConfig(prize).shown.name, prize.num));
}

}  // namespace

RichPowerfulVillagePanel::RichPowerfulVillagePanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("fuguihaozhuang");
  tabs_.add<OpenningPanel>(TextWords::get(540030));  // 掷骰
  tabs_.add<ExchangePanel>(TextWords::get(Words::exchange));
  tabs_.condition = handler(this, &RichPowerfulVillagePanel::onTab);
}

bool RichPowerfulVillagePanel::onTab(std::string_view panel) {
  if (panel != ExchangePanel::NAME) return true;
  const bool areDiceRolling = module().callIfShown(&OpenningPanel::isRolling).value_or(false);
  if (areDiceRolling) say(540054);  // 请等待骰子落定
  return !areDiceRolling;
}

// ---- the dice

OpenningPanel::OpenningPanel(const PanelPlace& place) : ActivityPanel(place) {
  onGuardedTap(takeBtn_, &OpenningPanel::onTake);
  onTap(find("head/infoBtn"), &OpenningPanel::onInfo);
  Effects::play("rgb-fghz-zhongdi", find("table/base"));
  for (Die& die : dice_) Effects::play("shared/pulse", die.glow);
  listen(AppEvent::PROXY_RICH_POWERFUL_UPDATE, &OpenningPanel::updatePanel);
  listen(AppEvent::PROXY_RICH_POWERFUL_COMFIRM_RESP, &OpenningPanel::onTaken);
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &OpenningPanel::updateNumbers);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &OpenningPanel::updateNumbers);
}

void OpenningPanel::onShowHandler() {
  getPanelRoot().stopActions();
  isRolling_ = false;
  cupEffect_.removeChildren();
  cup_.setVisible(true);
  for (Die& die : dice_) {
    die.flight.removeChildren();
    die.face.setVisible(true);
    die.shownFace = 0;
  }

  if (activity()) setText("times/infoTxt", activity()->info);
  showPeriodToLastMinute("times/timeTxt");
  showPrizes();
  updatePanel();
}

void OpenningPanel::showPrizes() {
  for (int i = 0; i < DICE; ++i) {
    RewardItem prize = proxy<RichManorProxy>().getPrize(activityId(), i + 1);
    if (prize.power != 0) UIIcon::on(prizes_[size_t(i)].icon).updateData(prize);
    prizes_[size_t(i)].num.setText(sixesText(i + 1));
  }
}

// While the dice roll, nobody knows what they will show.
void OpenningPanel::updatePanel() {
  updateNumbers();
  if (isRolling_) return;

  const RichPowerVillageInfo& round = proxy<RichManorProxy>().recordOf(activityId());
  int sixes = round.sixes();

  for (size_t i = 0; i < dice_.size(); ++i) {
    Die& die = dice_[i];
    int face = drawFace(int(i));
    die.shownFace = round.isThrown() ? face : 0;
    if (die.shownFace == kTopFace) {
      shine(die);
    } else {
      die.glow.setVisible(false);
    }
  }
  for (int i = 0; i < DICE; ++i) prizes_[size_t(i)].frame.setVisible(sixes == i + 1);

  bool canRoll = !round.isThrown() || (round.changeTimes > 0 && sixes < DICE);
  // 再掷 ({}) / 掷骰
  rollBtn_.setText(round.isThrown() ? TextWords::get(540055, round.changeTimes) : TextWords::get(540030));
  rollBtn_.setVisible(canRoll);
  price_.setVisible(canRoll);
  takeBtn_.setVisible(round.isThrown());

  const bool hasWon = sixes > 0;
  takeBtn_.setText(TextWords::get(hasWon ? 230144 : 540056));  // 领取奖励 / 结束本轮
  takeBtn_.dropPressIfChanged({.key = {round.changeTimes, sixes}});
  placeButtons();

  setText("prizeTxt", hasWon ? TextWords::get(540033, prizeText(activityId(), sixes)) : "");  // 可获得：{}
}

// A button that is alone stands in the middle.
void OpenningPanel::placeButtons() {
  constexpr float middle = 320, aside = 130;
  float offset = rollBtn_.isVisible() && takeBtn_.isVisible() ? aside : 0;
  rollBtn_.setX(middle - offset);
  price_.setX(middle - offset);
  takeBtn_.setX(middle + offset);
}

void OpenningPanel::updateNumbers() {
  const auto& manor = proxy<RichManorProxy>();
  RewardItem material = manor.getPriceOfFirstThrow(activityId());  // later throws cost more of the same
  RewardItem cost = manor.getPriceOfNextThrow(activityId());
  setText("head/goldTxt", std::to_string(proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold)));
  if (material.power == 0) return;
  material.num = ownedCount(material);
  UIIcon::on(find("head/item")).updateData(material, {.showNum = false});
  setText("head/itemTxt", std::to_string(material.num));
  showPrizeItem(find("head/prize"), activityId());
  if (cost.power == 0 || isRolling_) return;  // no throw is left, or the last one isn't seen yet

  const int64_t gold = nextThrowOffer()->gold;
  find("price/gold")->setVisible(gold > 0);
  find("price/item")->setVisible(gold == 0);
  UIIcon::on(find("price/item")).updateData({cost.power, cost.typeid_, 1}, {.showNum = false, .isTouchable = false});
  setText("price/numTxt", std::to_string(gold > 0 ? gold : cost.num));
  offerOn(rollBtn_, &OpenningPanel::nextThrowOffer);
}

std::optional<Offer> OpenningPanel::nextThrowOffer() {
  const auto& manor = proxy<RichManorProxy>();
  const RichPowerVillageInfo& round = manor.recordOf(activityId());
  RewardItem cost = manor.getPriceOfNextThrow(activityId());
  if (cost.power == 0 && !isRolling_) return {};  // while the last throw rolls, `whyNot` answers taps

  // Gold stands in for what the player lacks: `priceChange` is what one missing item costs.
  int64_t missing = std::max<int64_t>(0, cost.num - ownedCount(cost));
  int64_t gold = missing * manor.getRules(activityId()).num("priceChange");
  const int question = round.isThrown() ? 540036 : 540040;  // 道具不足，是否花费{}元宝再掷一次？ / …掷骰？

  return Offer{.key = {round.isThrown(), cost.typeid_},
               .level = round.changeTimes,
               .gold = gold,
               .costs = {{cost.power, cost.typeid_, cost.num - missing}},
               .content = gold > 0 ? TextWords::get(question, gold) : "",
               .onYes = handler(this, &OpenningPanel::roll),
               .checksGoldFirst = true,
               .whyNot = isRolling_ ? 540039 : 0};  // 骰子正在滚动，请稍候
}

void OpenningPanel::roll() {
  if (isRolling_) return;
  const bool isAsked = proxy<RichManorProxy>().roll(activityId());
  if (!isAsked) return;

  isRolling_ = true;
  for (int i = 0; i < DICE; ++i) {
    Die& die = dice_[size_t(i)];
    if (die.shownFace == kTopFace) continue;
    die.face.setVisible(false);
    fly("rgb-fghz-in", i);
  }
  setText("prizeTxt", "");
  shake();
}

void OpenningPanel::shake() {
  cup_.setVisible(false);
  AudioManager::playEffect("yx03");
  Effects::play("rgb-fghz-zhong", cupEffect_, {.once = true, .onComplete = handler(this, &OpenningPanel::onShaken)});
}

// The cup is shaken until the server has said what lies beneath it.
void OpenningPanel::onShaken() {
  constexpr float landingTime = 0.9f;
  if (proxy<RichManorProxy>().isRequesting()) return shake();

  cup_.setVisible(true);
  for (int i = 0; i < DICE; ++i) {
    if (dice_[size_t(i)].face.isVisible()) continue;
    drawFace(i);
    fly("rgb-fghz-out", i, handler(this, &OpenningPanel::land, i));
  }

  after(landingTime, handler(this, [this] {
          isRolling_ = false;
          updatePanel();
        }));
}

int OpenningPanel::drawFace(int dieIndex) {
  const auto& faces = proxy<RichManorProxy>().recordOf(activityId()).diceInfo;
  int face = dieIndex < int(faces.size()) ? std::clamp(faces[size_t(dieIndex)], 1, kTopFace) : dieIndex + 1;
  TextureManager::updateImageView(dice_[size_t(dieIndex)].face,
                                  fmt::format("images/richPowerfulVillage/dice_{}.png", face));
  return face;
}

// A die flies with the face that it shows on the table: one that lay down and then changed would look like a cheat.
void OpenningPanel::fly(std::string_view direction, int dieIndex, const Handler<void()>& onLanded) {
  Die& die = dice_[size_t(dieIndex)];
  const std::string effect = fmt::format("{}{}", direction, char('a' + dieIndex));  // each die has its own
  Sprite& flying = Effects::play(effect, die.flight, {.once = true, .onComplete = onLanded}).find("die");
  flying.setFrame(die.face.frame());
}

void OpenningPanel::land(int dieIndex) {
  Die& die = dice_[size_t(dieIndex)];
  die.face.setVisible(true);
  if (drawFace(dieIndex) != kTopFace) return;
  AudioManager::playEffect("yx_PutStar");
  shine(die);
}

// A six bursts into light when it is first seen.
void OpenningPanel::shine(Die& die) {
  if (die.glow.isVisible()) return;
  die.glow.setVisible(true);
  Effects::play("rpg-zp-hq", die.flight, {.once = true});
}

void OpenningPanel::onTake() {
  if (isRolling_) return say(540054);  // 请等待骰子落定
  proxy<RichManorProxy>().take(activityId());
}

void OpenningPanel::onTaken() { Effects::play("rgb-fghz-caidou", find("table/base"), {.once = true}); }

void OpenningPanel::onInfo() {
  RichLabelLines lines;
  auto add = [&](std::string text) {
    lines.push_back({{std::move(text), ColorUtils::tipSize20, ColorUtils::commonColor::MiaoShu}});
  };

  const RewardItem cost = proxy<RichManorProxy>().getPriceOfFirstThrow(activityId());
  add(TextWords::get(540042, RewardManager::getRewardConfig(cost).shown.name));  // 1、每次掷骰需要消耗{}
  add(TextWords::get(540043));                                                   // 2、掷出六点的骰子将会保留
  add(TextWords::get(540044));  // 3、其余骰子最多可再掷3次，花费逐次增加
  add(TextWords::get(540045));  // 4、随时可以领取奖励，结束本轮
  add(TextWords::get(540046));  // 5、道具不足时，可用元宝代替

  for (int sixes = 1; sixes <= DICE; ++sixes)
    add(TextWords::get(540047, sixesText(sixes), prizeText(activityId(), sixes)));  // {}六点：{}
  UITip::show(lines);
}

// ---- what the prizes buy

void ExchangePanel::updateList() {
  showPrizeItem(find("prize"), activityId());
  const int exchangeId = proxy<RichManorProxy>().getRules(activityId()).num("exchangeID");
  fillRows(find("list"), RichManor::getRichManorChangeInfo(exchangeId), &ExchangePanel::drawGoods);
}

void ExchangePanel::drawGoods(Goods& offer, const Row& row) {
  const auto& goods = row.cells<RewardItem>("item");
  const auto& costs = row.cells<RewardItem>("itemCost");
  if (goods.empty() || costs.empty()) return;

  int limit = row.num("exchangeLimit");
  int id = row.num("ID");
  int timesExchanged = proxy<RichManorProxy>().getExchanged(activityId(), id);

  UIIcon::on(offer.icon).updateWithName(goods[0], offer.name);
  offer.info.setText(RewardManager::getRewardConfig(goods[0]).shown.row.text("info", ""));
  UIIcon::on(offer.cost)
      .updateData(costs[0], {.num = ComponentUtils::ownedOfNeeded(ownedCount(costs[0]), costs[0].num)});
  offer.limit.setText(limit > 0 ? TextWords::get(540057, timesExchanged, limit) : "");  // 已兑换 {}/{}
  offerAlsoAfterEndOn(offer.button, &ExchangePanel::exchangeOffer, id);
}

std::optional<Offer> ExchangePanel::exchangeOffer(int id) const {
  Row row = ConfigDataManager::find(ConfigData::RichManorChangeConfig, id);
  int limit = row.num("exchangeLimit");
  int timesExchanged = proxy<RichManorProxy>().getExchanged(activityId(), id);
  return Offer{.key = {id},
               .level = timesExchanged,
               .costs = row.cells<RewardItem>("itemCost"),
               .onYes = handler([activity = activityId(), id] { proxy<RichManorProxy>().exchange(activity, id); }),
               .whyNot = limit > 0 && timesExchanged >= limit ? 460007 : 0};  // 兑换次数已用完
}
