#include "modules/gear/consigliere/advanced_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/widget/gear/adviser_card.h"
#include "component/widget/offer_button.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/trade/item_prices.h"
#include "game/text_words.h"
#include "game/words.h"

static std::vector<RewardItem> nextStarCosts(const AdviserInfo& adviser) {
  return ConsigliereProxy::getLvData(adviser.typeId, adviser.lv + 1).cells<RewardItem>("itemneed");
}

AdvancedPanel::AdvancedPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(Words::raiseStar));
  listen(AppEvent::PROXY_GET_CONINFO, &AdvancedPanel::onLevelUpSuccess);
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &AdvancedPanel::draw);  // the items for a star may be there now
}

void AdvancedPanel::setSubject(Id id) {
  adviserId_ = id;
  const AdviserInfo* adviser = proxy<ConsigliereProxy>().getInfoById(id);
  shownStars_ = adviser ? adviser->lv : 0;
  draw();
}

void AdvancedPanel::draw() {
  const AdviserInfo* adviser = proxy<ConsigliereProxy>().getInfoById(adviserId_);
  if (!adviser) return;
  drawSide("now", *adviser, adviser->lv);
  drawSide("next", *adviser, adviser->lv + 1);

  const auto price = nextStarCosts(*adviser);
  const auto missing = costs_.showCentred(price);
  bool canBuyMissing = ItemPrices::areSold(missing);
  starUpBtn_.setText(TextWords::get(!missing.empty() && canBuyMissing ? 270027 : Words::raiseStar));  // 购买并升星
  NodeUtils::setEnable(starUpBtn_, canBuyMissing);
  offerOn(starUpBtn_, this, &AdvancedPanel::nextStarOffer);
}

void AdvancedPanel::drawSide(const char* side, const AdviserInfo& adviser, int stars) {
  constexpr size_t skillsShown = 2;
  Node& place = find(side);
  AdviserCard::on(place.find("card")).show({.typeId = adviser.typeId, .stars = stars, .showSkills = false});
  Row level = ConsigliereProxy::getLvDataOrBase(adviser.typeId, stars);
  AdviserFacts::on(place.find("facts")).show(level);

  auto skills = AdviserSkill::of(level);
  std::string names;
  for (size_t i = 0; i < std::min(skillsShown, skills.size()); ++i) names += (i > 0 ? "　" : "") + skills[i].name;
  setText(std::string(side) + "/skillTxt", names);
}

// Called after any change of the advisers. Once this one has his last star, there is no next one to show.
void AdvancedPanel::onLevelUpSuccess() {
  const AdviserInfo* adviser = proxy<ConsigliereProxy>().getInfoById(adviserId_);
  if (!adviser || adviser->lv >= ConsigliereProxy::MOST_STARS) return hide();
  bool hasRisen = adviser->lv > shownStars_;
  shownStars_ = adviser->lv;
  if (hasRisen) Effects::play("rgb-jsf-shengxin", find("now/light"), {.once = true});
  draw();
}

std::optional<Offer> AdvancedPanel::nextStarOffer() {
  const AdviserInfo* adviser = proxy<ConsigliereProxy>().getInfoById(adviserId_);
  if (!adviser) return {};
  // The next star also takes other goods. With the stars in `key`, a tap that was meant for one doesn't pay the next.
  return Offer{
      .key = {adviserId_, adviser->lv}, .costs = nextStarCosts(*adviser), .onYes = handler(this, &AdvancedPanel::pay)};
}

void AdvancedPanel::pay() {
  if (proxy<ConsigliereProxy>().mayRequestOrSay())
    UIPayPanel::buyMissingAndPay(module(), handler(this, &AdvancedPanel::payOffer));
}

std::optional<PayOffer> AdvancedPanel::payOffer() const {
  const AdviserInfo* adviser = proxy<ConsigliereProxy>().getInfoById(adviserId_);
  if (!adviser || adviser->lv >= ConsigliereProxy::MOST_STARS) return {};
  auto raise = [id = adviserId_] { return proxy<ConsigliereProxy>().starUp(id); };
  return PayOffer{.key = {adviserId_, adviser->lv}, .costs = nextStarCosts(*adviser), .onYes = handler(raise)};
}
