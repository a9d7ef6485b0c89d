#include "game/modules/social.h"
#include "modules/social/chat/chat_module.h"
#include "modules/social/comment/comment_module.h"
#include "modules/social/friend/friend_module.h"
#include "modules/social/mail/mail_module.h"
#include "modules/subjects.h"

void addSocialModules(ModuleRegistry& modules) {
  // One line for each screen.
  modules.add<FriendModule>(Modules::FriendModule);
  modules.add<MailModule>(Modules::MailModule);
  modules.add<ChatModule>(Modules::ChatModule);
  modules.add<CommentModule>(Modules::CommentModule);
}
