#include "modules/gear/parts_strengthen/parts_evolve_panel.h"

#include "component/widget/component_utils.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_tip.h"
#include "framework/config_data_manager.h"
#include "game/words.h"

PartsEvolvePanel::PartsEvolvePanel(const PanelPlace& place) : PartsPanel(place) {
  onTap(find("tipBtn"), &PartsEvolvePanel::onTipBtnClicked);
}

// A part that has just evolved stays in view, though nothing more can be done with it here.
void PartsEvolvePanel::draw() {
  offerOn(find("evolveBtn"), this, &PartsEvolvePanel::evolveOffer);
  Row kind = PartsProxy::getKind(part());
  const bool hasNextKind = kind.num("isadvance") == 1;
  if (!hasNextKind) return showPart(PartsLines::REMOULD_FIRST);

  OrdnanceInfo next = part();
  next.typeid_ = kind.num("advancetarget");
  next.remoulv = 0;  // what remoulding has given it is lost
  showPart(PartsLines::REMOULD_FIRST, &next);
  UIIcon::on(info_.find("targetIcon"))
      .updateWithName({GamePowerConfig::Ordnance, next.typeid_, 1}, info_.find("targetTxt"), {.showNum = false});

  Row refund =
      ConfigDataManager::find(ConfigData::AdvanceRemouldConfig,
                              {{"remouldLv", part().remoulv}, {"quality", part().quality}, {"part", part().part}});
  rewards_.setVisible(bool(refund));
  tipsTxt_.setVisible(!refund);
  ComponentUtils::renderRewards(rewards_, refund.cells<RewardItem>("reback"));
  costs_.show(price());
}

std::vector<RewardItem> PartsEvolvePanel::price() const {
  return PartsProxy::getKind(part()).cells<RewardItem>("advanceitem");
}

std::optional<Offer> PartsEvolvePanel::evolveOffer() const {
  return Offer{.key = {part().id},
               .costs = price(),
               .onYes = handler([id = part().id] { proxy<PartsProxy>().ordnanceEvolveReq(id); }),
               .whyNot = PartsProxy::canEvolve(part()) ? 0 : Words::evolvesFrom4};
}

void PartsEvolvePanel::onTipBtnClicked() {
  constexpr int firstRule = 12000, lastRule = 12002;  // 玄铁军械改造达到4级后，可以进化为神工军械。...
  UITip::showTexts(firstRule, lastRule, Words::notice);
}
