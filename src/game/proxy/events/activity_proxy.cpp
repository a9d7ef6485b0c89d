#include "game/proxy/events/activity_proxy.h"

#include "game/proxy/player/red_point_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

struct Snapshot {
  struct Times {
    int totalOnlineTime = 0, nextOpenId = 0, nextOpenTime = 0;
    FIELDS(totalOnlineTime, nextOpenId, nextOpenTime)
  };
  Times actorInfo;
  std::vector<ActivityInfo> activitys;
  FIELDS(actorInfo, activitys)
};

struct ClaimRequest {
  int activityId = 0, effectId = 0, sort = 0;
  FIELDS(activityId, effectId, sort)
};
struct Claim {  // which reward the player takes
  int activityId = 0;
  std::optional<size_t> button = {};  // none: he takes the reward of a row, not of a button
  int sort = 0;                       // the row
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

constexpr int kRetryPause = 30;  // seconds

std::string nameOfButton(int type) {
  switch (type) {
    case Button::GO:
      return "立刻前往";
    case Button::REWARD:
      return "立刻领取";
    case Button::TAKEN:
      return TextWords::get(Words::taken);
    default:
      return "立刻购买";
  }
}

void setType(Button& button, int type) {
  button.type = type;
  button.name = nameOfButton(type);
}

Effect* findRow(ActivityInfo& activity, int sort) { return lookUp(activity.effectInfos, sort, &Effect::sort); }

// Whether the activity is over for the player, since he has got all that it gives.
bool isOver(const ActivityInfo& activity) {
  // Values of endjudge. With ALL_REACHED, rewards in rows may still wait for the player, but not those on buttons.
  enum { ALL_TAKEN = 1, ALL_REACHED = 2 };
  const bool mustAllBeTaken = activity.endjudge == ALL_TAKEN;
  if (!mustAllBeTaken && activity.endjudge != ALL_REACHED) return false;

  auto isRowOpen = [&](const Effect& row) {
    const bool canBeTaken = row.iscanget == Effect::REWARD || row.iscanget == Effect::OFFER;
    return row.iscanget == Effect::AHEAD || (mustAllBeTaken && canBeTaken);
  };
  auto isButtonOpen = [&](const Button& button) {
    return button.type == Button::REWARD || (mustAllBeTaken && button.type == Button::BUY);
  };
  return std::ranges::none_of(activity.effectInfos, isRowOpen) && std::ranges::none_of(activity.buttons, isButtonOpen);
}

constexpr int kWholeTime = 0;  // a key in onlineSince_, beside the ids of activities
constexpr int kNoTime = -1;    // no key there: the row counts no time

// The key of the time online that a row counts.
int timeKeyOf(const ActivityInfo& activity, const Effect& row) {
  if (row.conditiontype == Effect::ONLINE) return kWholeTime;
  return row.conditiontype == Effect::ONLINE_TODAY ? activity.activityId : kNoTime;
}

}  // namespace

ActivityProxy::ActivityProxy() {
  auto countLegionGifts = [this] {
    const ActivityInfo* gift = getDataByCondition(ActivityDefine::LEGION_JOIN_CONDITION);
    return gift ? int(std::ranges::count(gift->buttons, Button::REWARD, &Button::type)) : 0;
  };
  proxy<RedPointProxy>().addCounter(RedPointType::ACTIVITY, handler(this, &ActivityProxy::countListedRewards));
  proxy<RedPointProxy>().addCounter(RedPointType::LEGION_REWARD, handler(this, countLegionGifts));

  listenToClaims();
  listenToOnlineTime();

  onGranted<GET_RANKS>([this](const Ranks& answer) {
    constexpr int unchanged = -1;
    for (const Ranks::Rank& rank : answer.activityRankInfo) {
      ActivityInfo* activity = findToChange(rank.activityid);
      if (activity && rank.rank != unchanged) activity->already = rank.rank;
    }
    onActivitiesChanged();
  });
}

void ActivityProxy::initSyncData(const Message& snapshot) {
  auto login = fromSnapshot<Snapshot>(snapshot);
  ranksAskedAt_ = Clock::now();
  onlineSince_ = {{kWholeTime, Clock::now() - login.actorInfo.totalOnlineTime}};
  replaceAll(login.activitys, login.actorInfo.nextOpenId, login.actorInfo.nextOpenTime);
}

void ActivityProxy::onStored(const std::vector<ActivityInfo>& activities) {
  for (const ActivityInfo& activity : activities) {
    for (const Effect& row : activity.effectInfos)
      if (row.conditiontype == Effect::ONLINE_TODAY) onlineSince_[activity.activityId] = Clock::now() - row.condition1;
  }
  std::ranges::stable_sort(activities_, {}, &ActivityInfo::sort);
}

