#include "game/proxy/events/activity_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/modules/events.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/core/clock.h"

namespace {

struct Times {
  int totalOnlineTime = 0;
  int nextOpenId = 0, nextOpenTime = 0, nextLimtOpenId = 0, nextLimtOpenTime = 0;
  FIELDS(totalOnlineTime, nextOpenId, nextOpenTime, nextLimtOpenId, nextLimtOpenTime)
};
struct Snapshot {
  Times actorInfo;
  std::vector<ActivityInfo> activitys;
  std::vector<LimitActivityInfo> limitActivitys;
  FIELDS(actorInfo, activitys, limitActivitys)
};
template <class A>
struct All {
  int rs = 0;
  std::vector<A> activitys;
  int nextOpenId = 0, nextOpenTime = 0;
  FIELDS(rs, activitys, nextOpenId, nextOpenTime)
};
template <class A>
struct Begun {
  static constexpr int GRANTED = 1;
  int rs = 0;
  std::vector<A> activityInfo;
  int nextOpenId = 0, nextOpenTime = 0;
  FIELDS(rs, activityInfo, nextOpenId, nextOpenTime)
};
struct Pushed {
  LimitActivityInfo activityInfo;
  FIELDS(activityInfo)
};

struct ClaimRequest {
  int activityId = 0, effectId = 0, sort = 0;
  FIELDS(activityId, effectId, sort)
};
struct Claim {  // what it was for
  int activityId = 0;
  std::optional<size_t> button;
  int sort = 0;
  bool isBuy = false;
};
struct Claimed {
  int rs = 0, effectId = 0;
  FIELDS(rs, effectId)
};
// What has changed of an activity: buttons by their place, rows by `sort`.
struct Progress {
  struct Row {
    int sort = 0, iscanget = 0, rewardState = 0;
    FIELDS(sort, iscanget, rewardState)
  };
  int activityId = 0;
  std::optional<int64_t> already, total;
  std::vector<Row> effectInfos;
  std::vector<ActivityInfo::Button> buttons;
  FIELDS(activityId, already, total, effectInfos, buttons)
};
struct AllProgress {
  std::vector<Progress> activityInfo;
  FIELDS(activityInfo)
};

struct EndCheck {
  std::vector<int> checkActivityIds;
  FIELDS(checkActivityIds)
};
struct Ended {
  std::vector<int> activityIds;
  FIELDS(activityIds)
};
struct OpenCheck {
  int checkActivityIds = 0;
  FIELDS(checkActivityIds)
};
struct OnlineTime {
  int rs = 0, totalOnlineTime = 0;
  FIELDS(rs, totalOnlineTime)
};
struct ActivityOnlineTime {
  int rs = 0, activityId = 0, time = 0;
  FIELDS(rs, activityId, time)
};
struct Ranks {
  struct Rank {
    int activityid = 0, rank = 0;
    FIELDS(activityid, rank)
  };
  int rs = 0;
  std::vector<Rank> activityRankInfo;
  FIELDS(rs, activityRankInfo)
};
struct Code {
  std::string cdkey;
  FIELDS(cdkey)
};

using Effect = ActivityInfo::Effect;
using Button = ActivityInfo::Button;

constexpr int askLater = 30;    // seconds, after an answer that changes nothing
constexpr int openingNear = 3;  // the same about what is due: the server's clock may be a little behind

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

void setType(Button& button, int type) {
  button.type = type;
  button.name = type == Button::GO       ? "立刻前往"
                : type == Button::REWARD ? "立刻领取"
                : type == Button::TAKEN  ? "已领取"
                                         : "立刻购买";
}
Effect* rowOf(ActivityInfo& activity, int sort) { return lookUp(activity.effectInfos, sort, &Effect::sort); }
bool isOver(const ActivityInfo& activity) {
  enum { ALL_TAKEN = 1, ALL_REACHED = 2 };
  auto isOpen = [&](const Effect& row) {
    return row.iscanget == Effect::AHEAD ||
           (activity.endjudge == ALL_TAKEN && (row.iscanget == Effect::REWARD || row.iscanget == Effect::OFFER));
  };
  auto isButtonOpen = [&](const Button& button) {
    return button.type == Button::REWARD || (activity.endjudge == ALL_TAKEN && button.type == Button::BUY);
  };
  return (activity.endjudge == ALL_TAKEN || activity.endjudge == ALL_REACHED) &&
         std::ranges::none_of(activity.effectInfos, isOpen) && std::ranges::none_of(activity.buttons, isButtonOpen);
}
// Which time a row counts: all of the player's, that for its activity, or none.
constexpr int wholeTime = 0, noTime = -1;
int timedBy(const ActivityInfo& activity, const Effect& row) {
  return row.conditiontype == Effect::ONLINE         ? wholeTime
         : row.conditiontype == Effect::ONLINE_TODAY ? activity.activityId
                                                     : noTime;
}

}  // namespace

