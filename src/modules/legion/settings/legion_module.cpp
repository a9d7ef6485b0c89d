#include "modules/legion/settings/legion_module.h"

#include "component/screen/node_utils.h"
#include "component/widget/component_utils.h"
#include "component/widget/legion/ui_legion_info.h"
#include "component/widget/ui_num_key_board.h"
#include "game/given_name.h"
#include "game/modules/social.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/say.h"
#include "game/words.h"

namespace {

// The legion's `notice` is read by outsiders, its `affiche` by members.
constexpr int kLongestNotice = 40, kLongestAffiche = 70, kLongestJob = 4;
constexpr int kHighestTerms[] = {99, 99'999'999};  // for LEVEL and POWER

}  // namespace

LegionModule::LegionModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<LegionInfoPanel, LegionEditPanel, LegionJobEditPanel>();
  listen(AppEvent::PROXY_LEGION_EDITED, &LegionModule::onEdited);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &LegionModule::closeIfForbidden);
}

void LegionModule::closeIfForbidden() {
  if (!proxy<LegionProxy>().isAllowed("settingShow")) hideSelf();  // the player has got another job
}

void LegionModule::onEdited() {
  say(3119);  // 保存成功
  callIfShown(&LegionEditPanel::onEdited);
}

LegionInfoPanel::LegionInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("bittle");
  onTap(find("editBtn"), &LegionInfoPanel::onEdit);
  onTap(find("jobBtn"), &LegionInfoPanel::onEditJobs);
  onGuardedTap(find("recruitBtn"), &LegionInfoPanel::onRecruit);
  onTap(find("mailBtn"), &LegionInfoPanel::onMail);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &LegionInfoPanel::refresh);
  listen(AppEvent::PROXY_LEGION_MEMBER_UPDATE, &LegionInfoPanel::refresh);
}

void LegionInfoPanel::refresh() {
  const auto& legion = proxy<LegionProxy>();
  const auto& knownInfo = legion.getMineInfo();
  const LegionMineInfo mine = knownInfo.value_or(LegionMineInfo());
  auto setTextIfKnown = [&](const char* path, const std::string& text) { setText(path, knownInfo ? text : ""); };

  setText("scene/nameTxt", knownInfo ? mine.name : proxy<RoleProxy>().getLegionName());
  setTextIfKnown("facts/rankTxt", legionRank(mine.rank));
  setTextIfKnown("facts/levelTxt", TextWords::get(Words::level, mine.level));
  setTextIfKnown("facts/buildTxt", std::to_string(mine.buildDegree));
  setTextIfKnown("facts/joinTxt", legionJoinWay(mine.joinType));
  setTextIfKnown("facts/termsTxt", legionTerms(mine.joinCond1, mine.joinCond2));
  setTextIfKnown("notice/txt", mine.notice.empty() ? TextWords::get(Words::noLegionDeclaration) : mine.notice);
  setTextIfKnown("affiche/txt", mine.affiche.empty() ? TextWords::get(Words::noLegionNotice) : mine.affiche);

  for (const char* button : {"editBtn", "jobBtn"}) NodeUtils::setEnable(find(button), knownInfo.has_value());
  find("mailBtn")->setVisible(legion.isAllowed("mailShow"));
}

void LegionInfoPanel::onEdit() { module().show<LegionEditPanel>(); }
void LegionInfoPanel::onEditJobs() { module().show<LegionJobEditPanel>(); }

void LegionInfoPanel::onMail() {
  if (!MailProxy::mayWriteOrSay()) return;
  std::vector<std::string> names;
  for (const LegionMemberInfo& member : proxy<LegionProxy>().getOtherMembers()) names.push_back(member.name);
  if (names.empty()) return say(3018);  // 同盟中只有您一人
  GameUi::current().openModule(Modules::MailModule, {.writeTo = names, .toLegion = true});
}

// ---- who may join, and the notices

LegionEditPanel::LegionEditPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3020));  // 编辑同盟
  setText("join/name1", legionJoinWay(LegionMineInfo::FREE));
  setText("join/name2", legionJoinWay(LegionMineInfo::APPROVED));
  setText("noticeCaption", TextWords::get(3039));  // 同盟宣言
  setText("afficheCaption", TextWords::get(Words::legionNotice));

  notice_.setMaxLength(kLongestNotice);
  affiche_.setMaxLength(kLongestAffiche);
  notice_.setPlaceholder(TextWords::get(Words::noLegionDeclaration));
  affiche_.setPlaceholder(TextWords::get(Words::noLegionNotice));
  ComponentUtils::editBoxFilterWorld(notice_);
  ComponentUtils::editBoxFilterWorld(affiche_);

  for (int term : {LEVEL, POWER}) onTap(terms_[size_t(term)].root.find("field"), &LegionEditPanel::enterTerm, term);
  onGuardedTap(find("saveBtn"), &LegionEditPanel::onSave);
}

