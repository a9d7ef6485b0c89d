// A battle report: the player's own, or one that was shared in a chat, which may leave out the place.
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
  Page& showPage(const std::string& style);  // builds the page when it is first needed
  void showButtons();
  void watchAgain();
  void showPlace();
  void onWrite();
  void onAttack();
  void onTiles(WorldTile tile);
  void attack(const WorldTileInfo& place);
  void onShare();

  const MailReportInfos& infos() const { return *mail().infos; }  // a report always has them

  std::optional<ChatChannel> sharedIn_;  // none: the report is the player's own
  std::optional<WorldTile> attackTile_;  // to be attacked, once the map has told who is there
  Node& body_ = find("body");
};