ActivityProxy::ActivityProxy() {
  proxy<RedPointProxy>().count(RedPointType::ACTIVITY, handler(this, &ActivityProxy::activityRedPoint));
  proxy<RedPointProxy>().count(RedPointType::LEGION_REWARD, handler(this, [this] {
                                 const ActivityInfo* gift = getDataByCondition(ActivityDefine::LEGION_JOIN_CONDITION);
                                 return gift ? int(std::ranges::count(gift->buttons, Button::REWARD, &Button::type))
                                             : 0;
                               }));
  listenToClaims();
  listenToOpenings();
  listenToOnlineTime();
  onGranted<230013>([this](const Ranks& answer) {
    constexpr int unchanged = -1;
    for (const Ranks::Rank& rank : answer.activityRankInfo)
      if (ActivityInfo* activity = find(rank.activityid); activity && rank.rank != unchanged)
        activity->already = rank.rank;
    tell();
  });
}

void ActivityProxy::initSyncData(const Message& snapshot) {
  BasicProxy::initSyncData(snapshot);
  auto all = fromSnapshot<Snapshot>(snapshot);
  removals_.clear();
  ranksAt_ = Clock::now();
  onlineSince_ = {{wholeTime, Clock::now() - all.actorInfo.totalOnlineTime}};
  replace(activities_, all.activitys);
  replace(limited_, all.limitActivitys);
  awaitOpening(REGULAR, all.actorInfo.nextOpenId, all.actorInfo.nextOpenTime);
  awaitOpening(LIMITED, all.actorInfo.nextLimtOpenId, all.actorInfo.nextLimtOpenTime);
}
void ActivityProxy::afterInitSyncData(const Message&) {
  tell();
  tellLimited();
}
void ActivityProxy::resetAttr() {
  BasicProxy::resetAttr();
  activities_.clear();
  limited_.clear();
  removals_.clear();
}

// ---- the lists

// The times that the server tells count from now.
template <class A>
void ActivityProxy::take(std::vector<A>& list, const std::vector<A>& news) {
  for (const A& activity : news) {
    if (activity.lestime > 0) removals_[activity.activityId] = Clock::now() + activity.lestime;
    if constexpr (std::is_same_v<A, ActivityInfo>)
      for (const Effect& row : activity.effectInfos)
        if (row.conditiontype == Effect::ONLINE_TODAY)
          onlineSince_[activity.activityId] = Clock::now() - row.condition1;
    auto held = std::ranges::find(list, activity.activityId, &A::activityId);
    held == list.end() ? void(list.push_back(activity)) : void(*held = activity);
  }
  if constexpr (std::is_same_v<A, ActivityInfo>) std::ranges::stable_sort(list, {}, &A::sort);
  awaitRemoval();
}
template <class A>
void ActivityProxy::replace(std::vector<A>& list, const std::vector<A>& news) {
  for (const A& activity : list) removals_.erase(activity.activityId);
  list.clear();
  take(list, news);
}
ActivityInfo* ActivityProxy::find(int activityId) { return lookUp(activities_, activityId, &ActivityInfo::activityId); }

void ActivityProxy::tell() {
  awaitOnlineTime();
  proxy<RedPointProxy>().check(RedPointType::ACTIVITY);
  proxy<RedPointProxy>().check(RedPointType::LEGION_REWARD);
  MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_INFO);
}
void ActivityProxy::tellLimited() {
  awaitEnd();
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_LIMIT);
  proxy<RedPointProxy>().check(RedPointType::LIMIT_ACTIVITY);
}

