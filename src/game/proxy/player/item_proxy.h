// The bag: how many the player holds of each kind of item, and the pauses that some items need between two uses.
//
//   int books = proxy<ItemProxy>().getItemNumByType(4013);
#pragma once
#include "framework/table.h"
#include "game/game_power_config.h"
#include "game/item_config.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/holdings.h"

using ItemInfo = PieceInfo;
struct ItemChanges {
  std::vector<int> addItemIdList, updateItemIdList, removeItemIdList;
};

// A group of items that share a pause between two uses.
struct ItemCDInfo {
  int cdgroup = 0, remainTime = 0, allTime = 0;  // seconds
  FIELDS(cdgroup, remainTime, allTime)
};

struct UseItemRequest {
  int typeId = 0, num = 0;
  std::optional<int> costType = {};  // 1: with the token that the item asks for, 2: without it
  FIELDS(typeId, num, costType)
};
struct EspecialUseAnswer {
  int rs = 0;
  std::vector<ItemInfo> iteminfos;
  int typeId = 0;
  std::optional<std::string> name;
  FIELDS(rs, iteminfos, typeId, name)
};
// The server asks back before the effect of one item replaces that of another.
struct ReplaceQuestion {
  int typeId = 0;  // the item that the player wants to use
  // The item whose effect would be replaced. 0: there is none, so the player needn't be asked.
  int active = 0;
  bool operator==(const ReplaceQuestion&) const = default;
};
struct ChangePointAnswer {
  int rs = 0, x = 0, y = 0;
  FIELDS(rs, x, y)
};

// What the screen for items that need a name or a text is opened with.
struct EspecialUseOpen {
  enum Use { RENAME_LEGION, RENAME_ROLE, FIND_PLAYER, CHALLENGE, BROADCAST, RED_PACKET };
  int typeId = 0;
  Use use{};
};

// An item was used, or one that a screen offered was bought.
struct ItemDeal {
  enum Kind { USED, BOUGHT } kind{};
  int typeId = 0;  // the used item; 0 if one was bought
};
void tellUsedOrBought(const ItemDeal& deal);  // shows the player a message about it

// The city of the player whom an item has searched for.
struct PlayerFound {
  int rs = 0, x = 0, y = 0;
  FIELDS(rs, x, y)
};

namespace AppEvent {
inline constexpr Event<ItemDeal> PROXY_ITEM_DEAL;
inline constexpr Event<ItemChanges> PROXY_ITEMINFO_UPDATE;
inline constexpr Event<ItemInfo> PROXY_ITEM_COIN_COUNT_UPDATE;    // a token of the tavern was gained or spent
inline constexpr Event<EspecialUseAnswer> PROXY_BAG_ESPECIALUSE;  // the answer to useEspecialItem
inline constexpr Event<PlayerFound> PROXY_PLAYER_FOUND;           // the answer to findPlayer, also if nobody was found
inline constexpr Event<ReplaceQuestion> PROXY_BAG_SURFACEGOODSUSE;
inline constexpr Event<> PROXY_BAG_LEGIONCONTRIBUTE;              // the legion has accepted the contribution
inline constexpr Event<ChangePointAnswer> PROXY_BAG_CHANGEPOINT;  // the city has moved
}  // namespace AppEvent

class ItemProxy final : public BasicProxy {
 public:
  ItemProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  // What the player holds.
  int getItemNumByType(int typeId) const { return items_.numOf(typeId); }
  const std::map<int, int>& getCounts() const { return items_.all(); }
  void updateItemInfos(const std::vector<ItemInfo>& infos);

  // What a bag shows, in its order. An item without a row in the table is shown in the common bag all the same.
  struct Entry {
    ItemInfo serverData;
    Row excelInfo;
  };
  std::vector<Entry> getAllItemList() const;
  std::vector<Entry> getItemByClassify(int showType, int bagType = ItemBagTypeConfig::COMMON_BAG) const;

  // How an item is used: `use` in its row.
  static constexpr int USE_TYPE_NOT = 0, USE_TYPE_MANY = 1, USE_TYPE_SINGLE = 2;
  static bool isCanUse(int typeId);
  static constexpr bool isSpeItem(int type) { return type == ItemType::PIECE; }  // it can't be used, only composed
  struct Cooldown {
    int64_t remainTime = 0;      // seconds
    std::optional<int> allTime;  // seconds; none: the group never had a pause
  };
  Cooldown getCDGroup(int group) const;

  // Requests. They return false while another one has no answer. What they change comes back as new counts.
  bool useItem(const UseItemRequest& use);
  const ReplaceQuestion& getLastQuestion() const { return question_; }
  bool useEspecialItem(int typeId, const std::string& name);
  bool findPlayer(int typeId, const std::string& name);
  bool broadcast(int typeId, const std::string& mess);
  bool contributeToLegion(int typeId, int num);
  bool moveCity() { return request<MOVE_CITY_AT_RANDOM>(); }
  bool buyGoods(int shopId, int num);  // shopId: a row of ShopConfig
  bool buyResource(int fillListId);    // a row of FillListConfig
  static Row recipeOf(int pieceType);  // the row of SynthetizeConfig: how many pieces make what
  // The question that the player is asked before compose(); none if `owned` pieces are too few.
  std::optional<std::string> composeMsg(int typeId, int owned) const;
  bool compose(int typeId);

  // What the server is asked, and what it tells by itself.
  enum Command {
    BROADCAST_PUBLISHED = 30104,
    FIND_PLAYER = 80006,
    MOVE_CITY_AT_RANDOM = 80011,  // to a place that the server chooses
    USE_ITEM = 90001,
    USE_ITEM_WITH_NAME = 90004,
    EFFECT_TO_REPLACE = 90005,
    BROADCAST = 90006,
    CONTRIBUTE_TO_LEGION = 90007,
    COMPOSE = 90008,
    COOLDOWNS_CHANGED = 90009,
    BUY_RESOURCE = 100007,
    BUY_GOODS = 100008
  };

 private:
  template <class F>
  std::vector<Entry> selectSorted(F&& fits) const;
  int countUsableItems() const;
  void updateCooldowns(const std::vector<ItemCDInfo>& infos);

  HeldCounts items_;
  ReplaceQuestion question_;
  int usedItem_ = 0;                     // the item that was used last; 0 once the player has fewer of it
  std::map<int, int> cooldownLengths_;   // seconds, by group
  std::vector<RewardItem> contributed_;  // the gain for a contribution, until the legion accepts it
};
