#include "game/proxy/game_proxys.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/social/comment_proxy.h"
#include "game/proxy/social/friend_proxy.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/proxy/social/share_proxy.h"

void GameProxys::createSocial() {
  // A line for each proxy of the subject.
  proxy<ChatProxy>();
  proxy<FriendProxy>();
  proxy<ShareProxy>();
  proxy<MailProxy>();
  proxy<CommentProxy>();
}
