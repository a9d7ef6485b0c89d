// Hands the models a server message as if it had just arrived.
#pragma once
#include "framework/frame_codec.h"
#include "framework/msg_center.h"
#include "game/proxy/game_proxys.h"
#include "game/proxy/player/role_proxy.h"
#include "server/message_json.h"

// The messages that most tests need; the others have their names in the tests that hand them over. RoleProxy has two of
// these names for itself, so its header, included above, has to come before them: -Wshadow forbids the other order.
enum { LOGIN_SNAPSHOT = 20000, ATTRIBUTES_CHANGED = 20002, THINGS_DELIVERED = 20007 };

inline void receive(int command, const Json& json) {
  Message message = fromJson(Schemas::typeName(command, Way::S2C), json);
  MsgCenter::sendNotification(NetEvent<Message>(command), message);
  GameProxys::recvNet({Schemas::moduleOf(command), command, message});
}
inline void receive(int command, const std::string& text) { receive(command, Json::parse(text)); }
inline void receive(int command, const char* text) { receive(command, Json::parse(text)); }
