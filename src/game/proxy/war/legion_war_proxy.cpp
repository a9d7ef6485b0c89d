#include "game/proxy/war/legion_war_proxy.h"

#include "framework/timer_manager.h"
#include "game/game_ui.h"
#include "game/modules/war.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/player/own_legion.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/battle_proxy.h"

struct LegionWarProxy::ServerReport {
  enum Type { FIGHT = 1, ELIMINATION, DECISION };
  int type = FIGHT;
  LegionWarFightInfo fightInfo;
  LegionWarEliminateInfo eliminateInfo;
  LegionWarWinnerInfo winnerLegionInfo;
  FIELDS(type, fightInfo, eliminateInfo, winnerLegionInfo)
};
struct LegionWarProxy::SignUpAnswer {
  int rs = 0, isEnroll = 0, enrollCoolTime = 0;
  FIELDS(rs, isEnroll, enrollCoolTime)
};
struct LegionWarProxy::FieldAnswer {
  int rs = 0;
  std::vector<ServerReport> allReportInfos, legionReportInfos, personalReportInfos;
  LegionWarCombatProgress combatProgress;
  FIELDS(rs, allReportInfos, legionReportInfos, personalReportInfos, combatProgress)
};
struct LegionWarProxy::ReportPush {
  LegionWarActor type{};
  ServerReport reportInfos;
  FIELDS(type, reportInfos)
};

namespace {

struct WhichActivity {
  int activityId = LegionWarProxy::activityId;
  FIELDS(activityId)
};
struct WhichBattle {
  int battleId = 0;
  FIELDS(battleId)
};
struct SignUpRequest {
  enum Type { SIGN_UP, CANCEL };
  int type = SIGN_UP, activityId = LegionWarProxy::activityId;
  TeamSlots fightInfos;
  int64_t fightTeamCapacity = 0;
  FIELDS(type, activityId, fightInfos, fightTeamCapacity)
};
struct StatusAnswer {
  int rs = 0;
  LegionMeleeInfo legionMelee;
  FIELDS(rs, legionMelee)
};
struct LegionsAnswer {
  int rs = 0;
  std::vector<LegionWarLegionInfo> legionInfos;
  FIELDS(rs, legionInfos)
};
struct TeamAnswer {
  int rs = 0;
  TeamSlots fightInfos;
  FIELDS(rs, fightInfos)
};
struct WorldState {
  int activityState = 0;
  FIELDS(activityState)
};
struct ProgressPush {
  LegionWarCombatProgress combatProgress;
  FIELDS(combatProgress)
};

template <class T>
void sortStrongestFirst(std::vector<T>& all) {
  std::ranges::stable_sort(all, std::greater(), &T::capacity);
}

}  // namespace

LegionWarProxy::LegionWarProxy() {
  hearAsAnswer({GET_FIGHT}, BattleProxy::FIGHT);
  onMessage<GET_STATUS>([this](const StatusAnswer& answer) {
    bool opensScreen = std::exchange(opensScreen_, false);  // a refusal ends the wait, too
    if (answer.rs == 0) onStatus(answer.legionMelee, opensScreen);
  });

  onGranted<GET_MEMBERS>([this](const LegionWarMembers& answer) {
    members_ = answer;
    sortStrongestFirst(members_.memberInfos);
    const bool isAwaited = std::exchange(opensMembers_, false);
    const bool opensMembers = isAwaited && !GameUi::current().hasPlayerMovedOn();
    MsgCenter::sendNotification(AppEvent::PROXY_GETMYLEGIONLISTS, opensMembers);
  });
  onGranted<GET_LEGIONS>([this](const LegionsAnswer& answer) {
    legions_ = answer.legionInfos;
    sortStrongestFirst(*legions_);
    MsgCenter::sendNotification(AppEvent::PROXY_GETLEGIONLISTS);
  });

  onGranted<SIGN_UP_OR_OFF>(&LegionWarProxy::onSignUp);
  onGranted<GET_TEAM>([this](const TeamAnswer& answer) {
    team_ = answer.fightInfos;
    MsgCenter::sendNotification(AppEvent::PROXY_GETFIGHTINFOS);
  });

  onGranted<ENTER_FIELD>(&LegionWarProxy::onField);
  onMessage<REPORT_CAME>(&LegionWarProxy::onReport);

  onGranted<GET_MEMBER_RANKS>([this](const LegionWarRanks& answer) {
    memberRanks_ = answer;
    MsgCenter::sendNotification(AppEvent::PROXY_WINSRANKMEMBERS);
  });
  onGranted<GET_LEGION_RANKS>([this](const LegionWarRanks& answer) {
    legionRanks_ = answer;
    MsgCenter::sendNotification(AppEvent::PROXY_WINSRANKLEGIONS);
  });

  onMessage<WAR_STATE_CHANGED>(
      [](const WorldState& push) { proxy<BattleActivityProxy>().setWarlordsWorldState(push.activityState); });
  onMessage<ROUND_CHANGED>([this](const ProgressPush& push) { setProgress(push.combatProgress); });

  // A player who has left his legion no longer fights for it.
  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_EXIT_INFO, handler(this, [this] {
                                if (status_.isSigned()) askStatus();
                              }));
}

