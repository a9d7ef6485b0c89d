#include "modules/legion/scene/legion_member_panels.h"

#include "component/screen/node_utils.h"
#include "component/widget/component_utils.h"
#include "component/widget/legion/ui_legion_info.h"
#include "component/widget/ui_head_img.h"
#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/modules/social.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/scene/touch_area.h"

namespace {

std::string nameOfJob(int job) {
  std::string name = proxy<LegionProxy>().getJobName(job);
  return name.empty() ? TextWords::get(3105) : name;  // 未命名
}

bool isPlayer(Id member) { return member == proxy<RoleProxy>().getPlayerId(); }

// A leader can't leave his legion, only dissolve it.
std::string nameOfLeaving() {
  return TextWords::get(proxy<LegionProxy>().getMineJob() == LegionProxy::LEADER ? 3130 : 3131);  // 解散同盟 / 退出同盟
}

}  // namespace

// ---- the list

LegionSceneMemberPanel::LegionSceneMemberPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(leaveBtn_, &LegionSceneMemberPanel::onLeave);
  onHarmlessTap(applyBtn_, &LegionSceneMemberPanel::onApplications);
  listen(AppEvent::PROXY_LEGION_MEMBER_UPDATE, &LegionSceneMemberPanel::refresh);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &LegionSceneMemberPanel::refresh);
  listen(AppEvent::PROXY_LEGION_APPROVE_POINT_UPDATE, &LegionSceneMemberPanel::refresh);
}

void LegionSceneMemberPanel::refresh() {
  const auto& legion = proxy<LegionProxy>();
  if (legion.getMineInfo()) {
    fillRows(list_, legion.getMemberInfoList(), &LegionSceneMemberPanel::drawMember);
  } else {
    list_.showWaiting();
  }

  leaveBtn_.setText(nameOfLeaving());
  applyBtn_.setVisible(legion.isOfficer());

  float middle = leaveBtn_.parent()->width() / 2;
  float aside = 150;
  leaveBtn_.setX(legion.isOfficer() ? middle - aside : middle);

  find("foot/applyBtn/dot")->setVisible(legion.getApprovePoint() > 0);
  setText("foot/applyBtn/dot/num", std::to_string(legion.getApprovePoint()));
}

void LegionSceneMemberPanel::drawMember(Line& line, const LegionMemberInfo& member) {
  ComponentUtils::renderPlace(line.medal, line.rank, member.capityrank);
  line.own.setVisible(isPlayer(member.id));

  line.name.setText(member.name);
  line.job.setText(nameOfJob(member.job));
  line.job.setColor(member.job == LegionProxy::LEADER ? ColorUtils::commonColor::Green
                                                      : ColorUtils::commonColor::White);
  line.level.setText(std::to_string(member.level));
  line.week.setText(std::to_string(member.devotoWeek));
  line.power.setText(StringUtils::formatNumberByK(double(member.capacity)));

  line.root.setOpacity(member.isHere() ? 255 : 190);
  onHarmlessTap(line.root, &LegionSceneMemberPanel::onMember, member.id);
}

void LegionSceneMemberPanel::onMember(Id member) { module().show<LegionSceneMemberInfoPanel>(member); }
void LegionSceneMemberPanel::onApplications() { module().show<LegionSceneApprovePanel>(); }

void LegionSceneMemberPanel::onLeave() {
  const auto& legion = proxy<LegionProxy>();
  if (legion.getMineJob() != LegionProxy::LEADER) return Question::ask(this, &LegionSceneMemberPanel::leavingOffer);
  if (canBeDissolved()) return Question::ask(this, &LegionSceneMemberPanel::dissolutionOffer);
  GameUi::current().showMessageBox({.content = TextWords::get(3128)});  // 成员超过5人的同盟不能解散
}

bool LegionSceneMemberPanel::canBeDissolved() const {
  return proxy<LegionProxy>().getMemberInfoList().size() <= LegionProxy::mostToDissolve;
}

std::optional<Offer> LegionSceneMemberPanel::leavingOffer() const {
  int job = proxy<LegionProxy>().getMineJob();
  if (job == 0 || job == LegionProxy::LEADER) return {};
  constexpr int question = 3116;  // 确定要退出同盟吗？
  auto leave = handler([] { proxy<LegionProxy>().leave(); });
  return Offer{.key = {question}, .content = TextWords::get(question), .onYes = leave};
}

std::optional<Offer> LegionSceneMemberPanel::dissolutionOffer() const {
  if (proxy<LegionProxy>().getMineJob() != LegionProxy::LEADER || !canBeDissolved()) return {};
  constexpr int question = 3127;  // 同盟解散后无法恢复，确定解散吗？
  auto dissolve = handler([] { proxy<LegionProxy>().dissolve(); });
  return Offer{.key = {question}, .content = TextWords::get(question), .onYes = dissolve};
}

// ---- one member

namespace {
constexpr const char* kButtons[] = {"mailBtn", "chatBtn", "jobBtn", "expelBtn", "handOverBtn", "leaveBtn"};
}

