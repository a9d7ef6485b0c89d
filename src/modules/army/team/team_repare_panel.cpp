#include "modules/army/team/team_repare_panel.h"

#include "component/screen/texture_manager.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/text_words.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

namespace {
constexpr int all = 0;  // stands for all kinds of soldiers
}

TeamReparePanel::TeamReparePanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("downPanel/yuanBtn"), &TeamReparePanel::onSilver, all);
  listen(AppEvent::BAD_SOLDIER_LIST_UPDATE, &TeamReparePanel::refresh);
}

void TeamReparePanel::refresh() {
  const auto& wounded = proxy<SoldierProxy>().getBadSoldiersList();
  int64_t gold = 0, silver = 0;
  for (const WoundedSoldierInfo& kind : wounded) gold += kind.repairMoney, silver += kind.repairCrys;
  setText("downPanel/yuanb", StringUtils::formatNumberByK(double(silver)));
  setText("downPanel/money", StringUtils::formatNumberByK(double(gold)));
  onTap(find("downPanel/moneyBtn"), &TeamReparePanel::onGold, all);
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
  onTap(row.silverBtn, &TeamReparePanel::onSilver, wounded.typeid_);
  onTap(row.goldBtn, &TeamReparePanel::onGold, wounded.typeid_);
}

void TeamReparePanel::onSilver(int typeId) { proxy<SoldierProxy>().heal(typeId, SoldierProxy::HealFor::SILVER); }
void TeamReparePanel::onGold(int typeId) { Question::ask(this, &TeamReparePanel::healing, typeId); }
std::optional<Offer> TeamReparePanel::healing(int typeId) const {
  int64_t gold = 0;
  for (const WoundedSoldierInfo& kind : proxy<SoldierProxy>().getBadSoldiersList())
    if (typeId == all || kind.typeid_ == typeId) gold += kind.repairMoney;
  if (gold == 0) return {};
  return Offer{.of = {typeId},
               .gold = unasked(gold),
               .content = TextWords::get(typeId == all ? 7069 : 7070, gold),
               .onYes = handler([typeId] { proxy<SoldierProxy>().heal(typeId, SoldierProxy::HealFor::GOLD); })};
}
