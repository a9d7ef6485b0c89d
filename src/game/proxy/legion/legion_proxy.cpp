#include "game/proxy/legion/legion_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "framework/string_utils.h"
#include "game/module_config.h"
#include "game/modules/legion.h"
#include "game/proxy/legion/legion_welfare_proxy.h"
#include "game/proxy/war/dungeon_x_proxy.h"
#include "game/say.h"

namespace {

using Power = PlayerPowerDefine;
enum MemberActionType { EXPEL = 1, HAND_OVER, LEAVE, DISSOLVED };
enum JobChange { APPOINT = 1, RESIGN };
enum ApplyType { APPLY = 1, WITHDRAW, JOINED };
enum DecisionType { APPROVE = 1, REFUSE };

struct TypedRequest {
  Id id = {};
  int type = 0;
  FIELDS(id, type)
};
// The settings that may be edited. The server names the changed ones by their place in this order, from 1.
struct Settings {
  int rs = 0;
  std::optional<int> joinType = {}, joinCond1 = {};
  std::optional<int64_t> joinCond2 = {};
  std::optional<std::string> notice = {}, affiche = {};
  std::vector<int> updateList = {};
  FIELDS(rs, joinType, joinCond1, joinCond2, notice, affiche, updateList)
};
struct SettingsRequest {
  std::optional<int> joinType = {}, joinCond1 = {};
  std::optional<int64_t> joinCond2 = {};
  std::optional<std::string> notice = {}, affiche = {};
  std::vector<int> updateList = {};
  FIELDS(joinType, joinCond1, joinCond2, notice, affiche, updateList)
};
struct JobNames {
  int rs = 0;
  std::vector<CustomJobInfo> infos = {};
  FIELDS(rs, infos)
};
struct JobName {
  int index = 0;
  std::string name = {};
  FIELDS(index, name)
};
struct JobNamesRequest {
  std::vector<JobName> infos = {};
  FIELDS(infos)
};
struct JobRequest {
  int type = 0;
  Id id = {};
  int job = 0;
  FIELDS(type, id, job)
};
struct FoundRequest {
  int joinway = 0, way = 0;
  std::string name = {};
  FIELDS(joinway, way, name)
};
struct NameRequest {
  std::string name = {};
  FIELDS(name)
};

// Somebody has come or gone at this place in the ranking: moves the members from there on by a number of places.
void moveRanks(std::map<Id, LegionMemberInfo>& members, int from, int by) {
  for (auto& [id, member] : members)
    if (member.capityrank >= from) member.capityrank += by;
}

}  // namespace

struct LegionProxy::MineAnswer {
  int rs = 0;
  LegionMineInfo mineInfo;
  std::vector<LegionMemberInfo> memberInfos;
  FIELDS(rs, mineInfo, memberInfos)
};
struct LegionProxy::HubAnswer {
  int rs = 0;
  LegionMineInfo mineInfo;
  std::vector<LegionMemberInfo> memberInfos;
  std::vector<LegionShortInfo> shortInfos;
  FIELDS(rs, mineInfo, memberInfos, shortInfos)
};
struct LegionProxy::DecisionAnswer {
  int rs = 0;
  Id id;
  int type = 0;
  Id legionId;
  std::vector<LegionMemberInfo> memberInfo;
  FIELDS(rs, id, type, legionId, memberInfo)
};
struct LegionProxy::MemberAction {
  int rs = 0;
  Id id;
  int type = 0;
  std::vector<LegionMemberInfo> info;
  FIELDS(rs, id, type, info)
};
struct LegionProxy::JobAnswer {
  int rs = 0, type = 0;
  Id id;
  int job = 0;
  std::vector<LegionMemberInfo> info;
  FIELDS(rs, type, id, job, info)
};
struct LegionProxy::ApplyAnswer {
  int rs = 0;
  Id id;
  int type = 0;
  FIELDS(rs, id, type)
};