LegionSceneMemberInfoPanel::LegionSceneMemberInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3022));  // 成员信息
  for (int action = 0; action < ACTIONS; ++action) {
    onTap(find(kButtons[action]), &LegionSceneMemberInfoPanel::onAction, action,
          {.isHarmless = action == MAIL || action == CHAT});
  }
  listen(AppEvent::PROXY_LEGION_MEMBER_UPDATE, &LegionSceneMemberInfoPanel::refresh);
}

void LegionSceneMemberInfoPanel::setSubject(Id member) {
  const LegionMemberInfo* record = proxy<LegionProxy>().getMemberInfo(member);
  memberId_ = member;
  job_ = record ? record->job : 0;
  refresh();
}

// The card closes when what the player has decided about a member is done: he has another job, or has left.
void LegionSceneMemberInfoPanel::refresh() {
  const auto& legion = proxy<LegionProxy>();
  const LegionMemberInfo* member = legion.getMemberInfo(memberId_);
  if (!member || member->job != job_) return hide();

  UIHeadImg& head = UIHeadImg::on(find("head"));
  head.updateData({.icon = member->iconId, .pendant = member->pendantId, .playerId = memberId_});
  head.updateVIPLevel(member->vipLevel);
  setText("nameTxt", member->name);
  setText("jobTxt", nameOfJob(member->job));

  Text& online = find("onlineTxt");
  const int64_t secondsAway = member->isOnline;
  online.setText(member->isHere() ? TextWords::get(3106) : TimeUtils::getOfflineTime(secondsAway));  // 在线
  online.setColor(member->isHere() ? ColorUtils::commonColor::Green : ColorUtils::commonColor::Red);

  setText("facts/levelTxt", TextWords::get(Words::level, member->level));
  setText("facts/rankTxt", legionRank(member->capityrank));
  setText("facts/powerTxt", StringUtils::formatNumberByK(double(member->capacity)));
  setText("facts/devoteTxt", std::to_string(member->devote));

  for (int action = 0; action < ACTIONS; ++action)
    NodeUtils::setEnable(find(kButtons[action]), isAllowed(Action(action), *member));

  // On others' cards, those who can't appoint anybody see 辞去职位, too, but dark.
  const bool canAppoint = !isPlayer(memberId_) && isAllowed(JOB, *member);
  setText("jobBtn", TextWords::get(canAppoint ? 3113 : 3114));  // 任命职位 / 辞去职位
  setText("leaveBtn", nameOfLeaving());
}

bool LegionSceneMemberInfoPanel::isAllowed(Action action, const LegionMemberInfo& member) {
  const auto& legion = proxy<LegionProxy>();
  int ownJob = legion.getMineJob();
  bool isOwnCard = isPlayer(member.id);
  bool isLeader = ownJob == LegionProxy::LEADER;

  switch (action) {
    case JOB:
      return isOwnCard ? legion.isOfficer() : isLeader;
    case EXPEL:
      return !isOwnCard && legion.isOfficer() && member.job < ownJob;
    case HAND_OVER:
      return !isOwnCard && isLeader;
    case LEAVE:
      return isOwnCard;
    default:
      return !isOwnCard;
  }
}

void LegionSceneMemberInfoPanel::onAction(int action) {
  const LegionMemberInfo* member = proxy<LegionProxy>().getMemberInfo(memberId_);
  if (!member) return;

  switch (Action(action)) {
    case MAIL:
      if (MailProxy::mayWriteOrSay()) GameUi::current().openModule(Modules::MailModule, {.writeTo = {{member->name}}});
      return;
    case CHAT:
      return proxy<ChatProxy>().enterPrivate(memberId_);
    case JOB:
      return onJob();
    case LEAVE:
      return module().getPanel<LegionSceneMemberPanel>().onLeave();
    default:
      return Question::ask(this, &LegionSceneMemberInfoPanel::decisionOffer, Action(action));
  }
}

void LegionSceneMemberInfoPanel::onJob() {
  auto& legion = proxy<LegionProxy>();
  if (!isPlayer(memberId_)) return module().show<LegionSceneSetJobPanel>(memberId_);
  if (legion.getMineJob() == LegionProxy::LEADER) return say(3115);  // 请先将盟主之位转让他人
  legion.resign();
}

// A member who has another job by now is not the one that the question was about.
std::optional<Offer> LegionSceneMemberInfoPanel::decisionOffer(Action action) {
  const LegionMemberInfo* member = proxy<LegionProxy>().getMemberInfo(memberId_);
  if (!member || member->job != job_ || !isAllowed(action, *member)) return {};
  return Offer{.key = {memberId_, job_},
               // 确定将{}移出同盟吗？ / 确定将盟主之位转让给{}吗？
               .content = TextWords::get(action == EXPEL ? 3118 : 3117, member->name),
               .onYes = handler(this, &LegionSceneMemberInfoPanel::act, action)};
}

