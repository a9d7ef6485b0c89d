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
void EspecialGoodsUsePanel::onPlayerFound(const PlayerFound& answer) {
  if (!isOwnAnswer() || answer.rs == kBadName) return;
  close();
  if (answer.rs == 0) ModuleJumpManager::showTile({answer.x, answer.y});
}

void EspecialGoodsUsePanel::onUsed(const EspecialUseAnswer& answer) {
  if (isOwnAnswer() && answer.rs == 0) close();
}

// How each use asks for a name.
struct EspecialGoodsUsePanel::NamePrompt {
  int placeholderText, buttonText;
  NameLength length;
  bool isPlayerName;  // the name of a player, who can be picked; else a new name
};

const EspecialGoodsUsePanel::NamePrompt& EspecialGoodsUsePanel::namePrompt() const {
  static constexpr NameLength anyLength{0, 0, 0};
  static constexpr NamePrompt prompts[] = {
      {3154, 100, {2, 5, 3156}, false},  // RENAME_LEGION: 请输入名字, 确定, 同盟名字须为2到5个字
      {4010, 100, {2, 5, 219}, false},   // RENAME_ROLE: 请输入新名字, 确定, 名字须为2到5个字
      {4011, 109, {2, 11, 5060}, true},  // FIND_PLAYER: 请输入要寻找的主公, 查找, 名字须为2到11个字
      {4012, 100, anyLength, true},      // CHALLENGE: 请输入对方的名字, 确定
  };
  // A red packet for one player asks for his name as a challenge does.
  return prompts[std::min(item_.use, EspecialUseOpen::CHALLENGE)];
}

EspecialGoodsUsePanel::EspecialGoodsUsePanel(const PanelPlace& place) : BasicPanel(place) {
  // The box for a name takes too long ones, too: useWithName() tells the player when a name is too long.
  for (EditBox* box : {&nameBox_, &noticeBox_}) box->setMaxLength(PublicNotice::longest);
  noticeBox_.setPlaceholder(TextWords::get(4013));  // 点此书写公告，全服主公都会看到
  nameBox_.onFilledOrEmptied(handler(this, &EspecialGoodsUsePanel::updateSureBtn));
  ComponentUtils::editBoxFilterWorld(noticeBox_);

  onTap(find("namePage/pickBtn"), &EspecialGoodsUsePanel::openPlayerPicker);
  for (const char* page : {"namePage", "noticePage"}) {
    Node& cancel = find(std::string(page) + "/cancelBtn");
    onTap(cancel, &EspecialGoodsUsePanel::close);
  }

  listen(AppEvent::PROXY_PLAYER_FOUND, &EspecialGoodsUsePanel::onPlayerFound);
  listen(AppEvent::PROXY_BAG_ESPECIALUSE, &EspecialGoodsUsePanel::onUsed);
  // Unlike listen(), this hears of the items while the panel is closed, too.
  MsgCenter::addEventListener(AppEvent::PROXY_ITEMINFO_UPDATE, handler(this, &EspecialGoodsUsePanel::onItemsChanged));
}

// What the player has written stays until he cancels or an item has been used with it: the server may refuse it, and a
// lost link closes the panel, perhaps before the answer has come.
void EspecialGoodsUsePanel::prepare(const EspecialUseOpen& item) {
  if (item.typeId != item_.typeId) emptyBoxes();
  item_ = item;
}

void EspecialGoodsUsePanel::rememberSent(const std::string& words) {
  sent_ = {item_.typeId, proxy<ItemProxy>().getItemNumByType(item_.typeId), words};
}

// Clears the words when their item is used up. By then the panel has closed, and may be open again for the next item.
void EspecialGoodsUsePanel::onItemsChanged() {
  if (proxy<ItemProxy>().getItemNumByType(sent_.typeId) >= sent_.countBefore) return;
  for (EditBox* box : {&nameBox_, &noticeBox_})
    if (StringUtils::trim(box->text()) == StringUtils::trim(sent_.words)) box->setText("");
  sent_ = {};
}

void EspecialGoodsUsePanel::close() {
  emptyBoxes();
  module().hideSelf();
}

void EspecialGoodsUsePanel::emptyBoxes() {
  for (EditBox* box : {&nameBox_, &noticeBox_}) box->setText("");
}

std::optional<Offer> EspecialGoodsUsePanel::useOffer(SendStep send) {
  return Offer{
      .key = {item_.typeId}, .costs = {{GamePowerConfig::Item, item_.typeId, 1}}, .onYes = handler(this, send)};
}

std::optional<Offer> EspecialGoodsUsePanel::sendPacketOffer(int channel) {
  return Offer{.key = {item_.typeId, channel},
               .costs = {{GamePowerConfig::Item, item_.typeId, 1}},
               .onYes = handler(this, &EspecialGoodsUsePanel::onChannel, channel)};
}

