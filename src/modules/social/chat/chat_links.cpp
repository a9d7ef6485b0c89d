#include "modules/social/chat/chat_links.h"

#include "component/screen/basic_module.h"
#include "component/widget/army/ui_soldier_info.h"
#include "component/widget/gear/ui_adviser_info.h"
#include "component/widget/gear/ui_watch_ordnance.h"
#include "component/widget/heroes/ui_hero_info_panel.h"
#include "component/widget/ui_icon_tip.h"
#include "framework/config_data_manager.h"
#include "game/module_jump_manager.h"
#include "game/modules/legion.h"
#include "game/modules/social.h"
#include "game/modules/war.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/proxy/social/share_proxy.h"
#include "game/proxy/war/arena_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/say.h"

namespace {

// What the server tells of a shared thing. Only the fields of its kind are filled.
struct Shared {
  int typeId = 0, noticeId = 0;
  SharedSoldier soldierInfo;
  AdviserInfo adviserInfo;
  HeroInfo heroInfo;
  RewardItem itemInfo;
  OrdnanceInfo ordnanceInfo;
  WorldTile posInfo;
  ArenaReportDetail areanInfo;
  MailDetailInfo reportInfo;
  FIELDS(typeId, noticeId, soldierInfo, adviserInfo, heroInfo, itemInfo, ordnanceInfo, posInfo, areanInfo, reportInfo)
};

void openLegions() {
  if (proxy<RoleProxy>().hasLegion()) {
    ModuleJumpManager::jump(Modules::LegionSceneModule, "LegionSceneHallPanel");
  } else if (proxy<RoleProxy>().isOpenOrSay(FunctionId::LEGION)) {
    ModuleJumpManager::jump(Modules::LegionApplyModule, "LegionListPanel");
  }
}

void openActivity(int uiType, const std::string& module, const std::string& panel) {
  if (!proxy<LimitedActivityProxy>().getLimitActivityDataByUitype(uiType))
    return GameUi::current().showSysMessage("活动已经结束");

  if (uiType == ActivityDefine::LIMIT_LEGIONRICH_ID) {
    if (!proxy<RoleProxy>().isOpenOrSay(FunctionId::LEGION)) return;
    if (!proxy<RoleProxy>().hasLegion()) return say(394013);  // 加入同盟后才能参加
  }

  ModuleJumpManager::jump(module, panel);
}

void openNotice(int noticeId, const std::optional<WorldTile>& place) {
  Row notice = ConfigDataManager::find(ConfigData::NoticeConfig, noticeId);
  if (!notice) return;
  if (!proxy<RoleProxy>().isOpenOrSay(FunctionId(notice.num("functionOpenID", 0)))) return;

  std::string module(notice.text("jumpModule", ""));
  std::string panel(notice.text("jumpPannel", ""));
  if (module.empty()) {
    if (place) ModuleJumpManager::showTile(*place);
    return;
  }

  if (int uiType = notice.num("uiType", 0)) return openActivity(uiType, module, panel);
  if (module == Modules::WorldBossModule.name &&
      !proxy<BattleActivityProxy>().getBattleActivityByType(ServerAction::WORLD_BOSS))
    return GameUi::current().showSysMessage("活动已经结束");
  if (module == Modules::LordCityModule.name && GameUi::current().isModuleShow(Modules::LordCityModule))
    return GameUi::current().closeModule(Modules::ChatModule);  // the lord city lies beneath the chat
  ModuleJumpManager::jump(module, panel);
}

}  // namespace

void openChatLink(BasicModule& chat, const ChatInfo& line) {
  (void)SchemaUse<ShareProxy::SHARE, Way::S2C, Shared>::on;  // mentioned here, so that tests check the fields of Shared
  const ChatShare& share = *line.share;
  auto shared = share.shareInfo.as<Shared>();

  switch (share.shareId) {
    case ChatShareType::SOLDIRE_TYPE:
      return UISoldierInfo::showShared(shared.typeId, shared.soldierInfo);
    case ChatShareType::REPORT_TYPE:
      if (shared.reportInfo.infos) {
        GameUi::current().openModule(
            Modules::MailModule,
            {.report = std::make_shared<MailDetailInfo>(shared.reportInfo), .sharedIn = line.type});
      }
      return;
    case ChatShareType::ARENA_TYPE:
      if (shared.areanInfo.id != 0) GameUi::current().openModule(Modules::ArenaMailModule, shared.areanInfo);
      return;
    case ChatShareType::RECRUIT_TYPE:
      return openLegions();
    case ChatShareType::ADVISER_TYPE:
      if (shared.adviserInfo.typeId == 0) return;
      shared.adviserInfo.id = {};  // nothing can be done with this adviser here
      return chat.show<UIAdviserInfo>(AdviserInfoOpen{.adviser = shared.adviserInfo});
    case ChatShareType::GMNOTIFIER_TYPE:
      return openNotice(shared.noticeId, share.posInfo);  // the place that the notice names
    case ChatShareType::HERO_TYPE:
      if (shared.heroInfo.heroId > 0) chat.show<UIHeroInfoPanel>(HeroInfoOpen{.hero = shared.heroInfo});
      return;
    case ChatShareType::PROP_TYPE:
      if (shared.itemInfo.typeid_ != 0) {
        UIIconTip::show({GamePowerConfig::Item, shared.itemInfo.typeid_, std::max<int64_t>(1, shared.itemInfo.num)},
                        {.isShareable = false});
      }
      return;
    case ChatShareType::ORDNANCE_TYPE:
      if (shared.ordnanceInfo.typeid_ > 0)
        chat.show<UIWatchOrdnance>(OrdnanceOpen{shared.ordnanceInfo, OrdnanceOpen::SHARED});
      return;
    case ChatShareType::RESOURCE_TYPE:
      return ModuleJumpManager::showTile(shared.posInfo);
  }
}
