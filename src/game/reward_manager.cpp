#include "game/reward_manager.h"

#include <set>

#include <fmt/core.h>

#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"

namespace {

using Kind = GamePowerConfig;

const struct {
  int power;
  TableName table;
  const char* folder;
} tableKinds[] = {
    {Kind::Item, ConfigData::ItemConfig, "itemIcon"},
    {Kind::General, ConfigData::WarriorsConfig, "generalSmall"},
    {Kind::Ordnance, ConfigData::OrdnanceConfig, "partsIcon"},
    {Kind::OrdnanceFragment, ConfigData::OrdnancePieceConfig, "partsIcon"},
    {Kind::Counsellor, ConfigData::CounsellorConfig, "counsellorIcon"},
    {Kind::Soldier, ConfigData::ArmKindsConfig, "barrack2Icon"},
    {Kind::Resource, ConfigData::ResourceConfig, "resourceIcon"},
    {Kind::Hero, ConfigData::HeroConfig, "heroIcon"},
    {Kind::HeroTreasure, ConfigData::TreasureBaseConfig, "heroTreasureIcon"},
    {Kind::HeroTreasureFragment, ConfigData::TreasurePieceConfig, "heroTreasureIcon"},
    {Kind::HeroFragment, ConfigData::HeroPieceConfig, "heroIcon"},
    {Kind::LimitActivityItem, ConfigData::LimitNatureConfig, "limitItemIcon"},
    {Kind::Skill, ConfigData::SkillConfig, "skillIcon"},
    {Kind::SoldierBarrack, ConfigData::ArmKindsConfig, "barrackIcon"},
};

constexpr auto kMissingPicture = "images/itemIcon/101.png";
// Items' pictures from this number on lie in a second folder.
constexpr int kSecondFolderFrom = 20000;

struct State {
  std::set<std::pair<int, int>> unknown;  // named in the log already
};
UntilRestart<State> state;

std::string picture(const std::string& folder, int number) { return fmt::format("images/{}/{}.png", folder, number); }

KindIconInfo withoutTable(const char* folder, int typeId) {
  return {.iconFolder = folder, .icon = typeId, .url = picture(folder, typeId)};
}

}  // namespace

KindIconInfo RewardManager::getConfigByPowerAndID(int power, int typeId) {
  if (power == Kind::Command || power == Kind::Building) return withoutTable("building2Icon", typeId);
  if (power == Kind::Collection) return withoutTable("collection", typeId);

  auto kind = std::ranges::find(tableKinds, power, [](const auto& k) { return k.power; });
  if (kind == std::end(tableKinds)) {
    if (state->unknown.emplace(power, 0).second) logger::error("--------出现未知的power值：{}-----------", power);
    kind = tableKinds;  // shown as an item
  }

  KindIconInfo info{.row = ConfigDataManager::find(kind->table, typeId), .iconFolder = kind->folder};
  std::string_view number = power == Kind::Counsellor ? "head" : "icon";
  info.icon = info.row.num(number, 0);
  info.color = info.row.num("quality", info.row.num("color", 1));
  if (power == Kind::Item && info.icon >= kSecondFolderFrom) info.iconFolder = "item2Icon";
  info.url = info.row.has(number) ? picture(info.iconFolder, info.icon) : kMissingPicture;

  info.name = info.row ? info.row.text("name") : std::to_string(typeId);
  if (!info.row && state->unknown.emplace(power, typeId).second)
    logger::warn("配置表中没有该物品：power {} typeid {}", power, typeId);
  return info;
}

RewardShowInfo RewardManager::getRewardConfig(const RewardItem& reward) {
  return {reward, getConfigByPowerAndID(reward.power, reward.typeid_)};
}

std::optional<RewardShowInfo> RewardManager::getRewardConfigById(int fixRewardId) {
  auto& rewards = ConfigDataManager::find(ConfigData::FixRewardConfig, fixRewardId).cells<RewardItem>("reward");
  if (rewards.empty()) return {};
  return getRewardConfig(rewards[0]);
}

std::vector<RewardItem> RewardManager::rewardGroupToArray(const std::vector<int>& group) {
  std::vector<RewardItem> rewards;
  for (int id : group) {
    auto& more = ConfigDataManager::find(ConfigData::FixRewardConfig, id).cells<RewardItem>("reward");
    rewards.insert(rewards.end(), more.begin(), more.end());
  }
  return rewards;
}

std::vector<RewardItem> RewardManager::getFirstOfEach(const std::vector<int>& group) {
  std::vector<RewardItem> rewards;
  for (int id : group) {
    auto& all = ConfigDataManager::find(ConfigData::FixRewardConfig, id).cells<RewardItem>("reward");
    if (!all.empty()) rewards.push_back(all[0]);
  }
  return rewards;
}

RewardItem RewardManager::contentOf(Row choice) {
  return {choice.num("type"), choice.num("contentID"), choice.num("num")};
}

ChoiceRewardGroup RewardManager::getAddedRewardById(int choiceRewardId) {
  Row choice = ConfigDataManager::find(ConfigData::ChoiceRewardConfig, choiceRewardId);
  if (!choice) return {};

  ChoiceRewardGroup group{.icon = choice.num("icon"), .choicenum = choice.num("choicenum")};
  for (Row row : ConfigDataManager::filter(ConfigData::ChoiceContentConfig, {{"group", choice.num("rewardID")}})) {
    ChoiceRewardGroup::Entry entry{contentOf(row), row.num("ID")};
    int attribute = row.num("contype");
    int needed = row.num("condition");
    if (attribute == 0 || proxy<RoleProxy>().getRoleAttrValue(attribute) >= needed) {
      group.canGets.push_back(entry);
    } else {
      entry.Power_value = attribute;
      entry.needLv = needed;
      group.cannotGets.push_back(entry);
    }
  }
  return group;
}