LegionProxy::LegionProxy() {
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &LegionProxy::followMembership));
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, [this](const RoleInfoChange& change) {
                                // A new name of the legion is announced as a change of its id.
                                bool isChanged =
                                    change.has(Power::POWER_legionLevel) || change.has(Power::POWER_LegionId);
                                if (mineInfo_ && isChanged) askMineInfo();
                              }));

  onGranted<GET_OWN_LEGION>(&LegionProxy::onOwnLegion);
  onGranted<GET_HUB>([this](const HubAnswer& answer) {
    legions_ = answer.shortInfos;
    onOwnLegion({.mineInfo = answer.mineInfo, .memberInfos = answer.memberInfos});
    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_INFO_INIT);
  });

  onGranted<EDIT_SETTINGS>([this](const Settings& answer) {
    if (!mineInfo_) return;

    // updateList names the settings that have changed. If one of them is empty now, the answer may leave it out, and
    // unchanged ones may come empty. Without updateList, all settings in the answer have changed.
    const std::vector<int>& changed = answer.updateList;
    auto take = [&](int place, auto& field, const auto& value) {
      const bool hasChanged = changed.empty() ? value.has_value() : std::ranges::count(changed, place) > 0;
      if (hasChanged) field = value.value_or(std::remove_cvref_t<decltype(field)>());
    };
    take(1, mineInfo_->joinType, answer.joinType);  // places as in Settings
    take(2, mineInfo_->joinCond1, answer.joinCond1);
    take(3, mineInfo_->joinCond2, answer.joinCond2);
    take(4, mineInfo_->notice, answer.notice);
    take(5, mineInfo_->affiche, answer.affiche);

    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_INFO_UPDATE);
    if (!answer.updateList.empty()) MsgCenter::sendNotification(AppEvent::PROXY_LEGION_EDITED);
  });
  onGranted<RECRUIT>([] { say(3159); });  // 招贤令已发往世界频道

  listenForMembers();
  listenForApplications();
  listenForLegions();
}

// ---- in and out

// After the first login everything about the legion is asked for anyway. If the player has another legion at a later
// login, he has joined or left one meanwhile.
void LegionProxy::afterInitSyncData(const Message&) {
  recommended_.reset();  // legions may have refused the player meanwhile; the page asks for the list anew
  if (legionId_) return followMembership();
  legionId_ = proxy<RoleProxy>().getRoleAttrValue(Power::POWER_LegionId);
}

void LegionProxy::resetAttr() {
  forgetLegion();
  legions_.reset();
  recommended_.reset();
  legionId_.reset();
}

void LegionProxy::forgetLegion() {
  isNew_ = false;
  mineInfo_.reset();
  members_.clear();
  applyInfos_.reset();
  applicationCount_ = 0;
}

void LegionProxy::askAll() const {
  askMineInfo();
  askApprovePoint();
  proxy<LegionWelfareProxy>().askWelfare();
  proxy<DungeonXProxy>().askState();  // the legion's own campaign
}

// Follows the player into a legion or out of it, however he got there: by his own tap, by others, or while he was away.
void LegionProxy::followMembership() {
  if (!legionId_ || !proxy<RoleProxy>().isInitInfo()) return;
  const int64_t newId = proxy<RoleProxy>().getRoleAttrValue(Power::POWER_LegionId);
  const int64_t oldId = *legionId_;
  if (newId == oldId) return;
  legionId_ = newId;

  forgetLegion();
  recommended_.reset();  // the list shows the player's applications, which are void
  if (oldId > 0) {
    GameUi& ui = GameUi::current();
    for (const std::string& name : ui.getShowModuleNameList())
      if (getModuleConfig(name).needsLegion) ui.closeModule({name});
    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_EXIT_INFO);
  }
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MAINSCENE_BUILDING_UPDATE);

  isNew_ = newId > 0;
  if (!isNew_) return;
  askAll();
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_JOIN_INFO);
}

void LegionProxy::joinLegion(Id legion) {
  proxy<RoleProxy>().setLegionId(legion);
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO, {{Power::POWER_LegionId}, {}});
}

