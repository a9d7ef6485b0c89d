#include "game/proxy/player/item_proxy.h"

#include <fmt/core.h>

#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/proxy/heroes/pub_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/trade/goods_bought.h"
#include "game/refusals.h"
#include "game/reward_manager.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

constexpr int kRenameItem = 3331;
constexpr int kNotInBag = 4;  // a ShowType

struct Cooldowns {
  int rs = 0;
  std::vector<ItemCDInfo> itemCDInfoList;
  FIELDS(rs, itemCDInfoList)
};
struct BagSnapshot {
  std::vector<ItemInfo> itemList;
  std::vector<ItemCDInfo> itemCDInfoList;
  FIELDS(itemList, itemCDInfoList)
};
struct UseAnswer {
  int rs = 0, typeId = 0;
  std::vector<ItemInfo> iteminfos;
  FIELDS(rs, typeId, iteminfos)
};
struct ReplaceAnswer {
  std::optional<int> typeId;  // 0 says that no effect would be replaced
  FIELDS(typeId)
};
struct TypeRequest {
  int typeId = 0;
  FIELDS(typeId)
};
struct NumRequest {
  int typeId = 0, num = 0;
  FIELDS(typeId, num)
};
struct NameRequest {
  int typeId = 0;
  std::string name;
  FIELDS(typeId, name)
};
struct MessRequest {
  int typeId = 0;
  std::string mess;
  FIELDS(typeId, mess)
};
struct GoodsRequest {
  int id = 0, num = 0;
  FIELDS(id, num)
};

Row rowOf(int typeId) { return ConfigDataManager::find(ConfigData::ItemConfig, typeId); }
std::string nameOf(int typeId) { return RewardManager::getConfigByPowerAndID(GamePowerConfig::Item, typeId).name; }

}  // namespace

void tellUsedOrBought(const ItemDeal& deal) {
  if (deal.kind == ItemDeal::BOUGHT) return say(1012);  // 购买成功
  Row item = rowOf(deal.typeId);
  const bool hasOwnWords = item.num("tipShow") == 1;
  if (!hasOwnWords) return say(1011);  // 使用成功
  GameUi::current().showSysMessage(std::string(item.text("useTips")));
}

ItemProxy::ItemProxy() {
  constexpr int noSuchPlayer = -9;
  for (int command : {FIND_PLAYER, USE_ITEM_WITH_NAME})
    Refusals::setText(command, {noSuchPlayer}, 4017);  // 没有这位主公，请检查名字

  proxy<RedPointProxy>().addCounter(RedPointType::BAG, handler(this, &ItemProxy::countUsableItems));

  onGranted<USE_ITEM>([this](const UseAnswer& answer) {
    updateItemInfos(answer.iteminfos);
    MsgCenter::sendNotification(AppEvent::PROXY_ITEM_DEAL, {ItemDeal::USED, answer.typeId});
  });
  onGranted<BUY_RESOURCE>([] { MsgCenter::sendNotification(AppEvent::PROXY_ITEM_DEAL, {ItemDeal::BOUGHT}); });
  onMessage<USE_ITEM_WITH_NAME>([this](const EspecialUseAnswer& answer) {
    updateItemInfos(answer.iteminfos);
    MsgCenter::sendNotification(AppEvent::PROXY_BAG_ESPECIALUSE, answer);
    if (answer.name && answer.typeId == kRenameItem) proxy<RoleProxy>().updateRoleName({answer.rs, *answer.name});
  });

  // The item is used up: wherever the player is by now, he learns what it has found.
  onMessage<FIND_PLAYER>([](const PlayerFound& answer, const NameRequest& asked) {
    constexpr int hidden = 5;
    if (answer.rs == hidden) say(4016);  // 此人行踪不明，暂时无法找到
    if (answer.rs == 0) GameUi::current().showSysMessage(fmt::format("{} ({},{})", asked.name, answer.x, answer.y));
    MsgCenter::sendNotification(AppEvent::PROXY_PLAYER_FOUND, answer);
  });

  hearAsAnswer({USE_ITEM}, EFFECT_TO_REPLACE);
  onMessage<EFFECT_TO_REPLACE>([this](const ReplaceAnswer& answer, const UseItemRequest& used) {
    if (used.typeId != usedItem_) return;  // the item was used already: the question is about a use on another phone
    if (!answer.typeId) return;            // the message is incomplete
    question_ = {used.typeId, *answer.typeId};
    MsgCenter::sendNotification(AppEvent::PROXY_BAG_SURFACEGOODSUSE, question_);
  });

  onGranted<CONTRIBUTE_TO_LEGION>([this] {
    const auto rewards = std::exchange(contributed_, {});
    if (!rewards.empty()) GameUi::current().playAnimation({GainAnimation::BagFreshFly, rewards});
    MsgCenter::sendNotification(AppEvent::PROXY_BAG_LEGIONCONTRIBUTE);
  });
  onGranted<COOLDOWNS_CHANGED>([this](const Cooldowns& push) { updateCooldowns(push.itemCDInfoList); });

  onGranted<MOVE_CITY_AT_RANDOM>([](const ChangePointAnswer& answer) {
    say(5052, answer.x, answer.y);  // 城池已迁到({},{})
    MsgCenter::sendNotification(AppEvent::PROXY_BAG_CHANGEPOINT, answer);
  });
  onGranted<BUY_GOODS>([] {
    say(Words::bought);
    MsgCenter::sendNotification(AppEvent::PROXY_GOODS_BOUGHT);
  });
  onMessage<BROADCAST_PUBLISHED>([] { say(563); });  // 公告已发布
}

