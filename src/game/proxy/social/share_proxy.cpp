#include "game/proxy/social/share_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/chat_text.h"
#include "game/game_config.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/say.h"

namespace {

struct ShareAnswer {
  int rs = 0;
  ChatChannel shareType{};
  ChatShareType type{};
  Id id;
  int typeId = 0;
  int noticeId = 0;  // a notice's row in NoticeConfig
  std::optional<ChatInfo> chat;
  FIELDS(rs, shareType, type, id, typeId, noticeId, chat)
};

// The thing's id, for soldiers their type. Items keep the id of the answer, although they are shared by their type.
std::string shareNameOf(const ShareAnswer& answer) {
  return std::to_string(answer.type == ChatShareType::SOLDIRE_TYPE ? uint64_t(answer.typeId) : answer.id.value);
}

}  // namespace

ShareProxy::ShareProxy() {
  // The message itself is kept, which onMessage() couldn't do: whoever opens a shared thing reads it from there.
  (void)SchemaUse<SHARE, Way::S2C, ShareAnswer>::on;  // mentioned here, so that tests check the fields of ShareAnswer
  MsgCenter::addEventListener(NetEvent<Message>(SHARE), handler(this, &ShareProxy::onShareInfoResp));
}

void ShareProxy::initSyncData(const Message&) { loginTime_ = int64_t(GameConfig::run().serverTime); }
void ShareProxy::resetAttr() { shared_.clear(); }

Message ShareProxy::getShareData(ChatChannel channel, ChatShareType kind, const std::string& name) const {
  const Message* latest = lookUp(shared_, {channel, kind, name});
  return latest ? *latest : Message();
}

void ShareProxy::onShareInfoResp(const Message& message) {
  auto answer = message.as<ShareAnswer>();
  if (answer.rs != 0) return;
  std::string name = shareNameOf(answer);
  // Places have no id by which they could be found again.
  if (answer.type != ChatShareType::RESOURCE_TYPE) shared_[{answer.shareType, answer.type, name}] = message;
  if (!answer.chat) return;

  ChatInfo& chat = *answer.chat;
  const bool isNew = chat.time >= loginTime_;  // after a login the server repeats what the player has shared before
  const bool isCallForMembers = answer.type == ChatShareType::RECRUIT_TYPE;  // LegionProxy says that it was sent

  chat.share = ChatShare{answer.type, name, message};
  if (answer.type == ChatShareType::GMNOTIFIER_TYPE) {
    Row notice = ConfigDataManager::find(ConfigData::NoticeConfig, answer.noticeId);
    int uiType = notice.num("uiType", 0);  // the activity that the notice is about; 0: it is about none
    bool isOver = uiType != 0 && !proxy<LimitedActivityProxy>().getLimitActivityDataByUitype(uiType);
    if (!notice || isOver) return;
    if (uiType == 0)
      chat.share->posInfo = getPosInfoByContext(chat.context, notice.text("configName", ""), notice.num("testNum", 0));
  } else if (isNew && !isCallForMembers && chat.name == proxy<RoleProxy>().getRoleName()) {
    say(280174);  // 分享成功
  }

  proxy<ChatProxy>().addChats({chat});
}

std::optional<WorldTile> ShareProxy::getPosInfoByContext(std::string_view context, std::string_view table,
                                                         int position) {
  std::string_view column;
  if (table == "TownWarConfig") column = "stateName";
  if (table == "EmperorWarConfig") column = "cityName";
  if (column.empty()) return {};

  RichLine pieces = ChatText::getNoticeParams(context);
  if (position < 1 || size_t(position) > pieces.size()) return {};

  Row place = ConfigDataManager::table(table).find({{column, pieces[size_t(position) - 1].text}});
  if (!place || !place.has("dataX")) return {};
  return WorldTile{place.num("dataX"), place.num("dataY")};
}
