// The player's mail: letters, battle reports and what he has collected of them. It may be opened for one thing alone, a
// report or a new letter: then it closes with that.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/social/mail_proxy.h"

class MailModule : public BasicModule {
 public:
  MailModule();
  void read(Id id);  // opens the mail, now or when the server has sent it

  // Called when the player has gone on to another list: no late answer opens a mail there. In a visit the list has
  // opened by itself, beneath the mail.
  void forgetAsked() {
    if (!isVisit_) asked_ = {};
  }
  // Whether a mail that the player wants to read is still to come. False if the server has told that it is gone.
  bool isWaiting() const { return proxy<MailProxy>().find(asked_); }

  // Closes a letter or report: the player is back at the lists, unless he came for it alone.
  void leave(BasicPanel& sheet);

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void onOpenedAgain(const ExtraMsg& extraMsg) override;

  // FIXED: another screen has named the receivers, and the player can't change them. FREE: the mail was open already.
  enum class Receivers { FIXED, FREE };
  void goTo(const MailOpen& goal, Receivers receivers);
  void ask(Id id);
  void onMail(const MailDetailInfo& mail);
  void onNewMail(int count);
  void open(const MailDetailInfo& mail);
  std::vector<BasicPanel*> sheets() const;  // what is open over the lists: a letter, a report, a new letter

  Id asked_;               // the mail that the player waits for, if any
  bool isSealed_ = false;  // whether that mail was never read
  bool isVisit_ = false;   // whether the module was opened for one thing alone
};

class MailPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MailPanel";
  explicit MailPanel(const PanelPlace& place);
  void chooseTab();  // opens the tab where something waits

 private:
  void onShowHandler() override { showCounts(); }
  void onTab();
  void onWritten() { hasWritten_ = true; }
  void onMails();
  void showCounts();

  bool hasWritten_ = false;  // the player has written a letter since the last report
  int letters_ = 0;          // how many letters of players wait
  UITabControl tabs_{*this};
};
