#include "component/widget/army/ui_city_info_panel.h"

#include "component/screen/basic_panel.h"
#include "component/screen/node_utils.h"
#include "component/widget/component_utils.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/reward_manager.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

UICityInfoPanel::UICityInfoPanel(BasicPanel& host, Node& place, Kind kind) : BasicComponent(place), kind_(kind) {
  Node& fight = find("fightBtn");
  Node& sweep = find("sleepBtn");
  bool isCampaign = kind == Kind::CAMPAIGN;
  sweep.setVisible(isCampaign);
  if (!isCampaign) fight.setX(place.width() / 2);
  setText("infoTxt", isCampaign ? TextWords::get(129) : "");  // 首次通关可获得额外奖励

  onTap(fight, &UICityInfoPanel::onFight);
  onTap(sweep, &UICityInfoPanel::onSweep);
  host.exposeToGuide("infoFightBtn", fight);
}

void UICityInfoPanel::updateData(const Info& info) {
  star_ = info.star.value_or(0);
  find("infoTxt")->setVisible(info.hasFirstPrizes);

  int64_t force = info.force;
  if (force <= 0) force = ConfigDataManager::find(ConfigData::MonsterGroupConfig, info.monsterGroup).num("force");
  bool isWeaker = force < proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_highestCapacity);
  Text& power = find("fightTxt");
  power.setText(StringUtils::formatNumberByK3(double(force)));
  power.setColor(isWeaker ? ColorUtils::wordGreenColor : ColorUtils::wordRedColor);

  find("stars")->setVisible(info.star.has_value());
  ComponentUtils::renderStar(find("stars"), star_, DungeonDetailInfo::STARS);

  const bool isLegion = kind_ == Kind::LEGION;
  const int certainText = isLegion ? 350002 : 350000;   // 挑战奖励 / 必得
  const int possibleText = isLegion ? 350003 : 350001;  // 击杀奖励 / 概率
  const auto icons = NodeUtils::showRow(getPanelRoot(), "icon", info.rewards.size());
  for (size_t i = 0; i < icons.size(); ++i) {
    const Prize& prize = info.rewards[i];
    const int chanceText = prize.isCertain ? certainText : possibleText;
    UIIcon::on(*icons[i]).updateData(prize.item,
                                     {.showName = true,
                                      .num = {{TextWords::get(chanceText)}},
                                      .tipNum = TextWords::get(Words::amount) + std::to_string(prize.item.num)});
  }
}

std::vector<UICityInfoPanel::Prize> UICityInfoPanel::prizesOf(const std::vector<int>& rewards, Chance chance) {
  std::vector<Prize> all;
  for (const RewardItem& item : RewardManager::getFirstOfEach(rewards))
    all.push_back({item, chance == Chance::CERTAIN});
  return all;
}

std::vector<UICityInfoPanel::Prize> UICityInfoPanel::prizesOf(const std::vector<RewardItem>& rewards) {
  std::vector<Prize> all;
  for (const RewardItem& item : rewards) all.push_back({item});
  return all;
}

void UICityInfoPanel::onFight() { onGo(false); }

void UICityInfoPanel::onSweep() {
  if (star_ < DungeonDetailInfo::STARS) return say(Words::sweepNeedsThreeStars);
  const auto& vip = proxy<VipProxy>();
  if (vip.getPrivilege("isonhook") == 0) return say(200101, vip.getNextLevel("isonhook"));  // VIP{}以上可以扫荡
  onGo(true);
}
