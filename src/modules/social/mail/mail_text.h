// The titles of battle reports: those in the lists, which are made from summaries, and those at the head of a report.
#pragma once
#include "game/proxy/social/mail_proxy.h"
#include "platform/core/rich_text.h"

namespace MailText {

struct Outcome {
  int text = 0;  // a number of TextWords; 0: none
  bool isGood = true, hasStamp = false;
};

RichLine title(const MailShortInfo& report);
Outcome outcome(const MailShortInfo& report);

RichLine title(const MailReportInfos& report);                // of a report on a fight
RichLine goal(const MailReportInfos& report);                 // of spies, and of troops that met nobody
std::string position(const std::optional<WorldTile>& place);  // empty without a place

}  // namespace MailText
