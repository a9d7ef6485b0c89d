#include "game/proxy/social/mail_proxy.h"

#include "game/proxy/player/red_point_proxy.h"

namespace {

struct MailSnapshot {
  std::vector<MailShortInfo> mails;
  FIELDS(mails)
};
struct NewMails {
  int rs = 0;
  std::vector<MailShortInfo> mails;
  FIELDS(rs, mails)
};

}  // namespace

MailProxy::MailProxy() {
  proxy<RedPointProxy>().count(RedPointType::MAIL, handler(this, &MailProxy::redPoint));
  onGranted<160007>([this](const NewMails& push) {
    for (const MailShortInfo& mail : push.mails) {
      std::erase_if(mails_, [&mail](const MailShortInfo& old) { return old.id == mail.id; });
      mails_.push_back(mail);
    }
    proxy<RedPointProxy>().check(RedPointType::MAIL);
  });
}

void MailProxy::initSyncData(const Message& snapshot) {
  BasicProxy::initSyncData(snapshot);
  mails_ = fromSnapshot<MailSnapshot>(snapshot).mails;
}
void MailProxy::resetAttr() {
  BasicProxy::resetAttr();
  mails_.clear();
}

int MailProxy::redPoint() const {
  constexpr int withGifts = 1;  // the tab
  return int(std::ranges::count_if(mails_, [](const MailShortInfo& mail) {
    return mail.state == 0 || (mail.state == 1 && mail.type == withGifts && mail.extracted == 0);
  }));
}
