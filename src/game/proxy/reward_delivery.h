// What the server has just handed out or taken: every list holds new totals, not what was added.
#pragma once
#include "game/proxy/consigliere_proxy.h"
#include "game/proxy/equip_proxy.h"
#include "game/proxy/hero_proxy.h"
#include "game/proxy/hero_treasure_proxy.h"
#include "game/proxy/item_proxy.h"
#include "game/proxy/parts_proxy.h"
#include "game/proxy/role_proxy.h"
#include "game/proxy/soldier_proxy.h"

struct RewardDelivery {
  static constexpr int GUIDE_REWARD_TYPE = 58;
  int gettype = 0;  // where it comes from: ShowControlConfig says how that is shown
  std::vector<SoldierInfo> soldierList;
  std::vector<ItemInfo> itemList;
  std::vector<TreasureInfo> treasureInfos;
  std::vector<PieceInfo> treasurePieceInfos, odpInfos;
  std::vector<EquipInfo> equipinfos;
  std::vector<HeroInfo> heros;
  std::vector<OrdnanceInfo> odInfos;
  std::vector<PieceInfo> heroPieceInfos;
  std::vector<AdviserInfo> adviserInfos;
  std::vector<AttrInfo> diffs;
  FIELDS(gettype, soldierList, itemList, treasureInfos, treasurePieceInfos, odpInfos, equipinfos, heros, odInfos,
         heroPieceInfos, adviserInfos, diffs)
};
