#include "game/proxy/social/mail_proxy.h"

#include "framework/look_up.h"
#include "game/game_config.h"
#include "game/global_config.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"

namespace {

struct MailSnapshot {
  std::vector<MailShortInfo> mails, collectMails;
  FIELDS(mails, collectMails)
};
struct MailAnswer {
  int rs = 0;
  std::optional<MailDetailInfo> info;
  FIELDS(rs, info)
};
struct NewCount {
  int rs = 0, num = 0;
  FIELDS(rs, num)
};
struct Letter {
  std::vector<std::string> name;
  std::string title, context;
  FIELDS(name, title, context)
};
struct WhichMail {
  Id id;
  FIELDS(id)
};
struct WhichAttachment {
  Id mailId;
  FIELDS(mailId)
};
struct WhichMails {
  std::vector<Id> mailIds;
  FIELDS(mailIds)
};
struct MailsToDelete {
  std::vector<Id> idlist;
  FIELDS(idlist)
};
struct Deleted {
  int rs = 0;
  std::vector<Id> idlist;
  FIELDS(rs, idlist)
};
struct NotTaken {
  int rs = 0;
  std::vector<Id> mailIds;
  FIELDS(rs, mailIds)
};
struct WhichCopies {
  std::vector<Id> id;
  FIELDS(id)
};
struct Collected {
  int rs = 0;
  std::optional<MailShortInfo> mail;
  FIELDS(rs, mail)
};

// Mails of a type that only a newer client knows are listed as the system's, since gifts may have come with them.
template <class Mail>
Mail ofKnownType(Mail mail) {
  if (mail.type < MailShortInfo::SYSTEM || mail.type > MailShortInfo::REPORT) mail.type = MailShortInfo::SYSTEM;
  return mail;
}

// The lists leave out mails of mailType 4, whose meaning isn't known, and reports of a kind that has no tab.
bool isListed(const MailShortInfo& mail) {
  constexpr int unlisted = 4;
  return mail.mailType != unlisted && (mail.type != MailShortInfo::REPORT || mail.mailType <= MailReportInfos::SPY);
}

bool matches(const MailShortInfo& mail, int type, int mailType) {  // mailType 0: any
  return mail.type == type && (mailType == 0 || mail.mailType == mailType);
}

void markTaken(MailShortInfo& mail) {
  mail.extracted = MailShortInfo::TAKEN;
  mail.state = MailShortInfo::READ;
}

void markRead(MailShortInfo& mail) { mail.state = MailShortInfo::READ; }

// One message for all players whom a letter didn't reach, as a second message would cover the first one. It has room for
// three names.
std::string unreachedText(const std::vector<std::string>& unreached) {
  constexpr size_t maxNames = 3;
  const size_t named = std::min(unreached.size(), maxNames);
  std::string names;
  for (size_t i = 0; i < named; ++i) names += (i > 0 ? "、'" : "'") + unreached[i] + "'";
  if (named < unreached.size()) names += "等" + std::to_string(unreached.size()) + "人";
  return "玩家" + names + "发送失败!";
}

}  // namespace

struct MailProxy::MailList {
  int rs = 0;
  std::vector<MailShortInfo> mails;
  FIELDS(rs, mails)
};
struct MailProxy::DropAnswer {
  int rs = 0;
  std::vector<Id> collectId, normalId;
  FIELDS(rs, collectId, normalId)
};
struct MailProxy::SendAnswer {
  int rs = 0;
  std::vector<MailShortInfo> info;
  std::vector<std::string> notGetNameList;
  FIELDS(rs, info, notGetNameList)
};