void ActivityProxy::onActivitiesChanged() {
  awaitOnlineReward();
  proxy<RedPointProxy>().recount(RedPointType::ACTIVITY);
  proxy<RedPointProxy>().recount(RedPointType::LEGION_REWARD);
  MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_INFO);
}

// ---- rewards

bool ActivityProxy::claim(const ActivityInfo& activity, const Effect& row) {
  return requestFreeWithContext<CLAIM>(Claim{.activityId = activity.activityId, .sort = row.sort},
                                       ClaimRequest{activity.activityId, row.effectId, row.sort});
}

bool ActivityProxy::buy(const ActivityInfo& activity, const Effect& row) {
  return requestWithContext<CLAIM>(Claim{.activityId = activity.activityId, .sort = row.sort, .isBuy = true},
                                   ClaimRequest{activity.activityId, row.effectId, row.sort});
}

bool ActivityProxy::claimButton(const ActivityInfo& activity, size_t button) {
  constexpr int allRows = -1, ofOwnRank = 1;
  ClaimRequest request{activity.activityId};
  auto row = std::ranges::find(activity.effectInfos, ofOwnRank, &Effect::rewardState);
  // The gift for joining a legion is the first row, and knows no ranks.
  if (activity.conditiontype == ActivityDefine::LEGION_JOIN_CONDITION) row = activity.effectInfos.begin();

  if (activity.uitype == ActivityInfo::INVESTMENT) {
    request.effectId = request.sort = allRows;
  } else if (row != activity.effectInfos.end()) {
    request.effectId = row->effectId;
    request.sort = row->sort;
  }

  // An investment costs gold: once the player has agreed to a price, requestFreeWithContext() works like request().
  return requestFreeWithContext<CLAIM>(Claim{activity.activityId, button, request.sort}, request);
}

bool ActivityProxy::redeem(const std::string& cdkey) { return request<REDEEM_CODE>(Code{cdkey}); }

void ActivityProxy::listenToClaims() {
  onGranted<CLAIM>([this](const Claimed& answer, const Claim& claim) {
    ActivityInfo* activity = findToChange(claim.activityId);
    if (!activity) return;

    if (claim.button && *claim.button < activity->buttons.size()) {
      Button& button = activity->buttons[*claim.button];
      if (activity->uitype == ActivityInfo::INVESTMENT) {
        button = {};  // the button goes: with it the player has only paid
      } else {
        setType(button, Button::TAKEN);
      }
    }

    Effect* row = findRow(*activity, claim.sort);
    if (row && claim.button) {  // the button gives the row's reward
      if (row->iscanget == Effect::REWARD) row->iscanget = Effect::TAKEN;
    } else if (row) {
      if (claim.isBuy) {
        ++row->limit;
      } else {
        row->iscanget = Effect::TAKEN;
      }
      if (answer.effectId != 0) row->effectId = answer.effectId;  // the row's next reward
    }

    if (isOver(*activity)) checkEnd({activity->activityId});
    onActivitiesChanged();
  });

  onMessage<PROGRESS_MADE>([this](const AllProgress& push) {
    for (const Progress& change : push.activityInfo) {
      ActivityInfo* activity = findToChange(change.activityId);
      if (!activity) continue;

      for (size_t i = 0; i < std::min(change.buttons.size(), activity->buttons.size()); ++i)
        setType(activity->buttons[i], change.buttons[i].type);
      for (const Progress::Row& changedRow : change.effectInfos) {
        if (Effect* row = findRow(*activity, changedRow.sort)) {
          row->iscanget = changedRow.iscanget;
          row->rewardState = changedRow.rewardState;
        }
      }

      activity->already = change.already.value_or(activity->already);
      activity->total = change.total.value_or(activity->total);
    }
    onActivitiesChanged();
  });
}

void ActivityProxy::resetCountSyncData() {
  constexpr int64_t usualTotal = 200;  // gold to recharge, where no row says how much
  for (ActivityInfo& activity : activities_) {
    if (activity.resettime != 1) continue;

    activity.already = activity.total = 0;
    for (Effect& row : activity.effectInfos) {
      if (row.iscanget != Effect::OFFER) row.iscanget = Effect::AHEAD;
      if (row.conditiontype == Effect::ONLINE_TODAY) onlineSince_[activity.activityId] = Clock::now();
      row.limit = 0;
      const bool isLowest = row.totalLimit > 0 && (activity.total == 0 || row.totalLimit < activity.total);
      if (isLowest) activity.total = row.totalLimit;  // the day's first target
    }
    if (activity.total == 0) activity.total = usualTotal;
  }
  onActivitiesChanged();
}

// ---- rewards for the time that the player is online

