#include "game/reward_manager.h"

#include <set>

#include <fmt/core.h>

#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"

namespace {

using Kind = GamePowerConfig;

struct TableKind {
  int kind;
  TableName table;
  const char* folder;
};
const TableKind tableKinds[] = {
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
  std::set<std::pair<int, int>> loggedThings;  // unknown ones that the log names already: power and typeid
};
UntilRestart<State> state;

std::string picturePath(const std::string& folder, int number) {
  return fmt::format("images/{}/{}.png", folder, number);
}

KindIconInfo withoutTable(const char* folder, int typeId) {
  return {.iconFolder = folder, .icon = typeId, .url = picturePath(folder, typeId)};
}

}  // namespace

KindIconInfo RewardManager::getConfigByPowerAndID(int kind, int typeId) {
  if (kind == Kind::Command || kind == Kind::Building) return withoutTable("building2Icon", typeId);
  if (kind == Kind::Collection) return withoutTable("collection", typeId);

  auto entry = std::ranges::find(tableKinds, kind, &TableKind::kind);
  if (entry == std::end(tableKinds)) {
    const bool isNew = state->loggedThings.emplace(kind, 0).second;
    if (isNew) logger::error("--------出现未知的power值：{}-----------", kind);
    entry = tableKinds;  // shown as an item
  }

  KindIconInfo info{.row = ConfigDataManager::find(entry->table, typeId), .iconFolder = entry->folder};
  std::string_view iconColumn = kind == Kind::Counsellor ? "head" : "icon";
  info.icon = info.row.num(iconColumn, 0);
  info.color = info.row.num("quality", info.row.num("color", 1));
  if (kind == Kind::Item && info.icon >= kSecondFolderFrom) info.iconFolder = "item2Icon";
  info.url = info.row.has(iconColumn) ? picturePath(info.iconFolder, info.icon) : kMissingPicture;

  info.name = info.row ? info.row.text("name") : std::to_string(typeId);
  if (!info.row) {
    const bool isNew = state->loggedThings.emplace(kind, typeId).second;
    if (isNew) logger::warn("配置表中没有该物品：power {} typeid {}", kind, typeId);
  }
  return info;
}

RewardShowInfo RewardManager::getRewardConfig(const RewardItem& reward) {
  return {reward, getConfigByPowerAndID(reward.power, reward.typeid_)};
}

bool RewardManager::isShown(const RewardItem& gain) {
  return getConfigByPowerAndID(gain.power, gain.typeid_).row.num("showControl", 0) == 1;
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
