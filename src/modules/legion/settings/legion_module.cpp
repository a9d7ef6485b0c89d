#include "modules/legion/settings/legion_module.h"

#include "component/screen/node_utils.h"
#include "component/widget/component_utils.h"
#include "component/widget/legion/ui_legion_info.h"
#include "component/widget/ui_num_key_board.h"
#include "game/given_name.h"
#include "game/modules/social.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/say.h"
#include "game/state_text.h"
#include "game/words.h"

namespace {

// The legion's `notice` is read by outsiders, its `affiche` by members.
constexpr int kLongestNotice = 40, kLongestAffiche = 70, kLongestJob = 4;
constexpr int kHighestTerms[] = {99, 99'999'999};  // level and fighting power
constexpr int kJoinWayTexts = 3110;                // plus the joinType: 自由加入 or 需要审批

}  // namespace

LegionModule::LegionModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<LegionInfoPanel, LegionEditPanel, LegionJobEditPanel>();
  listen(AppEvent::PROXY_LEGION_EDITED, &LegionModule::onEdited);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &LegionModule::onInfo);
}

void LegionModule::onInfo() {
  if (!proxy<LegionProxy>().isAllowed("settingShow")) hideSelf();  // the player has another job now
}

void LegionModule::onEdited() {
  say(3119);  // 保存成功
  callIfShown(&LegionEditPanel::onEdited);
}

LegionInfoPanel::LegionInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("bittle");
  onHarmlessTap(find("editBtn"), &LegionInfoPanel::onEdit);
  onHarmlessTap(find("jobBtn"), &LegionInfoPanel::onJobs);
  onTap(find("recruitBtn"), &LegionInfoPanel::onRecruit);
  onHarmlessTap(find("mailBtn"), &LegionInfoPanel::onMail);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &LegionInfoPanel::refresh);
  listen(AppEvent::PROXY_LEGION_MEMBER_UPDATE, &LegionInfoPanel::refresh);
}

void LegionInfoPanel::refresh() {
  const auto& legion = proxy<LegionProxy>();
  const auto& told = legion.getMineInfo();
  const LegionMineInfo mine = told.value_or(LegionMineInfo());
  auto write = [&](const char* place, const std::string& text) { setText(place, told ? text : ""); };

  setText("scene/nameTxt", told ? mine.name : proxy<RoleProxy>().getLegionName());
  write("facts/rankTxt", legionRank(mine.rank));
  write("facts/levelTxt", TextWords::get(Words::level, mine.level));
  write("facts/buildTxt", std::to_string(mine.buildDegree));
  write("facts/joinTxt", stateText(kJoinWayTexts, mine.joinType));
  write("facts/termsTxt", legionTerms(mine.joinCond1, mine.joinCond2));
  write("notice/txt", mine.notice.empty() ? TextWords::get(Words::noLegionDeclaration) : mine.notice);
  write("affiche/txt", mine.affiche.empty() ? TextWords::get(Words::noLegionNotice) : mine.affiche);

  for (const char* button : {"editBtn", "jobBtn"}) NodeUtils::setEnable(find(button), told.has_value());
  find("mailBtn")->setVisible(legion.isAllowed("mailShow"));
}

void LegionInfoPanel::onEdit() { module().show<LegionEditPanel>(); }
void LegionInfoPanel::onJobs() { module().show<LegionJobEditPanel>(); }

void LegionInfoPanel::onMail() {
  if (!MailProxy::mayWriteOrSay()) return;
  std::vector<std::string> names;
  for (const LegionMemberInfo& member : proxy<LegionProxy>().getOtherMembers()) names.push_back(member.name);
  if (names.empty()) return say(3018);  // 同盟中只有您一人
  GameUi::current().openModule(Modules::MailModule, {.writeTo = names, .toLegion = true});
}

// ---- what it says and whom it takes

LegionEditPanel::LegionEditPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3020));  // 编辑同盟
  setText("join/name1", TextWords::get(kJoinWayTexts + LegionMineInfo::FREE));
  setText("join/name2", TextWords::get(kJoinWayTexts + LegionMineInfo::APPROVED));
  setText("noticeCaption", TextWords::get(3039));  // 同盟宣言
  setText("afficheCaption", TextWords::get(Words::legionNotice));

  notice_.setMaxLength(kLongestNotice);
  affiche_.setMaxLength(kLongestAffiche);
  notice_.setPlaceholder(TextWords::get(Words::noLegionDeclaration));
  affiche_.setPlaceholder(TextWords::get(Words::noLegionNotice));
  ComponentUtils::editBoxFilterWorld(notice_);
  ComponentUtils::editBoxFilterWorld(affiche_);

  for (int term : {LEVEL, POWER})
    onHarmlessTap(terms_[size_t(term)].root.find("field"), &LegionEditPanel::onKeys, term);
  onTap(find("saveBtn"), &LegionEditPanel::onSave);
}

