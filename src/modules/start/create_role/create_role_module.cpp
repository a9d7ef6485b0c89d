#include "modules/start/create_role/create_role_module.h"

#include "component/screen/effects.h"
#include "component/widget/component_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/timer_manager.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/guide_manager.h"
#include "game/modules/guide.h"
#include "game/modules/world.h"
#include "game/net_channel.h"
#include "game/player_power_define.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/start/system_proxy.h"
#include "game/say.h"
#include "game/sdk_manager.h"
#include "game/statistics_log.h"
#include "game/text_words.h"
#include "platform/core/chance.h"

namespace {

std::string draw(std::string_view list) {
  auto names = ConfigDataManager::filter(ConfigData::NameLibrary, {{"list", list}});
  if (names.empty()) return {};
  return std::string(names[size_t(Chance::pick(0, int(names.size()) - 1))].text("name"));
}
std::string getRandomFullName(int sex) {
  return sex == 1 ? draw("manSurname") + draw("manName") : draw("womanSurname") + draw("womanName");
}

}  // namespace

CreateRolePanel::CreateRolePanel(const PanelPlace& place) : BasicPanel(place) {
  for (int i = 0; i < int(cards.size()); ++i) onTap(cards[size_t(i)].root, &CreateRolePanel::onSelectSex, i + 1);
  Button& create = find("createBtn");
  onTap(create, &CreateRolePanel::onCreateBtnTouch);
  onTap(dice, &CreateRolePanel::reSetRandomName);
  publish("createBtn", create);
  name.setPlaceholder(TextWords::get(203));
  ComponentUtils::editBoxFilterWorld(name);
  suggestName();
}
void CreateRolePanel::suggestName() { name.setText(suggested = getRandomFullName(sex)); }

void CreateRolePanel::onSelectSex(int to) {
  sex = to;
  for (int i = 0; i < int(cards.size()); ++i) {
    cards[size_t(i)].selected.setVisible(i + 1 == sex);
    cards[size_t(i)].other.setVisible(i + 1 != sex);
  }
  if (name.text() == suggested) suggestName();  // a man's name is none for a woman; his own choice stays
}

// The die rolls through some names before it rests.
void CreateRolePanel::reSetRandomName() {
  constexpr int rolls = 5, pause = 90;  // ms
  throws = rolls;
  dice.setVisible(false);
  Effects::play("rbg-shazi", *dice.parent(), {.once = true}).setPosition(dice.position());
  TimerManager::add(pause, handler(this, &CreateRolePanel::setRandomName), rolls);
}
void CreateRolePanel::setRandomName() {
  suggestName();
  if (--throws == 0) dice.setVisible(true);
}

void CreateRolePanel::onCreateBtnTouch() {
  if (name.text().empty()) return say(204);
  if (!StringUtils::checkStringValid(name.text())) return say(205);
  if (!StringUtils::checkStringSize(name.text())) return say(219);
  module<CreateRoleModule>().onCreateRoleReq(sex, name.text());
}

CreateRoleModule::CreateRoleModule() {
  uiLayerName = ModuleLayer::UI_POP_LAYER;
  hideRemoveEvent = false;  // the login after a lost link closes it before it hears of that
  panels<CreateRolePanel>();
  NetChannel::listen<20008>(this, &CreateRoleModule::onCreateRoleResp);
  listen(AppEvent::PROXY_GET_ROLE_INFO, &CreateRoleModule::onLogin);
}

void CreateRoleModule::onOpenModule(const ExtraMsg&) {
  setLocalZOrder(1000);
  GameUi::current().openModule(ModuleOpenMsg{.moduleName = std::string(Modules::MapModule.name), .isPerLoad = true});
}

void CreateRoleModule::onCreateRoleReq(int sex, const std::string& name) {
  isAsked_ |= proxy<SystemProxy>().createRole(sex, name);
}

void CreateRoleModule::onCreateRoleResp(const Answer& answer) {
  isAsked_ = false;
  if (answer.rs != 0) return;  // the player was told why, and may choose another name
  RunState& run = GameConfig::run();
  run.roleCreateTime = answer.roleCreateTime;
  run.actorName = answer.name;
  begin();
}
// The answer was lost with the link, but not the role.
void CreateRoleModule::onLogin() {
  if (std::exchange(isAsked_, false) && !proxy<RoleProxy>().getRoleName().empty()) begin();
}

void CreateRoleModule::begin() {
  MRTLog::finishCreate();
  proxy<RedPointProxy>().setFirst(true);
  SDKManager::sendExtendDataRoleCreate(proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold));
  GameUi::current().openModule(Modules::DramaModule);
  GuideManager::trigger(GuideManager::EndGuideId);
  finalizeSelf();
}
