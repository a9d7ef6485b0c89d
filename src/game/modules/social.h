// The modules of chat, mail and friends.
#pragma once
#include "game/module_name.h"

struct ChatOpen;
struct CommentOpen;
struct MailOpen;

namespace Modules {
inline constexpr ModuleName<ChatOpen> ChatModule{"ChatModule"};
inline constexpr ModuleName<CommentOpen> CommentModule{"CommentModule"};
inline constexpr ModuleName<> FriendModule{"FriendModule"};
inline constexpr ModuleName<MailOpen> MailModule{"MailModule"};
}  // namespace Modules