void LegionEditPanel::onShowHandler() {
  const LegionMineInfo mine = proxy<LegionProxy>().getMineInfo().value_or(LegionMineInfo());
  const LegionMineInfo before = std::exchange(opened_, mine);
  const bool goesOn = isWriting_;
  isWriting_ = true;

  joinWay_.setSelectIndex(mine.joinType);
  showTerm(LEVEL, mine.joinCond1);
  showTerm(POWER, mine.joinCond2);
  if (!goesOn || notice_.text() == before.notice) notice_.setText(mine.notice);
  if (!goesOn || affiche_.text() == before.affiche) affiche_.setText(mine.affiche);
}

void LegionEditPanel::onClosePanelHandler() {
  isWriting_ = false;
  BasicPanel::onClosePanelHandler();
}

// A player who types a number for a term means it to count, so its box is ticked.
void LegionEditPanel::showTerm(int term, int64_t value) {
  Term& line = terms_[size_t(term)];
  line.value = value;
  line.num.setText(std::to_string(value));
  line.box.setSelected(value > 0);
}

// After its "C", the keypad tells no number until another one is typed.
void LegionEditPanel::onKeys(int term) {
  UINumKeyBoard::show(kHighestTerms[term],
                      handler(this, [this, term](std::optional<int> typed) { showTerm(term, typed.value_or(0)); }));
}

LegionMineInfo LegionEditPanel::shown() const {
  LegionMineInfo all = opened_;
  all.joinType = joinWay_.getCurSelectIndex();
  all.joinCond1 = int(terms_[LEVEL].chosen());
  all.joinCond2 = terms_[POWER].chosen();
  all.notice = notice_.text();
  all.affiche = affiche_.text();
  return all;
}

void LegionEditPanel::onSave() {
  if (joinWay_.getCurSelectIndex() == UIRadioGroup::NONE) return say(Words::chooseJoining);
  const LegionMineInfo wanted = shown();
  if (proxy<LegionProxy>().edit(opened_, wanted)) sent_ = wanted;
}

void LegionEditPanel::onEdited() {
  auto settings = [](const LegionMineInfo& legion) {
    return std::tuple(legion.joinType, legion.joinCond1, legion.joinCond2, legion.notice, legion.affiche);
  };

  const bool isOwn = isOwnAnswer();
  // After that, going back to the old settings is a change, too.
  if (isOwn) opened_ = sent_;
  if (settings(opened_) != settings(shown())) return;  // the player has gone on writing

  if (isOwn) {
    module().hideSelf();
  } else {
    onShowHandler();  // the player has left and come back since he saved, and sees the old settings
  }
}

// ---- what its jobs are called

LegionJobEditPanel::LegionJobEditPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3019));  // 职位名称
  for (Line& line : lines_) line.name.setMaxLength(kLongestJob);
  onTap(find("sureBtn"), &LegionJobEditPanel::onSure);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &LegionJobEditPanel::follow);
}

// What was typed at the last visit counts as an old name, so that follow() puts the present one in its place.
void LegionJobEditPanel::onShowHandler() {
  for (Line& line : lines_) line.told = line.name.text();
  follow();
}

// What the player has written himself stays while others rename jobs.
void LegionJobEditPanel::follow() {
  constexpr int lockedTexts = 3000;  // plus the job's number: 同盟3级开放 and so on, for the second to the fourth
  const auto& legion = proxy<LegionProxy>();
  for (int job = 1; job <= int(lines_.size()); ++job) {
    Line& line = lines_[size_t(job - 1)];
    bool isOpen = legion.isJobOpen(job);
    const CustomJobInfo* customJob = legion.getCustomJob(job);

    const std::string before = std::exchange(line.told, isOpen ? legion.getJobName(job) : "");
    if (before != line.told && line.name.text() == before) line.name.setText(line.told);

    line.name.setPlaceholder(TextWords::get(isOpen ? 3105 : lockedTexts + job));  // 未命名
    line.name.setTouchEnabled(isOpen);
    line.count.setText(fmt::format("{}人", customJob ? customJob->curNum : 0));
  }
}

void LegionJobEditPanel::onSure() {
  std::vector<CustomJobInfo> changed;
  for (int job = 1; job <= int(lines_.size()); ++job) {
    const Line& line = lines_[size_t(job - 1)];
    if (line.name.text() == line.told) continue;
    if (!mayBeNamedOrSay(line.name.text(), {.least = 0, .most = kLongestJob})) return;
    changed.push_back({job, line.name.text()});
  }
  proxy<LegionProxy>().renameJobs(changed);
}
