#include "modules/gear/hero_trea_train/hero_trea_advance_panel.h"

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/widget/gear/treasure_view.h"
#include "component/widget/offer_button.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/scene/action.h"

HeroTreaAdvancePanel::HeroTreaAdvancePanel(const PanelPlace& place) : TreasureTab(place) {
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &HeroTreaAdvancePanel::updateMaterials);
  listen(AppEvent::PROXY_TREASURE_ADVANCE_SUCCESS, &HeroTreaAdvancePanel::advanceSuccess);
}

void HeroTreaAdvancePanel::onShowHandler() {
  endEffects();
  isWishing_ = false;
  step_ = {};
  updateView();
}

HeroTreaAdvancePanel::Step HeroTreaAdvancePanel::step(const TreasureInfo& treasure) const {
  auto [level, wish] = proxy<HeroTreasureProxy>().getSlot(treasure.postId, part());
  return {treasure.id, level, wish, HeroTreasureProxy::getClass(part(), level + 1).num("fullblessing")};
}

// The answer to an attempt and the slot's new state come separately, so what has changed decides what is shown.
void HeroTreaAdvancePanel::updateView() {
  const TreasureInfo* shown = treasure();
  if (!shown) return;
  showTreasure(*shown);
  Step before = std::exchange(step_, step(*shown));
  drawFacts(*shown);
  updateMaterials();

  bool isSame = before.treasure == step_.treasure;
  if (isSame && step_.level > before.level && !isPlaying()) return rise(before);
  if (isSame && step_.level == before.level && step_.wish > before.wish) {
    isWishing_ = true;
    drawStep();
    return playWish();
  }
  if (!isPlaying()) drawStep();
}

// What the next step adds to an attribute stands behind its value.
void HeroTreaAdvancePanel::drawFacts(const TreasureInfo& treasure) {
  TreasureFacts::on(facts_).show(treasure);
  bool isTop = step_.level >= HeroTreasureProxy::TOP_LEVEL;
  const auto& gains = HeroTreasureProxy::getDataFromTreasureBaseConfig(treasure.typeid_).cells<AttrCell>("rate");

  for (size_t i = 0; Node* line = facts_.lookUp("basal" + std::to_string(i + 1)); ++i) {
    Text& value = line->find("valueTxt");
    Text& gain = line->find("gainTxt");
    gain.setVisible(!isTop && i < gains.size());
    if (i < gains.size()) gain.setText("+" + HeroTreasureProxy::handleBasalAttNum(gains[i]));
    NodeUtils::alignNodeL2R({&value, &gain}, 10);
  }

  int shown = std::min(step_.level + 1, HeroTreasureProxy::TOP_LEVEL);
  std::string raised = fmt::format("提升当前洗练属性{}%", HeroTreasureProxy::getClass(part(), shown).num("lvrate"));
  info_.setText(isTop ? raised : "升阶后" + raised + "，祝福值零点清零");
}

void HeroTreaAdvancePanel::updateMaterials() {
  Row next = HeroTreasureProxy::getClass(part(), step_.level + 1);
  offerOn(find("advanceOnceBtn"), this, &HeroTreaAdvancePanel::advanceOffer, false);
  offerOn(find("autoAdvanceBtn"), this, &HeroTreaAdvancePanel::advanceOffer, true);
  materials_.setVisible(bool(next));
  if (!next) return;
  costs_.showCentred(next.cells<RewardItem>("useprops"));
}

void HeroTreaAdvancePanel::drawBar(int wish, int full) {
  wish_ = wish;
  full_ = full;
  if (full > 0) {
    bar_.setProgress(wish, full);
  } else {
    bar_.setPercent(0);
  }
  setText("wishBar/num", full > 0 ? fmt::format("{}/{}", wish, full) : "");
}

void HeroTreaAdvancePanel::drawStep() {
  drawBar(step_.wish, step_.full);
  fullImg_.setVisible(step_.level >= HeroTreasureProxy::TOP_LEVEL);
}

// ---- effects

// The bar counts up to what the attempts have brought; then the treasure flares up.
void HeroTreaAdvancePanel::rise(const Step& from) {
  drawBar(from.wish, from.full);
  int perAttempt = HeroTreasureProxy::getClass(part(), from.level + 1).num("fallrate");
  left_ = std::min(perAttempt * attempts_, from.full - from.wish);
  queueEffect(handler(this, &HeroTreaAdvancePanel::countUp));
}

void HeroTreaAdvancePanel::countUp() {
  constexpr float timePerPoint = 0.02f;  // s
  auto draw = handler(this, [this](float wish) { drawBar(int(wish), full_); });
  bar_.run(act::sequence(act::change(timePerPoint * float(left_), float(wish_), float(wish_ + left_), draw),
                         act::call(handler(this, &HeroTreaAdvancePanel::onCountedUp))));
}

void HeroTreaAdvancePanel::onCountedUp() {
  playWish();
  playLast(part() == 0 ? "rgb-bj-jinjiejian" : "rgb-bj-jinjiema");
}

void HeroTreaAdvancePanel::onEffectsEnded() {
  bar_.stopActions();
  drawStep();
}

void HeroTreaAdvancePanel::playWish() {
  constexpr float height = 0.45f;
  Effects::play("rgb-bj-jinjiezhufu", bar_,
                {.once = true, .onComplete = handler(this, &HeroTreaAdvancePanel::onWished)})
      .setPosition(full_ > 0 ? bar_.width() * float(wish_) / float(full_) : 0, bar_.height() * height);
}

std::optional<Offer> HeroTreaAdvancePanel::advanceOffer(bool goesOn) const {
  const TreasureInfo* shown = treasure();
  if (!shown) return {};
  const int level = step(*shown).level;
  auto costs = HeroTreasureProxy::getClass(part(), level + 1).cells<RewardItem>("useprops");
  if (goesOn)  // it may take all that he has
    for (RewardItem& cost : costs) cost.num = proxy<RoleProxy>().getRolePowerValue(cost);

  return Offer{.key = {shown->id, goesOn},
               .level = level,
               .costs = costs,
               .areCostsOnPage = true,  // the panel tells what each try costs
               .onYes = handler([post = shown->postId, part = part(), goesOn] {
                 proxy<HeroProxy>().advanceTreasure(post, part, goesOn);
               }),
               .whyNot = isWishing_ || isPlaying() ? 3823 : 0};  // 正在进阶，请稍候
}
