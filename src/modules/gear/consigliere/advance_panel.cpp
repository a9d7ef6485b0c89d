#include "modules/gear/consigliere/advance_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/effects.h"
#include "component/screen/press_is_for.h"
#include "component/screen/texture_manager.h"
#include "component/widget/gear/adviser_card.h"
#include "component/widget/trade/ui_pay_panel.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/gear/consigliere/choose_panel.h"
#include "platform/scene/action.h"

namespace {
constexpr int qualities = ConsigliereProxy::BEST_MERGED;
std::string nameOf(int quality) { return TextWords::get(270066 + quality); }
}  // namespace

AdvancePanel::AdvancePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("advanced");
  frame().setBgType(ModulePanelBgType::GOSSIP);
  for (int quality = 1; quality <= qualities; ++quality) {
    Node& choice = find("quality" + std::to_string(quality));
    CheckBox& box = choice.find("box");
    Text& name = choice.find("nameTxt");
    box.setTouchEnabled(false);  // the whole place is tapped
    name.setText(nameOf(quality));
    name.setColor(ColorUtils::getColorByQuality(quality));
    onTap(choice, &AdvancePanel::onQuality, quality);
  }
  for (size_t i = 0; i < slots.size(); ++i) onTap(slots[i].root, &AdvancePanel::onSlot, i);
  Effects::play("rgb-jsf-jinjiejihuo", ready);
  onTap(find("autoBtn"), &AdvancePanel::fill);
  onTap(find("advanceBtn"), &AdvancePanel::onAdvance);
  onTap(find("allBtn"), &AdvancePanel::onAll);
  onLead(result, &AdvancePanel::onResult, {}, {.mute = true});
  listen(AppEvent::PROXY_GET_CONINFO, &AdvancePanel::refill);
  listenToWon(AppEvent::PROXY_ADVANCED, &AdvancePanel::advanceSuccess);
  listen(AppEvent::PROXY_ONEKEY, &AdvancePanel::refill);
}

void AdvancePanel::onShowHandler() { onQuality(quality_); }
void AdvancePanel::onHideHandler() {
  leave();
  result.setVisible(false);
  quality_ = 1;
}
void AdvancePanel::leave() {
  find("light")->removeChildren();
  if (result.isVisible()) coming_.end();
  coming_.fly();
}

void AdvancePanel::onQuality(int quality) {
  if (coming_.isOpen()) return;
  quality_ = quality;
  for (int each = 1; each <= qualities; ++each) {
    CheckBox& box = find("quality" + std::to_string(each) + "/box");
    box.setSelected(each == quality);
  }
  setText("titleTxt", TextWords::get(270032, nameOf(quality)));
  fill();
}

// ---- who is to be merged

void AdvancePanel::fill() {
  if (isLocked()) return;
  for (size_t i = 0; i < slots.size(); ++i) put(i, {});
  isLeftEmpty_ = {};
  spared_.clear();
  refill();
  setText("costTxt", "消耗 " + costText(costs(1)));
}
// What the player has set up stays: only who is no longer free is replaced, and by nobody whom he has left out.
void AdvancePanel::refill() {
  if (isLocked()) return;
  const auto& advisers = proxy<ConsigliereProxy>();
  auto others = advisers.getFreeInfosOfQuality(quality_);
  std::erase_if(others, [this](const AdviserInfo& one) {
    return spared_.contains(one.id) || std::ranges::count(chosen_, one.id) > 0;
  });
  auto next = others.begin();
  for (size_t i = 0; i < slots.size(); ++i)
    if (!isLeftEmpty_[i] && !advisers.isFreeAdviser(chosen_[i])) put(i, next == others.end() ? Id{} : (next++)->id);
  showReady();
}

void AdvancePanel::put(size_t slot, Id id) {
  constexpr float each = 0.03f;
  chosen_[slot] = id;
  const AdviserInfo* adviser = proxy<ConsigliereProxy>().getInfoById(id);
  Sprite& head = slots[slot].head;
  slots[slot].plus.setVisible(!adviser);
  pressIsFor(slots[slot].root, {.of = {int64_t(id.value)}});
  head.stopActions();
  head.setVisible(false);
  if (!adviser) return;
  int picture = ConsigliereProxy::getDataById(adviser->typeId).num("head");
  TextureManager::updateImageView(head, "images/counsellorIcon/" + std::to_string(picture) + ".png");
  head.run(act::sequence(act::delay(each * float(slot + 1)), act::show()));
}
void AdvancePanel::showReady() {
  ready.setVisible(std::ranges::count(chosen_, Id{}) == 0);
  std::vector<int64_t> merged;
  for (Id id : chosen_) merged.push_back(int64_t(id.value));
  pressIsFor(find("advanceBtn"), {.of = merged});
}

