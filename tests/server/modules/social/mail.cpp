#include "server/modules/social/mail.h"

void sendMail(World& world, Json summary) {
  Json& mails = world.player.part("mails");
  int64_t last = 0;
  for (const Json& mail : mails) last = std::max<int64_t>(last, std::stoll(mail["id"].get<std::string>()));
  summary["id"] = std::to_string(last + 1);
  summary["createTime"] = world.now();
  summary["state"] = 0;
  mails.push_back(summary);
  world.push(160007, {{"rs", 0}, {"mails", {summary}}});
}

void addMailRules(World& world) {
  world.on(160002, [](const Json&) { return Json{{"rs", 0}, {"num", 0}}; });  // no new mail
}
