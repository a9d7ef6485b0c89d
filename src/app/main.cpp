#include "app/game.h"
#include "local_server/game_server.h"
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

struct Options {
  bool localServer = false;  // --local-server: the home city's rules within the client answer, too
};
Options read(const std::vector<std::string>& arguments) {
  Options options;
  for (const std::string& argument : arguments)
    if (argument == "--local-server") options.localServer = true;
  return options;
}

int main(int count, char** arguments) {
  const Options options = read({arguments + 1, arguments + count});
  if (std::string reason = Director::open("三国"); !reason.empty()) {
    logger::fatal("窗口无法打开：{}", reason);
    return 1;
  }
  Desktop desktop;
  PhoneBridge::setCurrent(&desktop);
  GameServer local;
  if (options.localServer) LocalServer::setCurrent(&local);
  Game::run();
  Director::close();
}
