#include "modules/player/setting/setting_module.h"

#include "component/screen/node_utils.h"
#include "framework/app_event.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/game_config.h"
#include "game/modules/player.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/sdk_manager.h"
#include "platform/core/log.h"
#include "platform/core/phone_bridge.h"
#include "platform/scene/panel.h"
#include "platform/scene/sprite.h"

namespace {

// Until the server has told whether it asks for real names, the publisher's row decides.
bool showsRealName() {
  int openLevel = ConfigDataManager::find(ConfigData::RealNameConfig, 1).num("openLevel");
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) < openLevel) return false;

  const RunState& run = GameConfig::run();
  if (run.isOpenRealNameVerify) return *run.isOpenRealNameVerify;
  int channel = std::max(0, run.platformChanleId);  // without a publisher, the row of 0 counts
  Row publisher = ConfigDataManager::find(ConfigData::ServiceContactConfig, {{"platform", channel}});
  if (!publisher) logger::error("当前渠道 ID:{} 无法获取相关数据", channel);
  return publisher.num("trueBtnShow") == 1;
}

// All publishers share one customer service.
Row contact() { return ConfigDataManager::find(ConfigData::ServiceContactConfig, 1); }

}  // namespace

SettingPanel::SettingPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("setting");
  onHarmlessTap(find("menu/gameBtn"), &SettingPanel::onGame);
  onHarmlessTap(find("menu/headBtn"), &SettingPanel::onHead);
  onHarmlessTap(find("menu/contactBtn"), &SettingPanel::onContact);
  onHarmlessTap(find("menu/realNameBtn"), &SettingPanel::onRealName);
  onHarmlessTap(find("menu/helpBtn"), &SettingPanel::onHelp);
  onTap(find("menu/accountBtn"), &SettingPanel::onAccount);
  setText("menu/contactBtn/nameTxt", TextWords::get(1405));  // 联系客服
  exposeToGuide("headBtn", find("menu/headBtn"));
}

void SettingPanel::onShowHandler() {
  constexpr int withoutAccounts = 22;  // a publisher without accounts
  find("menu/realNameBtn")->setVisible(showsRealName());
  find("menu/helpBtn")->setVisible(SDKManager::hasWebPages());
  find("menu/accountBtn")->setVisible(GameConfig::run().platformChanleId != withoutAccounts);

  Panel& menu = find("menu");
  menu.arrange();
  fillRest(menu);
}

// A landscape fills the room between the menu and the foot of the screen.
void SettingPanel::fillRest(const Node& menu) {
  constexpr float gap = 16, leastHeight = 110;
  const Node* last = nullptr;
  for (const auto& row : menu.children())
    if (row->isVisible()) last = row.get();
  Node& rest = find("rest");
  NodeUtils::adaptiveListView(rest, nullptr, last, gap);
  rest.setVisible(rest.height() >= leastHeight);
  rest.find<Sprite>("scene").coverParent();
}

void SettingPanel::onGame() { module().show<GameSettingPanel>(); }
void SettingPanel::onHead() { GameUi::current().openModule(Modules::HeadAndPendantModule); }
void SettingPanel::onContact() { module().show<ContactPanel>(); }
void SettingPanel::onRealName() { GameUi::current().openModule(Modules::RealNameModule); }
void SettingPanel::onHelp() { SDKManager::showWebHtmlView("html/help.html"); }

// On iPhones the publisher's kit logs out, and then tells the client.
void SettingPanel::onAccount() {
  if (PhoneBridge::current().phone() == Phone::IOS) return SDKManager::sdkLogOut();
  MsgCenter::sendNotification(AppEvent::GAME_LOGOUT_EVENT);
}

GameSettingPanel::GameSettingPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(1446));  // 游戏设置
}

void GameSettingPanel::onShowHandler() {
  auto all = SettingProxy::getSettingData();
  fillRows(find("list"), std::vector<SettingConf>(all.begin(), all.end()), &GameSettingPanel::drawSetting);
}

void GameSettingPanel::drawSetting(Line& line, const SettingConf& setting) {
  bool isOn = SettingProxy::getLocalStatusByKey(setting.key);
  line.name.setText(TextWords::get(setting.name));
  line.state.setText(TextWords::get(isOn ? 1406 : 1407));  // 开 / 关
  line.state.setColor(isOn ? ColorUtils::wordGoodColor : ColorUtils::wordBadColor);

  line.on.setText(TextWords::get(1410));   // 开启
  line.off.setText(TextWords::get(1411));  // 关闭
  line.on.setVisible(!isOn);
  line.off.setVisible(isOn);
  for (Button* button : {&line.on, &line.off}) onTap(*button, &GameSettingPanel::onSwitch, setting);
}

void GameSettingPanel::onSwitch(const SettingConf& setting) {
  SettingProxy::onSwitchSetting(setting);
  onShowHandler();
}

ContactPanel::ContactPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(1405));  // 联系客服
  onTap(find("contactBtn"), &ContactPanel::onContact);
}

void ContactPanel::onShowHandler() {
  setText("infoTxt", contact().text("info"));
  setText("contactBtn", contact().text("button"));

  constexpr float heightWithButton = 380, heightWithout = 290;
  const bool isOffered = contact().num("buttonShow") == 1 && SDKManager::hasWebPages();
  find("contactBtn")->setVisible(isOffered);
  getPanelRoot().setSize(getPanelRoot().width(), isOffered ? heightWithButton : heightWithout);
}

void ContactPanel::onContact() {
  std::string url(contact().text("url"));
  if (contact().num("gmCenter") == 1) {
    SDKManager::openGMCenter();
  } else if (!url.empty()) {
    SDKManager::showWebHtmlView(url);
  } else {
    say(1432);  // 暂时没有客服联系方式
  }
  hide();
}
