// The player's mail, by its summaries.
#include "game/link_test.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/receive.h"

namespace {

struct MailTest : LinkTest {};

TEST_F(MailTest, newMailIsCountedOnce) {
  auto badge = [] { return proxy<RedPointProxy>().getRedPointNum(RedPointType::MAIL); };
  receive(20000, R"({"mails": [{"id": "1", "type": 3, "state": 1}]})");
  EXPECT_EQ(badge(), 0);
  receive(160007, R"({"rs": 0, "mails": [{"id": "2", "type": 4, "state": 0}, {"id": "1", "type": 3, "state": 0}]})");
  EXPECT_EQ(badge(), 2);
  receive(160007, R"({"rs": 0, "mails": [{"id": "2", "type": 4, "state": 0}]})");
  receive(160007, R"({"rs": -1, "mails": [{"id": "3", "type": 4, "state": 0}]})");
  EXPECT_EQ(badge(), 2);
}

}  // namespace
