// What a battle report is called: in the lists by its summary, at its head by what happened.
#pragma once
#include "game/proxy/social/mail_proxy.h"
#include "platform/core/rich_text.h"

namespace MailText {

struct Outcome {
  int text = 0;  // a number of TextWords; 0: there is nothing to tell
  bool isGood = true, hasStamp = false;
};

RichLine title(const MailShortInfo& report);
Outcome outcome(const MailShortInfo& report);

RichLine title(const MailReportInfos& report);                // of a report on a fight
RichLine goal(const MailReportInfos& report);                 // of spies, and of troops that met nobody
std::string position(const std::optional<WorldTile>& place);  // empty if the place isn't told

}  // namespace MailText
