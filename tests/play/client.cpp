#include "play/client.h"

#include "app/game.h"
#include "app/states/scene_state.h"
#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "debug/developer_tools.h"
#include "platform/core/per_run.h"
#include "platform/scene/director.h"
#include "server/stand_in_server.h"
#include "support/reading_check.h"

namespace {

DebugTools tools;
std::unique_ptr<Game> game;
StandInServer* server = nullptr;

void startGame() {
  server->useByClient();
  game = std::make_unique<Game>(&tools);
}

constexpr ModuleLayer popupLayers[] = {ModuleLayer::TOP_LAYER, ModuleLayer::UI_POP_LAYER, ModuleLayer::UI_TOP_LAYER};

std::vector<BasicModule*> openModules() {
  std::vector<BasicModule*> modules;
  if (auto* state = dynamic_cast<GameBaseState*>(&GameUi::current()))
    for (const std::string& name : state->getShowModuleNameList())
      if (BasicModule* module = state->getModule(name); module && module->isVisible()) modules.push_back(module);
  return modules;
}
std::vector<BasicPanel*> panelsInFront() {  // the foremost one first
  std::vector<BasicPanel*> panels;
  for (BasicModule* module : openModules())
    for (BasicPanel* panel : module->builtPanels())
      if (panel->isVisible() && module->getRoot().isVisible()) panels.insert(panels.begin(), panel);
  return panels;
}

}  // namespace

void Client::start(Size frame, StandInServer& by) {
  if (std::string reason = Director::open("play", int(frame.width), int(frame.height)); !reason.empty())
    throw Failed{"a window", reason};
  server = &by;
  startGame();
}
void Client::startAgain() {
  if (!game || !game->isReload()) return;
  game.reset();
  Game::endServices();
  startGame();
}
bool Client::isAt(GameStates stage) {
  auto* state = dynamic_cast<GameBaseState*>(&GameUi::current());
  if (!state || state->getState() != stage) return false;
  return stage != GameStates::Scene || static_cast<SceneState*>(state)->isInScene();
}
void Client::stop() {
  game.reset();
  endRun();
  Director::close();
}

BasicPanel* Client::panel(const std::string& name) {
  for (BasicPanel* panel : panelsInFront())
    if (panel->getName() == name) return panel;
  return nullptr;
}
std::vector<std::pair<std::string, std::string>> Client::unreadable() {
  std::vector<std::pair<std::string, std::string>> all;
  auto read = [&all](const Node& root) {
    for (const ReadingCheck::Wrong& wrong : ReadingCheck::of(root)) all.emplace_back(wrong.what, wrong.text);
  };
  for (BasicPanel* panel : panelsInFront()) read(panel->getPanelRoot());
  if (auto* state = dynamic_cast<GameBaseState*>(&GameUi::current()))
    for (ModuleLayer layer : popupLayers)
      for (auto& stage : state->getGameLayer().getLayer(layer).children())
        if (Node* popup = stage->child(stage->name()); popup && stage->isVisible()) read(*popup);
  return all;
}
std::vector<std::string> Client::popups() {
  std::vector<std::string> names;
  auto* state = dynamic_cast<GameBaseState*>(&GameUi::current());
  for (int layer = 0; state && layer <= int(ModuleLayer::WARN_LAYER); ++layer)
    for (auto& stage : state->getGameLayer().getLayer(ModuleLayer(layer)).children())
      if (stage->isVisible()) names.push_back(stage->name());
  return names;
}
Node* Client::popup(const std::string& name) {
  auto* state = dynamic_cast<GameBaseState*>(&GameUi::current());
  if (!state) return nullptr;
  for (ModuleLayer layer : popupLayers) {
    Node* stage = state->getGameLayer().getLayer(layer).child(name);
    if (stage && stage->isVisible()) return stage->child(name);
  }
  return nullptr;
}
std::vector<Node*> Client::windows() {
  std::vector<Node*> all;
  for (BasicModule* module : openModules()) {
    all.push_back(&module->getRoot());
    for (BasicPanel* panel : module->builtPanels())
      if (panel->isVisible()) all.push_back(&panel->getPanelRoot());
  }
  auto* state = dynamic_cast<GameBaseState*>(&GameUi::current());
  for (int layer = 0; state && layer <= int(ModuleLayer::WARN_LAYER); ++layer)
    for (auto& popup : state->getGameLayer().getLayer(ModuleLayer(layer)).children())
      if (popup->isVisible() && std::ranges::count(all, popup.get()) == 0) all.push_back(popup.get());
  return all;
}
int Client::messageBoxes() {
  auto* state = dynamic_cast<GameBaseState*>(&GameUi::current());
  int count = 0;
  for (int layer = 0; state && layer <= int(ModuleLayer::WARN_LAYER); ++layer)
    for (auto& stage : state->getGameLayer().getLayer(ModuleLayer(layer)).children())
      count += stage->name() == "UIMessageBox" && stage->isVisible();
  return count;
}
std::vector<std::string> Client::shownPanels() {
  std::vector<std::string> names;
  for (BasicPanel* panel : panelsInFront()) names.emplace_back(panel->getName());
  return names;
}
