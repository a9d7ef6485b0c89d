#include "app/game.h"
#include "platform/core/log.h"
#include "platform/core/phone_bridge.h"
#include "platform/scene/director.h"

// Of what a phone's own side does, a desktop can close the window.
struct Desktop final : PhoneBridge {
  std::optional<bool> call(const char* method, const Argument&) override {
    if (std::string_view(method) == "exitApp") Director::quit();
    return {};
  }
};

int main() {
  if (std::string reason = Director::open("三国"); !reason.empty()) {
    logger::fatal("窗口无法打开：{}", reason);
    return 1;
  }
  Desktop desktop;
  PhoneBridge::setCurrent(&desktop);
  Game::run();
  Director::close();
}
