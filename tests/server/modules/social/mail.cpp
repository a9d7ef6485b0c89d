// Letters and reports.
#include "server/modules/social/mail.h"

#include "game/proxy/social/mail_proxy.h"
#include "server/modules/social/chat.h"
#include "server/modules/social/reports.h"

namespace {

using enum MailProxy::Command;

using Mail = MailShortInfo;

constexpr PlayerPart COLLECTED{"collectMails"};  // copies of mail that the player wants to keep

// What each mail says and brings, by its id. The client asks for it when the player opens the mail.
struct Letters {
  Json all = Json::object();
};

class Mailbox {
 public:
  explicit Mailbox(World& world) : world_(world), player_(world.player) {
    for (PlayerPart part : {MAILS, COLLECTED})
      for (const Json& mail : std::exchange(player_.part(part), Json::array())) keep(part, mail);
  }

  Json read(const Json& request) {
    Json* mail = find(request["id"]);
    if (!mail) return {{"rs", unknown}};
    mark(*mail, {{"state", Mail::READ}});
    Json letter = letters().value((*mail)["id"].get<std::string>(), Json::object());
    for (const char* part : {"id", "type", "name", "title", "createTime", "extracted"})
      if (mail->contains(part)) letter[part] = (*mail)[part];
    return {{"rs", 0}, {"info", letter}};
  }

  // Writes a letter. Names that no player has are reported as not reached.
  Json write(const Json& request) {
    constexpr int noText = -2;
    if (request["context"] == "" || request["title"] == "") return {{"rs", noText}};

    Json answer{{"rs", 0}, {"info", Json::array()}, {"notGetNameList", Json::array()}};
    for (std::string name : request["name"]) {
      const Cast::Person* who = world_.cast.findOther(name);
      if (!who) {
        answer["notGetNameList"].push_back(name);
        continue;
      }

      Json mail{{"type", int(Mail::SENT)}, {"state", Mail::READ}, {"title", request["title"]}, {"name", name}};
      Json letter{
          {"context", request["context"]}, {"senderType", MailDetailInfo::BY_PLAYER}, {"playerId", who->playerId}};
      std::string id = sendMail(world_, mail, std::move(letter));
      answer["info"].push_back(*find(id));
      answerLater(*who, request["title"], answer["info"].size());
    }
    return answer;
  }

  Json remove(const Json& ids) {
    Json gone = Json::array();
    for (const Json& id : ids)
      if (erase(MAILS, id)) gone.push_back(id);
    return {{"rs", gone.empty() ? unknown : 0}, {"idlist", gone}};
  }

  bool take(const std::string& id) {
    Json* mail = find(id);
    if (!mail || mail->value("extracted", int(Mail::NOTHING)) != Mail::WAITING) return false;
    mark(*mail, {{"extracted", int(Mail::TAKEN)}, {"state", Mail::READ}});
    for (const Json& gift : letters()[id]["reward"])
      player_.add({{gift["power"], gift["typeid"], gift["num"].get<int64_t>()}});
    return true;
  }

  void markRead(const Json& ids) {
    for (const Json& id : ids)
      if (Json* mail = find(id)) mark(*mail, {{"state", Mail::READ}});
  }

  Json collect(const std::string& id) {
    constexpr int full = -3;
    Json* mail = find(id);
    if (!mail || isLinked(*mail)) return {{"rs", unknown}};
    if (player_.part(COLLECTED).size() >= MailProxy::mostCollected) return {{"rs", full}};

    Json copy = *mail;
    copy["id"] = nextId(world_);
    copy["collectId"] = id;
    (*mail)["collectId"] = copy["id"];
    letters()[copy["id"].get<std::string>()] = letters().value(id, Json::object());
    player_.part(COLLECTED).push_back(copy);
    return {{"rs", 0}, {"mail", copy}};
  }
  Json dropCopies(const Json& ids) {
    Json answer{{"rs", 0}, {"collectId", Json::array()}, {"normalId", Json::array()}};
    for (const Json& id : ids) {
      Json* copy = find(id);
      if (!copy) continue;
      Json original = copy->value("collectId", "0");
      if (Json* mail = find(original)) mail->erase("collectId");
      erase(COLLECTED, id);
      answer["collectId"].push_back(id);
      answer["normalId"].push_back(original);
    }
    return answer;
  }

  static std::string nextId(World& world) {
    int64_t last = 0;
    for (PlayerPart part : {MAILS, COLLECTED})
      for (const Json& mail : world.player.part(part)) last = std::max(last, number(mail["id"]));
    return std::to_string(last + 1);
  }

