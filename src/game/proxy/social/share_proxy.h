// What players show each other in the chat: reports, heroes, items, places. Whatever is shared comes back from the server
// as a line of the chat. Notices of events come in the same way.
//
//   proxy<ShareProxy>().shareInfoReq({.type = ChatShareType::HERO_TYPE, .shareType = ChatChannel::WORLD, .id = {heroId}});
#pragma once
#include "game/proxy/social/chat_proxy.h"

struct ChatShareData {
  ChatShareType type{};
  ChatChannel shareType{};  // the channel, which the player chooses in the share popup
  Id id = {};               // which thing; for soldiers and items typeId says it instead
  int typeId = 0;
  WorldTile postinfo = {};
  FIELDS(type, shareType, id, typeId, postinfo)
};

class ShareProxy final : public BasicProxy {
 public:
  enum Command { SHARE = 250000 };  // also brings what others share

  ShareProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  bool shareInfoReq(const ChatShareData& data) { return request<SHARE>(data); }
  // The latest share of a thing, whose `name` is ChatShare::shareName; an empty message if there was none.
  Message getShareData(ChatChannel channel, ChatShareType kind, const std::string& name) const;

  // The place that one piece of a notice names. The first piece has position 1; `table` lists the places.
  static std::optional<WorldTile> getPosInfoByContext(std::string_view context, std::string_view table, int position);

 private:
  void onShareInfoResp(const Message& message);
  std::map<std::tuple<ChatChannel, ChatShareType, std::string>, Message> shared_;
  // By the server's clock. What the player has shared before isn't new.
  int64_t loginTime_ = 0;
};
