#include "app/states/login_state.h"

#include "game/audio_manager.h"
#include "game/modules.h"
#include "game/net_channel.h"
#include "game/text_words.h"
#include "modules/login/login_module.h"

void LoginState::registerModules(ModuleRegistry& modules) { modules.add<LoginModule>(Modules::LoginModule); }

void LoginState::initialize() {
  AudioManager::playMusic("BGM_login");
  MsgCenter::addEventListener(AppEvent::PROXY_SYSTEM_OTHERLOGIN, handler(this, &LoginState::onOtherLoginResp));
  openModule({.moduleName = std::string(Modules::LoginModule.name), .isPerLoad = true});
}

void LoginState::onOtherLoginResp(const OtherLogin& push) {
  auto close = handler([] { NetChannel::onAutoCloseNet(); });
  showMessageBox({.content = push.reason.empty() ? TextWords::get(10 + push.rs) : push.reason,
                  .onOk = close,
                  .onCancel = close});
}