// ---- what begins and ends

void ActivityProxy::listenToOpenings() {
  onGranted<230000>([this](const All<ActivityInfo>& answer) {
    replace(activities_, answer.activitys);
    awaitOpening(REGULAR, answer.nextOpenId, answer.nextOpenTime);
    tell();
  });
  onGranted<230002>([this](const All<LimitActivityInfo>& answer) {
    replace(limited_, answer.activitys);
    awaitOpening(LIMITED, answer.nextOpenId, answer.nextOpenTime);
    tellLimited();
  });
  onNet<230009>([this](const Pushed& push) {
    take(limited_, {push.activityInfo});
    tellLimited();
  });
  onNet<230010>([this](const Begun<ActivityInfo>& answer) {
    bool isGranted = answer.rs == answer.GRANTED;
    if (isGranted) take(activities_, answer.activityInfo);
    awaitOpening(REGULAR, isGranted ? answer.nextOpenId : opening_[REGULAR],
                 isGranted ? answer.nextOpenTime : openingNear);
    tell();
  });
  onNet<230011>([this](const Begun<LimitActivityInfo>& answer) {
    bool isGranted = answer.rs == answer.GRANTED;
    if (isGranted) take(limited_, answer.activityInfo);
    awaitOpening(LIMITED, isGranted ? answer.nextOpenId : opening_[LIMITED],
                 isGranted ? answer.nextOpenTime : openingNear);
    tellLimited();
  });
  onNet<230008>([this](const Ended& answer) {
    auto isEnded = [&](const auto& activity) {
      return std::ranges::find(answer.activityIds, activity.activityId) != answer.activityIds.end();
    };
    std::erase_if(activities_, isEnded);
    std::erase_if(limited_, isEnded);
    for (int id : answer.activityIds) removals_.erase(id);
    tell();
    tellLimited();
  });
}

void ActivityProxy::awaitOpening(Opening which, int id, int seconds) {
  opening_[which] = id;
  int64_t wait = id > 0 ? std::max(0, seconds) : 0;
  if (which == REGULAR)
    pushRemainTime("activity", wait, 230010, &ActivityProxy::askOpening);
  else
    pushRemainTime("limitKey", wait, 230011, &ActivityProxy::askLimitedOpening);
}
void ActivityProxy::askOpening() { send<230010>(OpenCheck{opening_[REGULAR]}); }
void ActivityProxy::askLimitedOpening() { send<230011>(OpenCheck{opening_[LIMITED]}); }

void ActivityProxy::awaitRemoval() {
  auto next = std::ranges::min_element(removals_, {}, [](const auto& removal) { return removal.second; });
  int64_t wait = next == removals_.end() ? 0 : std::max<int64_t>(1, next->second - Clock::now());
  pushRemainTime("removal", wait, 230008, &ActivityProxy::askRemoval);
}
void ActivityProxy::askRemoval() {
  std::vector<int> due;
  for (auto& [id, time] : removals_)
    if (time <= Clock::now()) {
      due.push_back(id);
      time = Clock::now() + askLater;  // the server's clock may be behind
    }
  checkEnd(due);
  awaitRemoval();
}
void ActivityProxy::checkEnd(const std::vector<int>& activityIds) {
  if (!activityIds.empty()) send<230008>(EndCheck{activityIds});
}

// Between its end and its removal an activity is listed as over.
void ActivityProxy::awaitEnd() {
  int64_t now = int64_t(GameConfig::run().serverTime), next = 0;
  for (const LimitActivityInfo& activity : limited_)
    if (activity.endTime > now && (next == 0 || activity.endTime < next)) next = activity.endTime;
  pushRemainTime("end", next == 0 ? 0 : next - now, 230002, &ActivityProxy::onEnd);
}

// ---- rewards

