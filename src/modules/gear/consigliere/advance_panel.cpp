#include "modules/gear/consigliere/advance_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/gear/adviser_card.h"
#include "component/widget/offer_button.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/effect_queue_manager.h"
#include "game/proxy/trade/item_prices.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/gear/consigliere/choose_panel.h"
#include "platform/scene/action.h"
#include "platform/scene/touch_area.h"

namespace {
constexpr int kQualityCount = ConsigliereProxy::BEST_MERGED;  // the qualities are numbered from 1

std::string qualityName(int quality) {
  constexpr int white = 270067;  // 白色军师; the better ones follow it
  return TextWords::get(white + quality - 1);
}

std::vector<RewardItem> mergeCosts(int quality, int64_t merges) {
  auto costs = ConfigDataManager::find(ConfigData::CounsellorAdcostConfig, quality).cells<RewardItem>("need");
  for (RewardItem& cost : costs) cost.num *= merges;
  return costs;
}

std::string costText(int quality, int64_t merges) {
  std::string text;
  for (const RewardItem& cost : mergeCosts(quality, merges)) {
    const Row item = ConfigDataManager::find(ConfigData::ItemConfig, cost.typeid_);
    if (!text.empty()) text += ",";
    text += std::string(item.text("name")) + "*" + std::to_string(cost.num);
  }
  return text;
}

// A part of an offer's key: the chosen advisers, and their stars, which the player loses in a merge.
std::string idsAndStars(const std::vector<Id>& ids) {
  std::string text;
  for (Id id : ids) {
    if (const AdviserInfo* adviser = proxy<ConsigliereProxy>().getInfoById(id))
      text += id.text() + '*' + std::to_string(adviser->lv) + ' ';
  }
  return text;
}

int64_t possibleMerges(int quality) {
  const auto free = proxy<ConsigliereProxy>().getFreeInfosOfQuality(quality);
  return int64_t(free.size() / ConsigliereProxy::MERGED);
}

// What the player reads before he merges advisers who have stars: the slots don't show the stars, and what these have
// cost isn't given back. Without ids all free advisers of the quality may be merged.
std::string starsLostWarning(int quality, const std::vector<Id>& ids = {}) {
  const auto free = proxy<ConsigliereProxy>().getFreeInfosOfQuality(quality);
  const bool areStarsLost = std::ranges::any_of(free, [&ids](const AdviserInfo& adviser) {
    return adviser.lv > 0 && (ids.empty() || std::ranges::count(ids, adviser.id) > 0);
  });
  return areStarsLost ? TextWords::get(270107) : "";  // 其中有升过星的军师，升星材料不会返还
}
}  // namespace

AdvancePanel::AdvancePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("advanced");
  frame().setBgType(ModulePanelBgType::GOSSIP);

  for (int quality = 1; quality <= kQualityCount; ++quality) {
    Node& choice = find("quality" + std::to_string(quality));
    CheckBox& box = choice.find("box");
    Text& name = choice.find("nameTxt");
    box.setTouchEnabled(false);  // the whole place is tapped
    name.setText(qualityName(quality));
    name.setColor(ColorUtils::getColorByQuality(quality));
    onTap(choice, &AdvancePanel::onQuality, quality);
  }
  for (size_t i = 0; i < slots_.size(); ++i) onGuardedTap(slots_[i].root, &AdvancePanel::onSlot, i);
  Effects::play("rgb-jsf-jinjiejihuo", ready_);
  onTap(find("autoBtn"), &AdvancePanel::autoFill);
  onTap(result_, &AdvancePanel::closeResult, {}, {.mute = true});

  listen(AppEvent::PROXY_GET_CONINFO, &AdvancePanel::refill);
  listen(AppEvent::PROXY_ADVANCED, &AdvancePanel::advanceSuccess);
  listen(AppEvent::PROXY_ONEKEY, &AdvancePanel::refill);
}

void AdvancePanel::onShowHandler() {
  showQuality();
  refill();
}

void AdvancePanel::onHideHandler() {
  breakOffReveal();
  result_.setVisible(false);
  quality_ = 1;
  emptySlots();
}

