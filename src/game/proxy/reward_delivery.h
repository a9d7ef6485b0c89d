// What the server has just handed out or taken: every list holds new totals, not what was added.
#pragma once
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/gear/equip_proxy.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"

struct RewardDelivery {
  static constexpr int GUIDE_REWARD_TYPE = 58;
  int gettype = 0;  // where the delivery comes from: ShowControlConfig says how it is shown
  std::vector<SoldierInfo> soldierList;
  std::vector<ItemInfo> itemList;
  std::vector<TreasureInfo> treasureInfos;
  std::vector<PieceInfo> treasurePieceInfos, odpInfos;  // odpInfos: pieces of ordnance
  std::vector<EquipInfo> equipinfos;
  std::vector<GeneralInfo> generals;
  std::vector<HeroInfo> heros;
  std::vector<OrdnanceInfo> odInfos;  // ordnance
  std::vector<PieceInfo> heroPieceInfos;
  std::vector<AdviserInfo> adviserInfos;
  std::vector<AttrInfo> diffs;  // the role's attributes
  std::vector<TreasurePostInfo> postInfos;
  FIELDS(gettype, soldierList, itemList, treasureInfos, treasurePieceInfos, odpInfos, equipinfos, generals, heros,
         odInfos, heroPieceInfos, adviserInfos, diffs, postInfos)
};
