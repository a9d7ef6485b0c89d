#include "game/proxy/war/arena_proxy.h"

#include "framework/look_up.h"
#include "framework/timer_manager.h"
#include "game/battle_type.h"
#include "game/proxy/war/battle_proxy.h"

namespace {

constexpr size_t kMaxReports = 20;
constexpr int kDailyChallenges = 5;

struct ArenaSnapshot {
  std::optional<ArenaInfo> areaInfo;
  FIELDS(areaInfo)
};
struct InfoAnswer {
  ArenaInfo areaInfo;
  FIELDS(areaInfo)
};
struct Rank {
  int rank = 0;
  FIELDS(rank)
};
struct ChallengeBought {
  int rs = 0, challengetimes = 0, money = 0;
  FIELDS(rs, challengetimes, money)
};
struct WhichReport {
  int64_t id = 0;
  int type = 0;
  FIELDS(id, type)
};
struct ReportAnswer {
  int rs = 0;
  ArenaReportDetail infos;
  FIELDS(rs, infos)
};
struct NewOwnReport {
  ArenaReportInfo perInfos;
  FIELDS(perInfos)
};
struct NewReports {
  std::vector<ArenaReportInfo> allInfos;
  FIELDS(allInfos)
};

void cutToLimit(std::vector<ArenaReportInfo>& reports) {
  if (reports.size() > kMaxReports) reports.resize(kMaxReports);
}

void sortByTime(std::vector<ArenaReportInfo>& reports) {
  std::ranges::stable_sort(reports, std::greater(), &ArenaReportInfo::time);
}

// Reports that are known already move to the front, too.
void putInFront(std::vector<ArenaReportInfo>& known, std::vector<ArenaReportInfo> reports) {
  sortByTime(reports);
  std::erase_if(known, [&reports](const ArenaReportInfo& report) {
    return std::ranges::count(reports, report.id, &ArenaReportInfo::id) > 0;
  });
  known.insert(known.begin(), reports.begin(), reports.end());
  cutToLimit(known);
}

ArenaProxy::Reports listOf(const ArenaReportDetail& report) {
  return report.type == ArenaReportDetail::OF_OTHERS ? ArenaProxy::Reports::ALL : ArenaProxy::Reports::OWN;
}

}  // namespace

ArenaProxy::ArenaProxy() {
  onMessage<GET_INFO>([this](const InfoAnswer& answer) { onInfo(answer.areaInfo); });

  onGranted<CHALLENGE>([] { proxy<BattleProxy>().startBattleReq({.type = BattleType::arena}); });
  onGranted<BUY_CHALLENGE>([this](const ChallengeBought& answer) {
    if (!info_) return;
    info_->challengetimes = answer.challengetimes;
    info_->money = answer.money;
    notifyScreens();
  });
  onGranted<TAKE_REWARD>([this] {
    if (!info_) return;
    info_->lastReward = ArenaInfo::TAKEN;
    MsgCenter::sendNotification(AppEvent::PROXY_ARENA_GETREWARD);
  });
  onGranted<END_PAUSE>([this] {
    if (!info_) return;
    info_->remainTime = 0;
    removeRemainTime(PAUSE);
    notifyScreens();
  });

  onGranted<GET_REPORTS>(&ArenaProxy::onReports);
  onGranted<GET_REPORT>([this](const ReportAnswer& answer) {
    details_[{listOf(answer.infos), answer.infos.id}] = answer.infos;
    markRead(answer.infos);
    MsgCenter::sendNotification(AppEvent::PROXY_ARENA_READMAIL, answer.infos);
  });
  onGranted<DELETE_REPORTS>(&ArenaProxy::onReportsDeleted);
  // New reports are shown when a list is next opened, so there is no event for them.
  onMessage<OWN_REPORT_CAME>([this](const NewOwnReport& push) {
    if (reports_) putInFront(reports_->perInfos, {push.perInfos});
  });
  onMessage<REPORTS_CAME>([this](const NewReports& push) {
    if (reports_) putInFront(reports_->allInfos, push.allInfos);
  });

  // The first arena team lets the player in, and each new one changes his fighting power there.
  MsgCenter::addEventListener(AppEvent::PROXY_TEAM_SAVED, handler(this, [this](SavedTeam team) {
                                if (team == SavedTeam::ARENA) askInfo();
                              }));
  MsgCenter::addEventListener(AppEvent::PROXY_GET_CHATPERSON_INFO, handler(this, &ArenaProxy::onPlayerInfo));
}

// ---- from login to logout

void ArenaProxy::initSyncData(const Message& snapshot) {
  forgetAll();
  info_ = fromSnapshot<ArenaSnapshot>(snapshot).areaInfo;
  if (info_ && info_->money == 0) info_.reset();  // without a price the server has no arena for the player yet
}

