// Hands the models a server message as if it had just arrived.
#pragma once
#include "framework/frame_codec.h"
#include "framework/msg_center.h"
#include "game/proxy/game_proxys.h"
#include "game/proxy/player/role_proxy.h"
#include "server/message_json.h"

// The messages that most tests need.
using NetChannel::LOGIN_SNAPSHOT, RoleProxy::ATTRIBUTES_CHANGED, RoleProxy::THINGS_DELIVERED;

inline void receive(int command, const Json& json) {
  Message message = fromJson(Schemas::typeName(command, Way::S2C), json);
  MsgCenter::sendNotification(NetEvent<Message>(command), message);
  GameProxys::recvNet({Schemas::moduleOf(command), command, message});
}
inline void receive(int command, const std::string& text) { receive(command, Json::parse(text)); }
inline void receive(int command, const char* text) { receive(command, Json::parse(text)); }

// Attributes of the player as messages list them.
inline Json attributeRecords(const std::vector<AttrInfo>& attributes) {
  Json records = Json::array();
  for (const auto& [id, value] : attributes) records.push_back({{"typeid", id}, {"value", value}});
  return records;
}
// The server tells that these have changed.
inline void changeAttributes(const std::vector<AttrInfo>& changed) {
  receive(ATTRIBUTES_CHANGED, Json{{"diffs", attributeRecords(changed)}});
}