 private:
  static constexpr int unknown = -1;
  // A letter to many is answered by some of them, each in his own time.
  void answerLater(const Cast::Person& who, const std::string& title, size_t place) {
    constexpr size_t pause = 40, some = 3;
    if (place > some) return;
    world_.after(int64_t(pause * place * place), [this, &who, title] {
      mailLetter(world_, who, "复" + title, "来信收悉。军务在身，不便多言，他日再与主公把酒详谈。");
    });
  }
  Json& letters() { return world_.shared.of<Letters>().all; }
  // Keeps a mail of the player's file: "ago" is how old it is, "letter" what it says.
  void keep(PlayerPart part, Json mail) {
    mail["createTime"] = world_.now() - mail.value("ago", 0);
    Json letter = mail.value("letter", Json::object());
    if (const Cast::Person* who = world_.cast.find(mail.value("name", ""))) {
      letter["playerId"] = who->playerId;
      letter["senderType"] = MailDetailInfo::BY_PLAYER;
    }

    letters()[mail["id"].get<std::string>()] = letter;
    mail.erase("ago");
    mail.erase("letter");
    player_.part(part).push_back(mail);
  }
  Json* find(const Json& id) {
    Json* mail = player_.part(MAILS).lookUp("id", id);
    return mail ? mail : player_.part(COLLECTED).lookUp("id", id);
  }
  static bool isLinked(const Json& mail) { return mail.value("collectId", "0") != "0"; }
  void mark(Json& mail, const Json& change) {  // a collected mail has a copy, which changes, too
    Json* other = isLinked(mail) ? find(mail["collectId"]) : nullptr;
    if (other) other->update(change);
    mail.update(change);
  }
  bool erase(PlayerPart part, const Json& id) {
    Json& all = player_.part(part);
    const Json* mail = all.lookUp("id", id);
    if (!mail) return false;
    letters().erase(id.get<std::string>());
    all.erase(mail);
    return true;
  }

  World& world_;
  Player& player_;
};

}  // namespace

std::string sendMail(World& world, Json summary, Json detail, int64_t ago) {
  Json& mails = world.player.part(MAILS);
  std::string id = Mailbox::nextId(world);
  summary["id"] = id;
  summary["createTime"] = world.now() - ago;
  if (!summary.contains("state")) summary["state"] = 0;
  world.shared.of<Letters>().all[id] = std::move(detail);

  if (ago > 0) {  // the player finds it when he logs in
    mails.insert(mails.begin(), summary);
    return id;
  }

  mails.push_back(summary);
  if (summary["type"] != int(Mail::SENT)) world.push(MAILS_ARRIVED, {{"rs", 0}, {"mails", Json::array({summary})}});
  if (summary["type"] == int(Mail::RECEIVED)) world.push(NEWS_ARRIVED, {{"rs", 0}});
  return id;
}

void mailNews(World& world, const std::string& title, const std::string& text) {
  sendMail(world, {{"type", int(Mail::SYSTEM)}, {"extracted", int(Mail::NOTHING)}, {"name", "系统"}, {"title", title}},
           {{"context", text}});
}

void mailLetter(World& world, const Cast::Person& from, const std::string& title, const std::string& text) {
  if (isBlocked(world, BlockedIn::MAIL, from.playerId)) return;
  sendMail(world, {{"type", int(Mail::RECEIVED)}, {"name", from.name}, {"title", title}},
           {{"context", text}, {"senderType", MailDetailInfo::BY_PLAYER}, {"playerId", from.playerId}});
}

void mailPrizes(World& world, const std::string& title, const std::string& text,
                const std::vector<RewardItem>& prizes) {
  if (prizes.empty()) return;
  sendMail(world, {{"type", int(Mail::SYSTEM)}, {"extracted", int(Mail::WAITING)}, {"name", "系统"}, {"title", title}},
           {{"context", text}, {"reward", summedUp(prizes)}});
}

void addMailRules(World& world) {
  auto mailbox = std::make_shared<Mailbox>(world);
  world.beforeLogin.push_back([&world, hasPast = false]() mutable {
    if (!hasPast) addPastReports(world);
    hasPast = true;
  });

  world.on(ASK_MAILS, [&world](const Json&) { return Json{{"rs", 0}, {"mails", world.player.part(MAILS)}}; });
  world.on(READ_MAIL, [mailbox](const Json& request) { return mailbox->read(request); });
  world.on(ASK_NEW_MAIL, [](const Json&) { return Json{{"rs", 0}, {"num", 0}}; });  // all mail has been told already
  world.on(SEND_LETTER, [mailbox](const Json& request) { return mailbox->write(request); });
  world.on(DELETE_MAILS, [mailbox](const Json& request) { return mailbox->remove(request["idlist"]); });
  world.on(TAKE_GIFTS, [mailbox](const Json& request) { return result(mailbox->take(request["mailId"]) ? 0 : -1); });
  world.on(COLLECT_MAIL, [mailbox](const Json& request) { return mailbox->collect(request["id"]); });
  world.on(DROP_COPIES, [mailbox](const Json& request) { return mailbox->dropCopies(request["id"]); });

  world.on(TAKE_ALL_GIFTS, [mailbox](const Json& request) {
    Json left = Json::array();
    for (const Json& id : request["mailIds"])
      if (!mailbox->take(id)) left.push_back(id);
    return Json{{"rs", 0}, {"mailIds", left}};
  });
  world.on(READ_ALL, [mailbox](const Json& request) {
    mailbox->markRead(request["mailIds"]);
    return result(0);
  });
}
