#include "modules/player/especial_use/especial_use_module.h"

#include "component/screen/node_utils.h"
#include "component/widget/component_utils.h"
#include "component/widget/offer_button.h"
#include "component/widget/social/ui_player_picker.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/given_name.h"
#include "game/module_jump_manager.h"
#include "game/modules/player.h"
#include "game/proxy/events/red_bag_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/say.h"
#include "game/text_words.h"

namespace {

constexpr int kBadName = -9;  // the server refuses the name; the player can correct it

}  // namespace

EspecialGoodsUseModule::EspecialGoodsUseModule() {
  uiLayerName = ModuleLayer::UI_TOP_LAYER;
  isFullScreen = false;
  addPanels<EspecialGoodsUsePanel>();
  needsPayload(Modules::EspecialGoodsUseModule);
}

void EspecialGoodsUseModule::onOpenModule(const ExtraMsg& extraMsg) {
  getPanel<EspecialGoodsUsePanel>().prepare(*extraMsg.get(Modules::EspecialGoodsUseModule));
}

// The answer to a name that was sent before this opening changes nothing: the player may be typing another one.
void EspecialGoodsUsePanel::onFound(const PlayerFound& answer) {
  if (!isOwnAnswer() || answer.rs == kBadName) return;
  close();
  if (answer.rs == 0) ModuleJumpManager::showTile({answer.x, answer.y});
}

void EspecialGoodsUsePanel::onUsed(const EspecialUseAnswer& answer) {
  if (isOwnAnswer() && answer.rs == 0) close();
}

// What each use asks for.
struct EspecialGoodsUsePanel::Way {
  int placeholder, sure;  // texts: in the empty box, and on the button
  NameLength length;
  bool picks;  // the name is a player's, who can be picked; else it is a new one
};

const EspecialGoodsUsePanel::Way& EspecialGoodsUsePanel::way() const {
  static constexpr NameLength any{0, 0, 0};
  static constexpr Way ways[] = {
      {3154, 100, {2, 5, 3156}, false},  // RENAME_LEGION: 请输入名字, 确定, 同盟名字须为2到5个字
      {4010, 100, {2, 5, 219}, false},   // RENAME_ROLE: 请输入新名字, 确定, 名字须为2到5个字
      {4011, 109, {2, 11, 5060}, true},  // FIND_PLAYER: 请输入要寻找的主公, 查找, 名字须为2到11个字
      {4012, 100, any, true},            // CHALLENGE: 请输入对方的名字, 确定
  };
  return ways[std::min(open_.use, EspecialUseOpen::CHALLENGE)];  // a red packet for one player asks for him, too
}

EspecialGoodsUsePanel::EspecialGoodsUsePanel(const PanelPlace& place) : BasicPanel(place) {
  // onSure() tells the player when a name is too long.
  for (EditBox* box : {&nameBox_, &noticeBox_}) box->setMaxLength(PublicNotice::longest);
  noticeBox_.setPlaceholder(TextWords::get(4013));  // 点此书写公告，全服主公都会看到
  nameBox_.onFilledOrEmptied(handler(this, &EspecialGoodsUsePanel::showSure));
  ComponentUtils::editBoxFilterWorld(noticeBox_);

  onHarmlessTap(find("namePage/pickBtn"), &EspecialGoodsUsePanel::onPick);
  for (const char* page : {"namePage", "noticePage"}) {
    Node& cancel = find(std::string(page) + "/cancelBtn");
    onHarmlessTap(cancel, &EspecialGoodsUsePanel::close);
  }

  listen(AppEvent::PROXY_PLAYER_FOUND, &EspecialGoodsUsePanel::onFound);
  listen(AppEvent::PROXY_BAG_ESPECIALUSE, &EspecialGoodsUsePanel::onUsed);
  // Unlike listen(), this hears of the items while the panel is closed, too.
  MsgCenter::addEventListener(AppEvent::PROXY_ITEMINFO_UPDATE, handler(this, &EspecialGoodsUsePanel::onItems));
}

// What the player has written stays until he cancels or an item has been used with it: the server may refuse it, and a
// lost link closes the panel, perhaps before the answer has come.
void EspecialGoodsUsePanel::prepare(const EspecialUseOpen& open) {
  if (open.typeId != open_.typeId) forget();
  open_ = open;
}

void EspecialGoodsUsePanel::noteSent(const std::string& words) {
  sent_ = {open_.typeId, proxy<ItemProxy>().getItemNumByType(open_.typeId), words};
}

// Clears the words when their item is used up. By then the panel has closed, and may be open again for the next item.
void EspecialGoodsUsePanel::onItems() {
  if (proxy<ItemProxy>().getItemNumByType(sent_.typeId) >= sent_.held) return;
  for (EditBox* box : {&nameBox_, &noticeBox_})
    if (StringUtils::trim(box->text()) == StringUtils::trim(sent_.words)) box->setText("");
  sent_ = {};
}

void EspecialGoodsUsePanel::close() {
  forget();
  module().hideSelf();
}

void EspecialGoodsUsePanel::forget() {
  for (EditBox* box : {&nameBox_, &noticeBox_}) box->setText("");
}

std::optional<Offer> EspecialGoodsUsePanel::useOffer(Step step) {
  return Offer{
      .key = {open_.typeId}, .costs = {{GamePowerConfig::Item, open_.typeId, 1}}, .onYes = handler(this, step)};
}

std::optional<Offer> EspecialGoodsUsePanel::sendOffer(int channel) {
  return Offer{.key = {open_.typeId, channel},
               .costs = {{GamePowerConfig::Item, open_.typeId, 1}},
               .onYes = handler(this, &EspecialGoodsUsePanel::onChannel, channel)};
}

