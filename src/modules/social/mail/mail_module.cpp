#include "modules/social/mail/mail_module.h"

#include "game/modules/social.h"
#include "game/words.h"
#include "modules/social/mail/mail_list_panel.h"
#include "modules/social/mail/mail_reading_panel.h"
#include "modules/social/mail/mail_report_info_panel.h"
#include "modules/social/mail/mail_write_panel.h"

MailModule::MailModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<MailPanel, MailDetailPanel, MailReportInfoPanel, MailWritePanel>();
  listen(AppEvent::PROXY_MAIL_CHECKINFO, &MailModule::onMail);
  listen(AppEvent::PROXY_MAIL_NEWMAIL, &MailModule::onNewMail);
}

void MailModule::onOpenModule(const ExtraMsg& extraMsg) {
  awaitedId_ = {};
  for (BasicPanel* panel : builtPanels())
    if (auto* list = dynamic_cast<MailListPanel*>(panel)) list->startAnew();
  getPanel<MailPanel>().chooseTab();

  const MailOpen* goal = extraMsg.get(Modules::MailModule);
  isVisit_ = goal != nullptr;
  if (goal) showGoal(*goal, Receivers::FIXED);
}

// The HUD then also counts the mail that has come meanwhile.
void MailModule::onHideModule() { proxy<MailProxy>().askNewMail(); }

void MailModule::onOpenedAgain(const ExtraMsg& extraMsg) {
  const MailOpen* goal = extraMsg.get(Modules::MailModule);
  // When the player closes a report that was shared in a chat, the mail closes as well, and he is back in the chat.
  if (goal && goal->sharedIn) {
    isVisit_ = true;
    for (BasicPanel* sheet : sheets()) sheet->hide();
  }

  if (goal) {
    showGoal(*goal, Receivers::FREE);
  } else {
    showAskedPanel(extraMsg);
  }
}

void MailModule::showGoal(const MailOpen& goal, Receivers receivers) {
  if (goal.writeTo) {
    const bool isFixed = receivers == Receivers::FIXED;
    show<MailWritePanel>(*goal.writeTo, isFixed, goal.toLegion);
  } else if (goal.report && goal.report->infos) {
    show<MailReportInfoPanel>(*goal.report, goal.sharedIn);
  } else if (!goal.readId.isZero()) {
    openOrAsk(goal.readId);
  }
}

// Called from the lists, to which the mail leads back, even if the module was opened only for another mail.
void MailModule::read(Id id) {
  isVisit_ = false;
  openOrAsk(id);
}

void MailModule::openOrAsk(Id id) {
  const MailShortInfo* summary = proxy<MailProxy>().find(id);
  awaitedId_ = id;
  isSealed_ = summary && !summary->isRead();

  if (const MailDetailInfo* known = proxy<MailProxy>().getDetail(id)) return onMail(*known);
  proxy<MailProxy>().askMail(id);
}

void MailModule::onMail(const MailDetailInfo& mail) {
  if (mail.id != awaitedId_) return;
  awaitedId_ = {};
  if (sheets().empty()) showMail(mail);
}

void MailModule::showMail(const MailDetailInfo& mail) {
  if (mail.infos) {
    show<MailReportInfoPanel>(mail);
  } else {
    show<MailDetailPanel>(mail, isSealed_);
  }
}

std::vector<BasicPanel*> MailModule::sheets() const {
  std::vector<BasicPanel*> seen;
  for (BasicPanel* panel : builtPanels()) {
    for (std::string_view name : {MailDetailPanel::NAME, MailReportInfoPanel::NAME, MailWritePanel::NAME})
      if (panel->getName() == name && panel->isVisible()) seen.push_back(panel);
  }
  return seen;
}

void MailModule::leave(BasicPanel& sheet) {
  sheet.hide();
  if (isVisit_ && sheets().empty()) hideSelf();
}

void MailModule::onNewMail(int count) {
  // 您有…封新邮件
  GameUi::current().showSysMessage(TextWords::get(1207) + std::to_string(count) + TextWords::get(1208));
}

// ---- the lists

MailPanel::MailPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("youjian");
  tabs_.add<MailReportPanel>(TextWords::get(1221));  // 战报
  tabs_.add<MailAllPanel>(TextWords::get(1219));     // 邮件
  tabs_.add<MailCollectPanel>(TextWords::get(Words::favourites));
  tabs_.strip().onSelected = handler(this, &MailPanel::onTab);
  listen(AppEvent::PROXY_MAIL_INFO, &MailPanel::onMailsChanged);
  MsgCenter::addEventListener(AppEvent::PROXY_MAIL_SENDMAIL, handler(this, &MailPanel::onLetterSent));
}

void MailPanel::onTab() { module<MailModule>().forgetAwaited(); }

// Unread letters of players, also the player's own, come before reports, and these before the system's letters. When
// nothing waits, the letters are opened if the player has written one since the last report, else the reports.
void MailPanel::chooseTab() {
  const auto& mails = proxy<MailProxy>();
  auto waits = [&mails](int type) { return mails.countWaiting(type) > 0; };
  bool hasPlayersLetters = waits(MailShortInfo::RECEIVED) || waits(MailShortInfo::SENT);
  bool hasSystemLetters = waits(MailShortInfo::SYSTEM);
  bool hasReports = waits(MailShortInfo::REPORT);

  if (hasPlayersLetters || (!hasReports && (hasSystemLetters || hasWritten_))) {
    tabs_.setDefault<MailAllPanel>();
  } else {
    tabs_.setDefault<MailReportPanel>();
  }

  if (hasReports) hasWritten_ = false;
  waitingLetters_ = mails.countWaiting(MailShortInfo::RECEIVED);
}

// A new letter of a player is shown even while he looks through his reports.
void MailPanel::onMailsChanged() {
  showCounts();
  int letters = proxy<MailProxy>().countWaiting(MailShortInfo::RECEIVED);
  bool isNew = letters > waitingLetters_;
  waitingLetters_ = letters;

  bool isBusy = module<MailModule>().isWaiting() || GameUi::current().isAnyBoxOpen();
  if (isNew && tabs_.getCurPanelName() == MailReportPanel::NAME && !isBusy) selectTab(MailAllPanel::NAME);
}

void MailPanel::showCounts() {
  const auto& mails = proxy<MailProxy>();
  tabs_.setBadge<MailReportPanel>(mails.countWaiting(MailShortInfo::REPORT));
  int letters = 0;
  for (int type : {MailShortInfo::SYSTEM, MailShortInfo::SENT, MailShortInfo::RECEIVED})
    letters += mails.countWaiting(type);
  tabs_.setBadge<MailAllPanel>(letters);
}
