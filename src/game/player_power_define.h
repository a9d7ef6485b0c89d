// Attribute ids (POWER_ doesn't mean fighting power): those of soldiers, and those of the role, whose attributes 1 to
// 38 are its bonuses for all soldiers. A reward of the kind Resource names them, and the table ResourceConfig says how
// each is called and shown.
#pragma once

struct SoldierDefine {
  static constexpr int POWER_hpMax = 1;
  static constexpr int POWER_hp = 2;
  static constexpr int POWER_atk = 3;
  static constexpr int POWER_hitRate = 4;
  static constexpr int POWER_dodgeRate = 5;
  static constexpr int POWER_critRate = 6;
  static constexpr int POWER_defRate = 7;  // against critical strikes
  static constexpr int POWER_wreck = 8;
  static constexpr int POWER_defend = 9;
  static constexpr int POWER_initiative = 10;
  static constexpr int POWER_hpMaxRate = 11;
  static constexpr int POWER_atkRate = 12;
  static constexpr int POWER_infantryHpMax = 13;
  static constexpr int POWER_infantryAtk = 14;
  static constexpr int POWER_cavalryHpMax = 15;
  static constexpr int POWER_cavalryAtk = 16;
  static constexpr int POWER_pikemanHpMax = 17;
  static constexpr int POWER_pikemanAtk = 18;
  static constexpr int POWER_archerHpMax = 19;
  static constexpr int POWER_archerHpatk = 20;
  static constexpr int POWER_load = 21;
  static constexpr int POWER_loadRate = 22;
  static constexpr int POWER_speedRate = 23;
  static constexpr int POWER_pveDamAdd = 24;
  static constexpr int POWER_pveDamDer = 25;
  static constexpr int POWER_pvpDamAdd = 26;
  static constexpr int POWER_pvpDamDer = 27;
  static constexpr int POWER_damadd = 28;
  static constexpr int POWER_damder = 29;
  static constexpr int TOTAL_FIGHT_POWER = POWER_damder;  // the last id that counts for the fighting power
  static constexpr int POWER_capacity = 30;
  static constexpr int POWER_worlddamadd = 31;
  static constexpr int POWER_worlddamder = 32;
  static constexpr int POWER_critdam = 33;
  static constexpr int POWER_tenacity = 34;
  static constexpr int POWER_initiativeRate = 35;
  static constexpr int POWER_extraHp = 36;
  static constexpr int POWER_extraAtk = 37;
  static constexpr int POWER_hpbackRate = 38;
  static constexpr int POWER_damHurt = 44;
  static constexpr int POWER_damArmor = 45;

  // The arms, as `type` of ArmKindsConfig.
  static constexpr int SOLDIER_TYPE_CAVALRY = 1;
  static constexpr int SOLDIER_TYPE_INFANTRY = 2;
  static constexpr int SOLDIER_TYPE_PIKEMAN = 3;
  static constexpr int SOLDIER_TYPE_ARCHER = 4;
};

struct PlayerPowerDefine : SoldierDefine {
  // How much of each resource the city has room for, and what it yields in an hour.
  static constexpr int POWER_tael_Capacity = 51;
  static constexpr int POWER_iron_Capacity = 52;
  static constexpr int POWER_wood_Capacity = 53;
  static constexpr int POWER_stones_Capacity = 54;
  static constexpr int POWER_food_Capacity = 55;
  static constexpr int POWER_warehouse_Capacity = 56;
  static constexpr int POWER_tael_Yield = 57;
  static constexpr int POWER_iron_Yield = 58;
  static constexpr int POWER_wood_Yield = 59;
  static constexpr int POWER_stones_Yield = 60;
  static constexpr int POWER_food_Yield = 61;
  static constexpr int POWER_warehouse_Yield = 62;