void LegionWarProxy::forgetRequests() { opensScreen_ = opensMembers_ = opensField_ = false; }

void LegionWarProxy::resetAttr() {
  TimerManager::remove(handler(this, &LegionWarProxy::askStatus));
  status_ = {};
  members_ = {};
  legions_.reset();
  team_.clear();
  signUp_ = {};
  for (auto& list : reports_) list.clear();
  progress_ = {};
  memberRanks_.reset();
  legionRanks_.reset();
}

// ---- the state of the war

void LegionWarProxy::openScreen() {
  opensScreen_ = true;
  query<GET_STATUS>(WhichActivity{});
}

void LegionWarProxy::askStatus() const { query<GET_STATUS>(WhichActivity{}); }

void LegionWarProxy::onRemoveFun() {
  opensMembers_ = opensField_ = false;
  TimerManager::remove(handler(this, &LegionWarProxy::askStatus));
}

// The screen opens only if the player has tapped for it. If he has closed it since, an answer that he hasn't asked for
// doesn't bring it back, and the state isn't asked for any more.
void LegionWarProxy::onStatus(const LegionMeleeInfo& status, bool opensScreen) {
  bool isShown = GameUi::current().isModuleShow(Modules::WarlordsModule);
  status_ = status;
  pushRemainTime(nextStateKey, status.nextStateTime);
  pushRemainTime(coolKey, status.enrollCoolTime);

  if (status.nextStateTime > 0 && (opensScreen || isShown)) {
    TimerManager::addOnce(1000. * status.nextStateTime, handler(this, &LegionWarProxy::askStatus));
  } else {
    TimerManager::remove(handler(this, &LegionWarProxy::askStatus));
  }

  if (opensScreen && !isShown) GameUi::current().openModule(Modules::WarlordsModule);
  MsgCenter::sendNotification(AppEvent::PROXY_WARLORDSSIGN_OPEN);
}

void LegionWarProxy::openMembers() {
  opensMembers_ = true;
  askMembers();
}

void LegionWarProxy::askMembers() const { query<GET_MEMBERS>(WhichActivity{}); }
void LegionWarProxy::askLegions() const { query<GET_LEGIONS>(WhichActivity{}); }
void LegionWarProxy::askTeam() const { query<GET_TEAM>(WhichActivity{}); }
void LegionWarProxy::askMemberRanks() const { query<GET_MEMBER_RANKS>(WhichActivity{}); }
void LegionWarProxy::askLegionRanks() const { query<GET_LEGION_RANKS>(WhichActivity{}); }

bool LegionWarProxy::signUp(const TeamSlots& team, const SignUp& summary) {
  return requestWithContext<SIGN_UP_OR_OFF>(SentSignUp{team, summary},
                                            SignUpRequest{.fightInfos = team, .fightTeamCapacity = summary.fight});
}

bool LegionWarProxy::cancelSignUp() {
  return requestWithContext<SIGN_UP_OR_OFF>(SentSignUp{},
                                            SignUpRequest{.type = SignUpRequest::CANCEL, .fightInfos = {}});
}

