#include "play/client.h"

#include "app/game.h"
#include "app/states/scene_state.h"
#include "component/basic_module.h"
#include "component/game_base_state.h"
#include "platform/core/per_run.h"
#include "platform/scene/director.h"

namespace {

std::unique_ptr<Game> game;

std::vector<BasicPanel*> panelsInFront() {  // the foremost first
  std::vector<BasicPanel*> panels;
  auto* state = dynamic_cast<GameBaseState*>(&GameUi::current());
  if (!state) return panels;
  for (const std::string& name : state->getShowModuleNameList()) {
    BasicModule* module = state->getModule(name);
    if (!module || !module->isVisible() || !module->getRoot().isVisible()) continue;
    for (BasicPanel* panel : module->builtPanels())
      if (panel->isVisible()) panels.insert(panels.begin(), panel);
  }
  return panels;
}

}  // namespace

void Client::start(Size frame) {
  if (std::string reason = Director::open("play", int(frame.width), int(frame.height)); !reason.empty())
    throw Failed{"a window", reason};
  game = std::make_unique<Game>();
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
Node* Client::popup(const std::string& name) {
  auto* state = dynamic_cast<GameBaseState*>(&GameUi::current());
  if (!state) return nullptr;
  for (ModuleLayer layer : {ModuleLayer::TOP_LAYER, ModuleLayer::UI_POP_LAYER, ModuleLayer::UI_TOP_LAYER}) {
    Node* stage = state->getGameLayer().getLayer(layer).child(name);
    if (stage && stage->isVisible()) return stage->child(name);
  }
  return nullptr;
}
std::vector<std::string> Client::shownPanels() {
  std::vector<std::string> names;
  for (BasicPanel* panel : panelsInFront()) names.emplace_back(panel->getName());
  return names;
}