void AdvancePanel::onSlot(size_t slot) {
  if (isLocked()) return;
  if (chosen_[slot] != Id{}) {
    spared_.insert(chosen_[slot]);
    isLeftEmpty_[slot] = true;
    put(slot, {});
    return showReady();
  }
  AdviserChoice choice{.candidates = proxy<ConsigliereProxy>().getFreeInfosOfQuality(quality_),
                       .onChosen = handler(this, &AdvancePanel::onChosen)};
  std::ranges::copy_if(chosen_, std::back_inserter(choice.chosen), [](Id id) { return id != Id{}; });
  module().show<ChoosePanel>(choice);
}
void AdvancePanel::onChosen(const std::vector<Id>& ids) {
  if (isLocked()) return;
  const auto& advisers = proxy<ConsigliereProxy>();
  spared_.clear();
  for (const AdviserInfo& one : advisers.getFreeInfosOfQuality(quality_))
    if (std::ranges::count(ids, one.id) == 0) spared_.insert(one.id);
  for (size_t i = 0; i < slots.size(); ++i) {
    isLeftEmpty_[i] = i >= ids.size();
    put(i, !isLeftEmpty_[i] && advisers.isFreeAdviser(ids[i]) ? ids[i] : Id{});  // he may have left meanwhile
  }
  showReady();
}

// ---- what it costs

std::vector<RewardItem> AdvancePanel::costs(int64_t merges) const {
  auto all = ConfigDataManager::find(ConfigData::CounsellorAdcostConfig, quality_).cells<RewardItem>("need");
  for (RewardItem& one : all) one.num *= merges;
  return all;
}
std::string AdvancePanel::costText(const std::vector<RewardItem>& costs) {
  std::string text;
  for (const RewardItem& cost : costs)
    text += (text.empty() ? "" : ",") +
            std::string(ConfigDataManager::find(ConfigData::ItemConfig, cost.typeid_).text("name")) + "*" +
            std::to_string(cost.num);
  return text;
}
void AdvancePanel::pay(int64_t merges, const Handler<void()>& send) {
  auto missing = ItemPrices::missingOf(costs(merges));
  if (!ItemPrices::areSold(missing)) return say(270106);
  UIPayPanel::buy(
      module(), handler(this, [this, merges, send, quality = quality_]() -> std::optional<PayOffer> {
        if (quality != quality_ || isLocked()) return {};
        return PayOffer{.of = {quality, merges}, .missing = ItemPrices::missingOf(costs(merges)), .onPaid = send};
      }));
}

// ---- the merge

void AdvancePanel::onAdvance() {
  if (isLocked()) return;
  if (std::ranges::count(chosen_, Id{}) > 0) return say(270065);
  pay(1, handler(this, [ids = std::vector<Id>(chosen_.begin(), chosen_.end()), quality = quality_] {
        auto& advisers = proxy<ConsigliereProxy>();
        std::ranges::all_of(ids, [&](Id id) { return advisers.isFreeAdviser(id); })
            ? void(advisers.advance(ids, quality))
            : say(Words::changedMeanwhile);
      }));
}

void AdvancePanel::onAll() {
  if (!proxy<ConsigliereProxy>().mayAskOrSay()) return;
  All::of(quality_).merges == 0 ? say(270065) : Question::ask(this, &AdvancePanel::mergeAll, quality_);
}
AdvancePanel::All AdvancePanel::All::of(int quality) {
  size_t free = proxy<ConsigliereProxy>().getFreeInfosOfQuality(quality).size();
  return {quality, int64_t(free / ConsigliereProxy::MERGED)};
}
std::optional<Offer> AdvancePanel::mergeAll(int quality) {
  All all = All::of(quality);
  if (all.merges == 0 || quality != quality_) return {};
  return Offer{.of = {quality, all.merges},
               .content = TextWords::get(270066, all.merges, nameOf(quality), costText(costs(all.merges))),
               .onYes = handler(this, &AdvancePanel::payAll, all)};
}
void AdvancePanel::payAll(const All& all) {
  pay(all.merges, handler(this, [all] {
        All::of(all.quality) == all ? void(proxy<ConsigliereProxy>().advanceAll(all.quality))
                                    : say(Words::changedMeanwhile);
      }));
}

bool AdvancePanel::advanceSuccess(const AdvanceAnswer& answer) {
  ready.setVisible(false);
  newTypeId_ = answer.newid;
  if (answer.rs != 0 || answer.newid <= 0) return refill(), true;
  coming_.begin(advisersWon({answer.newid}));
  Effects::play("rgb-jsf-jinjie", find("light"), {.once = true}).onMark("pause1", handler(this, &AdvancePanel::reveal));
  return true;
}
void AdvancePanel::reveal() {
  constexpr float growth = 0.25f, rest = 0.5f;
  result.setVisible(true);
  Node& card = result.find("show/place/card");
  AdviserCard::on(card).show({.typeId = newTypeId_, .showGround = true});
  card.setScale(0);
  card.run(act::sequence(act::ease(act::Curve::BackOut, act::scaleTo(growth, 1)), act::delay(rest),
                         act::call(handler(this, [this] { coming_.end(); }))));
}
void AdvancePanel::onResult() {
  if (coming_.isOpen()) return;
  result.setVisible(false);
  fill();
}
