#include "app/states/login_state.h"

#include "game/audio_manager.h"
#include "game/modules/start.h"
#include "game/net_channel.h"
#include "game/sdk_manager.h"
#include "modules/start/login/login_module.h"

void LoginState::registerModules(ModuleRegistry& modules) { modules.add<LoginModule>(Modules::LoginModule); }

void LoginState::initialize() {
  AudioManager::playMusic("BGM_login");
  MsgCenter::addEventListener(AppEvent::PROXY_SYSTEM_OTHERLOGIN, handler(this, &LoginState::onOtherLoginResp));
  openModule(ModuleOpenMsg{.moduleName = Modules::LoginModule, .isPerLoad = true});
  SDKManager::loadGameComplete();
}

void LoginState::onOtherLoginResp(const OtherLogin& push) {
  auto close = handler([] { NetChannel::onAutoCloseNet(); });
  showMessageBox({.content = push.text(), .onOk = close, .onCancel = close});
}
