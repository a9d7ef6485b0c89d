#include "game/proxy/reward_delivery.h"

#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/proxy/player/skill_proxy.h"
#include "game/reward_manager.h"

namespace {

// What a delivery adds to what the player has now. The kinds (`power`) that its source doesn't show are left out.
class Gains {
 public:
  explicit Gains(const std::vector<int>& hiddenKinds) : hiddenKinds_(hiddenKinds) {}

  void add(int kind, int typeId, int64_t num) {
    if (num <= 0 || typeId <= 0 || std::ranges::find(hiddenKinds_, kind) != hiddenKinds_.end()) return;
    if (!RewardManager::isShown({kind, typeId})) return;
    auto isSame = [&](const RewardItem& reward) { return reward.power == kind && reward.typeid_ == typeId; };
    auto same = std::ranges::find_if(rewards, isSame);
    if (same == rewards.end()) {
      rewards.push_back({kind, typeId, num});
    } else {
      same->num += num;
    }
  }
  void addIfNew(int kind, int typeId, bool isOwned) { add(kind, typeId, isOwned ? 0 : 1); }
  void addTotal(int kind, int typeId, int64_t total) {
    add(kind, typeId, total - proxy<RoleProxy>().getRolePowerValue(kind, typeId));
  }
  template <class T>
  void addTotals(int kind, const std::vector<T>& infos) {
    for (const T& info : infos) addTotal(kind, info.typeid_, info.num);
  }

  std::vector<RewardItem> rewards;

 private:
  const std::vector<int>& hiddenKinds_;
};

// Experience counts from 0 again with each level. So what the levels that come with a delivery have used up was gained,
// too.
int64_t experienceForNewLevels(const std::vector<AttrInfo>& diffs) {
  const auto level = std::ranges::find(diffs, PlayerPowerDefine::POWER_level, &AttrInfo::typeid_);
  if (level == diffs.end()) return 0;

  const int64_t levelBefore = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level);
  int64_t sum = 0;
  for (Row row : ConfigDataManager::table(ConfigData::CommanderConfig)) {
    const int rowLevel = row.num("ID");
    if (rowLevel >= levelBefore && rowLevel < level->value) sum += row.num("exp");
  }
  return sum;
}

std::vector<RewardItem> gainsOf(const RewardDelivery& push, const std::vector<int>& hiddenKinds) {
  using Kind = GamePowerConfig;
  Gains gains(hiddenKinds);
  gains.addTotals(Kind::Soldier, push.soldierList);
  gains.addTotals(Kind::Item, push.itemList);

  for (const TreasureInfo& treasure : push.treasureInfos)
    gains.addIfNew(Kind::HeroTreasure, treasure.typeid_, proxy<HeroTreasureProxy>().isHasTreasure(treasure.id));
  gains.addTotals(Kind::HeroTreasureFragment, push.treasurePieceInfos);
  gains.addTotals(Kind::OrdnanceFragment, push.odpInfos);

  for (const EquipInfo& equip : push.equipinfos)
    gains.addIfNew(Kind::General, equip.typeid_, proxy<EquipProxy>().isHasEquip(equip.id));
  for (const HeroInfo& hero : push.heros) gains.addTotal(Kind::Hero, hero.heroId, hero.num);
  for (const OrdnanceInfo& part : push.odInfos)
    gains.addIfNew(Kind::Ordnance, part.typeid_, proxy<PartsProxy>().isHasOrdnance(part.id));
  gains.addTotals(Kind::HeroFragment, push.heroPieceInfos);
  for (const AdviserInfo& adviser : push.adviserInfos)
    gains.addIfNew(Kind::Counsellor, adviser.typeId, proxy<ConsigliereProxy>().getInfoById(adviser.id) != nullptr);

  for (const AttrInfo& attribute : push.diffs) {  // most attributes are nothing to show
    if (!ConfigDataManager::find(ConfigData::ResourceConfig, attribute.typeid_)) continue;
    const bool isExperience = attribute.typeid_ == PlayerPowerDefine::POWER_exp;
    const int64_t usedUp = isExperience ? experienceForNewLevels(push.diffs) : 0;
    gains.addTotal(Kind::Resource, attribute.typeid_, attribute.value + usedUp);
  }
  return gains.rewards;
}

void showGains(const RewardDelivery& push) {
  if (push.gettype == RewardDelivery::GUIDE_REWARD_TYPE)
    return GameUi::current().playAnimation({.type = GainAnimation::GuideRewardEffect});

  Row source = ConfigDataManager::find(ConfigData::ShowControlConfig, push.gettype);
  constexpr GainAnimation::Type types[] = {GainAnimation::BagFreshFly, GainAnimation::GetPropAnimation,
                                           GainAnimation::GetGoodsEffect};  // by showType, from 1
  constexpr int last = std::size(types);
  const int showType = source ? source.num("showType") : last;  // sources without a row use the last one
  if (showType < 1 || showType > last) return;                  // this source's deliveries aren't shown

  auto rewards = gainsOf(push, source.cells<int>("shieldID"));
  if (!rewards.empty()) GameUi::current().playAnimation({types[showType - 1], rewards});
}

}  // namespace

// The gains are shown first: they are the difference from what the models still hold.
void RoleProxy::onTriggerNet20007Resp(const RewardDelivery& push) {
  showGains(push);

  // Each model is only told of its own things.
  auto handOver = [](const auto& list, const auto& take) {
    if (!list.empty()) take(list);
  };
  handOver(push.diffs, [this](auto& all) { onTriggerNet20002Resp({all}); });
  handOver(push.heroPieceInfos, [](auto& all) { proxy<HeroProxy>().updateHeroPieceInfos(all); });
  handOver(push.soldierList, [](auto& all) { proxy<SoldierProxy>().updateSoldiersList(all); });
  handOver(push.itemList, [](auto& all) { proxy<ItemProxy>().updateItemInfos(all); });
  handOver(push.odInfos, [](auto& all) { proxy<PartsProxy>().updateOrdnanceInfos(all); });
  handOver(push.equipinfos, [](auto& all) { proxy<EquipProxy>().updateAllEquips(all); });
  handOver(push.generals, [](auto& all) { proxy<EquipProxy>().updateAllGenerals(all); });
  handOver(push.odpInfos, [](auto& all) { proxy<PartsProxy>().updatePieceInfos(all); });
  handOver(push.adviserInfos, [](auto& all) { proxy<ConsigliereProxy>().onNewInfoResp(all); });
  handOver(push.heros, [](auto& all) { proxy<HeroProxy>().updateHeroInfo(all); });
  handOver(push.postInfos, [](auto& all) { proxy<HeroTreasureProxy>().updatePostInfos(all); });
  handOver(push.treasureInfos, [](auto& all) { proxy<HeroTreasureProxy>().updateTreasureInfo(all); });
  handOver(push.treasurePieceInfos, [](auto& all) { proxy<HeroTreasureProxy>().updateTreasurePieceInfo(all); });
  proxy<SkillProxy>().isLevelUpSkill();  // updates the hint that a skill can be raised
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_BUFF_NUM);
}
