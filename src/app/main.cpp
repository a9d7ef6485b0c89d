#include "platform/core/log.h"
#include "platform/scene/action.h"
#include "platform/scene/director.h"
#include "platform/scene/screen.h"
#include "platform/scene/text.h"

// Until the client's own screens stand, its title.
static std::shared_ptr<Node> titleScene() {
  auto scene = std::make_shared<Node>();
  Text& title = scene->add<Text>("三国", 96, Text::brush);
  title.setAnchor(0.5f, 0.5f), title.setPosition(Screen::visible().width / 2, 560);
  title.setColor(color(0xfff1cf)), title.setOutline(color(0x7b2415), 4);
  title.setOpacity(0), title.run(act::fadeIn(1.5f));
  return scene;
}

int main() {
  if (std::string reason = Director::open("三国"); !reason.empty()) {
    logger::fatal("窗口无法打开：{}", reason);
    return 1;
  }
  Director::runScene(titleScene());
  Director::loop();
  Director::close();
}
