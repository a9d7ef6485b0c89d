#include "modules/legion/scene/legion_member_panels.h"

#include "component/screen/node_utils.h"
#include "component/widget/badge.h"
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

bool isOwnId(Id memberId) { return memberId == proxy<RoleProxy>().getPlayerId(); }

// A leader can't leave his legion, only dissolve it.
std::string leaveButtonText() {
  return TextWords::get(proxy<LegionProxy>().isLeader() ? 3130 : 3131);  // 解散同盟 / 退出同盟
}

}  // namespace

// ---- the list

LegionSceneMemberPanel::LegionSceneMemberPanel(const PanelPlace& place) : BasicPanel(place) {
  onGuardedTap(leaveBtn_, &LegionSceneMemberPanel::onLeave);
  onTap(applyBtn_, &LegionSceneMemberPanel::onApplications);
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

  leaveBtn_.setText(leaveButtonText());
  applyBtn_.setVisible(legion.isOfficer());

  float middle = leaveBtn_.parent()->width() / 2;
  float fromMiddle = 150;  // makes room for the other button
  leaveBtn_.setX(legion.isOfficer() ? middle - fromMiddle : middle);

  Badge{find("foot/applyBtn/dot")}.show(legion.getApprovePoint());
}

void LegionSceneMemberPanel::drawMember(Line& line, const LegionMemberInfo& member) {
  ComponentUtils::renderPlace(line.medal, line.rank, member.capityrank);
  line.own.setVisible(isOwnId(member.id));

  line.name.setText(member.name);
  line.job.setText(nameOfJob(member.job));
  line.job.setColor(member.job == LegionProxy::LEADER ? ColorUtils::commonColor::Green
                                                      : ColorUtils::commonColor::White);
  line.level.setText(std::to_string(member.level));
  line.week.setText(std::to_string(member.devotoWeek));
  line.power.setText(StringUtils::formatNumberByK(double(member.capacity)));

  line.root.setOpacity(member.isHere() ? 255 : 190);
  onTap(line.root, &LegionSceneMemberPanel::onMember, member.id);
}

void LegionSceneMemberPanel::onMember(Id memberId) { module().show<LegionSceneMemberInfoPanel>(memberId); }
void LegionSceneMemberPanel::onApplications() { module().show<LegionSceneApprovePanel>(); }

void LegionSceneMemberPanel::onLeave() {
  const auto& legion = proxy<LegionProxy>();
  if (!legion.isLeader()) return Question::ask(this, &LegionSceneMemberPanel::leaveLegionOffer);
  if (canBeDissolved()) return Question::ask(this, &LegionSceneMemberPanel::dissolveLegionOffer);
  GameUi::current().showMessageBox({.content = TextWords::get(3128)});  // 成员超过5人的同盟不能解散
}

bool LegionSceneMemberPanel::canBeDissolved() const {
  return proxy<LegionProxy>().getMemberInfoList().size() <= LegionProxy::mostToDissolve;
}

std::optional<Offer> LegionSceneMemberPanel::leaveLegionOffer() const {
  int job = proxy<LegionProxy>().getMineJob();
  if (job == 0 || job == LegionProxy::LEADER) return {};
  constexpr int question = 3116;  // 确定要退出同盟吗？
  auto leave = handler([] { proxy<LegionProxy>().leave(); });
  return Offer{.key = {question}, .content = TextWords::get(question), .onYes = leave};
}

std::optional<Offer> LegionSceneMemberPanel::dissolveLegionOffer() const {
  if (!proxy<LegionProxy>().isLeader() || !canBeDissolved()) return {};
  constexpr int question = 3127;  // 同盟解散后无法恢复，确定解散吗？
  auto dissolve = handler([] { proxy<LegionProxy>().dissolve(); });
  return Offer{.key = {question}, .content = TextWords::get(question), .onYes = dissolve};
}

// ---- one member

namespace {
// One for each Action, in the same order.
constexpr const char* kButtons[] = {"mailBtn", "chatBtn", "jobBtn", "expelBtn", "handOverBtn", "leaveBtn"};
}  // namespace

