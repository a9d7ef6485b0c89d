#include "modules/army/team/team_repare_panel.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/offer_button.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/player_power_define.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/text.h"

namespace {
constexpr int kAllKinds = 0;  // in place of one kind of soldiers
}

TeamReparePanel::TeamReparePanel(const PanelPlace& place) : BasicPanel(place) {
  listen(AppEvent::BAD_SOLDIER_LIST_UPDATE, &TeamReparePanel::refresh);
}

void TeamReparePanel::refresh() {
  const auto& wounded = proxy<SoldierProxy>().getBadSoldiersList();
  Cost cost = costOf(kAllKinds);

  setText("downPanel/yuanb", StringUtils::formatNumberByK(double(cost.silver)));
  setText("downPanel/money", std::to_string(cost.gold));
  offerOn(find("downPanel/yuanBtn"), this, &TeamReparePanel::healForSilverOffer, kAllKinds);
  offerOn(find("downPanel/moneyBtn"), this, &TeamReparePanel::healForGoldOffer, kAllKinds);
  for (const char* button : {"downPanel/yuanBtn", "downPanel/moneyBtn"})
    NodeUtils::setEnable(find(button), !wounded.empty());

  fillRows(list_, wounded, &TeamReparePanel::drawKind);
}

void TeamReparePanel::drawKind(KindRow& row, const WoundedSoldierInfo& wounded) {
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, wounded.typeid_);
  TextureManager::onUpdateSoldierImg(row.person, wounded.typeid_);
  row.name.setText(kind.text("name"));
  row.name.setColor(ColorUtils::getColorByQuality(kind.num("color")));
  row.count.setText(std::to_string(wounded.num));
  row.silver.setText(StringUtils::formatNumberByK(wounded.repairCrys));
  row.gold.setText(std::to_string(wounded.repairMoney));

  offerOn(row.silverBtn, this, &TeamReparePanel::healForSilverOffer, wounded.typeid_);
  offerOn(row.goldBtn, this, &TeamReparePanel::healForGoldOffer, wounded.typeid_);
}

TeamReparePanel::Cost TeamReparePanel::costOf(int typeId) {
  Cost cost;
  for (const WoundedSoldierInfo& kind : proxy<SoldierProxy>().getBadSoldiersList()) {
    if (typeId == kAllKinds || kind.typeid_ == typeId) {
      cost.gold += kind.repairMoney;
      cost.silver += kind.repairCrys;
      cost.men += kind.num;
    }
  }
  return cost;
}

std::optional<Offer> TeamReparePanel::healForSilverOffer(int typeId) const {
  Cost cost = costOf(typeId);
  if (cost.men == 0) return {};
  return Offer{.key = {typeId},
               .level = cost.silver,
               .costs = {{GamePowerConfig::Resource, PlayerPowerDefine::POWER_tael, cost.silver}},
               .onYes = handler([typeId] { proxy<SoldierProxy>().heal(typeId, SoldierProxy::HealFor::SILVER); })};
}

std::optional<Offer> TeamReparePanel::healForGoldOffer(int typeId) const {
  Cost cost = costOf(typeId);
  if (cost.men == 0) return {};
  return Offer{.key = {typeId},
               .gold = cost.gold,
               // 是否花费{}元宝治疗全部伤兵？ / …这些伤兵？
               .content = cost.gold > 0 ? TextWords::get(typeId == kAllKinds ? 7069 : 7070, cost.gold) : "",
               .onYes = handler([typeId] { proxy<SoldierProxy>().heal(typeId, SoldierProxy::HealFor::GOLD); })};
}
