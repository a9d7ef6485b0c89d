#include "game/proxy/events/activity_proxy.h"

#include "game/proxy/player/red_point_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

// What the server is asked, and what it tells by itself.
enum Command {
  CLAIM = 230001,  // takes or buys a reward
  PROGRESS_MADE = 230007,
  GET_ONLINE_TIME = 230012,
  GET_RANKS = 230013,
  GET_ONLINE_TIME_TODAY = 230036,  // what counts for one activity
  REDEEM_CODE = 240000
};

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
struct Claim {  // whose reward the player takes: a button's or a row's
  int activityId = 0;
  std::optional<size_t> button = {};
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

void setType(Button& button, int type) {
  button.type = type;
  button.name = type == Button::GO       ? "立刻前往"
                : type == Button::REWARD ? "立刻领取"
                : type == Button::TAKEN  ? TextWords::get(Words::taken)
                                         : "立刻购买";
}

Effect* rowOf(ActivityInfo& activity, int sort) { return lookUp(activity.effectInfos, sort, &Effect::sort); }

bool isOver(const ActivityInfo& activity) {
  enum { ALL_TAKEN = 1, ALL_REACHED = 2 };  // reached: rewards in rows may be left, but not those on buttons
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
constexpr int kWholeTime = 0, kNoTime = -1;

int timedBy(const ActivityInfo& activity, const Effect& row) {
  return row.conditiontype == Effect::ONLINE         ? kWholeTime
         : row.conditiontype == Effect::ONLINE_TODAY ? activity.activityId
                                                     : kNoTime;
}

}  // namespace

ActivityProxy::ActivityProxy() {
  proxy<RedPointProxy>().addCounter(RedPointType::ACTIVITY, handler(this, &ActivityProxy::activityRedPoint));
  proxy<RedPointProxy>().addCounter(
      RedPointType::LEGION_REWARD, handler(this, [this] {
        const ActivityInfo* gift = getDataByCondition(ActivityDefine::LEGION_JOIN_CONDITION);
        return gift ? int(std::ranges::count(gift->buttons, Button::REWARD, &Button::type)) : 0;
      }));

  listenToClaims();
  listenToOnlineTime();

  onGranted<GET_RANKS>([this](const Ranks& answer) {
    constexpr int unchanged = -1;
    for (const Ranks::Rank& rank : answer.activityRankInfo) {
      if (ActivityInfo* activity = find(rank.activityid); activity && rank.rank != unchanged)
        activity->already = rank.rank;
    }
    tell();
  });
}

void ActivityProxy::initSyncData(const Message& snapshot) {
  auto told = fromSnapshot<Snapshot>(snapshot);
  ranksAskedAt_ = Clock::now();
  onlineSince_ = {{kWholeTime, Clock::now() - told.actorInfo.totalOnlineTime}};
  replace(told.activitys, told.actorInfo.nextOpenId, told.actorInfo.nextOpenTime);
}

void ActivityProxy::onNews(const std::vector<ActivityInfo>& news) {
  for (const ActivityInfo& activity : news) {
    for (const Effect& row : activity.effectInfos)
      if (row.conditiontype == Effect::ONLINE_TODAY) onlineSince_[activity.activityId] = Clock::now() - row.condition1;
  }
  std::ranges::stable_sort(all_, {}, &ActivityInfo::sort);
}

void ActivityProxy::tell() {
  awaitOnlineTime();
  proxy<RedPointProxy>().check(RedPointType::ACTIVITY);
  proxy<RedPointProxy>().check(RedPointType::LEGION_REWARD);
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
  constexpr int all = -1, ofOwnRank = 1;
  ClaimRequest request{activity.activityId};
  auto row = std::ranges::find(activity.effectInfos, ofOwnRank, &Effect::rewardState);
  // The gift for joining a legion is the first row, and knows no ranks.
  if (activity.conditiontype == ActivityDefine::LEGION_JOIN_CONDITION) row = activity.effectInfos.begin();

  if (activity.uitype == ActivityInfo::INVESTMENT) {
    request.effectId = request.sort = all;
  } else if (row != activity.effectInfos.end()) {
    request.effectId = row->effectId;
    request.sort = row->sort;
  }

  // An investment costs gold. A gift with a price that the player has agreed to is sent as request() would send it.
  return requestFreeWithContext<CLAIM>(Claim{activity.activityId, button, request.sort}, request);
}

bool ActivityProxy::redeem(const std::string& cdkey) { return request<REDEEM_CODE>(Code{cdkey}); }

void ActivityProxy::listenToClaims() {
  onGranted<CLAIM>([this](const Claimed& answer, const Claim& claim) {
    ActivityInfo* activity = find(claim.activityId);
    if (!activity) return;

    if (claim.button && *claim.button < activity->buttons.size()) {
      Button& button = activity->buttons[*claim.button];
      if (activity->uitype == ActivityInfo::INVESTMENT) {
        button = {};  // the player has paid here, and taken nothing
      } else {
        setType(button, Button::TAKEN);
      }
    }

    Effect* row = rowOf(*activity, claim.sort);
    if (row && claim.button) {  // the button has paid out the row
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
    tell();
  });

  onMessage<PROGRESS_MADE>([this](const AllProgress& push) {
    for (const Progress& change : push.activityInfo) {
      ActivityInfo* activity = find(change.activityId);
      if (!activity) continue;

      for (size_t i = 0; i < std::min(change.buttons.size(), activity->buttons.size()); ++i)
        setType(activity->buttons[i], change.buttons[i].type);
      for (const Progress::Row& news : change.effectInfos) {
        if (Effect* row = rowOf(*activity, news.sort)) {
          row->iscanget = news.iscanget;
          row->rewardState = news.rewardState;
        }
      }

      activity->already = change.already.value_or(activity->already);
      activity->total = change.total.value_or(activity->total);
    }
    tell();
  });
}

void ActivityProxy::resetCountSyncData() {
  constexpr int64_t usualTotal = 200;  // gold to recharge, where no row says how much
  for (ActivityInfo& activity : all_) {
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
  tell();
}

// ---- rewards for the time that the player is there

void ActivityProxy::listenToOnlineTime() {
  onMessage<GET_ONLINE_TIME>(
      [this](const OnlineTime& answer) { onOnlineTime(kWholeTime, answer.rs == 0, answer.totalOnlineTime); });
  onMessage<GET_ONLINE_TIME_TODAY>([this](const ActivityOnlineTime& answer) {
    onOnlineTime(answer.activityId != 0 ? answer.activityId : onlineNext_, answer.rs == 0, answer.time);
  });
}

void ActivityProxy::onOnlineTime(int which, bool isKnown, int64_t seconds) {
  if (!isKnown) {
    onlineSince_[which] += kRetryPause;  // puts off the next question by as much
    return awaitOnlineTime();
  }

  onlineSince_[which] = Clock::now() - seconds;
  for (ActivityInfo& activity : all_) {
    for (Effect& row : activity.effectInfos) {
      if (row.iscanget == Effect::AHEAD && timedBy(activity, row) == which && row.condition2 <= seconds)
        row.iscanget = Effect::REWARD;
    }
  }
  tell();
}

void ActivityProxy::awaitOnlineTime() {
  int64_t next = 0;
  for (const ActivityInfo& activity : all_) {
    for (const Effect& row : activity.effectInfos) {
      auto since = onlineSince_.find(timedBy(activity, row));
      if (row.iscanget != Effect::AHEAD || since == onlineSince_.end()) continue;

      int64_t due = since->second + row.condition2;
      if (next == 0 || due < next) {
        next = due;
        onlineNext_ = since->first;
      }
    }
  }

  int64_t wait = next == 0 ? 0 : std::max<int64_t>(1, next - Clock::now());
  pushRemainTime("onlineTime", wait, GET_ONLINE_TIME, &ActivityProxy::askOnlineTime);
}

void ActivityProxy::askOnlineTime() {
  if (onlineNext_ == kWholeTime) {
    send<GET_ONLINE_TIME>();
  } else {
    send<GET_ONLINE_TIME_TODAY>(WhichActivity{onlineNext_});
  }
}

// ---- ranks

void ActivityProxy::askRanks() {
  constexpr int64_t fresh = 300;  // seconds for which the last answer is good enough
  bool isAny = std::ranges::find(all_, ActivityInfo::RANKING, &ActivityInfo::uitype) != all_.end();
  if (!isAny || Clock::now() - ranksAskedAt_ < fresh) return;
  ranksAskedAt_ = Clock::now();
  query<GET_RANKS>();
}

// ---- what others ask

const ActivityInfo* ActivityProxy::getDataByCondition(int conditiontype) const {
  return lookUp(all_, conditiontype, &ActivityInfo::conditiontype);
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

bool ActivityProxy::isListed(const ActivityInfo& activity) { return activity.reveal == 0 && !isActivityHide(activity); }

int ActivityProxy::getRedPoint(const ActivityInfo& activity) {
  auto rows = std::ranges::count(activity.effectInfos, Effect::REWARD, &Effect::iscanget);
  auto buttons = std::ranges::count(activity.buttons, Button::REWARD, &Button::type);
  return int(rows + (activity.uitype == ActivityInfo::INVESTMENT ? 0 : buttons));  // an investment's buttons cost gold
}

std::optional<int> ActivityProxy::getEffectValue(int effecttype) const {
  for (const ActivityInfo& activity : all_) {
    for (const ActivityInfo::Effect& effect : activity.effectInfos)
      if (effect.effecttype == effecttype) return effect.effect;
  }
  return {};
}

int ActivityProxy::activityRedPoint() const {
  int num = 0;
  for (const ActivityInfo& activity : all_)
    if (isListed(activity)) num += getRedPoint(activity);
  return num;
}