void LegionWarProxy::onSignUp(const SignUpAnswer& answer, const SentSignUp& sent) {
  if (sent.team) {
    team_ = *sent.team;
    signUp_ = sent.summary;
  }
  status_.isEnroll = answer.isEnroll;
  status_.legionEnrollNum = std::max(0, status_.legionEnrollNum + (status_.isSigned() ? 1 : -1));
  pushRemainTime(coolKey, answer.enrollCoolTime);
  MsgCenter::sendNotification(AppEvent::PROXY_SETSIGNSUCCEED);
}

// ---- the battlefield

void LegionWarProxy::enterField() {
  opensField_ = true;
  query<ENTER_FIELD>(WhichActivity{});
}

void LegionWarProxy::watch(int battleId) {
  proxy<BattleProxy>().awaitStored(battleId);
  query<GET_FIGHT>(WhichBattle{battleId});
}

void LegionWarProxy::onField(const FieldAnswer& answer) {
  setReports(Reports::ALL, answer.allReportInfos);
  setReports(Reports::OWN_LEGION, answer.legionReportInfos);
  setReports(Reports::OWN, answer.personalReportInfos);
  setProgress(answer.combatProgress);
  const bool opensField = std::exchange(opensField_, false);
  if (opensField) GameUi::current().openModule(Modules::WarlordsFieldModule);
}

void LegionWarProxy::setProgress(const LegionWarCombatProgress& progress) {
  progress_ = progress;
  pushRemainTime(roundKey, progress.roundTime);
}

LegionWarActor LegionWarProxy::actorOf(const LegionWarFightInfo& fight) {
  if (!isOwnLegion(fight.attackTeam.legionName) && !isOwnLegion(fight.defendTeam.legionName))
    return LegionWarActor::OTHERS;
  Id self = proxy<RoleProxy>().getPlayerId();
  bool isSelf = fight.attackTeam.playerId == self || fight.defendTeam.playerId == self;
  return isSelf ? LegionWarActor::SELF : LegionWarActor::OWN_LEGION;
}

// The report of a fight that puts a legion out of the war has a line for that, too, and the report of the last fight
// also one for the winner.
LegionWarProxy::FightLines LegionWarProxy::toLines(const ServerReport& report, LegionWarActor actor) {
  FightLines lines;
  if (report.type >= ServerReport::DECISION) lines.push_back({report.winnerLegionInfo, actor});
  if (report.type >= ServerReport::ELIMINATION) lines.push_back({report.eliminateInfo, actor});
  lines.push_back({report.fightInfo, actor});
  return lines;
}

void LegionWarProxy::setReports(Reports list, const std::vector<ServerReport>& reports) {
  auto& fights = reports_[size_t(list)];
  fights.clear();
  for (const ServerReport& report : reports) fights.push_back(toLines(report, actorOf(report.fightInfo)));
}

void LegionWarProxy::onReport(const ReportPush& push) {
  constexpr size_t maxFights = 20;
  FightLines lines = toLines(push.reportInfos, push.type);
  // After a fight of another member of the legion, the winner is named only if it is the player's own legion.
  if (push.type == LegionWarActor::OWN_LEGION && push.reportInfos.type >= ServerReport::DECISION &&
      !isOwnLegion(push.reportInfos.winnerLegionInfo.legionName))
    lines.erase(lines.begin());

  // Everybody's fights stand in the first list, those of the legion also in the second, and the player's own in all
  // three. So the number of the LegionWarActor is also the number of lists.
  const int listCount = std::min(int(push.type), 3);
  for (int i = 0; i < listCount; ++i) {
    auto& fights = reports_[i];
    fights.push_front(lines);
    if (fights.size() > maxFights) fights.resize(maxFights);
  }

  MsgCenter::sendNotification(AppEvent::PROXY_FIGHTREPORTS_CHANGE);
}

std::vector<WarlordsReportEntry> LegionWarProxy::onGetFightReports(Reports list) const {
  std::vector<WarlordsReportEntry> all;
  for (const FightLines& lines : reports_[size_t(list)]) all.insert(all.end(), lines.begin(), lines.end());
  return all;
}