MailProxy::MailProxy() {
  proxy<RedPointProxy>().addCounter(RedPointType::MAIL, handler(this, &MailProxy::countAllWaiting));

  auto onMails = [this](const MailList& list) {
    addMails(list.mails);
    notifyScreens();
  };
  onGranted<ASK_MAILS>(onMails);
  onGranted<MAILS_ARRIVED>(onMails);

  onMessage<READ_MAIL>([this](const MailAnswer& answer, const WhichMail& asked) {
    constexpr int mailGone = -1;  // the server has taken the mail back, or needed room
    if (answer.rs == mailGone) return onRemoved({asked.id});
    if (answer.rs == 0 && answer.info) {
      onMailDetail(*answer.info);
    } else {
      notifyScreens();  // so that the list no longer shows that the mail is awaited
    }
  });

  onGranted<ASK_NEW_MAIL>([this](const NewCount& answer) {
    if (answer.num <= 0) return;
    askMails();
    MsgCenter::sendNotification(AppEvent::PROXY_MAIL_NEWMAIL, answer.num);
  });

  onGranted<SEND_LETTER>(&MailProxy::onSent);
  onGranted<DELETE_MAILS>([this](const Deleted& answer) { onRemoved(answer.idlist); });
  onGranted<TAKE_GIFTS>([this](const ResultAnswer&, const Id& id) {
    markWithCopy(id, markTaken);
    notifyScreens();
  });

  onGranted<COLLECT_MAIL>([this](const Collected& answer) {
    if (answer.mail) onCollected(*answer.mail);
  });
  onGranted<DROP_COPIES>(&MailProxy::onCopiesDropped);
  onGranted<NEWS_ARRIVED>([] { say(5054); });  // 您有新的消息

  // If some gifts have no room, the server refuses them and names their mails. The gifts of all other mails are taken.
  onMessage<TAKE_ALL_GIFTS>([this](const NotTaken& answer, const std::vector<Id>& ids) {
    if (answer.rs != 0 && answer.mailIds.empty()) return;
    for (Id id : ids)
      if (std::ranges::find(answer.mailIds, id) == answer.mailIds.end()) markWithCopy(id, markTaken);
    notifyScreens();
  });

  onGranted<READ_ALL>([this](const ResultAnswer&, const WhichMails& read) {
    for (Id id : read.mailIds) markWithCopy(id, markRead);
    notifyScreens();
  });
}

// The snapshot has the whole mailbox. Mails that are gone since the last login are dropped.
void MailProxy::initSyncData(const Message& snapshot) {
  auto all = fromSnapshot<MailSnapshot>(snapshot);
  mails_.clear();
  addMails(all.mails);
  collected_ = std::move(all.collectMails);

  std::erase_if(details_, [this](const auto& detail) { return !find(detail.first); });
  notifyScreens();
  checkUnconfirmedLetter();
}

void MailProxy::resetAttr() {
  mails_.clear();
  details_.clear();
  collected_.clear();
  unconfirmedLetter_.reset();
}

void MailProxy::addMails(const std::vector<MailShortInfo>& mails) {
  for (const MailShortInfo& mail : mails)
    if (isListed(mail)) mails_[mail.id] = ofKnownType(mail);
}

void MailProxy::notifyScreens() const {
  MsgCenter::sendNotification(AppEvent::PROXY_MAIL_INFO);
  proxy<RedPointProxy>().recount(RedPointType::MAIL);
}

int MailProxy::countAllWaiting() const {
  return int(std::ranges::count_if(mails_, [](const auto& mail) { return mail.second.waits(); }));
}

// ---- what there is

std::vector<MailShortInfo> MailProxy::getMails(int type, int mailType) const {
  auto matching = valuesOf(mails_, [=](const MailShortInfo& mail) { return matches(mail, type, mailType); });
  std::ranges::stable_sort(matching, std::greater(), &MailShortInfo::createTime);
  return matching;
}

int MailProxy::countWaiting(int type, int mailType) const {
  return int(std::ranges::count_if(
      mails_, [=](const auto& mail) { return matches(mail.second, type, mailType) && mail.second.waits(); }));
}

const MailShortInfo* MailProxy::find(Id id) const {
  const MailShortInfo* mail = lookUp(mails_, id);
  return mail ? mail : lookUp(collected_, id, &MailShortInfo::id);
}

const MailDetailInfo* MailProxy::getDetail(Id id) const { return lookUp(details_, id); }

bool MailProxy::isCollected(Id id) const {
  const MailShortInfo* mail = find(id);
  return mail && (!mails_.contains(id) || !mail->collectId.isZero());
}

MailShortInfo* MailProxy::findToMark(Id id) { return const_cast<MailShortInfo*>(find(id)); }

void MailProxy::markWithCopy(Id id, const std::function<void(MailShortInfo&)>& mark) {
  MailShortInfo* mail = findToMark(id);
  if (!mail) return;
  mark(*mail);
  if (mail->collectId.isZero()) return;
  if (MailShortInfo* counterpart = findToMark(mail->collectId)) mark(*counterpart);
}

// ---- reading and writing

void MailProxy::askMail(Id id) const { query<READ_MAIL>(WhichMail{id}); }

