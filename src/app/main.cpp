#include "app/game.h"
#include "platform/core/log.h"
#include "platform/scene/director.h"

int main() {
  if (std::string reason = Director::open("三国"); !reason.empty()) {
    logger::fatal("窗口无法打开：{}", reason);
    return 1;
  }
  Game::run();
  Director::close();
}
