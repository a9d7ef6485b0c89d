// The lists of the mail: reports by their kind, letters by who has written them, and what was collected. The buttons
// act on the whole list that is seen.
#pragma once
#include "component/screen/page_of.h"
#include "component/widget/question.h"
#include "component/widget/tab_strip.h"
#include "game/proxy/social/mail_proxy.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

class MailListPanel : public BasicPanel {
 public:
  enum class Page { REPORTS, LETTERS, COLLECTION };
  void startAnew() { startsAnew_ = true; }  // the next show begins with the first tab where mail waits

 protected:
  MailListPanel(const PanelPlace& place, Page page);

 private:
  struct Kind {
    int title;                   // in TextWords
    int type = 0, mailType = 0;  // as in MailShortInfo
  };
  struct Line {
    Node& root;
    Sprite& picture = root.find("picture");
    Sprite& mark = root.find("mark");
    Node& news = root.find("newImg");
    Text& title = root.find("titleTxt");
    Text& info = root.find("infoTxt");
    Text& time = root.find("timeTxt");
  };
  static std::vector<Kind> kindsOn(Page page);
  void onShowHandler() override;
  void onKind();
  void refresh();
  std::vector<MailShortInfo> listedMails() const;
  std::vector<Id> idsWhere(bool (*condition)(const MailShortInfo&)) const;
  void drawMail(Line& line, const MailShortInfo& mail);
  void openMail(Id id);
  void onDelete();
  std::optional<Offer> deleteMailsOffer(const std::vector<Id>& ids) const;
  void onWrite();
  void openBlockedPlayers();
  void onReadAll();
  void onTakeAll();

  std::vector<Kind> kinds_;  // one for each tab; the collection has no tabs
  bool startsAnew_ = true;
  TabStrip& tabs_ = TabStrip::on(find("kinds"));
  ListView& list_ = find("list");
};

using MailReportPanel = PageOf<MailListPanel, "MailReportPanel", MailListPanel::Page::REPORTS>;
using MailAllPanel = PageOf<MailListPanel, "MailAllPanel", MailListPanel::Page::LETTERS>;
using MailCollectPanel = PageOf<MailListPanel, "MailCollectPanel", MailListPanel::Page::COLLECTION>;
