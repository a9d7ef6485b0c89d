#include "game/proxy/events/limited_activity_proxy.h"

#include "framework/config_data_manager.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/modules/events.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/say.h"

namespace {

struct Snapshot {
  struct Next {
    int nextLimtOpenId = 0, nextLimtOpenTime = 0;
    FIELDS(nextLimtOpenId, nextLimtOpenTime)
  };
  Next actorInfo;
  std::vector<LimitActivityInfo> limitActivitys;
  FIELDS(actorInfo, limitActivitys)
};
struct TriesPrice {
  int times = 0, gold = 0;
  FIELDS(times, gold)
};
struct Pushed {
  LimitActivityInfo activityInfo;
  FIELDS(activityInfo)
};

constexpr int kNeedsUpdate = 800021;  // 请重启游戏，更新后即可参加

struct Kind {
  int uitype;
  ModuleName<ActivityOpen> module;
  std::optional<TableName> rules = {};  // none: all activities of this kind have the same rules
  std::string_view key = "effectID";    // the column of `rules` in which an activity's effectId is looked up
};
constexpr Kind kKinds[] = {
    {ActivityDefine::LIMIT_ACTION_LABA_ID, Modules::PullBarActivityModule},
    {ActivityDefine::LIMIT_ACTION_LEGIONSHARE_ID, Modules::ChargeShareModule},
    {ActivityDefine::LIMIT_ACTION_GIFTGOLD_ID, Modules::RedPacketModule, ConfigData::RedBagConfig, "ID"},
    {ActivityDefine::LIMIT_ACTION_VIPBOX_ID, Modules::VipBoxModule, ConfigData::VipBoxConfig, "effectgroup"},
    {ActivityDefine::LIMIT_ACTION_ORDNANCEFORGING_ID, Modules::PartsGodModule, ConfigData::OrdnanceForgingConfig, "ID"},
    {ActivityDefine::ACTIVITY_CONDITION_VIP_GO_TYPE, Modules::VipRebateModule},
    {ActivityDefine::LIMIT_ACTION_ERERYDAY_ZHUANPAN_ID, Modules::DayTurntableModule, ConfigData::CoronaConfig, "ID"},
    {ActivityDefine::LIMIT_ACTION_EMPEROR_AWARD_ID, Modules::EmperorAwardModule, ConfigData::EmperorEnfeoffsConfig,
     "effectgroup"},
    {ActivityDefine::LIMIT_JIANG_BING_ID, Modules::GeneralAndSoldierModule, ConfigData::TheleagueConfig, "effectgroup"},
    {ActivityDefine::LIMIT_SPRING_SQUIB_ID, Modules::SpringSquibModule},
    {ActivityDefine::LIMIT_SMASHEGG_ID, Modules::SmashEggModule},
    {ActivityDefine::LIMIT_COLLECTBLESS_ID, Modules::CollectBlessModule},
    {ActivityDefine::LIMIT_ACTIVITY_SHOP_ID, Modules::ActivityShopModule, ConfigData::ShopLimiteActiveConfig},
    {ActivityDefine::LIMIT_MARTIALTEACH_ID, Modules::MartialTeachModule, ConfigData::MartialManageConfig, "ID"},
    {ActivityDefine::LIMIT_COOKINGWINE_ID, Modules::CookingWineModule, ConfigData::CookingWineConfig, "ID"},
    {ActivityDefine::LIMIT_DAYRECHARGE_ID, Modules::DayRechargeModule, ConfigData::DayRechargeConfig, "ID"},
    {ActivityDefine::LIMIT_BROADSEAL_ID, Modules::BroadSealModule, ConfigData::BroadSealConfig},
    {ActivityDefine::LIMIT_CONSORT_ID, Modules::ConsortModule, ConfigData::CourteousConfig},
    {ActivityDefine::LIMIT_LIONTURNTABLE_ID, Modules::LionTurntableModule, ConfigData::LionCoronaConfig},
    {ActivityDefine::LIMIT_JINGJUECITY_ID, Modules::JingJueCityModule, ConfigData::TombCityConfig},
    {ActivityDefine::LIMIT_RECHARGEREBATE_ID, Modules::RechargeRebateModule, ConfigData::RechargeRebateConfig},
    {ActivityDefine::LIMIT_LEGIONRICH_ID, Modules::LegionRichModule},
    {ActivityDefine::LIMIT_LUCKTURNTABLE_ID, Modules::LuckTurntableModule, ConfigData::LuckyCoronaConfig},
    {ActivityDefine::LIMIT_CHANGELUCK_ID, Modules::ChangeLuckModule, ConfigData::FortuneConfig},
    {ActivityDefine::LIMIT_RICH_POWERFUL_VILLAGE_ID, Modules::RichPowerfulVillageModule, ConfigData::RichManorConfig},
};

}  // namespace

