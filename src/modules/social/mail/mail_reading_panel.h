// A mail that the player reads: a letter with its gifts, or a battle report. He can collect it. When it is deleted, the
// page closes.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "game/proxy/social/mail_report.h"

class MailReadingPanel : public BasicPanel {
 protected:
  explicit MailReadingPanel(const PanelPlace& place);
  void setMail(const MailDetailInfo& mail, bool isShared = false);
  const MailDetailInfo& mail() const { return mail_; }
  void placeButtons();        // centres the visible buttons
  virtual void onMailInfo();  // called when the summaries of mails have changed
  void onClosePanelHandler() override;

 private:
  void onCollect();
  void onDelete();
  std::optional<Offer> deleteMailOffer(Id id) const;

  MailDetailInfo mail_;
  bool isListed_ = false;  // whether the mail is in the player's own lists
  Button& collectBtn_ = find("collectBtn");
};

// A letter, of a player or of the system.
class MailDetailPanel : public MailReadingPanel {
 public:
  static constexpr auto NAME = "MailDetailPanel";
  explicit MailDetailPanel(const PanelPlace& place);
  void setSubject(const MailDetailInfo& letter, bool isSealed = false);  // sealed: it was never read

 private:
  struct Gift {
    Node& root;
  };
  void onMailInfo() override;
  float placeGifts();  // returns the height at which the room above the gifts begins
  void showText();
  std::string warning() const;
  void drawGift(Gift& cell, const RewardItem& gift);
  void onReply();
  void onContact();
  void onTake();

  ListView& gifts_ = find("paper/gifts/list");
  Button& takeBtn_ = find("down/getExterBtn");
};
