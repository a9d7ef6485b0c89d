// The player's mail: summaries of letters and battle reports, the full text of those that he has opened, and the copies
// that he collects.
//
//   proxy<MailProxy>().askMail(id);                 // answered by PROXY_MAIL_CHECKINFO
//   proxy<MailProxy>().take(id);                    // what came with it; it flies into the bag by itself
#pragma once
#include "game/proxy/basic_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/social/mail_report.h"

struct MailShortInfo {
  enum Type { SYSTEM = 1, SENT, RECEIVED, REPORT };
  enum Extracted { WAITING, TAKEN, NOTHING };  // what came with the mail
  enum Target { CITY = 1, HELD_POINT, POINT, REBELS, TOWN };
  static constexpr int READ = 1;      // state
  static constexpr int GATHERED = 3;  // typeState: no fight took place

  Id id = {};
  int type = 0;
  int mailType = 0;  // of a report: MailReportInfos::Kind
  int state = 0, extracted = WAITING;
  Id collectId = {};  // of the copy; in a copy, of the mail
  int64_t createTime = 0;
  std::string title = {}, name = {};
  int typeState = 0;   // of a report: how it ended; 0: well for the player
  int targetType = 0;  // and against what: a Target
  std::string defendName = {};
  int loyaltyCount = 0;  // of a resource point: gives its name a colour
  int level = 0;         // of the target
  FIELDS(id, type, mailType, state, extracted, collectId, createTime, title, name, typeState, targetType, defendName,
         loyaltyCount, level)

  bool isRead() const { return state == READ; }
  bool hasGifts() const { return type == SYSTEM && extracted == WAITING; }  // nobody else sends any
  bool waits() const { return !isRead() || hasGifts(); }                    // for the player's care
};

// Modules::MailModule: what it is opened for. One of these, or else the player's lists.
struct MailOpen {
  std::optional<std::vector<std::string>> writeTo = {};  // a new letter to these players
  bool toLegion = false;                                 // these players are all of his legion
  Id readId = {};                                        // one of his mails
  std::shared_ptr<const MailDetailInfo> report = {};     // known in full
  std::optional<ChatChannel> sharedIn = {};              // where others have shown it
};

namespace AppEvent {
inline constexpr Event<> PROXY_MAIL_INFO;                     // the summaries have changed
inline constexpr Event<MailDetailInfo> PROXY_MAIL_CHECKINFO;  // the answer to askMail
inline constexpr Event<int> PROXY_MAIL_NEWMAIL;               // how many new ones, not yet in the lists
inline constexpr Event<> PROXY_MAIL_SENDMAIL;                 // the letter is on its way
}  // namespace AppEvent

class MailProxy final : public BasicProxy {
 public:
  static constexpr size_t mostCollected = 50;
  MailProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  // The newest first. The second parameter chooses reports of one kind (MailReportInfos::Kind).
  std::vector<MailShortInfo> getMails(int type, int mailType = 0) const;
  int countWaiting(int type, int mailType = 0) const;
  const std::vector<MailShortInfo>& getCollectData() const { return collected_; }
  const MailShortInfo* find(Id id) const;  // in the mailbox or among the copies
  const MailDetailInfo* getDetail(Id id) const;
  bool isCollected(Id id) const;  // the mail is a copy, or has one

  static bool mayWriteOrSay();
  void askNewMail() const { look<160002>(); }  // asks for new mail, and then for the lists if there is any
  void askMails() const { look<160000>(); }
  void askMail(Id id) const;
  void readAll(const std::vector<Id>& ids);

  // Such requests go one at a time: false while an earlier one has no answer.
  bool write(const std::vector<std::string>& to, const std::string& title, const std::string& text);
  bool remove(const std::vector<Id>& ids);  // mails, or copies alone
  bool take(Id id);
  bool takeAll(const std::vector<Id>& ids);
  bool changeCollected(Id id);  // keeps a copy, or drops it

 private:
  struct MailList;
  struct Uncollected;
  struct SendAnswer;
  void onRefused() override { askMails(); }
  MailShortInfo* findToMark(Id id);
  // A mail and its copy are one: what is done with one of them holds for both.
  void markBoth(Id id, const std::function<void(MailShortInfo&)>& mark);
  void merge(const std::vector<MailShortInfo>& mails);
  void onMail(const MailDetailInfo& mail);
  void onSent(const SendAnswer& answer, size_t receivers);
  void settleWritten();
  void onRemoved(const std::vector<Id>& ids);
  void onCollected(const MailShortInfo& copy);
  void onUncollected(const Uncollected& answer);
  void tell() const;
  int redPoint() const;

  struct Written {
    std::string title;
    int64_t time = 0;
  };
  std::optional<Written> written_;  // a letter that the server hasn't confirmed yet

  std::map<Id, MailShortInfo> mails_;
  std::map<Id, MailDetailInfo> details_;
  std::vector<MailShortInfo> collected_;  // in the order in which they were collected
};
