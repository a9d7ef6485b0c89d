#include "modules/social/mail/mail_text.h"

#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "game/proxy/world/world_proxy.h"
#include "game/text_words.h"

namespace {

RichText words(int text) { return RichText(TextWords::get(text)); }
RichText placeName(const std::string& name, int loyalty) { return {name, WorldProxy::getColorValueByLoyalty(loyalty)}; }
std::string withLevel(const std::string& name, int level) { return fmt::format("{} Lv.{}", name, level); }

}  // namespace

RichLine MailText::title(const MailShortInfo& report) {
  using Mail = MailShortInfo;
  RichText point = placeName(report.name, report.loyaltyCount);
  bool isSpy = report.mailType == MailReportInfos::SPY;

  if (report.targetType == Mail::TOWN && !isSpy)
    return {{report.name, ColorUtils::wordGreenColor}, words(471027)};  // … 攻城战
  if (report.mailType == MailReportInfos::DEFENCE) {
    // The text has spaces around it, as other lines put it between two names.
    const std::string meets(StringUtils::trim(TextWords::get(3504)));  // 遭遇
    return {{meets + " "}, {report.name}, words(1237)};                // 遭遇 … 的进攻
  }
  if (!isSpy && report.typeState == Mail::GATHERED) return {words(1250), point, words(1251)};  // 采集 … 归来

  RichText label = words(isSpy ? 1210 : 1235);  // 侦察 / 进攻
  switch (report.targetType) {
    case Mail::CITY:
      if (isSpy) return {label, {withLevel(report.name, report.level)}};
      return {label, {report.name}, words(1236)};  // … 的城池
    case Mail::HELD_POINT:
      return {label, {report.defendName}, words(1240), point};  // … 驻守的 …
    case Mail::POINT:
      return {label, point};
    case Mail::REBELS:
      if (!isSpy) return {label, {fmt::format("Lv.{}{}", report.level, report.name)}};
      break;
    default:
      break;
  }

  return {label};
}

MailText::Outcome MailText::outcome(const MailShortInfo& report) {
  constexpr int won = 0, lost = 1;
  const bool isWon = report.typeState == won;
  auto fightOutcome = [isWon](int good, int bad) {
    return Outcome{.text = isWon ? good : bad, .isGood = isWon, .hasStamp = true};
  };

  if (report.mailType == MailReportInfos::DEFENCE) return fightOutcome(1213, 1214);  // 防守成功 / 防守失败
  if (report.mailType == MailReportInfos::SPY) return {1234};                        // 侦察成功
  if (report.typeState == MailShortInfo::GATHERED) return {1249};                    // 采集结束
  if (report.typeState > lost) return {};
  return fightOutcome(1215, 1216);  // 进攻胜利 / 进攻失败
}

RichLine MailText::title(const MailReportInfos& report) {
  const ReportHead& head = report.InfoPanel;
  RichText point = placeName(head.name, report.loyaltyCount);
  RichText player{withLevel(head.aim, head.level)};

  if (report.mailType == MailReportInfos::DEFENCE) {
    if (report.isOfPlayersPoint()) return {point, {" "}, words(1245), player, words(1237)};  // … 遭到 … 的进攻
    return {words(1245), player, words(1237)};                                               // 遭到 … 的进攻
  }
  if (report.isPerson != MailReportInfos::PLAYER) return {words(1242), point};      // 进攻 …
  if (report.isOfPlayersPoint()) return {words(1242), player, words(1240), point};  // 进攻 … 驻守的 …
  return {words(1242), player, words(1236)};                                        // 进攻 … 的城池
}

RichLine MailText::goal(const MailReportInfos& report) {
  const ReportHead& head = report.InfoPanel;
  RichText point = placeName(head.name, report.loyaltyCount);

  if (head.result == ReportHead::NO_FIGHT) return {words(1255), point, words(1256)};    // 采集 … 归来
  if (report.isPerson != MailReportInfos::PLAYER) return {words(1252), point};          // 侦察 …
  if (report.isOfPlayersPoint()) return {words(1252), {head.aim}, words(1243), point};  // 侦察 … 驻守的 …
  return {words(1252), {head.name}, words(1236)};  // 侦察 … 的城池 (a city bears its player's name)
}

std::string MailText::position(const std::optional<WorldTile>& place) {
  return place ? fmt::format("({},{})", place->x, place->y) : "";
}