void MailProxy::onMailDetail(const MailDetailInfo& mail) {
  details_[mail.id] = ofKnownType(mail);
  markWithCopy(mail.id, [&mail](MailShortInfo& summary) {
    markRead(summary);
    summary.extracted = mail.extracted.value_or(summary.extracted);
  });
  notifyScreens();
  MsgCenter::sendNotification(AppEvent::PROXY_MAIL_CHECKINFO, details_[mail.id]);
}

void MailProxy::readAll(const std::vector<Id>& ids) { query<READ_ALL>(WhichMails{ids}); }

bool MailProxy::mayWriteOrSay() {
  int minLevel = GlobalConfig::chatMinLv();
  bool may = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level) >= minLevel;
  if (!may) say(1238, minLevel);  // 主公达到{}级可发送邮件
  return may;
}

bool MailProxy::write(const std::vector<std::string>& to, const std::string& title, const std::string& text) {
  const size_t receiverCount = to.size();
  if (!requestWithContext<SEND_LETTER>(receiverCount, Letter{to, title, text})) return false;
  unconfirmedLetter_ = {title, int64_t(GameConfig::run().serverTime)};
  return true;
}

// If the answer to a letter was lost with the link, the letter may have reached the server all the same: then it lies
// among those that the player has sent.
void MailProxy::checkUnconfirmedLetter() {
  constexpr int clockTolerance = 5;  // seconds by which the server's clock may differ
  const std::optional<UnconfirmedLetter> letter = std::exchange(unconfirmedLetter_, {});
  auto isWritten = [&letter](const auto& mail) {
    return mail.second.type == MailShortInfo::SENT && mail.second.title == letter->title &&
           mail.second.createTime >= letter->time - clockTolerance;
  };
  if (!letter || std::ranges::none_of(mails_, isWritten)) return;

  say(1260);  // 邮件已发送
  MsgCenter::sendNotification(AppEvent::PROXY_MAIL_SENDMAIL);
}

// The player is told here, since the screen on which he wrote the letter may have closed.
void MailProxy::onSent(const SendAnswer& answer, size_t receiverCount) {
  unconfirmedLetter_.reset();
  addMails(answer.info);

  bool isSent = answer.notGetNameList.size() < receiverCount;  // if nobody gets it, the player can correct the names
  if (isSent) say(1260);                                       // 邮件已发送
  if (!answer.notGetNameList.empty()) GameUi::current().showSysMessage(unreachedText(answer.notGetNameList));

  notifyScreens();
  if (isSent) MsgCenter::sendNotification(AppEvent::PROXY_MAIL_SENDMAIL);
}

bool MailProxy::remove(const std::vector<Id>& ids) {
  bool areCopies = std::ranges::none_of(ids, [this](Id id) { return mails_.contains(id); });
  return areCopies ? request<DROP_COPIES>(WhichCopies{ids}) : request<DELETE_MAILS>(MailsToDelete{ids});
}

void MailProxy::onRemoved(const std::vector<Id>& ids) {
  for (Id id : ids) {
    mails_.erase(id);
    details_.erase(id);
  }
  notifyScreens();
}

// ---- what came with them

bool MailProxy::take(Id id) { return requestFreeWithContext<TAKE_GIFTS>(id, WhichAttachment{id}); }
bool MailProxy::takeAll(const std::vector<Id>& ids) {
  return requestFreeWithContext<TAKE_ALL_GIFTS>(ids, WhichMails{ids});
}

// ---- the collection

bool MailProxy::changeCollected(Id id) {
  const MailShortInfo* mail = find(id);
  if (!mail) return false;

  const Id copyId = mails_.contains(id) ? mail->collectId : id;
  if (isCollected(id)) return request<DROP_COPIES>(WhichCopies{{copyId}});
  if (collected_.size() < mostCollected) return request<COLLECT_MAIL>(WhichMail{id});
  say(1248);  // 收藏已满，请先取消其他收藏
  return false;
}

void MailProxy::onCollected(const MailShortInfo& copy) {
  std::erase_if(collected_, [&copy](const MailShortInfo& known) { return known.id == copy.id; });
  collected_.push_back(copy);
  if (MailShortInfo* mail = lookUp(mails_, copy.collectId)) mail->collectId = copy.id;
  say(1239);  // 收藏成功
  notifyScreens();
}

void MailProxy::onCopiesDropped(const DropAnswer& answer) {
  for (Id id : answer.normalId)
    if (MailShortInfo* mail = lookUp(mails_, id)) mail->collectId = {};

  for (Id id : answer.collectId) {
    std::erase_if(collected_, [id](const MailShortInfo& copy) { return copy.id == id; });
    details_.erase(id);
  }

  notifyScreens();
}