void ArenaProxy::afterInitSyncData(const Message&) {
  hasTeam_ = proxy<TeamProxy>().isSaved(SavedTeam::ARENA);
  if (!hasTeam_) return;
  askInfo();
  constexpr int delay = 500;  // ms: nobody waits for the reports yet
  TimerManager::addOnce(delay, handler(this, &ArenaProxy::askReports));
}

void ArenaProxy::resetAttr() {
  info_.reset();
  hasTeam_ = false;
  reports_.reset();
  details_.clear();
  rivals_.clear();
}

void ArenaProxy::resetCountSyncData() {
  if (!info_) return;
  info_->challengetimes = kDailyChallenges;
  info_->buytimes = 0;
  notifyScreens();
  askInfo();  // a new day has new prices and rewards, too
}

// ---- the ranking

void ArenaProxy::onInfo(const ArenaInfo& info) {
  if (info.rs != 0) return;
  if (!hasTeam_) askReports();
  hasTeam_ = true;  // nobody is let in without a team

  info_ = info;
  pushRemainTime(PAUSE, info.remainTime);
  pushRemainTime(NEW_RIVALS, info.nextRefreshTime);
  notifyScreens();
  MsgCenter::sendNotification(AppEvent::PROXY_ARENA_REFRESHTIME);
}

void ArenaProxy::notifyScreens() const {
  ArenaInfo info = *info_;  // a copy, as a listener may change the model
  MsgCenter::sendNotification(AppEvent::PROXY_ARENA_ALLINFOS, info);
}

bool ArenaProxy::havaTimesOrReward() const {
  return info_ && proxy<TeamProxy>().isSaved(SavedTeam::ARENA) &&
         (info_->challengetimes != 0 || info_->lastReward == ArenaInfo::READY);
}

// After the answer the fight itself is still on its way. Until it has come, the player can't order another by mistake.
bool ArenaProxy::challenge(int rank) { return !proxy<BattleProxy>().isAwaiting() && request<CHALLENGE>(Rank{rank}); }
bool ArenaProxy::buyGoods(int id) { return request<BUY_GOODS>(IdRequest{id}); }

const PlayerBriefInfo* ArenaProxy::findRival(Id playerId) const { return lookUp(rivals_, playerId); }

void ArenaProxy::onPlayerInfo(const PlayerBriefInfo& player) {
  if (info_ && std::ranges::count(info_->fightInfos, player.playerId, &ArenaRivalInfo::playerId) > 0)
    rivals_[player.playerId] = player;
}

// ---- reports

// The player's own reports are replaced by those that the server lists now. Everyone's are added to the known ones, of
// which the oldest go when the list is full.
void ArenaProxy::onReports(const ReportLists& lists) {
  std::vector<ArenaReportInfo> all = reports_ ? std::move(reports_->allInfos) : std::vector<ArenaReportInfo>();
  putInFront(all, lists.allInfos);
  sortByTime(all);  // reports that were known already may be newer

  reports_ = {.perInfos = lists.perInfos, .allInfos = std::move(all)};
  cutToLimit(reports_->perInfos);  // the first ones that the server lists stay, whatever their time
  sortByTime(reports_->perInfos);

  details_.clear();
  MsgCenter::sendNotification(AppEvent::PROXY_ARENA_PERMAILS_UPDATE);
}

void ArenaProxy::askReport(Reports list, int64_t id) const {
  const ArenaReportDetail* known = lookUp(details_, {list, id});
  if (!known) return query<GET_REPORT>(WhichReport{id, int(list)});
  ArenaReportDetail report = *known;
  MsgCenter::sendNotification(AppEvent::PROXY_ARENA_READMAIL, report);
}

// The server takes a report for read as soon as it has sent it. So does the client, even if the player has closed the
// list meanwhile.
void ArenaProxy::markRead(const ArenaReportDetail& report) {
  if (!reports_) return;
  auto& reports = listOf(report) == Reports::OWN ? reports_->perInfos : reports_->allInfos;
  if (ArenaReportInfo* info = lookUp(reports, report.id, &ArenaReportInfo::id)) info->isRead = ArenaReportInfo::READ;
  MsgCenter::sendNotification(AppEvent::PROXY_ARENA_PERMAILS_UPDATE);
}

void ArenaProxy::onReportsDeleted(const ResultAnswer&, const ReportIds& deletion) {
  if (!reports_) return;
  auto isDeleted = [&](int64_t id) { return std::ranges::count(deletion.id, id) > 0; };
  std::erase_if(reports_->perInfos, [&](const ArenaReportInfo& report) { return isDeleted(report.id); });
  std::erase_if(details_, [&](const auto& known) {
    const auto& [list, id] = known.first;
    return list == Reports::OWN && isDeleted(id);
  });
  MsgCenter::sendNotification(AppEvent::PROXY_ARENA_PERMAILS_UPDATE);
}
