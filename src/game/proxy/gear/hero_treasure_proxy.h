// The treasures that heroes wear, and the fragments that treasures are made of. Each place of the lineup has a slot for
// a weapon and one for a horse; a slot has a level of its own, which makes whatever it holds stronger. Attempts to raise it
// add to its wish: when that is full, the slot rises (HeroProxy::advanceTreasure). Wishes are forgotten overnight.
//
// All else changes only by what the server delivers.
#pragma once

#include "framework/table.h"
#include "game/building_config.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/holdings.h"

struct TreasureAttribute {
  int typeid_ = 0, level = 0;  // typeid_: a row of TreasureEnchantConfig
  FIELDS(typeid_, level)
  bool operator==(const TreasureAttribute&) const = default;
};
struct TreasureResult {         // an earlier result of purifying
  int typeid_ = 0, number = 0;  // its attribute, and the number by which restore() names it
  FIELDS(typeid_, number)
};
struct TreasureInfo {
  int64_t id = 0;
  int typeid_ = 0;                               // -1: it is gone
  int postId = 0;                                // the place of the lineup that wears it; 0: it lies in the warehouse
  std::vector<TreasureAttribute> baseInfo = {};  // what purifying has given it
  std::vector<TreasureResult> bestInfos = {};
  FIELDS(id, typeid_, postId, baseInfo, bestInfos)
};

struct TreasurePostLevel {
  int postId = 0, level = 0;  // the slot: 0 weapon, 1 horse
  FIELDS(postId, level)
};
struct TreasurePostWish {
  int postId = 0, wish = 0;
  FIELDS(postId, wish)
};
struct TreasurePostInfo {
  int postId = 0;  // the place of the lineup
  std::vector<TreasurePostLevel> treasurePostLevelInfo;
  std::vector<TreasurePostWish> treasurePostWishInfo;
  FIELDS(postId, treasurePostLevelInfo, treasurePostWishInfo)
};

// An earlier result as the player chooses it.
struct TreasureChoice {
  int typeid_ = 0, number = 0;
  std::string name = {}, propertyName = {}, property = {};
};

// Which slot of the lineup is to hold another treasure, and which treasure is to be improved.
struct HeroTreaPutOpen {
  int position = 0;  // the place; 0: the first one whose slot is empty
  int part = 0;      // which of its slots: 0 weapon, 1 horse
  int64_t id = 0;    // the treasure that the player has in mind
};
struct HeroTreaTrainOpen {
  int64_t id = 0;
};

namespace AppEvent {
inline constexpr Event<> PROXY_TREASURE_POSTINFOS_UPDATE;
inline constexpr Event<> PROXY_TREASURE_UPDATE_INFO;
inline constexpr Event<> PROXY_TREASURE_PIECE_UPDATE_INFO;
inline constexpr Event<> PROXY_TREASURE_PUT;                    // a treasure was put on or taken off
inline constexpr Event<int64_t> PROXY_TREASURE_PURIFY_SUCCESS;  // the treasure of that id was purified
}  // namespace AppEvent

class HeroTreasureProxy final : public BasicProxy {
 public:
  static constexpr int PARTS = 2;       // slots of a place: 0 weapon, 1 horse
  static constexpr int TOP_LEVEL = 10;  // the highest of a slot, and of a purified attribute

  HeroTreasureProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  const TreasureInfo* getTreasureInfoByDbId(int64_t id) const { return treasures_.find(id); }
  bool isHasTreasure(int64_t id) const { return getTreasureInfoByDbId(id); }
  // Treasures, the worn ones first, then the best.
  std::vector<TreasureInfo> getAllTreasureInfosList() const;
  std::vector<TreasureInfo> getTreasureInfosList(int part) const;
  std::vector<TreasureInfo> getUnEquipInfosList() const;
  bool isCanPutOn(int part) const;  // a treasure for such a slot lies in the warehouse
  const TreasureInfo* getWornTreasure(int position, int part) const;
  std::vector<PieceInfo> getAllTreasurePieceInfosList() const;
  int getPieceNumByID(int typeId) const { return pieces_.numOf(typeId); }

  struct Slot {
    int level = 0, wish = 0;
  };
  Slot getSlot(int position, int part) const;

  // What a treasure gives: attributes of SoldierDefine. Its own are higher while it is worn; others come by purifying.
  std::vector<AttrCell> getBasalAttInfo(const TreasureInfo& treasure) const;
  static AttrCell getHighAttInfoByBaseInfo(const TreasureAttribute& attribute);
  // This percentage of an attribute as the player reads it: "120" or "2%", and with 50 percent "60" or "1%".
  static std::string handleBasalAttNum(const AttrCell& property, int percent = 100);
  static int getBasalAttIcon(int attribute);
  static Row getSlotRow(int part, int level);  // what it takes to raise a slot to that level, and what that gives
  // What the slot adds to purified attributes, in percent. The game only shows it: the sums below leave it out.
  int getSlotBonus(const TreasureInfo& treasure) const;
  static std::vector<TreasureChoice> packBestInfos(const TreasureInfo& treasure);  // the latest first

  // The higher an attribute already is, the more materials it costs to purify a treasure; the price in gold is always
  // the same.
  static RewardItem getMaterialPrice(const TreasureInfo& treasure);
  static int getGoldPrice();

  // What the two treasures of a place of the lineup add up to, by attribute. An adviser brings more men, who fight
  // better with them, too.
  std::map<int, int64_t> getOnePostAddTreasureAttTable(int position) const;
  double getPosTreasureFight(int position, Id adviser = {}) const;
  int getPosTreasureFirstNum(int position) const;  // what they add to the team's first-attack value

  static Row getDataFromTreasureBaseConfig(int typeId);
  static Row getDataFromTreasurePieceConfig(int typeId);
  static int getPartByTypeid(int typeId) { return getDataFromTreasureBaseConfig(typeId).num("part"); }

  // Requests. They return false if another one is under way.
  bool putOn(int64_t id, int position);
  bool takeOff(int64_t id) { return putOn(id, 0); }
  bool purify(int64_t id, bool forGold);
  bool restore(int64_t id, int number);  // brings back the earlier result of that number
  bool resolve(const std::vector<int64_t>& ids);
  bool resolvePieces(const std::vector<int>& typeIds, bool isBatch);  // isBatch: all pieces of each kind, not one
  bool compound(int pieceTypeId);

  // Deliveries.
  void updatePostInfos(const std::vector<TreasurePostInfo>& infos);
  void updateTreasureInfo(const std::vector<TreasureInfo>& infos);
  void updateTreasurePieceInfo(const std::vector<PieceInfo>& infos);

  // What the server is asked.
  enum Command {
    PUT_ON = 350000,
    PURIFY = 350001,
    RESTORE = 350002,
    RESOLVE = 350003,
    RESOLVE_PIECES = 350004,
    COMPOUND = 350005,
  };

 private:
  HeldRecords<&TreasureInfo::id, &TreasureInfo::typeid_> treasures_;
  HeldCounts pieces_;
  std::map<int, TreasurePostInfo> posts_;
};