LimitedActivityProxy::LimitedActivityProxy() {
  onMessage<LimitedActivities::CHANGED>([this](const Pushed& push) {
    store({push.activityInfo});
    onActivitiesChanged();
  });
}

void LimitedActivityProxy::initSyncData(const Message& snapshot) {
  auto login = fromSnapshot<Snapshot>(snapshot);
  replaceAll(login.limitActivitys, login.actorInfo.nextLimtOpenId, login.actorInfo.nextLimtOpenTime);
}

void LimitedActivityProxy::onActivitiesChanged() {
  awaitNextEnd();
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_LIMIT);
  proxy<RedPointProxy>().recount(RedPointType::LIMIT_ACTIVITY);
}

// An activity that has ended is listed as over until it is withdrawn. So its end changes the list, too.
void LimitedActivityProxy::awaitNextEnd() {
  int64_t now = int64_t(GameConfig::run().serverTime);
  int64_t nextEnd = 0;
  for (const LimitActivityInfo& activity : activities_)
    if (activity.endTime > now && (nextEnd == 0 || activity.endTime < nextEnd)) nextEnd = activity.endTime;
  const int64_t seconds = nextEnd == 0 ? 0 : nextEnd - now;
  pushRemainTime("end", seconds, handler(this, &LimitedActivityProxy::onActivitiesChanged));
}

// The next activity of a kind may begin while the last one is still listed.
const LimitActivityInfo* LimitedActivityProxy::getLimitActivityDataByUitype(int uitype) const {
  auto running = std::ranges::find_if(activities_, [&](const LimitActivityInfo& activity) {
    return activity.uitype == uitype && isLimitActivityOpen(activity.activityId);
  });
  return running != activities_.end() ? &*running : lookUp(activities_, uitype, &LimitActivityInfo::uitype);
}

bool LimitedActivityProxy::isLimitActivityOpen(int activityId) const {
  const LimitActivityInfo* info = findActivity(activityId);
  return info && GameConfig::run().serverTime < double(info->endTime);
}

Row LimitedActivityProxy::getRules(int activityId) const {
  const LimitActivityInfo* info = findActivity(activityId);
  const Kind* kind = info ? lookUp(kKinds, info->uitype, &Kind::uitype) : nullptr;
  return kind && kind->rules ? ConfigDataManager::find(*kind->rules, {{kind->key, info->effectId}}) : Row();
}

bool LimitedActivityProxy::isKnown(const LimitActivityInfo& activity) const {
  const Kind* kind = lookUp(kKinds, activity.uitype, &Kind::uitype);
  return kind && (!kind->rules || getRules(activity.activityId));
}

bool LimitedActivityProxy::isKnownOrSay(const LimitActivityInfo& activity) const {
  if (!isKnown(activity)) {
    say(kNeedsUpdate);
    return false;
  }
  return true;
}

int LimitedActivityProxy::getPrice(const Row& rules, std::string_view column, int times) {
  const TriesPrice* price = lookUp(rules.cells<TriesPrice>(column), times, &TriesPrice::times);
  return price ? price->gold : 0;
}

std::string_view LimitedActivityProxy::getRunningScreen(std::string_view namedScreen, int uitype) const {
  std::string_view screenOfKind;
  for (const Kind& kind : kKinds) {
    if (!getLimitActivityDataByUitype(kind.uitype)) continue;
    if (kind.module.name == namedScreen) return kind.module.name;
    if (kind.uitype == uitype) screenOfKind = kind.module.name;
  }
  return screenOfKind;
}

void LimitedActivityProxy::onOpenActivityModule(const LimitActivityInfo& activity, const std::string& panelName) {
  const Kind* kind = lookUp(kKinds, activity.uitype, &Kind::uitype);
  if (!kind) return say(kNeedsUpdate);
  GameUi::current().openModule(kind->module, {activity.activityId}, panelName);
}