LegionSceneMemberInfoPanel::LegionSceneMemberInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3022));  // 成员信息
  for (int action = 0; action < ACTION_COUNT; ++action) {
    const bool isHarmless = action == MAIL || action == CHAT;
    onGuardedTap(find(kButtons[action]), &LegionSceneMemberInfoPanel::onAction, action, {.isHarmless = isHarmless});
  }
  listen(AppEvent::PROXY_LEGION_MEMBER_UPDATE, &LegionSceneMemberInfoPanel::refresh);
}

void LegionSceneMemberInfoPanel::setSubject(Id memberId) {
  const LegionMemberInfo* member = proxy<LegionProxy>().getMemberInfo(memberId);
  memberId_ = memberId;
  jobAtStart_ = member ? member->job : 0;
  refresh();
}

// The card closes when the member has another job or has left, as after the player has expelled him here.
void LegionSceneMemberInfoPanel::refresh() {
  const auto& legion = proxy<LegionProxy>();
  const LegionMemberInfo* member = legion.getMemberInfo(memberId_);
  if (!member || member->job != jobAtStart_) return hide();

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

  for (int action = 0; action < ACTION_COUNT; ++action)
    NodeUtils::setEnable(find(kButtons[action]), isAllowed(Action(action), *member));

  // On others' cards, those who can't appoint anybody see 辞去职位, too, but dark.
  const bool canAppoint = !isOwnId(memberId_) && isAllowed(JOB, *member);
  setText("jobBtn", TextWords::get(canAppoint ? 3113 : 3114));  // 任命职位 / 辞去职位
  setText("leaveBtn", leaveButtonText());
}

bool LegionSceneMemberInfoPanel::isAllowed(Action action, const LegionMemberInfo& member) {
  const auto& legion = proxy<LegionProxy>();
  bool isOwnCard = isOwnId(member.id);

  switch (action) {
    case JOB:
      return isOwnCard ? legion.isOfficer() : legion.isLeader();
    case EXPEL:
      return !isOwnCard && legion.isOfficer() && member.job < legion.getMineJob();
    case HAND_OVER:
      return !isOwnCard && legion.isLeader();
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
      return Question::ask(this, &LegionSceneMemberInfoPanel::expelOrHandOverOffer, Action(action));
  }
}

void LegionSceneMemberInfoPanel::onJob() {
  auto& legion = proxy<LegionProxy>();
  if (!isOwnId(memberId_)) return module().show<LegionSceneSetJobPanel>(memberId_);
  if (legion.isLeader()) return say(3115);  // 请先将盟主之位转让他人
  legion.resign();
}

// The question is dropped if the member has got another job since the card was opened.
std::optional<Offer> LegionSceneMemberInfoPanel::expelOrHandOverOffer(Action action) {
  const LegionMemberInfo* member = proxy<LegionProxy>().getMemberInfo(memberId_);
  if (!member || member->job != jobAtStart_ || !isAllowed(action, *member)) return {};
  return Offer{.key = {memberId_, jobAtStart_},
               // 确定将{}移出同盟吗？ / 确定将盟主之位转让给{}吗？
               .content = TextWords::get(action == EXPEL ? 3118 : 3117, member->name),
               .onYes = handler(this, &LegionSceneMemberInfoPanel::expelOrHandOver, action)};
}

void LegionSceneMemberInfoPanel::expelOrHandOver(Action action) {
  auto& legion = proxy<LegionProxy>();
  if (action == HAND_OVER) {
    legion.handOver(memberId_);  // refresh() closes the card when the member has become the leader
  } else if (legion.expel(memberId_)) {
    hide();
  }
}

// ---- applications

LegionSceneApprovePanel::LegionSceneApprovePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3023));  // 入盟申请
  onGuardedTap(find("clearBtn"), &LegionSceneApprovePanel::onRefuseAll);
  listen(AppEvent::PROXY_LEGION_INIT_APPLY_INFO, &LegionSceneApprovePanel::refresh);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &LegionSceneApprovePanel::refresh);
  listen(AppEvent::PROXY_LEGION_APPROVE_POINT_UPDATE, &LegionSceneApprovePanel::askServer);
}