void LegionProxy::exitLegion(LegionMembership::Change how) {
  auto& role = proxy<RoleProxy>();
  role.setLegionId({});
  role.setLegionLeaderWorldTilePos({-1, -1});
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO, {{Power::POWER_LegionId}, {}});
  // followMembership() has sent this event already, but without `how`, by which the player is told what has happened.
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MAINSCENE_BUILDING_UPDATE, {how});
}

// ---- the own legion

void LegionProxy::onOwnLegion(const MineAnswer& answer) {
  if (!proxy<RoleProxy>().hasLegion()) return;  // the record was asked for before the player left
  mineInfo_ = answer.mineInfo;
  members_.clear();
  for (const LegionMemberInfo& member : answer.memberInfos) members_[member.id] = member;
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_INFO_UPDATE);
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MEMBER_UPDATE);
}

int64_t LegionProxy::getMineContribute() { return proxy<RoleProxy>().getRoleAttrValue(Power::POWER_contribute); }

bool LegionProxy::getShowStateByJob(int job, const char* right) {
  Row row = ConfigDataManager::find(ConfigData::LegionPowerConfig, {{"positionType", job}});
  return row && row.num(right) == 1;
}

bool LegionProxy::edit(const LegionMineInfo& shown, const LegionMineInfo& wanted) {
  if (!mineInfo_) return false;

  SettingsRequest changes;
  int place = 0;  // as in Settings
  auto addIfChanged = [&](const auto& before, const auto& after, auto& field) {
    ++place;
    if (before == after) return;
    field = after;
    changes.updateList.push_back(place);
  };
  addIfChanged(shown.joinType, wanted.joinType, changes.joinType);
  addIfChanged(shown.joinCond1, wanted.joinCond1, changes.joinCond1);
  addIfChanged(shown.joinCond2, wanted.joinCond2, changes.joinCond2);
  addIfChanged(shown.notice, wanted.notice, changes.notice);
  addIfChanged(shown.affiche, wanted.affiche, changes.affiche);

  if (!changes.updateList.empty()) return request<EDIT_SETTINGS>(changes);
  say(3008);  // 没有任何改动
  return false;
}

// ---- members and jobs

void LegionProxy::listenForMembers() {
  struct Given {
    Id id;
    int64_t devotoWeek = 0;
    FIELDS(id, devotoWeek)
  };

  onGranted<CHANGE_MEMBER>(&LegionProxy::onMemberAction);
  onGranted<SET_JOB>(&LegionProxy::onJob);
  onGranted<RENAME_JOBS>([this](const JobNames& answer) {
    if (!mineInfo_) return;
    for (const CustomJobInfo& named : answer.infos) {
      if (CustomJobInfo* job = lookUp(mineInfo_->customJobInfos, named.index, &CustomJobInfo::index))
        job->name = named.name;
    }
    say(3005);  // 职位名称已保存
    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_INFO_UPDATE);
  });

  onMessage<DISSOLVE>([this](const ResultAnswer& answer) {
    if (answer.rs >= 0) exitLegion(LegionMembership::Change::LEFT);  // a result above 0 is a yes, too
  });
  onMessage<MEMBER_GAVE>([this](const Given& push) {
    LegionMemberInfo* member = lookUp(members_, push.id);
    if (!member) {  // he has joined just now
      if (mineInfo_) askHub();
      return;
    }

    member->devotoWeek = push.devotoWeek;
    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MEMBER_UPDATE);
    if (push.id != proxy<RoleProxy>().getPlayerId()) MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MATE_GAVE);
  });
}

std::vector<LegionMemberInfo> LegionProxy::getMemberInfoList() const {
  auto all = valuesOf(members_);
  std::ranges::stable_sort(all, {}, &LegionMemberInfo::capityrank);
  return all;
}

std::vector<LegionMemberInfo> LegionProxy::getOtherMembers() const {
  auto others = getMemberInfoList();
  std::erase_if(others, [](const LegionMemberInfo& member) { return member.id == proxy<RoleProxy>().getPlayerId(); });
  return others;
}

