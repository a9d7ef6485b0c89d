#include "monkey/seen.h"

#include <algorithm>
#include <regex>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "platform/scene/button.h"

std::vector<BasicPanel*> Seen::panels() {
  std::vector<BasicPanel*> panels;
  auto* state = dynamic_cast<GameBaseState*>(&GameUi::current());
  if (!state) return panels;
  for (const std::string& name : state->getShowModuleNameList()) {
    BasicModule* module = state->getModule(name);
    if (!module || !module->isVisible() || !module->getRoot().isVisible()) continue;
    for (BasicPanel* panel : module->builtPanels())
      if (panel->isVisible()) panels.push_back(panel);
  }
  return panels;
}

Seen Seen::now() {
  Seen seen;
  for (BasicPanel* panel : panels()) read(panel->getPanelRoot(), "", seen.said_[std::string(panel->getName())]);
  return seen;
}

// Rows of a list, and parts that are numbered, count as one widget.
void Seen::read(const Node& node, const std::string& path, std::vector<Words>& into) {
  static const std::regex numbers("[0-9]+");
  static const std::set<std::string> others{"chatPanel", "barrage", "ChatPanel"};  // here others talk on
  if (!node.isVisible() || node.isCulled() || node.opacity() == 0 || others.contains(node.name())) return;
  std::string here = path;
  if (!node.name().empty()) here += (path.empty() ? "" : "/") + std::regex_replace(node.name(), numbers, "#");
  if (auto* text = dynamic_cast<const Text*>(&node); text && !text->text().empty())
    into.push_back({here, text->text()});
  if (auto* box = dynamic_cast<const CheckBox*>(&node))
    into.push_back({here, box->isSelected() ? "ticked" : "not ticked"});
  for (auto& child : node.children()) read(*child, here, into);
}

std::vector<Seen::Words> Seen::without(const std::vector<Words>& all, std::vector<Words> others) {
  std::vector<Words> rest;
  for (const Words& one : all) {
    auto same = std::ranges::find(others, one);
    if (same == others.end())
      rest.push_back(one);
    else
      others.erase(same);
  }
  return rest;
}

std::set<std::string> Seen::moving(const Seen& before, const Seen& after) {
  std::set<std::string> widgets;
  for (const auto& [panel, words] : after.said_) {
    auto was = before.said_.find(panel);
    if (was == before.said_.end()) continue;
    for (const auto& part : {without(was->second, words), without(words, was->second)})
      for (const Words& one : part) widgets.insert(panel + " " + one.widget);
  }
  return widgets;
}

std::vector<Seen::Change> Seen::changes(const Seen& before, const Seen& after, const std::set<std::string>& restless) {
  std::vector<Change> all;
  for (const auto& [panel, words] : after.said_) {
    auto was = before.said_.find(panel);
    if (was == before.said_.end()) continue;
    auto rests = [&, &name = panel](const Words& one) { return !restless.contains(name + " " + one.widget); };
    std::vector<Words> gone = without(was->second, words), come = without(words, was->second);
    std::erase_if(gone, [&](const Words& one) { return !rests(one); });
    std::erase_if(come, [&](const Words& one) { return !rests(one); });
    if (gone.empty() && come.empty()) continue;
    const std::string& widget = (gone.empty() ? come : gone).front().widget;
    auto say = [&widget](const std::vector<Words>& some) {
      std::string text;
      for (const Words& one : some)
        if (one.widget == widget) text += (text.empty() ? "" : " | ") + one.text;
      return text;
    };
    all.push_back({panel, widget, say(gone), say(come)});
  }
  return all;
}
