#include "component/screen/panel_frame.h"

#include "component/screen/basic_module.h"
#include "component/screen/texture_manager.h"
#include "game/module_jump_manager.h"
#include "game/modules/player.h"
#include "game/sdk_manager.h"
#include "game/way_home.h"
#include "platform/core/log.h"
#include "platform/scene/action.h"
#include "platform/scene/button.h"
#include "platform/scene/effect.h"
#include "platform/scene/screen.h"

namespace {

const char* groundPicture(ModulePanelBgType type) {
  using enum ModulePanelBgType;
  switch (type) {
    case WHITE:
      return "bg/ui/Bg_teamset.pvr.ccz";
    case LOTTERY:
    case ACTIVITY:
      return "bg/newGuiBg/BgPanelActivity.jpg";
    case BATTLE:
      return "bg/worldBoss/bg.jpg";
    case GOSSIP:
      return "bg/consigliere/gossip.jpg";
    case ROOM:
      return "bg/consigliere/room.jpg";
    case TEAM:
      return "bg/team/teamSetBg.jpg";
    case BIGSTATION:
      return "bg/bigStation/bg.jpg";
    case PUBNOR:
      return "bg/pub/pubBg.pvr.ccz";
    case MARTIALTEACH:
      return "bg/martialTeach/bg.jpg";
    case COOKINGWINE:
      return "bg/cookingwine/bg.jpg";
    case CELESTIALSOLDIER:
      return "bg/celesrtialSolider/bg.jpg";
    case WARLORDS:
      return "bg/warlords/bg1.jpg";
    case RICHPOWERFULVILLAGE:
      return "bg/richPowerfulVillage/richPowerfulVillage.jpg";
    case LORDCITY:
      return "bg/lordCity/bg.jpg";
    default:
      return "bg/newGuiBg/BgPanel.pvr.ccz";
  }
}

constexpr auto kPlayerHelp = "html/help_player.html";  // on the player's page, this help's button opens the settings
constexpr float kBattleSpeed = 50;                     // units a second, of the ground that moves

void showButton(Node& button, const Taps::Call& onTap) {
  button.setVisible(true);
  Taps::wire(button, onTap, {.isHarmless = true});
}

}  // namespace

bool PanelFrame::isIn(const Node& layout) { return layout.lookUp("top/closeBtn"); }

PanelFrame::PanelFrame(Node& layout, const Taps::Call& onClose)
    : layout_(layout), closeBtn_(layout.find("top/closeBtn")) {
  Taps::wire(closeBtn_, onClose, {.isHarmless = true});
}

void PanelFrame::setTitle(const std::string& title) {
  Text& name = layout_.find("top/plate/name");
  Node& image = layout_.find("top/plate/titleImg");

  name.setText(title);
  name.setX(name.parent()->width() / 2);
  name.setVisible(true);
  image.setVisible(false);
}

void PanelFrame::setTitleImg(const std::string& name, const std::string& after) {
  Text& text = layout_.find("top/plate/name");
  Sprite& image = layout_.find("top/plate/titleImg");
  TextureManager::updateImageView(image, "images/titleIcon/" + name + ".png");
  text.setText(after);
  text.setVisible(!after.empty());
  image.setVisible(true);

  float left = (image.parent()->width() - image.width() - text.width()) / 2;
  image.setX(left + image.width() / 2);
  text.setX(left + image.width() + text.width() / 2);
}

void PanelFrame::setBgType(ModulePanelBgType type) {
  Sprite& ground = layout_.find("ground");
  ground.stopActions();
  ground.setX(Screen::canvas.width / 2);
  if (Node* next = ground.child("next")) next->removeFromParent();

  Effect& air = ground.find("air");
  air.setPlaying(type == ModulePanelBgType::NONE);
  ground.setTint(type == ModulePanelBgType::BLACKFULL ? Color{40, 32, 26} : Color{});
  TextureManager::updateImageViewFile(ground, groundPicture(type));
  ground.cover(Screen::layoutSize());
  if (type != ModulePanelBgType::BATTLE) return;

  float width = ground.width();
  // Every other copy is mirrored, so that they meet without a seam.
  auto mirrored = ground.clone();
  auto last = ground.clone();
  Node& next = ground.add<Node>();
  next.setName("next");
  mirrored->setScale(-1, 1);
  mirrored->setPosition(width * 1.5f, ground.height() / 2);
  last->setPosition(width * 2.5f, ground.height() / 2);
  next.addChild(mirrored);
  next.addChild(last);

  const Vec2 twoCopies{2 * width, 0};
  auto moveLeft = act::moveBy(twoCopies.x / kBattleSpeed, twoCopies * -1);
  auto jumpBack = act::moveBy(0, twoCopies);
  ground.run(act::forever(act::sequence(std::move(moveLeft), std::move(jumpBack))));
}

void PanelFrame::setHtmlStr(const std::string& page) {
  setHelpHandle(handler(this, &PanelFrame::onHelpTouch));
  Button& help = layout_.find("top/helpBtn");
  help.setVisible(page == kPlayerHelp || (!page.empty() && SDKManager::hasWebPages()));
  if (page == kPlayerHelp) TextureManager::updateButtonNormal(help, "images/ui/settings");
  htmlStr_ = page;
}

void PanelFrame::setHelpHandle(const Taps::Call& onHelp) { showButton(layout_.find("top/helpBtn"), onHelp); }

void PanelFrame::onHelpTouch() {
  if (htmlStr_ == kPlayerHelp) {
    ModuleJumpManager::jump(Modules::SettingModule, "SettingPanel");
  } else {
    SDKManager::showWebHtmlView(htmlStr_);
  }
}

void PanelFrame::setCommentHandle(const Taps::Call& onComment) {
  showButton(layout_.find("top/commentBtn"), onComment);
}

void PanelFrame::setCommentVisible(bool on) { layout_.find("top/commentBtn")->setVisible(on); }

void PanelFrame::setCloseMultiBtn() {
  showButton(layout_.find("top/closeMultiBtn"), handler(this, &PanelFrame::onCloseMultiBtn));
}

void PanelFrame::onCloseMultiBtn() {
  logger::info("关闭其他模块，只保留基础模块");
  for (const std::string& name : GameUi::current().getShowModuleNameList()) {
    if (isHome(name)) continue;
    BasicModule* module = BasicModule::getModule(name);
    BasicPanel* main = module ? module->getMainPanel() : nullptr;
    if (main) main->onClosePanelHandler();
  }
}
