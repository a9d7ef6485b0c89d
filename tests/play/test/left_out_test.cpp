// A server may leave an empty list out of its answer. Here it leaves out all lists while every screen is opened: none may
// go on waiting for one.
#include <gtest/gtest.h>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "game/net_channel.h"
#include "platform/scene/effect.h"
#include "play/play.h"
#include "support/text_check.h"

namespace {

// Also those in the records within the message.
void removeLists(Json& message) {
  if (!message.is_object()) return;
  const Json whole = message;
  for (const auto& [name, value] : whole.items()) {
    if (value.is_array()) {
      message.erase(name);
    } else {
      removeLists(message[name]);
    }
  }
}

// Names the places where something still waits for an answer.
void findWaiting(const Node& node, std::vector<std::string>& found) {
  if (!node.isVisible()) return;
  const auto* effect = dynamic_cast<const Effect*>(&node);
  if (effect && effect->effectName() == "shared/awaited") found.push_back(pathOf(node));
  for (auto& child : node.children()) findWaiting(*child, found);
}

TEST(LeftOutTest, noScreenWaitsForAListThatIsLeftOut) {
  setenv("PLAY_SHOTS", testing::TempDir().c_str(), 1);
  Play player;
  auto play = [&player](const std::string& steps) { EXPECT_EQ(player.runSteps(steps), "") << steps; };
  player.standIn().meddle([](int command, Json& answer) {
    // A login's lists tell what the player has, so they stay. Without its rankings, their screen has to ask for them.
    if (command == NetChannel::LOGIN_SNAPSHOT) {
      answer.erase("rankinfos");
    } else {
      removeLists(answer);
    }
    return StandInServer::passOn;
  });
  play("account veteran\nstart");

  // These show the lists of a city. Here they are opened without one, so the server refuses, and they go on waiting.
  const std::set<std::string> screensOfCities{"LordCityRankModule", "LordCityRecordModule"};
  for (const std::string& name : GameBaseState::current().getModules().getNames()) {
    if (screensOfCities.contains(name)) continue;
    play("open " + name + "\nwait 0.7");
    BasicModule* module = GameBaseState::current().getModule(name);
    if (!module || !module->isOpen()) continue;  // it shows a report, a town ... and has been given none

    auto expectNothingWaits = [module] {
      std::vector<std::string> found;
      findWaiting(module->getRoot(), found);
      for (const std::string& place : found) ADD_FAILURE() << place;
    };
    expectNothingWaits();
    const std::string mainPanel(module->getMainPanel()->getName());
    for (int tab = 2; module->getWidget(mainPanel, "tabBtn" + std::to_string(tab)); ++tab) {
      play("press " + mainPanel + " tabBtn" + std::to_string(tab) + "\nwait 0.3");
      expectNothingWaits();
    }
    play("close " + name);
  }
}

}  // namespace