const LegionMemberInfo* LegionProxy::getMemberInfo(Id id) const { return lookUp(members_, id); }

void LegionProxy::updateMembers(const std::vector<LegionMemberInfo>& infos) {
  for (const LegionMemberInfo& info : infos) members_[info.id] = info;
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MEMBER_UPDATE);
}

// The player may have been expelled while he was still asked whether he is sure.
bool LegionProxy::changeMember(Id member, int type) {
  return proxy<RoleProxy>().hasLegion() && request<CHANGE_MEMBER>(TypedRequest{member, type});
}

bool LegionProxy::expel(Id member) { return changeMember(member, EXPEL); }
bool LegionProxy::handOver(Id member) { return changeMember(member, HAND_OVER); }
bool LegionProxy::leave() { return changeMember(proxy<RoleProxy>().getPlayerId(), LEAVE); }

void LegionProxy::onRefused() {
  if (!proxy<RoleProxy>().hasLegion()) return askLegions();
  askMineInfo();
  if (applyInfos_) askApplications();
}

void LegionProxy::onMemberAction(const MemberAction& answer) {
  using Change = LegionMembership::Change;
  bool isPlayer = answer.id == proxy<RoleProxy>().getPlayerId();
  if (isPlayer && answer.type != HAND_OVER) return exitLegion(answer.type == LEAVE ? Change::LEFT : Change::REMOVED);
  if (answer.type == DISSOLVED || !mineInfo_) return;  // a dissolution concerns only the player that it names

  for (const LegionMemberInfo& info : answer.info) members_[info.id] = info;
  if (answer.type == HAND_OVER) {
    if (LegionMemberInfo* leader = lookUp(members_, answer.id)) {
      leader->job = LEADER;
      mineInfo_->leaderName = leader->name;
    }
    if (isPlayer) {
      mineInfo_->mineJob = LEADER;
      askApprovePoint();  // the server sends it only to officers
    } else if (const LegionMemberInfo* own = getMemberInfo(proxy<RoleProxy>().getPlayerId())) {
      mineInfo_->mineJob = own->job;
    }
    say(3017);  // 盟主之位已经转让
  } else if (const LegionMemberInfo* former = getMemberInfo(answer.id)) {
    const int rank = former->capityrank;
    members_.erase(answer.id);
    --mineInfo_->curNum;
    moveRanks(members_, rank + 1, -1);
  }

  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_INFO_UPDATE);
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MEMBER_UPDATE);
  // The legion has another power and rank now. If a member has left by himself, the player's next visit asks for them.
  if (answer.type != LEAVE) askHub();
}

std::string LegionProxy::getJobName(int job) const {
  constexpr int jobTexts = 3130;  // the text of MEMBER, DEPUTY or LEADER is this number + the job: 成员, 副盟主, 盟主
  if (job > CUSTOM_JOBS || job <= 0) return TextWords::get(jobTexts + std::clamp<int>(job, MEMBER, LEADER));
  const CustomJobInfo* custom = getCustomJob(job);
  return custom ? custom->name : "";
}

const CustomJobInfo* LegionProxy::getCustomJob(int job) const {
  return mineInfo_ ? lookUp(mineInfo_->customJobInfos, job, &CustomJobInfo::index) : nullptr;
}

bool LegionProxy::isJobOpen(int customJob) const {
  int level = ConfigDataManager::find(ConfigData::LegionJobConfig, customJob).num("openlv");
  constexpr int alwaysOpen = 1;
  return customJob == alwaysOpen || (mineInfo_ && mineInfo_->level >= level);
}

bool LegionProxy::renameJobs(const std::vector<CustomJobInfo>& changed) {
  JobNamesRequest names;
  for (const CustomJobInfo& job : changed) names.infos.push_back({job.index, job.name});
  return request<RENAME_JOBS>(names);
}