void ActivityProxy::listenToOnlineTime() {
  onMessage<GET_ONLINE_TIME>(
      [this](const OnlineTime& answer) { onOnlineTime(kWholeTime, answer.rs == 0, answer.totalOnlineTime); });
  onMessage<GET_ONLINE_TIME_TODAY>([this](const ActivityOnlineTime& answer) {
    const int timeKey = answer.activityId != 0 ? answer.activityId : nextTimeKey_;
    onOnlineTime(timeKey, answer.rs == 0, answer.time);
  });
}

void ActivityProxy::onOnlineTime(int timeKey, bool isGranted, int64_t seconds) {
  if (!isGranted) {
    onlineSince_[timeKey] += kRetryPause;  // puts off the next question by as much
    return awaitOnlineReward();
  }

  onlineSince_[timeKey] = Clock::now() - seconds;
  for (ActivityInfo& activity : activities_) {
    for (Effect& row : activity.effectInfos) {
      if (row.iscanget == Effect::AHEAD && timeKeyOf(activity, row) == timeKey && row.condition2 <= seconds)
        row.iscanget = Effect::REWARD;
    }
  }
  onActivitiesChanged();
}

// Starts the countdown to the next reward. At its end the server is asked for the time, which decides.
void ActivityProxy::awaitOnlineReward() {
  int64_t next = 0;
  for (const ActivityInfo& activity : activities_) {
    for (const Effect& row : activity.effectInfos) {
      auto since = onlineSince_.find(timeKeyOf(activity, row));
      if (row.iscanget != Effect::AHEAD || since == onlineSince_.end()) continue;

      int64_t due = since->second + row.condition2;
      if (next == 0 || due < next) {
        next = due;
        nextTimeKey_ = since->first;
      }
    }
  }

  int64_t wait = next == 0 ? 0 : std::max<int64_t>(1, next - Clock::now());
  pushRemainTime("onlineTime", wait, GET_ONLINE_TIME, &ActivityProxy::askOnlineTime);
}

void ActivityProxy::askOnlineTime() {
  if (nextTimeKey_ == kWholeTime) {
    send<GET_ONLINE_TIME>();
  } else {
    send<GET_ONLINE_TIME_TODAY>(WhichActivity{nextTimeKey_});
  }
}

// ---- ranks

void ActivityProxy::askRanks() {
  constexpr int64_t refreshInterval = 300;  // seconds for which the last answer is good enough
  const bool hasRankings = lookUp(activities_, ActivityInfo::RANKING, &ActivityInfo::uitype);
  if (!hasRankings || Clock::now() - ranksAskedAt_ < refreshInterval) return;
  ranksAskedAt_ = Clock::now();
  query<GET_RANKS>();
}

// ---- what others ask

const ActivityInfo* ActivityProxy::getDataByCondition(int conditiontype) const {
  return lookUp(activities_, conditiontype, &ActivityInfo::conditiontype);
}

bool ActivityProxy::isFirstCharge() const {
  const ActivityInfo* gift = getDataByCondition(ActivityDefine::FIRST_RECHARGE_CONDITION);
  return gift && gift->uitype == ActivityInfo::FIRST_RECHARGE && !gift->buttons.empty() &&
         gift->buttons[0].type == Button::GO;
}

bool ActivityProxy::isActivityHide(const ActivityInfo& activity) {
  const bool isForFirstRecharge = activity.uitype == ActivityInfo::FIRST_RECHARGE &&
                                  activity.conditiontype == ActivityDefine::FIRST_RECHARGE_CONDITION;
  if (isForFirstRecharge && !activity.buttons.empty() && activity.buttons[0].type == Button::TAKEN) return true;

  auto isRowTaken = [](const Effect& row) { return row.iscanget == Effect::TAKEN; };
  return std::ranges::all_of(activity.effectInfos, isRowTaken);
}

bool ActivityProxy::isListed(const ActivityInfo& activity) { return activity.reveal == 0 && !isActivityHide(activity); }

int ActivityProxy::getRedPoint(const ActivityInfo& activity) {
  auto rows = std::ranges::count(activity.effectInfos, Effect::REWARD, &Effect::iscanget);
  if (activity.uitype == ActivityInfo::INVESTMENT) return int(rows);  // its buttons cost gold
  auto buttons = std::ranges::count(activity.buttons, Button::REWARD, &Button::type);
  return int(rows + buttons);
}

std::optional<int> ActivityProxy::getEffectValue(int effecttype) const {
  for (const ActivityInfo& activity : activities_) {
    for (const Effect& row : activity.effectInfos)
      if (row.effecttype == effecttype) return row.effect;
  }
  return {};
}

int ActivityProxy::countListedRewards() const {
  int num = 0;
  for (const ActivityInfo& activity : activities_)
    if (isListed(activity)) num += getRedPoint(activity);
  return num;
}