void LegionEditPanel::onShowHandler() {
  const LegionMineInfo mine = proxy<LegionProxy>().getMineInfo().value_or(LegionMineInfo());
  const LegionMineInfo previous = std::exchange(savedSettings_, mine);
  const bool wasEditing = isEditing_;
  isEditing_ = true;

  joinWay_.setSelectIndex(mine.joinType);
  setTerm(LEVEL, mine.joinCond1);
  setTerm(POWER, mine.joinCond2);
  if (!wasEditing || notice_.text() == previous.notice) notice_.setText(mine.notice);
  if (!wasEditing || affiche_.text() == previous.affiche) affiche_.setText(mine.affiche);
}

void LegionEditPanel::onClosePanelHandler() {
  isEditing_ = false;
  BasicPanel::onClosePanelHandler();
}

// A term counts only if its box is ticked. Entering a number ticks the box, and 0 clears it.
void LegionEditPanel::setTerm(int term, int64_t value) {
  Term& line = terms_[size_t(term)];
  line.value = value;
  line.num.setText(std::to_string(value));
  line.box.setSelected(value > 0);
}

void LegionEditPanel::enterTerm(int term) {
  // There is no number after the keypad's "C" until another one is typed.
  auto onTyped = handler(this, [this, term](std::optional<int> number) { setTerm(term, number.value_or(0)); });
  UINumKeyBoard::show(kHighestTerms[term], onTyped);
}

LegionMineInfo LegionEditPanel::enteredSettings() const {
  LegionMineInfo settings = savedSettings_;
  settings.joinType = joinWay_.getCurSelectIndex();
  settings.joinCond1 = int(terms_[LEVEL].required());
  settings.joinCond2 = terms_[POWER].required();
  settings.notice = notice_.text();
  settings.affiche = affiche_.text();
  return settings;
}

void LegionEditPanel::onSave() {
  if (joinWay_.getCurSelectIndex() == UIRadioGroup::NONE) return say(Words::chooseJoining);
  const LegionMineInfo entered = enteredSettings();
  const bool isSent = proxy<LegionProxy>().edit(savedSettings_, entered);
  if (isSent) sentSettings_ = entered;
}

void LegionEditPanel::onEdited() {
  auto editable = [](const LegionMineInfo& legion) {
    return std::tuple(legion.joinType, legion.joinCond1, legion.joinCond2, legion.notice, legion.affiche);
  };

  const bool isOwn = isOwnAnswer();
  // From now on, going back to the old settings is a change, too.
  if (isOwn) savedSettings_ = sentSettings_;
  const bool hasUnsavedChanges = editable(savedSettings_) != editable(enteredSettings());
  if (hasUnsavedChanges) return;

  if (isOwn) {
    module().hideSelf();
  } else {
    onShowHandler();  // the player has left and come back since he saved, and sees the old settings
  }
}

// ---- the names of the jobs

LegionJobEditPanel::LegionJobEditPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3019));  // 职位名称
  for (Line& line : lines_) line.name.setMaxLength(kLongestJob);
  onGuardedTap(find("sureBtn"), &LegionJobEditPanel::onSure);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &LegionJobEditPanel::updateJobs);
}

// Treats what was typed at the last visit as an old name, so that updateJobs() puts the present one in its place.
void LegionJobEditPanel::onShowHandler() {
  for (Line& line : lines_) line.serverName = line.name.text();
  updateJobs();
}

// Shows names that others have changed, but keeps those that the player is writing himself.
void LegionJobEditPanel::updateJobs() {
  const auto& legion = proxy<LegionProxy>();
  for (int job = 1; job <= int(lines_.size()); ++job) {
    Line& line = lines_[size_t(job - 1)];
    bool isOpen = legion.isJobOpen(job);
    const CustomJobInfo* customJob = legion.getCustomJob(job);

    const std::string previousName = line.serverName;
    line.serverName = isOpen ? legion.getJobName(job) : "";
    const bool isUntouched = line.name.text() == previousName;
    if (isUntouched && line.serverName != previousName) line.name.setText(line.serverName);

    line.name.setPlaceholder(unnamedJob(job));
    line.name.setTouchEnabled(isOpen);
    line.count.setText(fmt::format("{}人", customJob ? customJob->curNum : 0));
  }
}

void LegionJobEditPanel::onSure() {
  std::vector<CustomJobInfo> changed;
  for (int job = 1; job <= int(lines_.size()); ++job) {
    const Line& line = lines_[size_t(job - 1)];
    if (line.name.text() == line.serverName) continue;
    if (!mayBeNamedOrSay(line.name.text(), {.least = 0, .most = kLongestJob})) return;
    changed.push_back({job, line.name.text()});
  }
  proxy<LegionProxy>().renameJobs(changed);
}
