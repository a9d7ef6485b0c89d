#include "modules/toolbar/toolbar_panel.h"

#include "framework/config_data_manager.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/global_config.h"
#include "game/modules.h"
#include "game/proxy/seasons_proxy.h"
#include "game/sdk_manager.h"
#include "game/text_words.h"
#include "game/version_manager.h"
#include "platform/scene/action.h"
#include "platform/scene/pictures.h"

namespace {

// What must be unlocked: rows of NewFunctionOpenConfig.
constexpr int pubOpen = 5, rankOpen = 48, activityOpen = 49, seasonsOpen = 52, mapMilitaryOpen = 61;

bool isUnlocked(int function, bool showTip = true) {
  return function == 0 || proxy<RoleProxy>().isFunctionUnLock(function, showTip);
}

}  // namespace

// The buttons that lead to the main features: btnItem1, btnItem2 ...
struct ToolbarPanel::Function {
  int number;
  std::string_view group;
  ModuleName<> module;
  RedPointType badge = {};
  int open = 0;
};
const ToolbarPanel::Function ToolbarPanel::functions[] = {
    {1, "down/mainPanel/btns", Modules::RegionModule, RedPointType::DUNGEON},
    {2, "down/mainPanel/btns", Modules::TeamModule, RedPointType::TEAM},
    {3, "down/mainPanel/btns", Modules::TaskModule, RedPointType::TASK},
    {4, "down/funcPanel2", Modules::MailModule, RedPointType::MAIL},
    {5, "down/mainPanel/btns", Modules::BagModule, RedPointType::BAG},
    {6, "down/funcPanel2", Modules::FriendModule, RedPointType::FRIEND},
    {7, "down/funcPanel2", Modules::GainModule},
    {8, "down/mainPanel/btns", Modules::HeroModule, RedPointType::HERO},
    {9, "down/mainPanel/btns", Modules::RankModule, {}, rankOpen},
    {12, "down/funcPanel2", Modules::MapMilitaryModule, RedPointType::MAP_MILITARY, mapMilitaryOpen},
};
