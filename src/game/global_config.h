// Constants that the whole client shares; the sizes of things are in the layouts. Lengths are in design units, prices
// in gold, durations in seconds unless a comment says otherwise.
#pragma once
#include <array>
#include <optional>
#include <string_view>

#include "game/game_power_config.h"
#include "platform/core/color.h"

class GlobalConfig {
 public:
  // Modules.
  static constexpr int FinalizeCD = 30;  // a module that has been closed for longer is dropped
  static constexpr std::string_view moduleJumpAnimationName = "rgb-guochangyun2";  // clouds between two screens
  static constexpr int moduleJumpAnimationDelay = 580;                             // ms until touches count again

  // Places that tell the server when they are entered and left.
  enum Scene : int { WORLD_BOSS = 1, WARLORDS, WORLD_MAP, IMPERIAL_CITY };

  // Limits and prices.
  static constexpr int commandMaxLv = 80;
  static constexpr int prestigeMaxLv = 80;
  static constexpr int LegionWelfareMaxLV = 30;
  static constexpr int skillResetPrice = 58;
  static constexpr int autoBuildPrice = 238;
  static constexpr int autoBuildTime = 4;     // hours
  static constexpr int maxRefreshPrice = 20;  // of the popular-support board
  static constexpr int maxCrusadeEnergy = 15;
  static constexpr int BlessEnergyMaxCount = 10;  // a day
  static constexpr int partWarehouseMaxCount = 107;
  static constexpr int pieceWarehouseMaxCount = 75;
  static constexpr std::array<RewardItem, 4> FirstRechargeReward{{{GamePowerConfig::Hero, 24, 1},         // 孙策
                                                                  {GamePowerConfig::Item, 3311, 1},       // 指定迁城令
                                                                  {GamePowerConfig::Soldier, 403, 18},    // 连弩兵
                                                                  {GamePowerConfig::Soldier, 104, 28}}};  // 陌刀兵
  // The level from which the player may chat and write mail. A tester may lower it to 1.
  static int& chatMinLv();

  // World map.
  static constexpr float worldMapScale = 0.9f;
  // The scale of a resource point of this level, if it has one of its own.
  static constexpr std::optional<float> worldMapResScale(int level) {
    if (level >= 1 && level <= 29) return 0.85f;
    if (level >= 30 && level <= 60) return 0.95f;
    return {};
  }
  static constexpr int TileMoveX = 2, TileMoveY = 2;  // tiles to move before the map asks for more
  static constexpr int TileDT = 4;                    // tiles to each side that are filled
  // Empty tiles are numbered from 1 to 8: below EmptyMod they show the season, the last one nothing, others the ground.
  static constexpr int EmptyDiv = 8, EmptyMod = 3;
  static constexpr bool isOpenTownFight = true;
  static constexpr int WarningTimes = 5;  // flashes while the city is under attack

  struct MapSeasonEffect {
    std::string_view effectName, effectBg;
    // [0] and [2] are the widths of effectBg's left and right ends, which aren't stretched; [3] is its height.
    std::array<int, 4> S9Rect{};
  };
  static constexpr MapSeasonEffect getMapSeasonEffectConf(int season) {  // spring has none
    constexpr std::array<int, 4> rect{3, 0, 3, 222};
    switch (season) {
      case 2:  // summer
        return {"rgb-sj-xia", ""};
      case 3:  // autumn
        return {"rgb-sj-qiu", "images/newOriginal/S9Season_3.png", rect};
      case 4:  // winter
        return {"rgb-sj_xiaxue", "images/newOriginal/S9Season_4.png", rect};
    }
    return {};
  }

  // The small picture beside an attribute, by its icon number; empty when it has none.
  static constexpr std::string_view SmallIconRefPath(int icon) {
    switch (icon) {
      case 5:
        return "IconShuXingGongJi";
      case 6:
        return "IconShuXingXueLiang";
      case 8:
        return "IconShuXingMingZhong";
      case 9:
        return "IconShuXingShangBi";
      case 10:
        return "IconShuXingBaoJi";
      case 11:
        return "IconShuXingKangBao";
      case 12:
        return "IconShuXingChuangCi";
      case 14:
        return "IconShuXingXianShou";
      case 33:
        return "IconShuXingBaoLie";
      case 34:
        return "IconShuXingRenXing";
      case 44:
        return "IconShuXingShangHai";
      case 45:
        return "IconShuXingHuJia";
    }
    return {};
  }

  // Recruits in the barracks stand on an ellipse of a third of this width and an eighth of this height. The one in front
  // has the basic opacity and scale plus the factor, the one behind the basic ones less the factor. All of them stand a
  // little further round the ellipse, by Offset_Angel.
  static constexpr float Module_Width = 760, Module_Height = 420, Module_CenterX = 321, Module_CenterY = 102;
  static constexpr float Opacity_Basic = 192, Opacity_Factor = 63;
  static constexpr float Scale_Basic = 0.75f, Scale_Factor = 0.25f;
  static constexpr float Offset_Angel = 0.2f;  // radians

  // The latest draws in the tavern: a line enters every LineDelay seconds, and takes MoveToDelay to cross the screen.
  static constexpr int RichTxt_X_FontSize = 24;
  static constexpr float RichTxt_X_LineDelay = 3, RichTxt_X_MoveToDelay = 6.5f;
  static constexpr Color RichTxt_X_NameColor = color(0xEEBF00);
  static constexpr Color RichTxt_X_InfoColor = color(0xFFFFFF);
};