void ItemProxy::initSyncData(const Message& snapshot) {
  auto bag = fromSnapshot<BagSnapshot>(snapshot);
  items_.clear();
  updateItemInfos(bag.itemList);
  updateCooldowns(bag.itemCDInfoList);
}

void ItemProxy::resetAttr() {
  items_.clear();
  cooldownLengths_.clear();
}

// ---- what the player owns

void ItemProxy::updateItemInfos(const std::vector<ItemInfo>& infos) {
  ItemChanges changes;
  for (const ItemInfo& info : infos) {
    if (info.typeid_ == usedItem_ && info.num < items_.numOf(usedItem_)) usedItem_ = 0;
    if (info.num <= 0) {
      changes.removeItemIdList.push_back(info.typeid_);
    } else if (items_.numOf(info.typeid_) == 0) {
      changes.addItemIdList.push_back(info.typeid_);
    } else {
      changes.updateItemIdList.push_back(info.typeid_);
    }
    items_.set(info.typeid_, info.num);

    const bool isPubToken =
        info.typeid_ == PubProxy::tokenOf(Pub::BANQUET) || info.typeid_ == PubProxy::tokenOf(Pub::FEAST);
    if (!isPubToken) continue;
    proxy<RedPointProxy>().recount(RedPointType::PUB);
    MsgCenter::sendNotification(AppEvent::PROXY_ITEM_COIN_COUNT_UPDATE, info);
  }
  MsgCenter::sendNotification(AppEvent::PROXY_ITEMINFO_UPDATE, changes);
  proxy<RedPointProxy>().recount(RedPointType::BAG);
}

template <class F>
std::vector<ItemProxy::Entry> ItemProxy::selectSorted(F&& fits) const {
  std::vector<Entry> entries;
  for (const auto& [typeId, num] : items_.all())
    if (Row row = rowOf(typeId); fits(row)) entries.push_back({{typeId, num}, row});
  std::ranges::stable_sort(entries, std::greater(),
                           [](const Entry& entry) { return entry.excelInfo.num("sequence", 0); });
  return entries;
}

std::vector<ItemProxy::Entry> ItemProxy::getAllItemList() const {
  return selectSorted([](Row row) {
    return !row || (row.num("ShowType") != kNotInBag && row.num("bagType") == ItemBagTypeConfig::COMMON_BAG);
  });
}

std::vector<ItemProxy::Entry> ItemProxy::getItemByClassify(int showType, int bagType) const {
  return selectSorted([=](Row row) { return row && row.num("ShowType") == showType && row.num("bagType") == bagType; });
}

bool ItemProxy::isCanUse(int typeId) { return rowOf(typeId).num("use") > USE_TYPE_NOT; }

int ItemProxy::countUsableItems() const {
  auto isUsable = [](const Entry& entry) { return isCanUse(entry.serverData.typeid_); };
  return int(std::ranges::count_if(getAllItemList(), isUsable));
}

// ---- pauses between two uses

void ItemProxy::updateCooldowns(const std::vector<ItemCDInfo>& infos) {
  for (const ItemCDInfo& info : infos) {
    pushRemainTime(std::to_string(info.cdgroup), info.remainTime);
    cooldownLengths_[info.cdgroup] = info.allTime;
  }
}

ItemProxy::Cooldown ItemProxy::getCDGroup(int group) const {
  const int* length = lookUp(cooldownLengths_, group);
  return {getRemainTime(std::to_string(group)), length ? std::optional(*length) : std::nullopt};
}

// ---- requests

bool ItemProxy::findPlayer(int typeId, const std::string& name) {
  return request<FIND_PLAYER>(NameRequest{typeId, name});
}

bool ItemProxy::useItem(const UseItemRequest& use) {
  if (!request<USE_ITEM>(use)) return false;
  usedItem_ = use.typeId;
  return true;
}

bool ItemProxy::useEspecialItem(int typeId, const std::string& name) {
  return request<USE_ITEM_WITH_NAME>(NameRequest{typeId, name});
}
bool ItemProxy::broadcast(int typeId, const std::string& mess) { return request<BROADCAST>(MessRequest{typeId, mess}); }
bool ItemProxy::buyGoods(int shopId, int num) { return request<BUY_GOODS>(GoodsRequest{shopId, num}); }
bool ItemProxy::buyResource(int fillListId) { return request<BUY_RESOURCE>(IdRequest{fillListId}); }

bool ItemProxy::contributeToLegion(int typeId, int num) {
  if (!request<CONTRIBUTE_TO_LEGION>(NumRequest{typeId, num})) return false;
  contributed_.clear();
  if (rowOf(typeId)) {
    const int64_t points = int64_t(itemEffect(typeId)) * num;
    contributed_ = {{GamePowerConfig::Resource, PlayerPowerDefine::POWER_contribute, points}};
  }
  return true;
}

Row ItemProxy::recipeOf(int pieceType) {
  return ConfigDataManager::find(ConfigData::SynthetizeConfig, itemEffect(pieceType));
}

std::optional<std::string> ItemProxy::composeMsg(int typeId, int owned) const {
  Row recipe = recipeOf(typeId);
  const auto& costs = recipe.cells<RewardItem>("costID");
  const auto& targets = recipe.cells<RewardItem>("targetID");
  if (costs.empty() || targets.empty() || owned < costs[0].num) return {};
  const RewardItem& pieces = costs[0];
  const RewardItem& product = targets[0];
  // 是否用{}个{}合成{}个{}？
  return TextWords::get(5061, pieces.num, nameOf(pieces.typeid_), product.num, nameOf(product.typeid_));
}

bool ItemProxy::compose(int typeId) { return request<COMPOSE>(TypeRequest{itemEffect(typeId)}); }