void AdvancePanel::breakOffReveal() {
  find("light")->removeChildren();
  if (result_.isVisible()) reveal_.end();  // the player sees the new adviser already
  reveal_.breakOff();
  effectTurn_.end();
}

void AdvancePanel::onQuality(int quality) {
  if (reveal_.isRunning()) return;
  quality_ = quality;
  showQuality();
  autoFill();
}

void AdvancePanel::showQuality() {
  for (int quality = 1; quality <= kQualityCount; ++quality) {
    CheckBox& box = find("quality" + std::to_string(quality) + "/box");
    box.setSelected(quality == quality_);
  }
  setText("titleTxt", TextWords::get(270032, qualityName(quality_)));  // {}进阶
  setText("costTxt", "消耗 " + costText(quality_, 1));
}

// ---- who is to be merged

void AdvancePanel::emptySlots() {
  for (size_t i = 0; i < slots_.size(); ++i) setSlot(i, {});
  isLeftEmpty_ = {};
  leftOut_.clear();
}

void AdvancePanel::autoFill() {
  if (reveal_.isRunning()) return;
  emptySlots();
  refill();
}

// Keeps the player's choice: only advisers who are no longer free are replaced, and never by one whom he has left out.
void AdvancePanel::refill() {
  if (reveal_.isRunning()) return;
  const auto& advisers = proxy<ConsigliereProxy>();
  auto others = advisers.getFreeInfosOfQuality(quality_);
  std::erase_if(others, [this](const AdviserInfo& adviser) {
    return leftOut_.contains(adviser.id) || std::ranges::count(chosen_, adviser.id) > 0;
  });

  size_t nextOther = 0;
  for (size_t i = 0; i < slots_.size(); ++i) {
    if (isLeftEmpty_[i] || advisers.isFreeAdviser(chosen_[i])) continue;
    setSlot(i, nextOther < others.size() ? others[nextOther].id : Id{});
    ++nextOther;
  }
  updateButtons();
}

void AdvancePanel::setSlot(size_t slot, Id id) {
  constexpr float stagger = 0.03f;  // seconds from one head to the next
  chosen_[slot] = id;
  const AdviserInfo* adviser = proxy<ConsigliereProxy>().getInfoById(id);
  Sprite& head = slots_[slot].head;
  slots_[slot].plus.setVisible(!adviser);
  slots_[slot].root.dropPressIfChanged({.key = {int64_t(id.value)}});
  head.stopActions();
  head.setVisible(false);
  if (!adviser) return;

  int picture = ConsigliereProxy::getDataById(adviser->typeId).num("head");
  TextureManager::updateImageView(head, "images/counsellorIcon/" + std::to_string(picture) + ".png");
  head.run(act::sequence(act::delay(stagger * float(slot + 1)), act::show()));
}

void AdvancePanel::updateButtons() {
  ready_.setVisible(std::ranges::count(chosen_, Id{}) == 0);
  const bool isAutoFilled = leftOut_.empty() && std::ranges::count(isLeftEmpty_, true) == 0;
  NodeUtils::setGray(find("autoBtn"), isAutoFilled);
  offerOn(find("advanceBtn"), this, &AdvancePanel::mergeChosenOffer);
  offerOn(find("allBtn"), this, &AdvancePanel::mergeAllOffer);
}

void AdvancePanel::onSlot(size_t slot) {
  if (reveal_.isRunning()) return;
  if (chosen_[slot] != Id{}) {
    leftOut_.insert(chosen_[slot]);
    isLeftEmpty_[slot] = true;
    setSlot(slot, {});
    return updateButtons();
  }

  AdviserChoice choice{.candidates = proxy<ConsigliereProxy>().getFreeInfosOfQuality(quality_),
                       .onChosen = handler(this, &AdvancePanel::onChosen)};
  std::ranges::copy_if(chosen_, std::back_inserter(choice.chosen), [](Id id) { return id != Id{}; });
  module().show<ChoosePanel>(choice);
}