void EspecialGoodsUsePanel::onShowHandler() {
  offerOn(find("namePage/sureBtn"), this, &EspecialGoodsUsePanel::useOffer, &EspecialGoodsUsePanel::useWithName);
  offerOn(find("noticePage/sureBtn"), this, &EspecialGoodsUsePanel::useOffer, &EspecialGoodsUsePanel::sendNotice);
  for (int channel : {RedPacketGift::PRIVATE, RedPacketGift::WORLD, RedPacketGift::LEGION}) {
    Node& button = find("channelPage/toSendBtn_" + std::to_string(channel));
    offerOn(button, this, &EspecialGoodsUsePanel::sendPacketOffer, channel);
  }

  setTitle(std::string(ConfigDataManager::find(ConfigData::ItemConfig, item_.typeId).text("name")));
  if (item_.use == EspecialUseOpen::RED_PACKET) return showChannels();
  if (item_.use != EspecialUseOpen::BROADCAST) return showNameBox();
  showPage("noticePage");
}

void EspecialGoodsUsePanel::showPage(std::string_view page) {
  for (std::string_view each : {"namePage", "noticePage", "channelPage"}) find(each)->setVisible(each == page);
}

// ---- a name

void EspecialGoodsUsePanel::showNameBox() {
  nameBox_.setPlaceholder(TextWords::get(namePrompt().placeholderText));
  constexpr float middle = 280, besidePick = 218;
  nameBox_.setX(namePrompt().isPlayerName ? besidePick : middle);
  find("namePage/pickBtn")->setVisible(namePrompt().isPlayerName);
  setText("namePage/sureBtn", TextWords::get(namePrompt().buttonText));
  showPage("namePage");
  updateSureBtn();
}

void EspecialGoodsUsePanel::updateSureBtn() { NodeUtils::setEnable(find("namePage/sureBtn"), nameBox_.isFilled()); }

void EspecialGoodsUsePanel::openPlayerPicker() {
  module().show<UIPlayerPicker>(PlayerChoice{.onChosen = handler(this, &EspecialGoodsUsePanel::onPlayerPicked)});
}

void EspecialGoodsUsePanel::onPlayerPicked(const std::vector<std::string>& names) { nameBox_.setText(names.front()); }

void EspecialGoodsUsePanel::useWithName() {
  const bool isNew = !namePrompt().isPlayerName;
  const bool isPacket = item_.use == EspecialUseOpen::RED_PACKET;
  // A new name isn't trimmed: mayBeNamedOrSay() refuses one with spaces.
  const std::string name(isNew ? nameBox_.text() : StringUtils::trim(nameBox_.text()));
  if (name.empty()) return;

  if (isNew && !mayBeNamedOrSay(name, namePrompt().length)) return;
  auto [least, most, adviceText] = namePrompt().length;
  if (!isNew && most > 0 && !StringUtils::checkStringSize(name, least, most)) return say(adviceText);
  const bool mustBeOther = isPacket || item_.use == EspecialUseOpen::CHALLENGE;
  if (mustBeOther && name == proxy<RoleProxy>().getRoleName()) return say(4032);  // 不能对自己使用

  auto& items = proxy<ItemProxy>();
  auto send = [&] {
    if (isPacket) return proxy<RedBagProxy>().give({item_.typeId, RedPacketGift::PRIVATE, name});
    if (item_.use == EspecialUseOpen::FIND_PLAYER) return items.findPlayer(item_.typeId, name);
    return items.useEspecialItem(item_.typeId, name);
  };
  const bool isSent = send();
  if (!isSent) return;

  rememberSent(name);
  if (isPacket) module().hideSelf();  // no event tells this panel of the answer
}

// ---- a notice

void EspecialGoodsUsePanel::sendNotice() {
  const std::string notice(StringUtils::trim(noticeBox_.text()));
  if (notice.empty()) return say(40201);  // 请先写下公告内容
  const bool isSent = proxy<ItemProxy>().broadcast(item_.typeId, notice);
  if (!isSent) return;

  rememberSent(notice);
  module().hideSelf();  // no event tells this panel of the answer
}

// ---- a red packet

void EspecialGoodsUsePanel::showChannels() {
  Row packet = ConfigDataManager::find(ConfigData::RedPacketConfig, itemEffect(item_.typeId));
  const auto& content = packet.cells<int>("sum");  // kind, id, amount
  const bool hasContent = content.size() == 3;
  const bool isGold = hasContent && content[1] == PlayerPowerDefine::POWER_gold;
  const int amount = hasContent ? content[2] : 0;
  const std::string currency = TextWords::get(isGold ? 525 : 524);           // 元宝 / 银两
  setText("channelPage/infoTxt", TextWords::get(391011, amount, currency));  // 红包内有{}{}，要发给谁？

  for (int channel = RedPacketGift::PRIVATE; channel <= RedPacketGift::LEGION; ++channel)
    find("channelPage/toSendBtn_" + std::to_string(channel))->setVisible(false);

  const auto& channels = packet.cells<int>("type");  // those that this packet can be sent to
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
  if (channel == RedPacketGift::LEGION && !proxy<RoleProxy>().hasLegion()) {
    say(391003);  // 加入同盟后才能发放同盟红包
    return close();
  }
  const bool isSent = proxy<RedBagProxy>().give({item_.typeId, channel});
  if (isSent) close();
}
