// The player's mail: summaries of letters and battle reports, the full text of those that he has opened, and the copies
// that he collects.
//
//   proxy<MailProxy>().askMail(id);                 // answered by PROXY_MAIL_CHECKINFO
//   proxy<MailProxy>().take(id);                    // the gifts that came with it; they fly into the bag by themselves
#pragma once
#include "game/proxy/basic_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/social/mail_report.h"

struct MailShortInfo {
  enum Type { SYSTEM = 1, SENT, RECEIVED, REPORT };
  enum Extracted { WAITING, TAKEN, NOTHING };  // whether gifts that came with it wait
  enum Target { CITY = 1, HELD_POINT, POINT, REBELS, TOWN };
  static constexpr int READ = 1;      // for `state`
  static constexpr int GATHERED = 3;  // for `typeState`: no fight took place

  Id id = {};
  int type = 0;
  int mailType = 0;  // for reports: a MailReportInfos::Kind
  int state = 0, extracted = WAITING;
  Id collectId = {};  // the copy in the collection; in a copy, the mail
  int64_t createTime = 0;
  std::string title = {}, name = {};
  int typeState = 0;   // for reports: how it has ended; 0: well for the player
  int targetType = 0;  // for reports: a Target, against which the march went
  std::string defendName = {};
  int loyaltyCount = 0;  // the riches of a resource point, which colour its name
  int level = 0;         // the target's level
  FIELDS(id, type, mailType, state, extracted, collectId, createTime, title, name, typeState, targetType, defendName,
         loyaltyCount, level)

  bool isRead() const { return state == READ; }
  bool hasGifts() const { return type == SYSTEM && extracted == WAITING; }  // only the system sends gifts
  bool waits() const { return !isRead() || hasGifts(); }  // whether the player has yet to deal with it
};

// What Modules::MailModule is opened for. If nothing is set, it shows the player's lists.
struct MailOpen {
  std::optional<std::vector<std::string>> writeTo = {};  // the player writes a new letter to these players
  bool toLegion = false;                                 // writeTo names all members of his legion
  Id readId = {};                                        // he reads this one of his mails
  std::shared_ptr<const MailDetailInfo> report = {};     // he reads this report, which needn't be among his mails
  std::optional<ChatChannel> sharedIn = {};              // the channel in which the report was shared
};

namespace AppEvent {
inline constexpr Event<> PROXY_MAIL_INFO;                     // the summaries have changed
inline constexpr Event<MailDetailInfo> PROXY_MAIL_CHECKINFO;  // the answer to askMail
inline constexpr Event<int> PROXY_MAIL_NEWMAIL;               // how many new mails there are; the lists lack them yet
inline constexpr Event<> PROXY_MAIL_SENDMAIL;                 // the letter is on its way
}  // namespace AppEvent

class MailProxy final : public BasicProxy {
 public:
  static constexpr size_t mostCollected = 50;
  MailProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  // The newest first. `mailType` chooses reports of one kind (MailReportInfos::Kind); 0: all mails of the type.
  std::vector<MailShortInfo> getMails(int type, int mailType = 0) const;
  int countWaiting(int type, int mailType = 0) const;
  const std::vector<MailShortInfo>& getCollectData() const { return collected_; }
  const MailShortInfo* find(Id id) const;  // in the mailbox or among the copies
  const MailDetailInfo* getDetail(Id id) const;
  bool isCollected(Id id) const;  // whether the mail is a copy, or has one

  static bool mayWriteOrSay();
  void askNewMail() const { query<ASK_NEW_MAIL>(); }  // asks for new mail, and then for the lists if there is any
  void askMails() const { query<ASK_MAILS>(); }
  void askMail(Id id) const;
  void readAll(const std::vector<Id>& ids);

  // Requests. They return false while an earlier one has no answer.
  bool write(const std::vector<std::string>& to, const std::string& title, const std::string& text);
  bool remove(const std::vector<Id>& ids);  // either mails, or only copies
  bool take(Id id);
  bool takeAll(const std::vector<Id>& ids);
  bool changeCollected(Id id);  // keeps a copy, or drops it

  // What the server is asked, and what it tells by itself.
  enum Command {
    ASK_MAILS = 160000,
    READ_MAIL = 160001,
    ASK_NEW_MAIL = 160002,
    SEND_LETTER = 160003,
    DELETE_MAILS = 160004,
    TAKE_GIFTS = 160006,
    MAILS_ARRIVED = 160007,
    COLLECT_MAIL = 160008,
    DROP_COPIES = 160009,
    NEWS_ARRIVED = 160010,
    TAKE_ALL_GIFTS = 160011,
    READ_ALL = 160012
  };

 private:
  struct MailList;
  struct DropAnswer;
  struct SendAnswer;
  void onRefused() override { askMails(); }
  MailShortInfo* findToMark(Id id);
  // Marks a mail and its copy in the collection, whichever of them `id` names: what is read or taken is so in both.
  void markWithCopy(Id id, const std::function<void(MailShortInfo&)>& mark);
  void addMails(const std::vector<MailShortInfo>& mails);
  void onMailDetail(const MailDetailInfo& mail);
  void onSent(const SendAnswer& answer, size_t receiverCount);
  void checkUnconfirmedLetter();
  void onRemoved(const std::vector<Id>& ids);
  void onCollected(const MailShortInfo& copy);
  void onCopiesDropped(const DropAnswer& answer);
  void notifyScreens() const;
  int countAllWaiting() const;

  struct UnconfirmedLetter {
    std::string title;
    int64_t time = 0;
  };
  std::optional<UnconfirmedLetter> unconfirmedLetter_;  // a letter that the server hasn't confirmed yet

  std::map<Id, MailShortInfo> mails_;
  std::map<Id, MailDetailInfo> details_;
  std::vector<MailShortInfo> collected_;  // in the order in which they were collected
};
