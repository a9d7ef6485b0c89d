// A battle report: the player's own, or one that others have shown in a chat, which tells less of places.
#pragma once
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "modules/social/mail/mail_reading_panel.h"

class MailReportInfoPanel : public MailReadingPanel {
 public:
  static constexpr auto NAME = "MailReportInfoPanel";
  explicit MailReportInfoPanel(const PanelPlace& place);
  void setSubject(const MailDetailInfo& report, const std::optional<ChatChannel>& sharedIn = {});

 private:
  template <class Page>
  Page& page(const std::string& style);  // shows this page; builds it when it is first needed
  void showButtons();
  void onAgain();
  void onFind();
  void onWrite();
  void onAttack();
  void onTiles(WorldTile around);
  void attack(const WorldTileInfo& place);
  void onShare();

  const MailReportInfos& infos() const { return *mail().infos; }  // a report always has them

  std::optional<ChatChannel> sharedIn_;  // none: the report is the player's own
  std::optional<WorldTile> goal_;        // of an attack, until the map has told who is there
  Node& body_ = find("body");
};
