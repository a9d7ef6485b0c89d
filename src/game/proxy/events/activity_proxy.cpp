#include "game/proxy/events/activity_proxy.h"

#include "framework/config_data_manager.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/modules.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"

namespace {

struct ActivitySnapshot {
  std::vector<ActivityInfo> activitys;
  std::vector<LimitActivityInfo> limitActivitys;
  ChargeCardOpenInfo chargeCardOpenInfo;
  FIELDS(activitys, limitActivitys, chargeCardOpenInfo)
};
struct RankingRequest {
  int activityid = 0;
  FIELDS(activityid)
};

struct PackageAnswer {
  int rs = 0;
  int64_t getMoney = 0;
  std::vector<RedPackageView::Grab> rbrInfo;
  FIELDS(rs, getMoney, rbrInfo)
};

constexpr std::pair<int, ModuleName<ActivityOpen>> limitActivityModuleMap[] = {
    {ActivityDefine::LIMIT_ACTION_LABA_ID, Modules::PullBarActivityModule},
    {ActivityDefine::LIMIT_ACTION_LEGIONSHARE_ID, Modules::ChargeShareModule},
    {ActivityDefine::LIMIT_ACTION_GIFTGOLD_ID, Modules::RedPacketModule},
    {ActivityDefine::LIMIT_ACTION_VIPBOX_ID, Modules::VipBoxModule},
    {ActivityDefine::LIMIT_ACTION_ORDNANCEFORGING_ID, Modules::PartsGodModule},
    {ActivityDefine::ACTIVITY_CONDITION_VIP_GO_TYPE, Modules::VipRebateModule},
    {ActivityDefine::LIMIT_ACTION_ERERYDAY_ZHUANPAN_ID, Modules::DayTurntableModule},
    {ActivityDefine::LIMIT_ACTION_EMPEROR_AWARD_ID, Modules::EmperorAwardModule},
    {ActivityDefine::LIMIT_JIANG_BING_ID, Modules::GeneralAndSoldierModule},
    {ActivityDefine::LIMIT_SPRING_SQUIB_ID, Modules::SpringSquibModule},
    {ActivityDefine::LIMIT_SMASHEGG_ID, Modules::SmashEggModule},
    {ActivityDefine::LIMIT_COLLECTBLESS_ID, Modules::CollectBlessModule},
    {ActivityDefine::LIMIT_ACTIVITY_SHOP_ID, Modules::ActivityShopModule},
    {ActivityDefine::LIMIT_MARTIALTEACH_ID, Modules::MartialTeachModule},
    {ActivityDefine::LIMIT_COOKINGWINE_ID, Modules::CookingWineModule},
    {ActivityDefine::LIMIT_DAYRECHARGE_ID, Modules::DayRechargeModule},
    {ActivityDefine::LIMIT_BROADSEAL_ID, Modules::BroadSealModule},
    {ActivityDefine::LIMIT_CONSORT_ID, Modules::ConsortModule},
    {ActivityDefine::LIMIT_LIONTURNTABLE_ID, Modules::LionTurntableModule},
    {ActivityDefine::LIMIT_JINGJUECITY_ID, Modules::JingJueCityModule},
    {ActivityDefine::LIMIT_RECHARGEREBATE_ID, Modules::RechargeRebateModule},
    {ActivityDefine::LIMIT_LEGIONRICH_ID, Modules::LegionRichModule},
    {ActivityDefine::LIMIT_LUCKTURNTABLE_ID, Modules::LuckTurntableModule},
    {ActivityDefine::LIMIT_CHANGELUCK_ID, Modules::ChangeLuckModule},
    {ActivityDefine::LIMIT_RICH_POWERFUL_VILLAGE_ID, Modules::RichPowerfulVillageModule},
};

int rewardsOf(const ActivityInfo& activity) {
  return int(std::ranges::count(activity.buttons, ActivityInfo::Button::REWARD, &ActivityInfo::Button::type));
}
bool isWeekCard(int id) { return ConfigDataManager::find(ConfigData::ChargeCardConfig, id).num("cardType") == 1; }

}  // namespace

