// The player's mail, by its summaries.
#pragma once
#include "game/proxy/basic_proxy.h"

struct MailShortInfo {
  Id id;
  int type = 0;       // its tab
  int state = 0;      // 1 read
  int extracted = 0;  // 1: what came with it was taken
  FIELDS(id, type, state, extracted)
};

struct MailOpen {  // Modules::MailModule
  std::string writeTo;  // a new mail to this player
};

namespace AppEvent {
inline constexpr ProxyEvent<std::string> PROXY_SELF_WRITEMAIL{"proxy_self_writemail"};  // to whom: for open mail
}

class MailProxy final : public BasicProxy {
 public:
  MailProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  const std::vector<MailShortInfo>& getAllShortData() const { return mails_; }

 private:
  int redPoint() const;
  std::vector<MailShortInfo> mails_;
};
