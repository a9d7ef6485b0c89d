// The player's mail: letters, battle reports and what he has collected of them. If it was opened only to read a mail or
// to write a letter, it closes with that mail or letter.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/social/mail_proxy.h"

class MailModule : public BasicModule {
 public:
  MailModule();
  void read(Id id);  // opens the mail, now or when the server has sent it

  // Called when another list is opened, so that no late answer opens a mail over it. In a visit the module itself has
  // opened the list, beneath the mail that the player came for.
  void forgetAwaited() {
    if (!isVisit_) awaitedId_ = {};
  }
  // Whether a mail that the player wants to read is still to come. False if the mail is gone.
  bool isWaiting() const { return proxy<MailProxy>().find(awaitedId_); }

  // Closes a letter or report. If the module was opened only for that one, it closes, too.
  void leave(BasicPanel& sheet);

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void onOpenedAgain(const ExtraMsg& extraMsg) override;

  // FIXED: another screen has named the receivers, and the player can't change them. FREE: the mail was open already.
  enum class Receivers { FIXED, FREE };
  void showGoal(const MailOpen& goal, Receivers receivers);
  void openOrAsk(Id id);
  void onMail(const MailDetailInfo& mail);
  void onNewMail(int count);
  void showMail(const MailDetailInfo& mail);
  std::vector<BasicPanel*> sheets() const;  // what is open over the lists: a letter, a report, a new letter

  Id awaitedId_;           // the mail that the player waits for, if any
  bool isSealed_ = false;  // whether that mail was never read
  bool isVisit_ = false;   // whether the module was opened only to read or write one mail
};

class MailPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MailPanel";
  explicit MailPanel(const PanelPlace& place);
  void chooseTab();  // opens the tab where something waits

 private:
  void onShowHandler() override { showCounts(); }
  void onTab();
  void onLetterSent() { hasWritten_ = true; }
  void onMailsChanged();
  void showCounts();

  bool hasWritten_ = false;  // the player has written a letter since the last report
  int waitingLetters_ = 0;   // how many letters from players were waiting at the last look
  UITabControl tabs_{*this};
};