void LegionSceneApprovePanel::onShowHandler() {
  refresh();
  askServer();
}

void LegionSceneApprovePanel::refresh() {
  if (!proxy<LegionProxy>().isOfficer()) return hide();
  constexpr int mostApplications = 20;
  const auto& applications = proxy<LegionProxy>().getApplyInfos();
  setText("countTxt", applications ? fmt::format("({}/{})", applications->size(), mostApplications) : "");
  find("clearBtn")->dropPressIfChanged({.key = applicantIds()});  // nobody is refused before the player has seen him
  fillRows(find("list"), applications, &LegionSceneApprovePanel::drawApplication);
}

void LegionSceneApprovePanel::drawApplication(Line& line, const LegionApplyInfo& application) {
  line.name.setText(application.name);
  line.info.setText(TextWords::get(Words::level, application.level) + "  " + TextWords::get(Words::power) +
                    StringUtils::formatNumberByK(double(application.capacity)));
  onGuardedTap(line.yes, &LegionSceneApprovePanel::onAccept, application.id);
  onGuardedTap(line.no, &LegionSceneApprovePanel::onRefuse, application.id);
}

std::vector<int64_t> LegionSceneApprovePanel::applicantIds() const {
  std::vector<int64_t> ids;
  if (const auto& applications = proxy<LegionProxy>().getApplyInfos())
    for (const LegionApplyInfo& application : *applications) ids.push_back(int64_t(application.id.value));
  return ids;
}

void LegionSceneApprovePanel::onRefuseAll() {
  if (applicantIds().empty()) return say(3011);  // 目前没有入盟申请
  if (proxy<LegionProxy>().refuseAll()) hide();
}

// ---- jobs

std::vector<CheckBox*> LegionSceneSetJobPanel::jobBoxes() {
  std::vector<CheckBox*> boxes;
  for (int job = 1; job <= LegionProxy::DEPUTY; ++job) {
    CheckBox& box = find(fmt::format("job{}/box", job));
    boxes.push_back(&box);
  }
  return boxes;
}

LegionSceneSetJobPanel::LegionSceneSetJobPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3113));  // 任命职位
  jobs_.onChange = handler(this, &LegionSceneSetJobPanel::updateSureButton);
  onGuardedTap(find("sureBtn"), &LegionSceneSetJobPanel::onSure);
  listen(AppEvent::PROXY_LEGION_MEMBER_UPDATE, &LegionSceneSetJobPanel::closeIfOutdated);
}

// Closes the popup when the member has left or got another job, or when the player no longer leads the legion.
void LegionSceneSetJobPanel::closeIfOutdated() {
  const LegionMemberInfo* member = proxy<LegionProxy>().getMemberInfo(memberId_);
  if (!member || member->job != jobAtStart_ || !proxy<LegionProxy>().isLeader()) hide();
}

void LegionSceneSetJobPanel::setSubject(Id memberId) {
  memberId_ = memberId;
  const auto& legion = proxy<LegionProxy>();

  for (int job = 1; job <= LegionProxy::DEPUTY; ++job) {
    const std::string name = legion.getJobName(job);
    bool isLocked = name.empty() && !legion.isJobOpen(job);
    Node& jobRow = find("job" + std::to_string(job));
    setText(fmt::format("job{}/nameTxt", job), name.empty() ? unnamedJob(job) : name);
    jobRow.setOpacity(isLocked ? 130 : 255);
  }

  const LegionMemberInfo* member = legion.getMemberInfo(memberId);
  jobAtStart_ = member ? member->job : 0;
  jobs_.setSelectIndex(jobAtStart_);  // boxes are counted from 1, like jobs
  updateSureButton();
}

void LegionSceneSetJobPanel::updateSureButton() {
  NodeUtils::setEnable(find("sureBtn"), jobs_.getCurSelectIndex() != UIRadioGroup::NONE);
}

void LegionSceneSetJobPanel::onSure() {
  auto& legion = proxy<LegionProxy>();
  int job = jobs_.getCurSelectIndex();
  if (legion.getJobName(job).empty()) return say(3009);  // 该职位尚未开放或命名
  if (legion.setJob(memberId_, job)) hide();
}
