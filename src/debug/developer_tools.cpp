#include "debug/developer_tools.h"

#include <iostream>

#include "debug/debug_panel.h"
#include "debug/test_state.h"
#include "framework/config_data_manager.h"
#include "framework/config_reload.h"
#include "game/module_jump_manager.h"
#include "game/modules/player.h"
#include "game/modules/war.h"
#include "platform/core/log.h"
#include "platform/scene/director.h"
#include "platform/scene/effect.h"

namespace {

// Whatever a developer is trying out at the moment. These steps have nothing to do with one another.
void startDebug() {
  constexpr int ordnanceGuide = 242;
  readTableAgain(ConfigData::GuideActionConfig);
  if (!ConfigDataManager::find(ConfigData::GuideActionConfig, {{"guideId", ordnanceGuide}, {"step", 1}})) return;
  std::cout << "~~~" << std::endl;
  ModuleJumpManager::jump(Modules::PopularSupportModule, "PopularSupportPanel");
}

void showUiPanel() { GameUi::current().openModule(Modules::HeadAndPendantModule, {}, "PendantSettingPanel"); }

using Counts = std::map<std::string, int>;

void countEffects(const Node& node, Counts& paused, Counts& playing) {
  if (auto* effect = dynamic_cast<const Effect*>(&node)) {
    Counts& counts = effect->isPaused() ? paused : playing;
    ++counts[effect->effectName()];
  }
  for (auto& child : node.children()) countEffects(*child, paused, playing);
}

// Logs the effects that are on the screen.
void showCurCcb() {
  Counts paused, playing;
  if (Director::scene()) countEffects(*Director::scene(), paused, playing);

  for (const Counts* counts : {&paused, &playing}) {
    for (const auto& [name, number] : *counts)
      logger::error("{} {}：{}", counts == &paused ? "暂停" : "播放", name, number);
  }

  auto sum = [](const Counts& counts) {
    int total = 0;
    for (const auto& [name, number] : counts) total += number;
    return total;
  };
  logger::error("暂停：{}，播放：{}", sum(paused), sum(playing));
}

}  // namespace

std::unique_ptr<GameBaseState> DebugTools::firstState() {
  if (!test_) return nullptr;
  return std::make_unique<TestState>(*test_);
}

void DebugTools::onKey(const std::string& key) {
  if (key == "D") startDebug();
  if (key == "U") showUiPanel();
  if (key == "F1") DebugPanel::showGmPanel();
  if (key == "F2") showCurCcb();
  if (key.size() == 1 && key[0] >= '0' && key[0] <= '9') CommandBox::showKeyboard(key[0] - '0');
}
