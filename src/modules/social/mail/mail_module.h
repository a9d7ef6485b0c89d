// The player's mail: letters, battle reports and what he has collected of them. It may be opened for one thing alone, a
// report or a new letter: then it closes with that.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/social/mail_proxy.h"

class MailModule : public BasicModule {
 public:
  MailModule();
  void read(Id id);              // now, or when the server has answered
  void forgetAsked() {           // the player has gone on to another list: no late answer opens a mail
    if (!isVisit_) asked_ = {};  // in a visit the player hasn't chosen the list: it has opened beneath the mail
  }
  // For a mail that he wants to read, unless the server has told that it is gone.
  bool isWaiting() const { return proxy<MailProxy>().find(asked_); }
  void leave(BasicPanel& sheet);  // back to the lists, unless he came for the sheet alone

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void onOpenedAgain(const ExtraMsg& extraMsg) override;
  // FIXED: another screen has named them, and he can't change them. FREE: the mail was open already.
  enum class Receivers { FIXED, FREE };
  void goTo(const MailOpen& goal, Receivers receivers);
  void ask(Id id);
  void onMail(const MailDetailInfo& mail);
  void onNewMail(int count);
  void open(const MailDetailInfo& mail);
  std::vector<BasicPanel*> sheets() const;  // what is open over the lists: a letter, a report, a new letter

  Id asked_;               // the mail that the player waits for
  bool isSealed_ = false;  // the mail was never read
  bool isVisit_ = false;   // opened for one thing alone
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
  bool hasWritten_ = false;
  int letters_ = 0;  // letters of players that wait
  UITabControl tabs_{*this};
};
