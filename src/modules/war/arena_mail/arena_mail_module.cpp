#include "modules/war/arena_mail/arena_mail_module.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "framework/time_utils.h"
#include "game/modules/war.h"
#include "game/text_words.h"
#include "modules/war/arena_mail/arena_mail_info_panel.h"

ArenaMailModule::ArenaMailModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<ArenaMailPanel, ArenaMailInfoPanel>();
  listen(AppEvent::PROXY_ARENA_READMAIL, &ArenaMailModule::onReport);
}

void ArenaMailModule::onOpenModule(const ExtraMsg& extraMsg) {
  askedId_ = 0;
  if (const ArenaReportDetail* shared = extraMsg.get(Modules::ArenaMailModule))
    show<ArenaMailInfoPanel>(*shared, ArenaMailInfoPanel::From::CHAT);
}

void ArenaMailModule::openReport(ArenaProxy::Reports whose, int64_t id) {
  askedList_ = whose;
  askedId_ = id;
  proxy<ArenaProxy>().askReport(whose, id);
}

void ArenaMailModule::onReport(const ArenaReportDetail& report) {
  if (report.id != askedId_) return;
  askedId_ = 0;
  using From = ArenaMailInfoPanel::From;
  show<ArenaMailInfoPanel>(report, askedList_ == ArenaProxy::Reports::OWN ? From::OWN : From::ALL);
}

ArenaMailPanel::ArenaMailPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("yanwuchangReport");
  tabs_.add<ArenaMailPerPanel>(TextWords::get(1814));  // 我的战报
  tabs_.add<ArenaMailAllPanel>(TextWords::get(1815));  // 全服战报
}

ArenaReportsPanel::ArenaReportsPanel(const PanelPlace& place, ArenaProxy::Reports whose)
    : BasicPanel(place, "ArenaReportsPanel"), whose_(whose) {
  listen(AppEvent::PROXY_ARENA_PERMAILS_UPDATE, &ArenaReportsPanel::onShowHandler);
  find("down/deleteBtn")->setVisible(whose == ArenaProxy::Reports::OWN);
}

// At login, the client asks for the reports only if the player has a team. So they may be missing here.
void ArenaReportsPanel::onShowHandler() {
  const auto* reports = proxy<ArenaProxy>().getReports(whose_);
  if (!reports) proxy<ArenaProxy>().askReports();
  fillRows(list_, reports, &ArenaReportsPanel::drawReport);

  auto countUnread = [reports] {
    return std::ranges::count(*reports, int(ArenaReportInfo::UNREAD), &ArenaReportInfo::isRead);
  };
  setText("down/total", reports ? std::to_string(reports->size()) : "");
  setText("down/notRead", reports ? std::to_string(countUnread()) : "");

  std::vector<int64_t> shownIds;
  if (reports) std::ranges::transform(*reports, std::back_inserter(shownIds), &ArenaReportInfo::id);
  NodeUtils::setEnable(find("down/deleteBtn"), !shownIds.empty());
  onGuardedTap(find("down/deleteBtn"), &ArenaReportsPanel::onDeleteAll, shownIds);
}

void ArenaReportsPanel::drawReport(ReportRow& row, const ArenaReportInfo& report) {
  if (whose_ == ArenaProxy::Reports::ALL) {
    row.name.setText(report.attack + " " + TextWords::get(200002) + " " + report.protect);  // 挑战
  } else if (report.type == ArenaReportInfo::HAS_ATTACKED) {
    row.name.setText(TextWords::get(200015) + " " + report.protect);  // 挑战了
  } else {
    row.name.setText(report.attack + " " + TextWords::get(200016));  // 挑战了您
  }

  row.time.setText(TimeUtils::setTimestampToString(report.time));
  const bool isWon = report.result == ArenaReportInfo::WON;
  const char* picture = isWon ? "images/newGui2/font_victory.png" : "images/newGui2/font_fail.png";
  TextureManager::updateImageView(row.result, picture);
  row.read.setVisible(report.isRead == ArenaReportInfo::READ);
  row.unread.setVisible(report.isRead != ArenaReportInfo::READ);
  onTap(row.root, &ArenaReportsPanel::onReport, report.id);
}

// Deletes only the reports that the player sees: others may have come since the list was drawn.
void ArenaReportsPanel::onDeleteAll(const std::vector<int64_t>& shownIds) {
  if (!shownIds.empty()) Question::ask(this, &ArenaReportsPanel::deleteReportsOffer, shownIds);
}

std::optional<Offer> ArenaReportsPanel::deleteReportsOffer(const std::vector<int64_t>& ids) const {
  const auto* reports = proxy<ArenaProxy>().getReports(whose_);
  auto exists = [reports](int64_t id) { return std::ranges::count(*reports, id, &ArenaReportInfo::id) > 0; };
  if (!reports || std::ranges::none_of(ids, exists)) return {};
  return Offer{.key = {"all"},
               .content = TextWords::get(200014),  // 是否删除全部战报？
               .onYes = handler([ids] { proxy<ArenaProxy>().deleteReports(ids); })};
}