void LegionSceneMemberInfoPanel::act(Action action) {
  auto& legion = proxy<LegionProxy>();
  if (action == HAND_OVER) {
    legion.handOver(memberId_);  // refresh() closes the card when he has become the leader
  } else if (legion.expel(memberId_)) {
    hide();
  }
}

// ---- applications

LegionSceneApprovePanel::LegionSceneApprovePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3023));  // 入盟申请
  onTap(find("clearBtn"), &LegionSceneApprovePanel::onClear);
  listen(AppEvent::PROXY_LEGION_INIT_APPLY_INFO, &LegionSceneApprovePanel::refresh);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &LegionSceneApprovePanel::refresh);
  listen(AppEvent::PROXY_LEGION_APPROVE_POINT_UPDATE, &LegionSceneApprovePanel::ask);
}

void LegionSceneApprovePanel::onShowHandler() {
  refresh();
  ask();
}

void LegionSceneApprovePanel::refresh() {
  if (!proxy<LegionProxy>().isOfficer()) return hide();
  constexpr int mostApplications = 20;
  const auto& applications = proxy<LegionProxy>().getApplyInfos();
  setText("countTxt", applications ? fmt::format("({}/{})", applications->size(), mostApplications) : "");
  find("clearBtn")->dropPressIfChanged({.key = applicants()});  // none is refused unseen
  fillRows(find("list"), applications, &LegionSceneApprovePanel::drawApplication);
}

void LegionSceneApprovePanel::drawApplication(Line& line, const LegionApplyInfo& application) {
  line.name.setText(application.name);
  line.info.setText(TextWords::get(Words::level, application.level) + "  " + TextWords::get(Words::power) +
                    StringUtils::formatNumberByK(double(application.capacity)));
  onTap(line.yes, &LegionSceneApprovePanel::onAccept, application.id);
  onTap(line.no, &LegionSceneApprovePanel::onRefuse, application.id);
}

std::vector<int64_t> LegionSceneApprovePanel::applicants() const {
  std::vector<int64_t> ids;
  if (const auto& applications = proxy<LegionProxy>().getApplyInfos())
    for (const LegionApplyInfo& application : *applications) ids.push_back(int64_t(application.id.value));
  return ids;
}

void LegionSceneApprovePanel::onClear() {
  if (applicants().empty()) return say(3011);  // 目前没有入盟申请
  if (proxy<LegionProxy>().refuseAll()) hide();
}

// ---- jobs

std::vector<CheckBox*> LegionSceneSetJobPanel::boxes() {
  std::vector<CheckBox*> all;
  for (int job = 1; job <= LegionProxy::DEPUTY; ++job) {
    CheckBox& box = find(fmt::format("job{}/box", job));
    all.push_back(&box);
  }
  return all;
}

LegionSceneSetJobPanel::LegionSceneSetJobPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3113));  // 任命职位
  jobs_.onChange = handler(this, &LegionSceneSetJobPanel::onChoice);
  onTap(find("sureBtn"), &LegionSceneSetJobPanel::onSure);
  listen(AppEvent::PROXY_LEGION_MEMBER_UPDATE, &LegionSceneSetJobPanel::onMembers);
}

// Closes the popup when somebody else was quicker, or the member has left.
void LegionSceneSetJobPanel::onMembers() {
  const LegionMemberInfo* member = proxy<LegionProxy>().getMemberInfo(memberId_);
  if (!member || member->job != job_ || proxy<LegionProxy>().getMineJob() != LegionProxy::LEADER) hide();
}

void LegionSceneSetJobPanel::setSubject(Id member) {
  constexpr int lockedTexts = 3000;  // plus the job's number: 同盟3级开放 and so on, for the second to the fourth
  memberId_ = member;
  const auto& legion = proxy<LegionProxy>();

  for (int job = 1; job <= LegionProxy::DEPUTY; ++job) {
    std::string name = legion.getJobName(job);
    bool isLocked = name.empty() && !legion.isJobOpen(job);
    Node& choice = find("job" + std::to_string(job));
    if (name.empty()) name = TextWords::get(isLocked ? lockedTexts + job : 3105);  // 未命名
    setText(fmt::format("job{}/nameTxt", job), name);
    choice.setOpacity(isLocked ? 130 : 255);
  }

  const LegionMemberInfo* record = legion.getMemberInfo(member);
  job_ = record ? record->job : 0;
  jobs_.setSelectIndex(job_);  // boxes are counted from 1, like jobs
  onChoice();
}

void LegionSceneSetJobPanel::onChoice() {
  NodeUtils::setEnable(find("sureBtn"), jobs_.getCurSelectIndex() != UIRadioGroup::NONE);
}

void LegionSceneSetJobPanel::onSure() {
  auto& legion = proxy<LegionProxy>();
  int job = jobs_.getCurSelectIndex();
  if (legion.getJobName(job).empty()) return say(3009);  // 该职位尚未开放或命名
  if (legion.setJob(memberId_, job)) hide();
}
