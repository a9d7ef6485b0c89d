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

// Mails of a type that only a newer client knows stand among the system's, since gifts may have come with them.
template <class Mail>
Mail ofKnownType(Mail mail) {
  if (mail.type < MailShortInfo::SYSTEM || mail.type > MailShortInfo::REPORT) mail.type = MailShortInfo::SYSTEM;
  return mail;
}

// The game shows no mail of mailType 4, whatever it is, and no report of a kind without a tab.
bool isListed(const MailShortInfo& mail) {
  constexpr int unlisted = 4;
  return mail.mailType != unlisted && (mail.type != MailShortInfo::REPORT || mail.mailType <= MailReportInfos::SPY);
}

bool isOf(const MailShortInfo& mail, int type, int mailType) {
  return mail.type == type && (mailType == 0 || mail.mailType == mailType);
}

void markTaken(MailShortInfo& mail) {
  mail.extracted = MailShortInfo::TAKEN;
  mail.state = MailShortInfo::READ;
}

void markRead(MailShortInfo& mail) { mail.state = MailShortInfo::READ; }

// On the screen a message covers the one before. So a single one names all whom a letter didn't reach; it has room for
// three names.
std::string unreachedText(const std::vector<std::string>& unreached) {
  constexpr size_t mostNames = 3;
  const size_t named = std::min(unreached.size(), mostNames);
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
struct MailProxy::Uncollected {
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
  proxy<RedPointProxy>().addCounter(RedPointType::MAIL, handler(this, &MailProxy::redPoint));

  auto onMails = [this](const MailList& list) {
    merge(list.mails);
    tell();
  };
  onGranted<ASK_MAILS>(onMails);
  onGranted<MAILS_ARRIVED>(onMails);

  onMessage<READ_MAIL>([this](const MailAnswer& answer, const WhichMail& asked) {
    constexpr int gone = -1;  // the server has taken the mail back, or needed room
    if (answer.rs == gone) return onRemoved({asked.id});
    if (answer.rs == 0 && answer.info) {
      onMail(*answer.info);
    } else {
      tell();  // so that the list no longer shows that the mail is awaited
    }
  });

  onGranted<ASK_NEW_MAIL>([this](const NewCount& news) {
    if (news.num <= 0) return;
    askMails();
    MsgCenter::sendNotification(AppEvent::PROXY_MAIL_NEWMAIL, news.num);
  });

  onGranted<SEND_LETTER>(&MailProxy::onSent);
  onGranted<DELETE_MAILS>([this](const Deleted& answer) { onRemoved(answer.idlist); });
  onGranted<TAKE_GIFTS>([this](const ResultAnswer&, const Id& id) {
    markBoth(id, markTaken);
    tell();
  });

  onGranted<COLLECT_MAIL>([this](const Collected& answer) {
    if (answer.mail) onCollected(*answer.mail);
  });
  onGranted<DROP_COPIES>(&MailProxy::onUncollected);
  onGranted<NEWS_ARRIVED>([] { say(5054); });  // 您有新的消息

  // If some gifts have no room, the server refuses them and names their mails. The gifts of all other mails are taken.
  onMessage<TAKE_ALL_GIFTS>([this](const NotTaken& answer, const std::vector<Id>& ids) {
    if (answer.rs != 0 && answer.mailIds.empty()) return;
    for (Id id : ids)
      if (std::ranges::find(answer.mailIds, id) == answer.mailIds.end()) markBoth(id, markTaken);
    tell();
  });

  onGranted<READ_ALL>([this](const ResultAnswer&, const WhichMails& read) {
    for (Id id : read.mailIds) markBoth(id, markRead);
    tell();
  });
}

// The snapshot has the whole mailbox. Mails that are gone since the last login are dropped.
void MailProxy::initSyncData(const Message& snapshot) {
  auto all = fromSnapshot<MailSnapshot>(snapshot);
  mails_.clear();
  merge(all.mails);
  collected_ = std::move(all.collectMails);

  std::erase_if(details_, [this](const auto& detail) { return !find(detail.first); });
  tell();
  settleWritten();
}

void MailProxy::resetAttr() {
  mails_.clear();
  details_.clear();
  collected_.clear();
  written_.reset();
}

void MailProxy::merge(const std::vector<MailShortInfo>& mails) {
  for (const MailShortInfo& mail : mails)
    if (isListed(mail)) mails_[mail.id] = ofKnownType(mail);
}

void MailProxy::tell() const {
  MsgCenter::sendNotification(AppEvent::PROXY_MAIL_INFO);
  proxy<RedPointProxy>().check(RedPointType::MAIL);
}

int MailProxy::redPoint() const {
  return int(std::ranges::count_if(mails_, [](const auto& mail) { return mail.second.waits(); }));
}

// ---- what there is

std::vector<MailShortInfo> MailProxy::getMails(int type, int mailType) const {
  std::vector<MailShortInfo> found;
  for (const auto& [id, mail] : mails_)
    if (isOf(mail, type, mailType)) found.push_back(mail);
  std::ranges::stable_sort(found, std::greater(), &MailShortInfo::createTime);
  return found;
}

int MailProxy::countWaiting(int type, int mailType) const {
  return int(std::ranges::count_if(
      mails_, [=](const auto& mail) { return isOf(mail.second, type, mailType) && mail.second.waits(); }));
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

void MailProxy::markBoth(Id id, const std::function<void(MailShortInfo&)>& mark) {
  MailShortInfo* mail = findToMark(id);
  if (!mail) return;
  mark(*mail);
  if (mail->collectId.isZero()) return;
  if (MailShortInfo* other = findToMark(mail->collectId)) mark(*other);
}

// ---- reading and writing

void MailProxy::askMail(Id id) const { query<READ_MAIL>(WhichMail{id}); }

void MailProxy::onMail(const MailDetailInfo& mail) {
  details_[mail.id] = ofKnownType(mail);
  markBoth(mail.id, [&mail](MailShortInfo& summary) {
    markRead(summary);
    summary.extracted = mail.extracted.value_or(summary.extracted);
  });
  tell();
  MsgCenter::sendNotification(AppEvent::PROXY_MAIL_CHECKINFO, details_[mail.id]);
}

void MailProxy::readAll(const std::vector<Id>& ids) { query<READ_ALL>(WhichMails{ids}); }

bool MailProxy::mayWriteOrSay() {
  int least = GlobalConfig::chatMinLv();
  bool may = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level) >= least;
  if (!may) say(1238, least);  // 主公达到{}级可发送邮件
  return may;
}

bool MailProxy::write(const std::vector<std::string>& to, const std::string& title, const std::string& text) {
  if (!requestWithContext<SEND_LETTER>(to.size(), Letter{to, title, text})) return false;
  written_ = {title, int64_t(GameConfig::run().serverTime)};
  return true;
}

// If the answer to a letter was lost with the link, the letter may have reached the server all the same: then it lies
// among those that the player has sent.
void MailProxy::settleWritten() {
  constexpr int clocksDiffer = 5;  // seconds
  auto written = std::exchange(written_, {});
  auto isWritten = [&written](const auto& mail) {
    return mail.second.type == MailShortInfo::SENT && mail.second.title == written->title &&
           mail.second.createTime >= written->time - clocksDiffer;
  };
  if (!written || std::ranges::none_of(mails_, isWritten)) return;

  say(1260);  // 邮件已发送
  MsgCenter::sendNotification(AppEvent::PROXY_MAIL_SENDMAIL);
}

// The player is told here, since the screen on which he wrote the letter may have closed.
void MailProxy::onSent(const SendAnswer& answer, size_t receivers) {
  written_.reset();
  merge(answer.info);

  bool isOnItsWay = answer.notGetNameList.size() < receivers;  // otherwise the player may mend the names
  if (isOnItsWay) say(1260);                                   // 邮件已发送
  if (!answer.notGetNameList.empty()) GameUi::current().showSysMessage(unreachedText(answer.notGetNameList));

  tell();
  if (isOnItsWay) MsgCenter::sendNotification(AppEvent::PROXY_MAIL_SENDMAIL);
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
  tell();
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

  const Id copy = mails_.contains(id) ? mail->collectId : id;
  if (isCollected(id)) return request<DROP_COPIES>(WhichCopies{{copy}});
  if (collected_.size() < mostCollected) return request<COLLECT_MAIL>(WhichMail{id});
  say(1248);  // 收藏已满，请先取消其他收藏
  return false;
}

void MailProxy::onCollected(const MailShortInfo& copy) {
  std::erase_if(collected_, [&copy](const MailShortInfo& known) { return known.id == copy.id; });
  collected_.push_back(copy);
  if (MailShortInfo* mail = lookUp(mails_, copy.collectId)) mail->collectId = copy.id;
  say(1239);  // 收藏成功
  tell();
}

void MailProxy::onUncollected(const Uncollected& answer) {
  for (Id id : answer.normalId)
    if (MailShortInfo* mail = lookUp(mails_, id)) mail->collectId = {};

  for (Id id : answer.collectId) {
    std::erase_if(collected_, [id](const MailShortInfo& copy) { return copy.id == id; });
    details_.erase(id);
  }

  tell();
}
