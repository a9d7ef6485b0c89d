#include "app/open_screens.h"

#include <map>
#include <set>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "component/widget/tab_strip.h"
#include "game/effect_queue_manager.h"
#include "game/modules/city.h"
#include "game/modules/start.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/proxy/world/world_proxy.h"
#include "modules/city/main_scene/main_scene_panel.h"
#include "modules/world/map/map_panel.h"
#include "platform/core/per_run.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/page_view.h"
#include "platform/scene/screen.h"

namespace {

using Panels = std::set<std::string_view>;
struct Opened {
  ModuleOpenMsg with;
  Panels first;  // the panels that it has shown by itself
};
PerRun<std::map<std::string, Opened>> opened;

Panels seenPanels(const BasicModule& module) {
  Panels seen;
  for (const BasicPanel* panel : module.builtPanels())
    if (panel->isVisible()) seen.insert(panel->getName());
  return seen;
}

void notePanels(GameBaseState& state) {
  for (const std::string& name : state.getShowModuleNameList()) {
    const BasicModule& module = *state.getModule(name);
    if (Opened& now = (*opened)[name]; now.first.empty() && !module.isModuleRunAction()) now.first = seenPanels(module);
  }
}

// Where the player is in a list, among pages or tabs. The parts of a panel are always the same, and in the same order.
struct Place {
  std::string module;
  std::string_view panel;
  size_t index;
  float at;        // units from the beginning of a list, or the number of a page or tab
  int tries = 10;  // what a list shows may have to be asked for first

  bool restore(GameBaseState& state);
};
PerRun<std::vector<Place>> places;

// A strip of tabs that is there already.
TabStrip* tabsOf(Node& node) {
  const bool hasTabs = std::ranges::any_of(node.children(), [](const auto& one) { return one->child("levelUp"); });
  return hasTabs ? &TabStrip::on(node) : nullptr;
}
void findParts(Node& node, std::vector<Node*>& parts) {
  auto* list = dynamic_cast<ScrollView*>(&node);
  if (list || tabsOf(node)) return parts.push_back(&node);
  for (const auto& child : node.children()) findParts(*child, parts);
}
std::vector<Node*> partsOf(BasicPanel& panel) {
  std::vector<Node*> parts;
  findParts(panel.getPanelRoot(), parts);
  return parts;
}
float hiddenPart(ScrollView& list) {
  list.layOut();
  return list.direction() == ScrollView::Horizontal ? list.inner().width() - list.width()
                                                    : list.inner().height() - list.height();
}

void notePlaces(BasicModule& module, std::vector<Place>& noted) {
  for (BasicPanel* panel : module.builtPanels()) {
    if (!panel->isVisible()) continue;
    const std::vector<Node*> parts = partsOf(*panel);
    for (size_t i = 0; i < parts.size(); ++i) {
      float at = 0;
      if (const TabStrip* tabs = tabsOf(*parts[i]))
        at = float(tabs->selected());
      else if (const auto* pages = dynamic_cast<PageView*>(parts[i]))
        at = float(pages->current());
      else if (auto& list = static_cast<ScrollView&>(*parts[i]); list.percent() > 0)
        at = hiddenPart(list) * list.percent() / 100;
      if (at > 0) noted.push_back({module.name, panel->getName(), i, at});
    }
  }
}

// True when that is done, or in vain.
bool Place::restore(GameBaseState& state) {
  BasicModule* shown = state.getModule(module);
  if (!shown || --tries == 0) return true;
  const auto built = shown->builtPanels();
  auto seen = std::ranges::find_if(built, [this](auto* one) { return one->getName() == panel && one->isVisible(); });
  if (seen == built.end()) return false;
  const std::vector<Node*> parts = partsOf(**seen);
  if (index >= parts.size()) return true;
  if (TabStrip* tabs = tabsOf(*parts[index])) return tabs->select(int(at)), true;
  if (auto* pages = dynamic_cast<PageView*>(parts[index])) return pages->turnTo(int(at), 0), true;
  auto& list = static_cast<ScrollView&>(*parts[index]);
  const float hidden = hiddenPart(list);
  if (hidden > 0) list.jumpTo(at / hidden * 100);
  return hidden > 0;
}

// The panel whose tab is selected.
std::string_view shownTab(BasicModule& module) {
  Node* place = module.getMainPanel()->getPanelRoot().lookUp("tabs");
  const TabStrip* tabs = place ? tabsOf(*place) : nullptr;
  return tabs && tabs->selected() >= 0 ? std::string_view(tabs->tab(tabs->selected()).name()) : std::string_view();
}

// What shows a module as it is now; nothing when that can't be done.
std::optional<ModuleOpenMsg> reopening(BasicModule& module) {
  const Opened& from = (*opened)[module.name];
  ModuleOpenMsg msg = from.with;
  msg.moduleName = module.name, msg.isPerLoad = true, msg.onShown = {};
  for (const BasicPanel* panel : module.builtPanels()) {
    if (!panel->isVisible()) continue;
    if (panel->holdsWork()) return {};
    if (panel->getName() == shownTab(module))
      msg.extraMsg.panelName = panel->getName();
    else if (!from.first.contains(panel->getName()))
      return {};
  }
  return msg;
}

bool isBusy(GameBaseState& state) {
  return state.isModuleShow(Modules::LoaderModule.name) || state.isStartGuide() || state.isAsking() ||
         Keyboard::isOpen() || state.getGameLayer().isBusy() || !EffectQueueManager::isComplete() ||
         state.isModuleShow(Modules::BattleModule.name);
}

}  // namespace

void OpenScreens::note(const ModuleOpenMsg& msg) {
  const bool isOpen = GameUi::current().isModuleShow(msg.moduleName);
  if (!isOpen || msg.extraMsg.data.has_value()) (*opened)[msg.moduleName] = {msg, {}};
}

void OpenScreens::followWindow() {
  GameBaseState& state = GameBaseState::current();
  notePanels(state);
  std::erase_if(*places, [&state](Place& place) { return place.restore(state); });
  if (Screen::hasWindowsShape() || isBusy(state)) return;
  ModuleRegistry& modules = state.getModules();
  std::vector<ModuleOpenMsg> all;
  std::vector<Place> left;
  for (const std::string& name : state.getShowModuleNameList()) {
    auto again = reopening(*state.getModule(name));
    if (!again) return;
    // What it stands in place of comes first, and back when it is closed.
    BasicModule* replaced = state.isModuleShow(again->srcModule) ? nullptr : state.getModule(again->srcModule);
    if (replaced) {
      auto before = reopening(*replaced);
      if (!before) return;
      all.push_back(*before), notePlaces(*replaced, left);
    }
    all.push_back(*again), notePlaces(*state.getModule(name), left);
  }
  if (state.isModuleShow(Modules::MapModule.name))
    proxy<WorldProxy>().setLastMoveTile(state.getModule(Modules::MapModule.name)->getPanel<MapPanel>().getCurTilePos());
  for (const std::string& name : modules.getNames())
    if (modules.getModule(name)) modules.finalizeModule({name, true});
  Screen::takeShape();
  state.getGameLayer().takeShape();
  for (const ModuleOpenMsg& msg : all) state.showModule(msg);
  *places = std::move(left);
  if (BasicModule* city = state.getModule(Modules::MainSceneModule.name)) city->call(&MainScenePanel::enterSceneAction);
}