void EspecialGoodsUsePanel::onShowHandler() {
  offerOn(find("namePage/sureBtn"), this, &EspecialGoodsUsePanel::useOffer, &EspecialGoodsUsePanel::onSure);
  offerOn(find("noticePage/sureBtn"), this, &EspecialGoodsUsePanel::useOffer, &EspecialGoodsUsePanel::onSendNotice);
  for (int channel : {RedPacketGift::PRIVATE, RedPacketGift::WORLD, RedPacketGift::LEGION})
    offerOn(find("channelPage/toSendBtn_" + std::to_string(channel)), this, &EspecialGoodsUsePanel::sendOffer, channel);

  setTitle(std::string(ConfigDataManager::find(ConfigData::ItemConfig, open_.typeId).text("name")));
  if (open_.use == EspecialUseOpen::RED_PACKET) return showChannels();
  if (open_.use != EspecialUseOpen::BROADCAST) return showNameBox();
  showPage("noticePage");
}

void EspecialGoodsUsePanel::showPage(std::string_view page) {
  for (std::string_view each : {"namePage", "noticePage", "channelPage"}) find(each)->setVisible(each == page);
}

// ---- a name

void EspecialGoodsUsePanel::showNameBox() {
  nameBox_.setPlaceholder(TextWords::get(way().placeholder));
  constexpr float middle = 280, besidePick = 218;
  nameBox_.setX(way().picks ? besidePick : middle);
  find("namePage/pickBtn")->setVisible(way().picks);
  setText("namePage/sureBtn", TextWords::get(way().sure));
  showPage("namePage");
  showSure();
}

void EspecialGoodsUsePanel::showSure() { NodeUtils::setEnable(find("namePage/sureBtn"), nameBox_.isFilled()); }

void EspecialGoodsUsePanel::onPick() {
  module().show<UIPlayerPicker>(PlayerAsk{.onChosen = handler(this, &EspecialGoodsUsePanel::onPicked)});
}

void EspecialGoodsUsePanel::onPicked(const std::vector<std::string>& names) { nameBox_.setText(names.front()); }

void EspecialGoodsUsePanel::onSure() {
  const bool isNew = !way().picks;
  const bool isPacket = open_.use == EspecialUseOpen::RED_PACKET;
  // A new name isn't trimmed: mayBeNamedOrSay() refuses one with spaces.
  const std::string name(isNew ? nameBox_.text() : StringUtils::trim(nameBox_.text()));
  if (name.empty()) return;

  if (isNew && !mayBeNamedOrSay(name, way().length)) return;
  auto [least, most, advice] = way().length;
  if (!isNew && most > 0 && !StringUtils::checkStringSize(name, least, most)) return say(advice);
  const bool isForOther = isPacket || open_.use == EspecialUseOpen::CHALLENGE;
  if (isForOther && name == proxy<RoleProxy>().getRoleName()) return say(4032);  // 不能对自己使用

  auto& items = proxy<ItemProxy>();
  auto send = [&] {
    if (isPacket) return proxy<RedBagProxy>().give({open_.typeId, RedPacketGift::PRIVATE, name});
    if (open_.use == EspecialUseOpen::FIND_PLAYER) return items.findPlayer(open_.typeId, name);
    return items.useEspecialItem(open_.typeId, name);
  };
  if (!send()) return;

  noteSent(name);
  if (isPacket) module().hideSelf();  // no event tells this panel of the answer
}

// ---- a notice

void EspecialGoodsUsePanel::onSendNotice() {
  const std::string notice(StringUtils::trim(noticeBox_.text()));
  if (notice.empty()) return say(40201);  // 请先写下公告内容
  if (!proxy<ItemProxy>().broadcast(open_.typeId, notice)) return;
  noteSent(notice);
  module().hideSelf();  // no event tells this panel of the answer
}

// ---- a red packet

void EspecialGoodsUsePanel::showChannels() {
  Row packet = ConfigDataManager::find(ConfigData::RedPacketConfig, itemEffect(open_.typeId));
  const auto& content = packet.cells<int>("sum");  // kind, id, amount
  constexpr int silver = 524, gold = 525;          // texts
  bool isGold = content.size() == 3 && content[1] == PlayerPowerDefine::POWER_gold;
  // 红包内有{}{}，要发给谁？
  setText("channelPage/infoTxt",
          TextWords::get(391011, content.size() == 3 ? content[2] : 0, TextWords::get(isGold ? gold : silver)));

  for (int channel = RedPacketGift::PRIVATE; channel <= RedPacketGift::LEGION; ++channel)
    find("channelPage/toSendBtn_" + std::to_string(channel))->setVisible(false);

  const auto& channels = packet.cells<int>("type");  // for which this packet can be
  constexpr float edge = 24;
  float width = (getPanelRoot().width() - 2 * edge) / float(std::max<size_t>(1, channels.size()));
  for (size_t i = 0; i < channels.size(); ++i) {
    if (Node* button = getPanelRoot().lookUp("channelPage/toSendBtn_" + std::to_string(channels[i]))) {
      button->setVisible(true);
      button->setX(edge + width * (float(i) + 0.5f));
    }
  }
  showPage("channelPage");
}

void EspecialGoodsUsePanel::onChannel(int channel) {
  if (channel == RedPacketGift::PRIVATE) return showNameBox();
  bool isOutside = channel == RedPacketGift::LEGION && !proxy<RoleProxy>().hasLegion();
  if (isOutside) say(391003);  // 加入同盟后才能发放同盟红包
  if (isOutside || proxy<RedBagProxy>().give({open_.typeId, channel})) close();
}