bool ActivityProxy::claim(const ActivityInfo& activity, const Effect& row, bool isBuy) {
  return askAbout<230001>(Claim{activity.activityId, {}, row.sort, isBuy},
                          ClaimRequest{activity.activityId, row.effectId, row.sort});
}
bool ActivityProxy::claimButton(const ActivityInfo& activity, size_t button) {
  constexpr int all = -1;
  ClaimRequest request{activity.activityId};
  auto row = std::ranges::find(activity.effectInfos, 1, &Effect::rewardState);
  if (activity.conditiontype == ActivityDefine::LEGION_JOIN_CONDITION) row = activity.effectInfos.begin();
  if (activity.uitype == ActivityInfo::INVESTMENT)
    request.effectId = request.sort = all;
  else if (row != activity.effectInfos.end())
    request.effectId = row->effectId, request.sort = row->sort;
  return askAbout<230001>(Claim{activity.activityId, button}, request);
}
bool ActivityProxy::redeem(const std::string& cdkey) { return ask<240000>(Code{cdkey}); }

void ActivityProxy::listenToClaims() {
  onNet<230001>([this](const Claimed& answer) {
    const Claim* claim = subject<Claim>();
    ActivityInfo* activity = claim ? find(claim->activityId) : nullptr;
    if (answer.rs != 0 || !activity) return;
    if (claim->button && *claim->button < activity->buttons.size()) {
      Button& button = activity->buttons[*claim->button];
      activity->uitype == ActivityInfo::INVESTMENT ? void(button = {}) : setType(button, Button::TAKEN);
    }
    if (Effect* row = claim->button ? nullptr : rowOf(*activity, claim->sort)) {
      claim->isBuy ? void(++row->limit) : void(row->iscanget = Effect::TAKEN);
      if (answer.effectId != 0) row->effectId = answer.effectId;
    }
    if (isOver(*activity)) checkEnd({activity->activityId});
    tell();
  });
  onNet<230007>([this](const AllProgress& push) {
    for (const Progress& change : push.activityInfo) {
      ActivityInfo* activity = find(change.activityId);
      if (!activity) continue;
      for (size_t i = 0; i < std::min(change.buttons.size(), activity->buttons.size()); ++i)
        setType(activity->buttons[i], change.buttons[i].type);
      for (const Progress::Row& news : change.effectInfos)
        if (Effect* row = rowOf(*activity, news.sort))
          row->iscanget = news.iscanget, row->rewardState = news.rewardState;
      activity->already = change.already.value_or(activity->already);
      activity->total = change.total.value_or(activity->total);
    }
    tell();
  });
}

void ActivityProxy::resetCountSyncData() {
  constexpr int64_t usualTotal = 200;
  for (ActivityInfo& activity : activities_) {
    if (activity.resettime != 1) continue;
    activity.already = activity.total = 0;
    for (Effect& row : activity.effectInfos) {
      if (row.iscanget != Effect::OFFER) row.iscanget = Effect::AHEAD;
      if (row.conditiontype == Effect::ONLINE_TODAY) onlineSince_[activity.activityId] = Clock::now();
      row.limit = 0;
      if (row.totalLimit > 0 && (activity.total == 0 || row.totalLimit < activity.total))
        activity.total = row.totalLimit;
    }
    if (activity.total == 0) activity.total = usualTotal;
  }
  tell();
  tellLimited();
}

// ---- rewards for the time that the player is there

void ActivityProxy::listenToOnlineTime() {
  onNet<230012>([this](const OnlineTime& answer) { onOnlineTime(wholeTime, answer.rs == 0, answer.totalOnlineTime); });
  onNet<230036>([this](const ActivityOnlineTime& answer) {
    onOnlineTime(answer.activityId != 0 ? answer.activityId : onlineNext_, answer.rs == 0, answer.time);
  });
}
void ActivityProxy::onOnlineTime(int which, bool isKnown, int64_t seconds) {
  if (!isKnown) {
    onlineSince_[which] += askLater;
    return awaitOnlineTime();
  }
  onlineSince_[which] = Clock::now() - seconds;
  for (ActivityInfo& activity : activities_)
    for (Effect& row : activity.effectInfos)
      if (row.iscanget == Effect::AHEAD && timedBy(activity, row) == which && row.condition2 <= seconds)
        row.iscanget = Effect::REWARD;
  tell();
}

