#include "modules/army/team/team_repare_panel.h"

#include "component/screen/texture_manager.h"
#include "component/widget/trade/ui_recharge.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/text_words.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

namespace {
constexpr int all = 0;  // in place of a kind
}

TeamReparePanel::TeamReparePanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("downPanel/yuanBtn"), &TeamReparePanel::onSilver, all);
}

void TeamReparePanel::refresh() {
  const auto& wounded = proxy<SoldierProxy>().getBadSoldiersList();
  WoundedSoldierInfo sum{all};
  for (const WoundedSoldierInfo& kind : wounded) {
    sum.repairMoney = badgeNumber(int64_t(sum.repairMoney) + kind.repairMoney);
    sum.repairCrys = badgeNumber(int64_t(sum.repairCrys) + kind.repairCrys);
  }
  setText("downPanel/yuanb", StringUtils::formatNumberByK(sum.repairCrys));
  setText("downPanel/money", StringUtils::formatNumberByK(sum.repairMoney));
  onTap(find("downPanel/moneyBtn"), &TeamReparePanel::onGold, sum);
  downPanel.setVisible(!wounded.empty());
  emptyTxt.setVisible(wounded.empty());
  rows(list, wounded, &TeamReparePanel::drawKind);
}

void TeamReparePanel::drawKind(Kind& row, const WoundedSoldierInfo& wounded, int) {
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, wounded.typeid_);
  TextureManager::onUpdateSoldierImg(row.person, wounded.typeid_);
  row.name.setText(std::string(kind.text("name")));
  row.name.setColor(ColorUtils::onPaper(ColorUtils::getColorByQuality(kind.num("color"))));
  row.count.setText(std::to_string(wounded.num));
  row.silver.setText(StringUtils::formatNumberByK(wounded.repairCrys));
  row.gold.setText(StringUtils::formatNumberByK(wounded.repairMoney));
  onTap(row.silverBtn, &TeamReparePanel::onSilver, wounded.typeid_);
  onTap(row.goldBtn, &TeamReparePanel::onGold, wounded);
}

void TeamReparePanel::onSilver(int typeId) { proxy<SoldierProxy>().heal(typeId, SoldierProxy::HealFor::SILVER); }
void TeamReparePanel::onGold(const WoundedSoldierInfo& wounded) {
  int question = wounded.typeid_ == all ? 7069 : 7070;
  UIRecharge::ask(wounded.repairMoney, {.content = TextWords::get(question, wounded.repairMoney),
                                        .onOk = handler(this, [typeId = wounded.typeid_] {
                                          proxy<SoldierProxy>().heal(typeId, SoldierProxy::HealFor::GOLD);
                                        })});
}