void AdvancePanel::onChosen(const std::vector<Id>& ids) {
  if (reveal_.isRunning()) return;
  const auto& advisers = proxy<ConsigliereProxy>();
  leftOut_.clear();
  for (const AdviserInfo& adviser : advisers.getFreeInfosOfQuality(quality_))
    if (std::ranges::count(ids, adviser.id) == 0) leftOut_.insert(adviser.id);

  for (size_t i = 0; i < slots_.size(); ++i) {
    isLeftEmpty_[i] = i >= ids.size();
    const bool isStillFree = !isLeftEmpty_[i] && advisers.isFreeAdviser(ids[i]);
    setSlot(i, isStillFree ? ids[i] : Id{});
  }
  updateButtons();
}

// ---- the merge

std::optional<Offer> AdvancePanel::mergeChosenOffer() {
  const Merge merge{quality_, {chosen_.begin(), chosen_.end()}};
  return Offer{.key = {quality_, idsAndStars(merge.ids)},
               .costs = mergeCosts(quality_, 1),
               .content = starsLostWarning(quality_, merge.ids),
               .onYes = handler(this, &AdvancePanel::pay, merge),
               .whyNot = std::ranges::count(chosen_, Id{}) > 0 ? 270065 : 0};  // 需要六位空闲的同品质军师
}

std::optional<Offer> AdvancePanel::mergeAllOffer() {
  const Merge all{quality_, {}, possibleMerges(quality_)};
  const std::string warning = starsLostWarning(quality_);
  return Offer{.key = {quality_, warning},
               .level = all.count,
               .costs = mergeCosts(quality_, all.count),
               // 是否进行{}次{}进阶？消耗{}
               .content = TextWords::get(270066, all.count, qualityName(quality_), costText(quality_, all.count)),
               .onYes = handler(this, &AdvancePanel::pay, all),
               .tip = warning,
               .whyNot = all.count == 0 ? 270065 : 0};  // 需要六位空闲的同品质军师
}

void AdvancePanel::pay(const Merge& merge) {
  if (reveal_.isRunning() || !proxy<ConsigliereProxy>().mayRequestOrSay()) return;
  const auto missing = ItemPrices::missingOf(mergeCosts(merge.quality, merge.count));
  if (!ItemPrices::areSold(missing)) return say(270106);  // 材料不足，商店也没有出售
  UIPayPanel::buyMissingAndPay(module(), handler(this, &AdvancePanel::payOffer, merge));
}

std::optional<PayOffer> AdvancePanel::payOffer(const Merge& merge) const {
  const auto& [quality, ids, count] = merge;
  const auto isFree = [](Id id) { return proxy<ConsigliereProxy>().isFreeAdviser(id); };
  const bool isStillPossible = ids.empty() ? possibleMerges(quality) == count : std::ranges::all_of(ids, isFree);
  if (!isStillPossible) return {};

  return PayOffer{.key = {quality, count, idsAndStars(ids)},
                  .costs = mergeCosts(quality, count),
                  .onYes = handler([merge] {
                    auto& advisers = proxy<ConsigliereProxy>();
                    return merge.ids.empty() ? advisers.advanceAll(merge.quality)
                                             : advisers.advance(merge.ids, merge.quality);
                  })};
}

WinningsShown AdvancePanel::advanceSuccess(const AdvanceAnswer& answer) {
  ready_.setVisible(false);
  newTypeId_ = answer.newid;
  if (answer.rs != 0 || answer.newid <= 0) {  // nobody has come, so nothing is left to show
    refill();
    return WinningsShown::YES;
  }

  reveal_.begin(advisersWon({answer.newid}));
  effectTurn_ = EffectQueueManager::keepEffectsBack();
  Effects::play("rgb-jsf-jinjie", find("light"), {.once = true})
      .onMark("pause1", handler(this, &AdvancePanel::showNewAdviser));
  return WinningsShown::YES;
}

void AdvancePanel::showNewAdviser() {
  constexpr float growth = 0.25f, rest = 0.5f;  // seconds
  result_.setVisible(true);
  Node& card = result_.find("show/place/card");
  AdviserCard::on(card).show({.typeId = newTypeId_, .showGround = true});
  card.setScale(0);
  card.run(act::sequence(act::ease(act::Curve::BackOut, act::scaleTo(growth, 1)), act::delay(rest),
                         act::call(handler(this, [this] { reveal_.end(); }))));
}

void AdvancePanel::closeResult() {
  if (reveal_.isRunning()) return;
  result_.setVisible(false);
  effectTurn_.end();
  autoFill();
}