ActivityProxy::ActivityProxy() {
  proxy<RedPointProxy>().count(RedPointType::ACTIVITY, handler(this, &ActivityProxy::activityRedPoint));
  proxy<RedPointProxy>().count(RedPointType::LEGION_REWARD, handler(this, [this] {
                                 const ActivityInfo* gift = getDataByCondition(ActivityDefine::LEGION_JOIN_CONDITION);
                                 return gift ? rewardsOf(*gift) : 0;
                               }));
  onGranted<230018>([this](const PackageAnswer& answer) {
    const auto* from = subject<std::string>();
    auto own = std::ranges::find(answer.rbrInfo, proxy<RoleProxy>().getRoleName(), &RedPackageView::Grab::name);
    int64_t got = answer.getMoney != 0 ? answer.getMoney : own != answer.rbrInfo.end() ? own->num : 0;
    if (from) MsgCenter::sendNotification(AppEvent::PROXY_SHOW_REDPKGVIEW, {answer.rbrInfo, *from, got});
  });
  onNet<230019>([this](const ActivityRanking& answer) {
    auto activityId = rankingsAsked_.take();
    if (!activityId) return;
    rankings_[*activityId] = answer;
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ACTIVITY_RANK, *activityId);
  });
}

void ActivityProxy::initSyncData(const Message& snapshot) {
  BasicProxy::initSyncData(snapshot);
  auto all = fromSnapshot<ActivitySnapshot>(snapshot);
  activities_ = std::move(all.activitys);
  limited_ = std::move(all.limitActivitys);
  cards_ = std::move(all.chargeCardOpenInfo);
}
void ActivityProxy::forgetRequests() { rankingsAsked_.clear(); }
void ActivityProxy::resetAttr() {
  BasicProxy::resetAttr();
  activities_.clear();
  limited_.clear();
  rankings_.clear();
  cards_ = {};
}

const ActivityInfo* ActivityProxy::getDataByCondition(int conditiontype) const {
  auto found = std::ranges::find(activities_, conditiontype, &ActivityInfo::conditiontype);
  return found != activities_.end() ? &*found : nullptr;
}
bool ActivityProxy::isWeekCardOpen() const { return std::ranges::any_of(cards_.id, isWeekCard); }
const ChargeCardInfo* ActivityProxy::getWeekCardInfo() const {
  auto found = std::ranges::find_if(cards_.chargeCardInfo, isWeekCard, &ChargeCardInfo::id);
  return found != cards_.chargeCardInfo.end() ? &*found : nullptr;
}

const LimitActivityInfo* ActivityProxy::getLimitActivityDataByUitype(int uitype) const {
  auto found = std::ranges::find(limited_, uitype, &LimitActivityInfo::uitype);
  return found != limited_.end() ? &*found : nullptr;
}

const LimitActivityInfo* ActivityProxy::getLimitActivityInfoById(int activityId) const {
  auto found = std::ranges::find(limited_, activityId, &LimitActivityInfo::activityId);
  return found != limited_.end() ? &*found : nullptr;
}
bool ActivityProxy::isLimitActivityOpen(int activityId) const {
  const LimitActivityInfo* info = getLimitActivityInfoById(activityId);
  return info && GameConfig::run().serverTime < double(info->endTime);
}

std::string_view ActivityProxy::getLimitActivityModuleNameByUiType(int uitype) {
  for (const auto& [kind, module] : limitActivityModuleMap)
    if (kind == uitype) return module.name;
  return {};
}
void ActivityProxy::onOpenActivityModule(const LimitActivityInfo& activity, const std::string& panelName) {
  for (const auto& [kind, module] : limitActivityModuleMap)
    if (kind == activity.uitype) GameUi::current().openModule(module, {activity.activityId}, panelName);
}

// Three questions that wait would hold up all others.
void ActivityProxy::askRanking(int activityId) {
  if (rankingsAsked_.has(activityId)) return;
  rankingsAsked_.add(activityId);
  send<230019>(RankingRequest{activityId});
}
const ActivityRanking& ActivityProxy::getRankInfoById(int activityId) const {
  static const ActivityRanking none;
  auto heard = rankings_.find(activityId);
  return heard == rankings_.end() ? none : heard->second;
}

std::optional<int> ActivityProxy::getEffectValue(int effecttype) const {
  for (const ActivityInfo& activity : activities_)
    for (const ActivityInfo::Effect& effect : activity.effectInfos)
      if (effect.effecttype == effecttype) return effect.effect;
  return {};
}

int ActivityProxy::activityRedPoint() const {
  constexpr int withoutButtons = 2;  // its screen shows none
  int num = 0;
  for (const ActivityInfo& activity : activities_) {
    if (activity.reveal != 0) continue;
    num += int(std::ranges::count(activity.effectInfos, 1, &ActivityInfo::Effect::iscanget));
    if (activity.uitype != withoutButtons) num += rewardsOf(activity);
  }
  return num;
}