void ActivityProxy::awaitOnlineTime() {
  int64_t next = 0;
  for (const ActivityInfo& activity : activities_)
    for (const Effect& row : activity.effectInfos) {
      auto since = onlineSince_.find(timedBy(activity, row));
      if (row.iscanget != Effect::AHEAD || since == onlineSince_.end()) continue;
      int64_t time = since->second + row.condition2;
      if (next == 0 || time < next) next = time, onlineNext_ = since->first;
    }
  int64_t wait = next == 0 ? 0 : std::max<int64_t>(1, next - Clock::now());
  pushRemainTime("onlineTime", wait, 230012, &ActivityProxy::askOnlineTime);
}
void ActivityProxy::askOnlineTime() {
  onlineNext_ == wholeTime ? send<230012>() : send<230036>(WhichActivity{onlineNext_});
}

// ---- ranks

void ActivityProxy::askRanks() {
  constexpr int64_t fresh = 300;
  bool isAny = std::ranges::find(activities_, ActivityInfo::RANKING, &ActivityInfo::uitype) != activities_.end();
  if (!isAny || Clock::now() - ranksAt_ < fresh) return;
  ranksAt_ = Clock::now();
  look<230013>();
}

// ---- what others ask

const ActivityInfo* ActivityProxy::getDataById(int activityId) const {
  return lookUp(activities_, activityId, &ActivityInfo::activityId);
}
const ActivityInfo* ActivityProxy::getDataByCondition(int conditiontype) const {
  return lookUp(activities_, conditiontype, &ActivityInfo::conditiontype);
}
bool ActivityProxy::isFirstCharge() const {
  const ActivityInfo* gift = getDataByCondition(ActivityDefine::FIRST_RECHARGE_CONDITION);
  return gift && gift->uitype == ActivityInfo::FIRST_RECHARGE && !gift->buttons.empty() &&
         gift->buttons[0].type == Button::GO;
}
bool ActivityProxy::isActivityHide(const ActivityInfo& activity) {
  bool isTaken = activity.uitype == ActivityInfo::FIRST_RECHARGE &&
                 activity.conditiontype == ActivityDefine::FIRST_RECHARGE_CONDITION && !activity.buttons.empty() &&
                 activity.buttons[0].type == Button::TAKEN;
  return isTaken ||
         std::ranges::all_of(activity.effectInfos, [](const Effect& row) { return row.iscanget == Effect::TAKEN; });
}
int ActivityProxy::getRedPoint(const ActivityInfo& activity) {
  auto rows = std::ranges::count(activity.effectInfos, Effect::REWARD, &Effect::iscanget);
  auto buttons = std::ranges::count(activity.buttons, Button::REWARD, &Button::type);
  return int(rows + (activity.uitype == ActivityInfo::INVESTMENT ? 0 : buttons));  // there they cost gold
}

const LimitActivityInfo* ActivityProxy::getLimitActivityDataByUitype(int uitype) const {
  return lookUp(limited_, uitype, &LimitActivityInfo::uitype);
}
const LimitActivityInfo* ActivityProxy::getLimitActivityInfoById(int activityId) const {
  return lookUp(limited_, activityId, &LimitActivityInfo::activityId);
}
bool ActivityProxy::isLimitActivityOpen(int activityId) const {
  const LimitActivityInfo* info = getLimitActivityInfoById(activityId);
  return info && GameConfig::run().serverTime < double(info->endTime);
}
Row ActivityProxy::getRules(TableName table, int activityId, std::string_view column) const {
  const LimitActivityInfo* info = getLimitActivityInfoById(activityId);
  return info ? ConfigDataManager::find(table, {{column, info->effectId}}) : Row();
}

void ActivityProxy::onOpenActivityModule(const LimitActivityInfo& activity, const std::string& panelName) {
  for (const auto& [kind, module] : limitActivityModuleMap)
    if (kind == activity.uitype) GameUi::current().openModule(module, {activity.activityId}, panelName);
}

std::optional<int> ActivityProxy::getEffectValue(int effecttype) const {
  for (const ActivityInfo& activity : activities_)
    for (const ActivityInfo::Effect& effect : activity.effectInfos)
      if (effect.effecttype == effecttype) return effect.effect;
  return {};
}

int ActivityProxy::activityRedPoint() const {
  int num = 0;
  for (const ActivityInfo& activity : activities_)
    if (activity.reveal == 0 && !isActivityHide(activity)) num += getRedPoint(activity);
  return num;
}
