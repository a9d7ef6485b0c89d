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
bool isRealNameOffered() {
  int openLevel = ConfigDataManager::find(ConfigData::RealNameConfig, 1).num("openLevel");
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) < openLevel) return false;

  const RunState& run = GameConfig::run();
  if (run.isOpenRealNameVerify) return *run.isOpenRealNameVerify;
  int publisherId = std::max(0, run.platformChanleId);  // without a publisher, the row of 0 counts
  Row publisher = ConfigDataManager::find(ConfigData::ServiceContactConfig, {{"platform", publisherId}});
  if (!publisher) logger::error("当前渠道 ID:{} 无法获取相关数据", publisherId);
  return publisher.num("trueBtnShow") == 1;
}

// All publishers share the customer service of the first row.
Row customerService() { return ConfigDataManager::find(ConfigData::ServiceContactConfig, 1); }

}  // namespace

SettingPanel::SettingPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("setting");
  onTap(find("menu/gameBtn"), &SettingPanel::onGame);
  onTap(find("menu/headBtn"), &SettingPanel::onHead);
  onTap(find("menu/contactBtn"), &SettingPanel::onContact);
  onTap(find("menu/realNameBtn"), &SettingPanel::onRealName);
  onTap(find("menu/helpBtn"), &SettingPanel::onHelp);
  onGuardedTap(find("menu/accountBtn"), &SettingPanel::logOut);
  setText("menu/contactBtn/nameTxt", TextWords::get(1405));  // 联系客服
  exposeToGuide("headBtn", find("menu/headBtn"));
}

void SettingPanel::onShowHandler() {
  constexpr int publisherWithoutAccounts = 22;
  find("menu/realNameBtn")->setVisible(isRealNameOffered());
  find("menu/helpBtn")->setVisible(SDKManager::hasWebPages());
  find("menu/accountBtn")->setVisible(GameConfig::run().platformChanleId != publisherWithoutAccounts);

  Panel& menu = find("menu");
  menu.arrange();
  fitLandscape(menu);
}

// A landscape fills the room between the menu and the foot of the screen.
void SettingPanel::fitLandscape(const Node& menu) {
  constexpr float gap = 16, leastHeight = 110;
  const Node* lastRow = nullptr;
  for (const auto& row : menu.children())
    if (row->isVisible()) lastRow = row.get();

  Node& landscape = find("rest");
  NodeUtils::adaptiveListView(landscape, nullptr, lastRow, gap);
  landscape.setVisible(landscape.height() >= leastHeight);
  landscape.find<Sprite>("scene").coverParent();
}

void SettingPanel::onGame() { module().show<GameSettingPanel>(); }
void SettingPanel::onHead() { GameUi::current().openModule(Modules::HeadAndPendantModule); }
void SettingPanel::onContact() { module().show<ContactPanel>(); }
void SettingPanel::onRealName() { GameUi::current().openModule(Modules::RealNameModule); }
void SettingPanel::onHelp() { SDKManager::showWebHtmlView("html/help.html"); }

// On iPhones, the publisher's kit logs out and then calls the client to do the same.
void SettingPanel::logOut() {
  if (runsOn(Phone::IOS)) return SDKManager::sdkLogOut();
  MsgCenter::sendNotification(AppEvent::GAME_LOGOUT_EVENT);
}

GameSettingPanel::GameSettingPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(1446));  // 游戏设置
}

void GameSettingPanel::onShowHandler() {
  auto settings = SettingProxy::getSettingData();
  fillRows(find("list"), std::vector<SettingConf>(settings.begin(), settings.end()), &GameSettingPanel::drawSetting);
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
  for (Button* button : {&line.on, &line.off}) onGuardedTap(*button, &GameSettingPanel::onSwitch, setting);
}

void GameSettingPanel::onSwitch(const SettingConf& setting) {
  SettingProxy::onSwitchSetting(setting);
  onShowHandler();
}

ContactPanel::ContactPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(1405));  // 联系客服
  onGuardedTap(find("contactBtn"), &ContactPanel::onContact);
}

void ContactPanel::onShowHandler() {
  setText("infoTxt", customerService().text("info"));
  setText("contactBtn", customerService().text("button"));

  constexpr float heightWithButton = 380, heightWithout = 290;
  const bool hasButton = customerService().num("buttonShow") == 1 && SDKManager::hasWebPages();
  find("contactBtn")->setVisible(hasButton);
  getPanelRoot().setSize(getPanelRoot().width(), hasButton ? heightWithButton : heightWithout);
}

void ContactPanel::onContact() {
  std::string url(customerService().text("url"));
  if (customerService().num("gmCenter") == 1) {
    SDKManager::openGMCenter();
  } else if (!url.empty()) {
    SDKManager::showWebHtmlView(url);
  } else {
    say(1432);  // 暂时没有客服联系方式
  }
  hide();
}
