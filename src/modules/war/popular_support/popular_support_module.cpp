#include "modules/war/popular_support/popular_support_module.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/animation_config.h"
#include "component/widget/offer_button.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "game/reward_manager.h"
#include "game/words.h"
#include "platform/scene/action.h"

PopularSupportPanel::PopularSupportPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(70103));  // 民心所向
  onTap(find("tipImage"), &PopularSupportPanel::onTips);
  listen(AppEvent::POWER_VALUE_UPDATE, &PopularSupportPanel::updateNums);
  listen(AppEvent::PROXY_SUPPORT_OFFERS, &PopularSupportPanel::onNewGifts);
  listen(AppEvent::PROXY_SUPPORT_TAKEN, &PopularSupportPanel::onGiftTaken);
}

void PopularSupportPanel::onShowHandler() {
  updateNums();
  for (int i = 0; i < int(cards_.size()); ++i) {
    Card& card = cards_[size_t(i)];
    card.root.stopActions();
    card.root.setPosition(card.home);
    card.root.setOpacity(255);
    drawCard(i);
  }
}

void PopularSupportPanel::updateNums() {
  constexpr Color enough{0x1f, 0x1a, 0x17};
  constexpr Color none{0xb2, 0x33, 0x22};
  const auto& role = proxy<RoleProxy>();
  int64_t support = role.getRoleAttrValue(PlayerPowerDefine::POWER_support);

  Text& supportLab = find("counter/currentNumLab");
  supportLab.setText(std::to_string(support));
  supportLab.setColor(support > 0 ? enough : none);
  setText("counter/maxNumLab", "/" + std::to_string(role.getRoleAttrValue(PlayerPowerDefine::POWER_supportLimit)));
  NodeUtils::alignNodeL2R({&find<Node>("counter/labPopular"), &supportLab, &find<Node>("counter/maxNumLab")}, 4);

  auto times = proxy<PopularSupportProxy>().getRefreshTimes();
  offerOn(refreshBtn_, this, &PopularSupportPanel::refreshOffer);
  // 今日免费刷新：{}次 / 刷新需要{}元宝
  setText("refreshTimesLab", times.free > 0 ? TextWords::get(70104, times.free) : TextWords::get(70105, times.cost()));
  setText("describLab", times.offerPrice);  // 每份献礼需要{}点{}
}

void PopularSupportPanel::drawCard(int index) {
  static constexpr const char* grades[] = {"jia", "yi", "bing"};
  const auto& gifts = proxy<PopularSupportProxy>().getInfos();
  Card& card = cards_[size_t(index)];
  card.root.setVisible(index < int(gifts.size()));
  if (index >= int(gifts.size())) return;

  const SupportReward& gift = gifts[size_t(index)];
  offerOn(card.get, this, &PopularSupportPanel::takeGiftOffer, gift.id);
  int grade = gift.quality >= 1 && gift.quality <= 3 ? gift.quality : 1;
  TextureManager::updateImageView(card.grade, "images/popularSupport/" + std::string(grades[grade - 1]) + ".png");

  UIIcon::on(card.icon).updateData(gift.infos);
  auto item = RewardManager::getConfigByPowerAndID(gift.infos.power, gift.infos.typeid_);
  const RichText name(item.name, ColorUtils::getColorByQuality(item.color));
  RichLabel::on(card.name).setString({{name, {"*" + std::to_string(gift.infos.num)}}});
}

// ---- what changes

void PopularSupportPanel::replaceCard(int index, float delay) {
  using namespace POPULARSUPPORT;
  constexpr float distance = 600;
  Card& card = cards_[size_t(index)];
  card.root.stopActions();
  card.root.setPosition(card.home);
  card.root.setOpacity(255);
  card.root.run(act::sequence(
      act::delay(delay), act::together(act::moveBy(MISS_TIME, {distance, 0}), act::fadeOut(MISS_TIME)),
      act::call(handler(this, &PopularSupportPanel::drawCard, index)), act::place(card.home), act::fadeIn(FADE_TIME)));
}

void PopularSupportPanel::onGiftTaken(int index) {
  updateNums();
  replaceCard(index, 0);
}

void PopularSupportPanel::onNewGifts() {
  constexpr float firstDelay = 0.03f;
  updateNums();
  for (int i = 0; i < int(cards_.size()); ++i) replaceCard(i, firstDelay + float(i) * POPULARSUPPORT::INTERVAL_TIME);
}

// ---- what the player does

// A card may still show a gift that is gone. Then take() does nothing.
std::optional<Offer> PopularSupportPanel::takeGiftOffer(int giftId) const {
  bool hasSupport = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_support) > 0;
  return Offer{.key = {giftId},
               .onYes = handler([giftId] { proxy<PopularSupportProxy>().take(giftId); }),
               .whyNot = hasSupport ? 0 : 70102};  // 民心不足
}

std::optional<Offer> PopularSupportPanel::refreshOffer() {
  const int price = proxy<PopularSupportProxy>().getRefreshTimes().cost();
  return Offer{.key = {"offers"},
               .gold = price,
               .content = price > 0 ? TextWords::get(70106, price) : "",  // 是否花费{}元宝刷新献礼？
               .onYes = handler(this, &PopularSupportPanel::refresh)};
}

void PopularSupportPanel::refresh() {
  refreshBtn_.stopActions();
  refreshBtn_.setRotation(0);
  refreshBtn_.run(act::rotateTo(0.5f, 180));
  proxy<PopularSupportProxy>().refresh();
}

void PopularSupportPanel::onTips() {
  constexpr int firstRule = 70107, lastRule = 70111;
  UITip::showTexts(firstRule, lastRule, Words::notice);
}
