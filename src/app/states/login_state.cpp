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
  openAtOnce(Modules::LoginModule);
  SDKManager::loadGameComplete();  // the phone takes away its start picture
}

void LoginState::onOtherLoginResp(const OtherLogin& push) {
  auto dropLink = handler([] { NetChannel::onAutoCloseNet(); });  // the player may then connect again
  showMessageBox({.content = push.text(), .onOk = dropLink, .onCancel = dropLink});
}
