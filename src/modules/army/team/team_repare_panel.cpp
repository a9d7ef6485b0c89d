#include "modules/army/team/team_repare_panel.h"

#include "component/screen/texture_manager.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

namespace {
constexpr int all = 0;  // stands for all kinds of soldiers
}

TeamReparePanel::TeamReparePanel(const PanelPlace& place) : BasicPanel(place) {
  listen(AppEvent::BAD_SOLDIER_LIST_UPDATE, &TeamReparePanel::refresh);
}

void TeamReparePanel::refresh() {
  const auto& wounded = proxy<SoldierProxy>().getBadSoldiersList();
  Cost cost = costOf(all);
  setText("downPanel/yuanb", StringUtils::formatNumberByK(double(cost.silver)));
  setText("downPanel/money", StringUtils::formatNumberByK(double(cost.gold)));
  onTap(find("downPanel/yuanBtn"), &TeamReparePanel::onSilver, cost);
  onTap(find("downPanel/moneyBtn"), &TeamReparePanel::onGold, cost);
  downPanel.setVisible(!wounded.empty());
  rows(list, wounded, &TeamReparePanel::drawKind);
}

void TeamReparePanel::drawKind(Kind& row, const WoundedSoldierInfo& wounded) {
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, wounded.typeid_);
  TextureManager::onUpdateSoldierImg(row.person, wounded.typeid_);
  row.name.setText(kind.text("name"));
  row.name.setColor(ColorUtils::onPaper(ColorUtils::getColorByQuality(kind.num("color"))));
  row.count.setText(std::to_string(wounded.num));
  row.silver.setText(StringUtils::formatNumberByK(wounded.repairCrys));
  row.gold.setText(StringUtils::formatNumberByK(wounded.repairMoney));
  onTap(row.silverBtn, &TeamReparePanel::onSilver, costOf(wounded.typeid_));
  onTap(row.goldBtn, &TeamReparePanel::onGold, costOf(wounded.typeid_));
}

TeamReparePanel::Cost TeamReparePanel::costOf(int typeId) {
  Cost cost{typeId};
  for (const WoundedSoldierInfo& kind : proxy<SoldierProxy>().getBadSoldiersList())
    if (typeId == all || kind.typeid_ == typeId) cost.gold += kind.repairMoney, cost.silver += kind.repairCrys;
  return cost;
}

// More may have been wounded since he read what it costs.
void TeamReparePanel::onSilver(const Cost& read) {
  int64_t silver = costOf(read.typeId).silver;
  if (silver == 0 || silver > read.silver) return say(Words::changedMeanwhile);
  proxy<SoldierProxy>().heal(read.typeId, SoldierProxy::HealFor::SILVER);
}
void TeamReparePanel::onGold(const Cost& read) { Question::ask(this, &TeamReparePanel::healing, read); }
std::optional<Offer> TeamReparePanel::healing(const Cost& read) const {
  int typeId = read.typeId;
  int64_t gold = costOf(typeId).gold;
  if (gold == 0) return {};
  return Offer{.of = {typeId},
               .gold = unasked(gold, read.gold),
               .content = TextWords::get(typeId == all ? 7069 : 7070, gold),
               .onYes = handler([typeId] { proxy<SoldierProxy>().heal(typeId, SoldierProxy::HealFor::GOLD); })};
}
