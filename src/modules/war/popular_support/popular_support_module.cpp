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
  onHarmlessTap(find("tipImage"), &PopularSupportPanel::onTips);
  listen(AppEvent::POWER_VALUE_UPDATE, &PopularSupportPanel::updateNums);
  listen(AppEvent::PROXY_SUPPORT_OFFERS, &PopularSupportPanel::onOffers);
  listen(AppEvent::PROXY_SUPPORT_TAKEN, &PopularSupportPanel::onTaken);
}

void PopularSupportPanel::onShowHandler() {
  updateNums();
  for (int i = 0; i < int(cards_.size()); ++i) {
    Card& card = cards_[size_t(i)];
    card.root.stopActions();
    card.root.setPosition(card.home);
    card.root.setOpacity(255);
    draw(i);
  }
}

void PopularSupportPanel::updateNums() {
  constexpr Color enough{0x1f, 0x1a, 0x17};
  constexpr Color none{0xb2, 0x33, 0x22};
  const auto& role = proxy<RoleProxy>();
  int64_t support = role.getRoleAttrValue(PlayerPowerDefine::POWER_support);

  Text& now = find("counter/currentNumLab");
  now.setText(std::to_string(support));
  now.setColor(support > 0 ? enough : none);
  setText("counter/maxNumLab", "/" + std::to_string(role.getRoleAttrValue(PlayerPowerDefine::POWER_supportLimit)));
  NodeUtils::alignNodeL2R({&find<Node>("counter/labPopular"), &now, &find<Node>("counter/maxNumLab")}, 4);

  auto times = proxy<PopularSupportProxy>().getRefreshTimes();
  offerOn(refreshBtn_, this, &PopularSupportPanel::newOffers);
  // 今日免费刷新：{}次 / 刷新需要{}元宝
  setText("refreshTimesLab", times.free > 0 ? TextWords::get(70104, times.free) : TextWords::get(70105, times.cost()));
  setText("describLab", times.offerPrice);  // 每份献礼需要{}点{}
}

void PopularSupportPanel::draw(int place) {
  static constexpr const char* grades[] = {"jia", "yi", "bing"};
  const auto& offers = proxy<PopularSupportProxy>().getInfos();
  Card& card = cards_[size_t(place)];
  card.root.setVisible(place < int(offers.size()));
  if (place >= int(offers.size())) return;

  const SupportReward& offer = offers[size_t(place)];
  offerOn(card.get, this, &PopularSupportPanel::giftOffer, offer.id);
  int grade = offer.quality >= 1 && offer.quality <= 3 ? offer.quality : 1;
  TextureManager::updateImageView(card.grade, "images/popularSupport/" + std::string(grades[grade - 1]) + ".png");

  UIIcon::on(card.icon).updateData(offer.infos);
  auto thing = RewardManager::getConfigByPowerAndID(offer.infos.power, offer.infos.typeid_);
  RichLabel::on(card.name).setString(
      {{{thing.name, ColorUtils::getColorByQuality(thing.color)}, {"*" + std::to_string(offer.infos.num)}}});
}

// ---- what changes

void PopularSupportPanel::change(int place, float delay) {
  using namespace POPULARSUPPORT;
  constexpr float way = 600;
  Card& card = cards_[size_t(place)];
  card.root.stopActions();
  card.root.setPosition(card.home);
  card.root.setOpacity(255);
  card.root.run(act::sequence(
      act::delay(delay), act::together(act::moveBy(MISS_TIME, {way, 0}), act::fadeOut(MISS_TIME)),
      act::call(handler(this, &PopularSupportPanel::draw, place)), act::place(card.home), act::fadeIn(FADE_TIME)));
}

void PopularSupportPanel::onTaken(int place) {
  updateNums();
  change(place, 0);
}

void PopularSupportPanel::onOffers() {
  constexpr float firstDelay = 0.03f;
  updateNums();
  for (int i = 0; i < int(cards_.size()); ++i) change(i, firstDelay + float(i) * POPULARSUPPORT::INTERVAL_TIME);
}

// ---- what the player does

// A card may still show a gift that is no longer on offer: take() does nothing then.
std::optional<Offer> PopularSupportPanel::giftOffer(int offer) const {
  bool isSupported = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_support) > 0;
  return Offer{.key = {offer},
               .onYes = handler([offer] { proxy<PopularSupportProxy>().take(offer); }),
               .whyNot = isSupported ? 0 : 70102};  // 民心不足
}

std::optional<Offer> PopularSupportPanel::newOffers() {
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