  // Bonuses in percent.
  static constexpr int NOR_POWER_taelcontent = 64;
  static constexpr int NOR_POWER_ironcontent = 65;
  static constexpr int NOR_POWER_woodcontent = 66;
  static constexpr int NOR_POWER_stonescontent = 67;
  static constexpr int NOR_POWER_foodcontent = 68;
  static constexpr int NOR_POWER_taelyield = 69;
  static constexpr int NOR_POWER_ironyield = 70;
  static constexpr int NOR_POWER_woodyield = 71;
  static constexpr int NOR_POWER_stonesyield = 72;
  static constexpr int NOR_POWER_foodyield = 73;
  static constexpr int NOR_POWER_speedRate = 74;  // of marches, in 1/10000
  static constexpr int NOR_POWER_loadRate = 75;
  static constexpr int NOR_POWER_buildspeedrate = 76;
  static constexpr int NOR_POWER_scirespeedrate = 77;
  static constexpr int NOR_POWER_technologyResSpeedAdd = 78;  // research of the sciences that raise a resource
  static constexpr int NOR_POWER_cityspeedrate = 79;
  static constexpr int NOR_POWER_armproductrate = 82;
  static constexpr int NOR_POWER_armremouldrate = 83;

  // The next five have no use: what raises the yields is NOR_POWER_taelyield and the like.
  static constexpr int POWER_tael_Yield_Per = 84;
  static constexpr int POWER_iron_Yield_Per = 85;
  static constexpr int POWER_wood_Yield_Per = 86;
  static constexpr int POWER_stones_Yield_Per = 87;
  static constexpr int POWER_food_Yield_Per = 88;
  // This one has a use: it raises POWER_warehouse_Yield by this many percent.
  static constexpr int POWER_warehouse_Yield_Per = 89;

  // The role.
  static constexpr int POWER_notFightState = 91;  // the city is under protection
  static constexpr int POWER_exp = 101;           // gained since the last level-up
  static constexpr int POWER_energy = 102;
  static constexpr int POWER_boom = 104;  // prosperity
  static constexpr int POWER_boomUpLimit = 105;
  static constexpr int POWER_command = 106;  // soldiers that a post of a team holds
  static constexpr int POWER_commandLevel = 107;
  static constexpr int POWER_boomLevel = 108;
  static constexpr int POWER_highestCapacity = 109;  // fighting power
  static constexpr int POWER_level = 110;
  static constexpr int POWER_militaryRank = 111;
  static constexpr int POWER_prestige = 112;
  static constexpr int POWER_prestigeLevel = 113;
  static constexpr int POWER_vipLevel = 114;
  static constexpr int POWER_vipExp = 115;
  static constexpr int POWER_honour = 116;
  static constexpr int POWER_arenaGrade = 117;
  static constexpr int POWER_LegionId = 118;  // the lower half of the legion's id; 0 without a legion
  static constexpr int POWER_legionLevel = 119;
  static constexpr int POWER_icon = 120;
  static constexpr int POWER_crusadeEnergy = 121;
  static constexpr int POWER_areaId = 122;
  static constexpr int POWER_ResLevel = 123;  // the level of the best resource point taken so far
  static constexpr int POWER_support = 124;
  static constexpr int POWER_supportLimit = 125;
  static constexpr int POWER_buildsize = 126;  // build queues; the next two add to them
  static constexpr int POWER_buildingOnce = 127;
  static constexpr int POWER_buildingBuff = 128;
  static constexpr int POWER_buildLevelUpDiscount = 129;  // percent of an upgrade's price to pay; 0: all of it
  static constexpr int POWER_auto_build_type = 130;       // has no use: see BuildingProxy::getAutoBuildState
  static constexpr int POWER_EQUIPCOUNT = 131;            // how many pieces of equipment there is room for
  static constexpr int POWER_today_charge = 132;
  static constexpr int POWER_all_spend_coin = 133;  // gold spent today
  static constexpr int POWER_active = 134;
  static constexpr int POWER_exploits = 135;
  static constexpr int POWER_exploitsAdd = 136;  // percent

  // What the role owns.
  static constexpr int POWER_tael = 201;  // silver
  static constexpr int POWER_iron = 202;
  static constexpr int POWER_wood = 203;
  static constexpr int POWER_stones = 204;
  static constexpr int POWER_food = 205;
  static constexpr int POWER_gold = 206;
  static constexpr int POWER_jiuling = 223;     // tokens of the tavern
  static constexpr int POWER_contribute = 302;  // what the player has contributed to the legion
  // Percent off the cost of the sciences that raise a resource.
  static constexpr int POWER_519 = 519;

  // No attribute, but a kind of item that the ordnance warehouse takes.
  static constexpr int POWER_PWSpar = 4301;
};
