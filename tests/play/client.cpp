#include "play/client.h"

#include <thread>

#include "app/game.h"
#include "app/states/scene_state.h"
#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "debug/developer_tools.h"
#include "game/game_config.h"
#include "platform/core/log.h"
#include "platform/core/phone_bridge.h"
#include "platform/core/until_restart.h"
#include "platform/scene/director.h"
#include "server/stand_in_server.h"
#include "support/reading_check.h"

namespace {

DebugTools tools;
std::unique_ptr<Game> game;
StandInServer* gameServer = nullptr;

void startGame() {
  gameServer->useByClient();
  game = std::make_unique<Game>(&tools);
}

// Where popups are, each on a dimmed stage that has the popup's name (BasicComponent::makePopup).
constexpr ModuleLayer kPopupLayers[] = {ModuleLayer::TOP_LAYER, ModuleLayer::UI_POP_LAYER, ModuleLayer::UI_TOP_LAYER};

// Null while no game state has begun.
GameBaseState* gameState() { return dynamic_cast<GameBaseState*>(&GameUi::current()); }

std::vector<BasicModule*> openModules() {
  std::vector<BasicModule*> modules;
  for (const std::string& name : GameUi::current().getShowModuleNameList()) {
    BasicModule* module = BasicModule::getModule(name);
    if (module && module->isOpen()) modules.push_back(module);
  }
  return modules;
}

// What is seen of all that lies on the layers: screens, popups, tips.
std::vector<Node*> seenOnLayers() {
  if (!gameState()) return {};
  std::vector<Node*> seen;
  for (int layer = 0; layer <= int(ModuleLayer::WARN_LAYER); ++layer) {
    for (auto& stage : gameState()->getGameLayer().getLayer(ModuleLayer(layer)).children())
      if (stage->isVisible()) seen.push_back(stage.get());
  }
  return seen;
}

}  // namespace

// ---- from its start to its end

void Client::start(Size frame, StandInServer& server) {
  const std::string whyNot = Director::open("play", int(frame.width), int(frame.height));
  if (!whyNot.empty()) throw Failed{"a window", whyNot};
  gameServer = &server;
  startGame();
}

void Client::startAgainIfAsked() {
  if (!game || !game->isReload()) return;
  game.reset();
  Game::endServices();

  const LogLevel level = logger::level;
  startGame();
  logger::level = level;  // phones set their own
}

void Client::awaitLookUp() {
  if (runsOn(Phone::IOS) && !GameConfig::run().isConnected) std::this_thread::sleep_for(std::chrono::milliseconds(4));
}

bool Client::isAt(GameStates stage) {
  if (!gameState() || gameState()->getState() != stage) return false;
  return stage != GameStates::Scene || static_cast<SceneState*>(gameState())->isInScene();
}

void Client::stop() {
  const bool isRunning = std::exchange(gameServer, nullptr);
  if (!isRunning) return;
  game.reset();
  resetServices();  // Game::endServices() would close the fonts, too, which only an update replaces
  Director::close();
}

// ---- what it shows

std::vector<BasicPanel*> Client::panels() {
  std::vector<BasicPanel*> panels;
  for (BasicModule* module : openModules()) {
    if (!module->isInSight()) continue;
    for (BasicPanel* panel : module->builtPanels())
      if (panel->isVisible()) panels.insert(panels.begin(), panel);
  }
  return panels;
}

BasicPanel* Client::panel(const std::string& name) {
  for (BasicPanel* panel : panels())
    if (panel->getName() == name) return panel;
  return nullptr;
}

std::vector<std::string> Client::shownPanels() {
  std::vector<std::string> names;
  for (BasicPanel* panel : panels()) names.emplace_back(panel->getName());
  return names;
}

std::vector<std::string> Client::popups() {
  std::vector<std::string> names;
  for (Node* popup : seenOnLayers()) names.push_back(popup->name());
  return names;
}

Node* Client::popup(const std::string& name) {
  if (!gameState()) return nullptr;
  for (ModuleLayer layer : kPopupLayers) {
    Node* stage = gameState()->getGameLayer().getLayer(layer).child(name);
    if (stage && stage->isVisible()) return stage->child(name);
  }
  return nullptr;
}

int Client::messageBoxes() { return int(std::ranges::count(seenOnLayers(), "UIMessageBox", &Node::name)); }

std::vector<Node*> Client::windows() {
  std::vector<Node*> all;
  for (BasicModule* module : openModules()) {
    all.push_back(&module->getRoot());
    for (BasicPanel* panel : module->builtPanels())
      if (panel->isVisible()) all.push_back(&panel->getPanelRoot());
  }
  for (Node* popup : seenOnLayers())
    if (std::ranges::count(all, popup) == 0) all.push_back(popup);
  return all;
}

std::vector<std::pair<std::string, std::string>> Client::unreadable() {
  std::vector<std::pair<std::string, std::string>> all;
  auto read = [&all](const Node& root) {
    for (const ReadingCheck::Wrong& wrong : ReadingCheck::of(root)) all.emplace_back(wrong.what, wrong.text);
  };

  for (BasicPanel* panel : panels()) read(panel->getPanelRoot());
  if (!gameState()) return all;
  for (ModuleLayer layer : kPopupLayers) {
    for (auto& stage : gameState()->getGameLayer().getLayer(layer).children()) {
      const Node* popup = stage->child(stage->name());
      if (popup && stage->isVisible()) read(*popup);
    }
  }
  return all;
}
