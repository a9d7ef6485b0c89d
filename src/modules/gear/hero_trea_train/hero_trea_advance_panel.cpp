#include "modules/gear/hero_trea_train/hero_trea_advance_panel.h"

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/widget/gear/treasure_view.h"
#include "component/widget/offer_button.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "platform/scene/action.h"

HeroTreaAdvancePanel::HeroTreaAdvancePanel(const PanelPlace& place) : TreasureTab(place) {
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &HeroTreaAdvancePanel::updateMaterials);
  listen(AppEvent::PROXY_TREASURE_ADVANCE_SUCCESS, &HeroTreaAdvancePanel::advanceSuccess);
}

void HeroTreaAdvancePanel::onShowHandler() {
  endEffects();
  isWishLightOn_ = false;
  slot_ = {};
  updateView();
}

HeroTreaAdvancePanel::SlotState HeroTreaAdvancePanel::getSlotState(const TreasureInfo& treasure) const {
  auto [level, wish] = proxy<HeroTreasureProxy>().getSlot(treasure.postId, part());
  return {treasure.id, level, wish, HeroTreasureProxy::getSlotRow(part(), level + 1).num("fullblessing")};
}

// The answer to an attempt and the slot's new state come separately, so what has changed decides what is shown.
void HeroTreaAdvancePanel::updateView() {
  const TreasureInfo* treasure = getTreasure();
  if (!treasure) return;
  showTreasure(*treasure);
  const SlotState former = slot_;
  slot_ = getSlotState(*treasure);
  drawFacts(*treasure);
  updateMaterials();

  const bool isSame = slot_.treasureId == former.treasureId;
  if (isSame && slot_.level > former.level && !isPlaying()) return showRise(former);
  if (isSame && slot_.level == former.level && slot_.wish > former.wish) {
    isWishLightOn_ = true;
    drawSlot();
    return playWishLight();
  }
  if (!isPlaying()) drawSlot();
}

// What the next step adds to an attribute stands behind its value.
void HeroTreaAdvancePanel::drawFacts(const TreasureInfo& treasure) {
  TreasureFacts::on(facts_).show(treasure);
  bool isTop = slot_.level >= HeroTreasureProxy::TOP_LEVEL;
  const auto& gains = HeroTreasureProxy::getDataFromTreasureBaseConfig(treasure.typeid_).cells<AttrCell>("rate");

  for (size_t i = 0; Node* line = facts_.lookUp("basal" + std::to_string(i + 1)); ++i) {
    Text& value = line->find("valueTxt");
    Text& gain = line->find("gainTxt");
    gain.setVisible(!isTop && i < gains.size());
    if (i < gains.size()) gain.setText("+" + HeroTreasureProxy::handleBasalAttNum(gains[i]));
    NodeUtils::alignNodeL2R({&value, &gain}, 10);
  }

  const int level = std::min(slot_.level + 1, HeroTreasureProxy::TOP_LEVEL);
  const int bonus = HeroTreasureProxy::getSlotRow(part(), level).num("lvrate");
  // 提升当前洗练属性{}% / 升阶后提升当前洗练属性{}%，祝福值零点清零
  info_.setText(TextWords::get(isTop ? 3824 : 3825, bonus));
}

void HeroTreaAdvancePanel::updateMaterials() {
  Row next = HeroTreasureProxy::getSlotRow(part(), slot_.level + 1);
  offerOn(find("advanceOnceBtn"), this, &HeroTreaAdvancePanel::advanceOffer, false);
  offerOn(find("autoAdvanceBtn"), this, &HeroTreaAdvancePanel::advanceOffer, true);
  materials_.setVisible(bool(next));
  if (!next) return;
  costs_.showCentred(next.cells<RewardItem>("useprops"));
}

void HeroTreaAdvancePanel::drawBar(int wish, int full) {
  shownWish_ = wish;
  shownFull_ = full;
  if (full > 0) {
    bar_.setProgress(wish, full);
  } else {
    bar_.setPercent(0);
  }
  setText("wishBar/num", full > 0 ? fmt::format("{}/{}", wish, full) : "");
}

void HeroTreaAdvancePanel::drawSlot() {
  drawBar(slot_.wish, slot_.full);
  fullImg_.setVisible(slot_.level >= HeroTreasureProxy::TOP_LEVEL);
}

// ---- effects

// The bar counts up to what the attempts have brought; then the treasure flares up.
void HeroTreaAdvancePanel::showRise(const SlotState& former) {
  drawBar(former.wish, former.full);
  int perAttempt = HeroTreasureProxy::getSlotRow(part(), former.level + 1).num("fallrate");
  pointsToCount_ = std::min(perAttempt * attempts_, former.full - former.wish);
  queueEffect(handler(this, &HeroTreaAdvancePanel::countUp));
}

void HeroTreaAdvancePanel::countUp() {
  constexpr float timePerPoint = 0.02f;  // s
  const float time = timePerPoint * float(pointsToCount_);
  const int lastWish = shownWish_ + pointsToCount_;
  auto draw = handler(this, [this](float wish) { drawBar(int(wish), shownFull_); });
  bar_.run(act::sequence(act::change(time, float(shownWish_), float(lastWish), draw),
                         act::call(handler(this, &HeroTreaAdvancePanel::onCountedUp))));
}

void HeroTreaAdvancePanel::onCountedUp() {
  playWishLight();
  playLast(part() == 0 ? "rgb-bj-jinjiejian" : "rgb-bj-jinjiema");
}

void HeroTreaAdvancePanel::onEffectsEnded() {
  bar_.stopActions();
  drawSlot();
}

void HeroTreaAdvancePanel::playWishLight() {
  constexpr float height = 0.45f;  // of the bar's height
  const float filledWidth = shownFull_ > 0 ? bar_.width() * float(shownWish_) / float(shownFull_) : 0;
  Effects::play("rgb-bj-jinjiezhufu", bar_,
                {.once = true, .onComplete = handler(this, &HeroTreaAdvancePanel::onWishLightEnded)})
      .setPosition(filledWidth, bar_.height() * height);
}

std::optional<Offer> HeroTreaAdvancePanel::advanceOffer(bool isRepeated) const {
  const TreasureInfo* treasure = getTreasure();
  if (!treasure) return {};
  const int level = getSlotState(*treasure).level;
  auto costs = HeroTreasureProxy::getSlotRow(part(), level + 1).cells<RewardItem>("useprops");
  if (isRepeated) {
    // The attempts may take all that the player has.
    for (RewardItem& cost : costs) cost.num = proxy<RoleProxy>().getRolePowerValue(cost);
  }

  return Offer{.key = {treasure->id, isRepeated},
               .level = level,
               .costs = costs,
               .areCostsOnPage = true,  // the panel tells what each try costs
               .onYes = handler([post = treasure->postId, part = part(), isRepeated] {
                 proxy<HeroProxy>().advanceTreasure(post, part, isRepeated);
               }),
               .whyNot = isWishLightOn_ || isPlaying() ? 3823 : 0};  // 正在进阶，请稍候
}