bool LegionProxy::setJob(Id member, int job) { return request<SET_JOB>(JobRequest{APPOINT, member, job}); }
bool LegionProxy::resign() {
  return request<SET_JOB>(JobRequest{RESIGN, proxy<RoleProxy>().getPlayerId(), getMineJob()});
}

void LegionProxy::onJob(const JobAnswer& answer) {
  if (!mineInfo_) return;

  bool isPlayer = answer.id == proxy<RoleProxy>().getPlayerId();
  if (isPlayer && mineInfo_->mineJob != answer.job) {
    askMineInfo();
    askApprovePoint();  // the server sends it only to officers
  }
  if (isPlayer) mineInfo_->mineJob = answer.job;

  for (const LegionMemberInfo& info : answer.info) {
    members_[info.id] = info;
    if (info.job == LEADER) mineInfo_->leaderName = info.name;
  }
  if (LegionMemberInfo* member = lookUp(members_, answer.id)) member->job = answer.job;

  if (answer.type == APPOINT && isPlayer) {
    // 被任命为
    GameUi::current().showSysMessage(proxy<RoleProxy>().getRoleName() + TextWords::get(3517) + getJobName(answer.job));
  } else if (answer.type == APPOINT) {
    say(3014);  // 任命成功
  } else if (isPlayer) {
    say(3013);  // 您已辞去职位
  }

  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_INFO_UPDATE);
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MEMBER_UPDATE);
}

// ---- applications

void LegionProxy::listenForApplications() {
  struct Applications {
    std::vector<LegionApplyInfo> applyInfos;
    FIELDS(applyInfos)
  };
  struct Waiting {
    int rs = 0, num = 0;
    FIELDS(rs, num)
  };

  onMessage<GET_APPLICATIONS>([this](const Applications& answer) {
    applyInfos_ = answer.applyInfos;
    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_INIT_APPLY_INFO);
  });
  onGranted<DECIDE_APPLICATION>(&LegionProxy::onDecision);
  onGranted<REFUSE_ALL>([this] {
    applyInfos_.emplace();
    say(3010);  // 已婉拒入盟申请
    askApprovePoint();
    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_INIT_APPLY_INFO);
  });
  onGranted<GET_APPLICATION_COUNT>([this](const Waiting& answer) {
    applicationCount_ = answer.num;
    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_APPROVE_POINT_UPDATE);
  });
}

bool LegionProxy::accept(Id applicant) { return decide(applicant, APPROVE); }
bool LegionProxy::refuse(Id applicant) { return decide(applicant, REFUSE); }

bool LegionProxy::decide(Id applicant, int decision) {
  // Another officer may have decided on him while the player's finger lay on his row.
  if (applyInfos_ && !std::ranges::count(*applyInfos_, applicant, &LegionApplyInfo::id)) return false;
  const TypedRequest anyDecision{applicant};  // only one about each applicant is on its way at a time
  return requestFreeWithContext<DECIDE_APPLICATION>(applicant, TypedRequest{applicant, decision}, anyDecision);
}

// The server also sends this to the player himself when a legion has accepted his application.
void LegionProxy::onDecision(const DecisionAnswer& answer) {
  if (answer.type == APPROVE && answer.id == proxy<RoleProxy>().getPlayerId()) {
    say(3149);  // 恭喜您加入同盟
    GameUi::current().closeModule(Modules::LegionApplyModule);
    return joinLegion(answer.legionId);
  }

  if (applyInfos_) std::erase_if(*applyInfos_, [&](const LegionApplyInfo& waiting) { return waiting.id == answer.id; });
  if (answer.type == APPROVE && mineInfo_) {
    for (const LegionMemberInfo& info : answer.memberInfo) {
      if (!members_.contains(info.id)) moveRanks(members_, info.capityrank, 1);
      members_[info.id] = info;
    }
    ++mineInfo_->curNum;
  }

  say(answer.type == APPROVE ? 3012 : 3010);  // 已同意入盟申请 / 已婉拒入盟申请
  askApprovePoint();
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_INIT_APPLY_INFO);
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_INFO_UPDATE);
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MEMBER_UPDATE);
}

