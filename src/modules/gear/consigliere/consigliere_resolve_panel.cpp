#include "modules/gear/consigliere/consigliere_resolve_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/component_utils.h"
#include "framework/color_utils.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

ConsigliereResolvePanel::ConsigliereResolvePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(270019));            // 军师遣散
  setText("infoTxt", TextWords::get(270023));  // 选择要遣散的品质，任职或出征的军师不受影响

  // Better advisers can only be dismissed one by one.
  for (int quality = 1; quality <= ConsigliereProxy::BEST_MERGED; ++quality) {
    constexpr int white = 270067;  // 白色军师; the better ones follow it
    Node& row = find("quality" + std::to_string(quality));
    Text& name = row.find("nameTxt");
    name.setText(TextWords::get(white + quality - 1));
    name.setColor(ColorUtils::getColorByQuality(quality));
    checkBox(quality).setTouchEnabled(false);  // the whole row is tapped
    onGuardedTap(row, &ConsigliereResolvePanel::onQuality, quality, {.lockMs = 0});
  }

  onTap(find("yesBtn"), &ConsigliereResolvePanel::onYes);
  onTap(find("noBtn"), &ConsigliereResolvePanel::onNo);
  listen(AppEvent::PROXY_RESOLVE, &ConsigliereResolvePanel::onResolved);
}

std::vector<Id> AdviserResolve::ids() const {
  const auto& advisers = proxy<ConsigliereProxy>();
  if (qualities.empty()) return advisers.isFreeAdviser(id) ? std::vector{id} : std::vector<Id>();

  std::vector<Id> all;
  for (int quality : qualities)
    for (const AdviserInfo& adviser : advisers.getFreeInfosOfQuality(quality)) all.push_back(adviser.id);
  return all;
}

void ConsigliereResolvePanel::onShowHandler() {
  for (int quality = 1; quality <= ConsigliereProxy::BEST_MERGED; ++quality) checkBox(quality).setSelected(false);
}

void ConsigliereResolvePanel::onQuality(int quality) { checkBox(quality).setSelected(!checkBox(quality).isSelected()); }

void ConsigliereResolvePanel::onYes() {
  AdviserResolve resolve{.qualities = qualities()};
  if (resolve.ids().empty()) return say(270047);  // 所选品质中没有可以遣散的军师
  module().show<ConsigliereTipsPanel>(resolve);
}

std::vector<int> ConsigliereResolvePanel::qualities() {
  std::vector<int> ticked;
  for (int quality = 1; quality <= ConsigliereProxy::BEST_MERGED; ++quality)
    if (checkBox(quality).isSelected()) ticked.push_back(quality);
  return ticked;
}

// The player may have ticked other qualities by the time of the answer.
void ConsigliereResolvePanel::onResolved(const ResolveAnswer& answer) {
  if (answer.rs == 0 && !answer.qualities.empty() && answer.qualities == qualities()) hide();
}

ConsigliereTipsPanel::ConsigliereTipsPanel(const PanelPlace& place) : BasicPanel(place, "ResolvePopup") {
  setTitle(TextWords::get(270024));  // 遣散确认
  setText("sureBtn", TextWords::get(Words::dismiss));
  onGuardedTap(find("sureBtn"), &ConsigliereTipsPanel::onYes);
  onTap(find("cancelBtn"), &ConsigliereTipsPanel::onNo);
  listen(AppEvent::PROXY_GET_CONINFO, &ConsigliereTipsPanel::refresh);
}

void ConsigliereTipsPanel::setSubject(const AdviserResolve& resolve) {
  resolve_ = resolve;
  ids_ = resolve.ids();
  returns_ = returnsOf(ids_);
  setText("infoTxt", TextWords::get(270025, ids_.size()));  // 遣散{}位军师，将返还以下材料
  ComponentUtils::renderReturns(find("list"), returns_);
  moveFromUnderThumb(find("sureBtn"));
}

// Closes once the advisers are dismissed. It also closes if others would now be dismissed with them: the player hasn't
// agreed to lose those.
void ConsigliereTipsPanel::refresh() {
  const auto idsNow = resolve_.ids();
  if (idsNow == ids_ && returnsOf(idsNow) == returns_) return;
  hide();
  if (!idsNow.empty()) say(Words::changedMeanwhile);
}

std::vector<RewardItem> ConsigliereTipsPanel::returnsOf(const std::vector<Id>& ids) {
  std::vector<RewardItem> all;
  for (Id id : ids) {
    const AdviserInfo* adviser = proxy<ConsigliereProxy>().getInfoById(id);
    if (!adviser) continue;

    const auto& items = ConsigliereProxy::getLvDataOrBase(adviser->typeId, adviser->lv).cells<RewardItem>("resolve");
    for (const RewardItem& item : items) {
      auto same = std::ranges::find_if(
          all, [&](const RewardItem& other) { return other.power == item.power && other.typeid_ == item.typeid_; });
      if (same == all.end()) {
        all.push_back(item);
      } else {
        same->num += item.num;
      }
    }
  }
  return all;
}

void ConsigliereTipsPanel::onYes() {
  auto& advisers = proxy<ConsigliereProxy>();
  if (resolve_.qualities.empty()) {
    advisers.resolve(resolve_.id);
  } else {
    advisers.resolveAll(resolve_.qualities);
  }
}
