#include "modules/player/task/task_rewards.h"

#include "framework/config_data_manager.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/real_name_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/reward_manager.h"
#include "platform/core/whole.h"

namespace {

using Power = PlayerPowerDefine;

// Experience that a task gives. Minors, and players who haven't registered their real names, get less of it.
RewardItem experience(double amount) {
  const RealNameProxy& names = proxy<RealNameProxy>();
  if (names.isShowDebuff()) amount *= 1 - names.getDebuff();
  return {GamePowerConfig::Resource, Power::POWER_exp, toWhole<int64_t>(amount)};
}

}  // namespace

// The rows of FixRewardConfig that a task names hold one reward each: the first is all that the player gets.
std::vector<RewardItem> taskRewards(Row task) {
  std::vector<RewardItem> rewards = RewardManager::getFirstOfEach(task.cells<int>("fixreward"));
  for (RewardItem& reward : rewards) {
    bool isExperience = reward.power == GamePowerConfig::Resource && reward.typeid_ == Power::POWER_exp;
    if (isExperience) reward = experience(double(reward.num));
  }
  return rewards;
}

std::vector<RewardItem> bountyRewards(Row task) {
  std::vector<RewardItem> rewards = taskRewards(task);
  int level = proxy<RoleProxy>().getRoleAttrInt(Power::POWER_level);
  rewards.push_back(experience(TaskProxy::dailyExperience(level, task.num("star"))));
  return rewards;
}

// Beside their items, some chests give a resource and experience. How much of these a level brings stands in the column
// `activelv`.
std::vector<RewardItem> chestRewards(Row chest) {
  std::vector<RewardItem> rewards = RewardManager::rewardGroupToArray(chest.cells<int>("fixreward"));
  const RoleProxy& role = proxy<RoleProxy>();

  if (int resource = chest.num("restype")) {
    constexpr int residencePlace = 1;  // the residence's level decides how much a chest gives
    Building building = proxy<BuildingProxy>().getBuildingInfo({chest.num("buildType"), residencePlace});
    Row amount = ConfigDataManager::find(ConfigData::ActiveResConfig, building ? building->level : 0);
    rewards.push_back({GamePowerConfig::Resource, resource, amount.num("activelv")});
  }

  if (chest.num("expreward") == 1) {
    Row amount = ConfigDataManager::find(ConfigData::ActiveExpConfig, role.getRoleAttrInt(Power::POWER_level));
    double percent = 100 + role.getRoleAttrInt(Power::POWER_exploitsAdd);
    rewards.push_back(experience(amount.num("activelv") * percent / 100));
  }

  return rewards;
}