// ---- all legions

void LegionProxy::listenForLegions() {
  struct List {
    int rs = 0;
    std::vector<LegionShortInfo> shortInfos;
    FIELDS(rs, shortInfos)
  };
  struct Recommendations {
    int rs = 0;
    std::vector<LegionShortInfo> recommendInfos;
    FIELDS(rs, recommendInfos)
  };
  struct Found {
    int rs = 0;
    std::vector<LegionShortInfo> infos;
    FIELDS(rs, infos)
  };
  struct Detail {
    int rs = 0;
    LegionDetailInfo detailInfo;
    FIELDS(rs, detailInfo)
  };
  struct Founded {
    int rs = 0;
    Id legionId;
    FIELDS(rs, legionId)
  };
  struct State {
    Id id;
    int type = 0;
    FIELDS(id, type)
  };

  onGranted<GET_LEGIONS>([this](const List& answer) {
    legions_ = answer.shortInfos;
    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_INFO_INIT);
  });
  onGranted<GET_RECOMMENDED>([this](const Recommendations& answer) {
    recommended_ = answer.recommendInfos;
    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_UPDATE_RECOMMEND);
  });
  onGranted<SEARCH_LEGION>([this](const Found& answer) {
    say(answer.infos.empty() ? 3153 : 3152);  // 没有找到这个同盟 / 已找到同盟

    auto& all = legions_ ? *legions_ : legions_.emplace();
    // A legion may be younger than the list.
    for (const LegionShortInfo& info : answer.infos) addOrReplace(all, info, &LegionShortInfo::id);
    if (!answer.infos.empty()) MsgCenter::sendNotification(AppEvent::PROXY_LEGION_FOUND, answer.infos);
  });
  onMessage<GET_LEGION>([this](const Detail& answer) {
    if (answer.rs != 0) return askLegions();  // the legion no longer exists
    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_DETAIL, answer.detailInfo);
  });

  onGranted<APPLY_OR_WITHDRAW>(&LegionProxy::onApplied);
  onGranted<CREATE_LEGION>([this](const Founded& answer) {
    say(3151);  // 同盟创建成功
    joinLegion(answer.legionId);
  });
  onMessage<APPLICATION_CHANGED>([this](const State& push) { markApplied(push.id, push.type == APPLY); });
}

const LegionShortInfo* LegionProxy::getOwnLegion() const {
  return legions_ ? lookUp(*legions_, proxy<RoleProxy>().getLegionId(), &LegionShortInfo::id) : nullptr;
}

void LegionProxy::search(std::string_view typed) {
  const std::string name(StringUtils::trim(typed));
  if (name.empty()) return say(3142);  // 请输入要查找的名字
  query<SEARCH_LEGION>(NameRequest{name});
}

bool LegionProxy::apply(Id legion) { return requestFree<APPLY_OR_WITHDRAW>(TypedRequest{legion, APPLY}); }
bool LegionProxy::withdraw(Id legion) { return requestFree<APPLY_OR_WITHDRAW>(TypedRequest{legion, WITHDRAW}); }

void LegionProxy::onApplied(const ApplyAnswer& answer) {
  if (answer.type == JOINED) {
    say(3149);  // 恭喜您加入同盟
    return joinLegion(answer.id);
  }
  say(answer.type == APPLY ? 3148 : 3150);  // 申请已送出，请等候审批 / 已取消申请
  markApplied(answer.id, answer.type == APPLY);
}

void LegionProxy::markApplied(Id legion, bool isApplied) {
  for (auto* list : {&legions_, &recommended_}) {
    if (!*list) continue;
    if (LegionShortInfo* info = lookUp(**list, legion, &LegionShortInfo::id)) info->applyState = isApplied;
  }
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_INFO_INIT);
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_UPDATE_RECOMMEND);
}

bool LegionProxy::foundLegion(const std::string& name, int joinType, Price price) {
  return request<CREATE_LEGION>(FoundRequest{joinType, int(price), name});
}
