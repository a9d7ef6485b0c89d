#include "modules/social/mail/mail_text.h"

#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "game/proxy/world/world_proxy.h"
#include "game/text_words.h"

namespace {

RichText words(int text) { return RichText(TextWords::get(text)); }
RichText place(const std::string& name, int loyalty) { return {name, WorldProxy::getColorValueByLoyalty(loyalty)}; }
std::string withLevel(const std::string& name, int level) { return fmt::format("{} Lv.{}", name, level); }

}  // namespace

RichLine MailText::title(const MailShortInfo& report) {
  using Mail = MailShortInfo;
  RichText point = place(report.name, report.loyaltyCount);
  bool isSpy = report.mailType == MailReportInfos::SPY;
  if (report.targetType == Mail::TOWN && !isSpy) return {{report.name, ColorUtils::wordGreenColor}, words(471027)};
  if (report.mailType == MailReportInfos::DEFENCE)  // elsewhere the text stands between names, with spaces around it
    return {{std::string(StringUtils::trim(TextWords::get(3504))) + " "}, {report.name}, words(1237)};  //  遭遇
  if (!isSpy && report.typeState == Mail::GATHERED) return {words(1250), point, words(1251)};
  RichText label = words(isSpy ? 1210 : 1235);
  switch (report.targetType) {
    case Mail::CITY:
      if (isSpy) return {label, {withLevel(report.name, report.level)}};
      return {label, {report.name}, words(1236)};
    case Mail::HELD_POINT:
      return {label, {report.defendName}, words(1240), point};
    case Mail::POINT:
      return {label, point};
    case Mail::WITH_LEVEL:
      if (!isSpy) return {label, {fmt::format("Lv.{}{}", report.level, report.name)}};
      break;
    default:
      break;
  }
  return {label};
}

MailText::Outcome MailText::outcome(const MailShortInfo& report) {
  bool isWon = report.typeState == 0;
  if (report.mailType == MailReportInfos::DEFENCE) return {isWon ? 1213 : 1214, isWon, true};
  if (report.mailType == MailReportInfos::SPY) return {1234};
  if (report.typeState == MailShortInfo::GATHERED) return {1249};
  if (report.typeState > 1) return {};
  return {isWon ? 1215 : 1216, isWon, true};
}

RichLine MailText::title(const MailReportInfos& report) {
  const ReportHead& head = report.InfoPanel;
  RichText point = place(head.name, report.loyaltyCount), player{withLevel(head.aim, head.level)};
  if (report.mailType == MailReportInfos::DEFENCE) {
    if (report.isOfPlayersPoint()) return {point, {" "}, words(1245), player, words(1237)};
    return {words(1245), player, words(1237)};
  }
  if (report.isPerson != MailReportInfos::PLAYER) return {words(1242), point};
  if (report.isOfPlayersPoint()) return {words(1242), player, words(1240), point};
  return {words(1242), player, words(1236)};
}

RichLine MailText::goal(const MailReportInfos& report) {
  const ReportHead& head = report.InfoPanel;
  RichText point = place(head.name, report.loyaltyCount);
  if (head.result == ReportHead::NO_FIGHT) return {words(1255), point, words(1256)};
  if (report.isPerson != MailReportInfos::PLAYER) return {words(1252), point};
  if (report.isOfPlayersPoint()) return {words(1252), {head.aim}, words(1243), point};
  return {words(1252), {head.name}, words(1236)};
}

std::string MailText::position(const std::optional<WorldTile>& place) {
  return place ? fmt::format("({},{})", place->x, place->y) : "";
}
