#include "monkey/close_look.h"

#include <fmt/format.h>

#include <iostream>
#include <regex>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "component/screen/overlays.h"
#include "framework/app_event.h"
#include "framework/config_data_manager.h"
#include "framework/tell_all.h"
#include "game/count_down_manager.h"
#include "game/game_config.h"
#include "game/game_power_config.h"
#include "game/guide_manager.h"
#include "game/modules/world.h"
#include "game/net_channel.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "monkey/findings.h"
#include "monkey/run_in_fork.h"
#include "platform/core/clock.h"
#include "platform/scene/button.h"
#include "play/client.h"

namespace {

// How much the player has of everything, by "kind id". Screens show rounded numbers.
std::map<std::string, int64_t> holdings() {
  std::map<std::string, int64_t> all;
  for (const TableName& table : {ConfigData::ResourceConfig, ConfigData::ItemConfig}) {
    const int kind = table == ConfigData::ItemConfig ? GamePowerConfig::Item : GamePowerConfig::Resource;
    for (Row thing : ConfigDataManager::table(table)) {
      const int id = thing.num("ID");
      all[fmt::format("{} {}", kind, id)] = proxy<RoleProxy>().getRolePowerValue(kind, id);
    }
  }
  return all;
}

bool growsBack(const std::string& thing) {
  using Power = PlayerPowerDefine;
  for (int points : {Power::POWER_boom, Power::POWER_energy, Power::POWER_crusadeEnergy})
    if (thing == fmt::format("{} {}", int(GamePowerConfig::Resource), points)) return true;
  return false;
}

// Those that look as if they could be pressed.
void findButtons(const Node& node, std::vector<Button*>& found) {
  if (!node.isVisible() || node.isCulled() || node.name() == "barrage") return;  // Seen leaves out what flies there
  auto* button = dynamic_cast<const Button*>(&node);
  if (button && button->isTouchEnabled() && button->tint().r == 255) found.push_back(const_cast<Button*>(button));
  for (auto& child : node.children()) findButtons(*child, found);
}

bool isTab(const Button& button) { return button.lookUp("levelUp"); }  // only tabs have a place for this arrow

std::string withoutNumbers(const std::string& text) {
  static const std::regex numbers("[0-9]+");
  return std::regex_replace(text, numbers, "#");
}

}  // namespace

// ---- time

// While time stands still, only the widgets' own movements go on.
void CloseLook::playFrame() {
  play_.frame(!stoppedAt_);
  if (stoppedAt_) CountDownManager::setServerTime(*stoppedAt_);
}

void CloseLook::stopTime() {
  constexpr double late = 0.9;  // of a second: later, the next one would begin while he looks, and change numbers
  while (std::fmod(Clock::seconds(), 1) > late) passFrames(1);

  isUndisturbed_ = true;
  stoppedAt_ = GameConfig::run().serverTime;
  server().ask(BuildingProxy::ASK_FOR_RESOURCES, "{}");  // its answer brings up to date what grows with time
  passFrames(second);
}

void CloseLook::startTime() {
  isUndisturbed_ = false;
  stoppedAt_.reset();
}

// ---- what is seen

std::set<std::string> CloseLook::panelNames() {
  std::set<std::string> names;
  for (const BasicPanel* panel : Client::panels()) names.emplace(panel->getName());
  return names;
}

void CloseLook::checkCountdowns() {
  const std::set<std::string> before = Seen::now().countdownsAtZero();
  passFrames(5 * second);
  for (const std::string& widget : Seen::now().countdownsAtZero())
    if (before.contains(widget)) report(widget + " stands at zero", "");
}

void CloseLook::checkBadges() {
  auto& badges = proxy<RedPointProxy>();
  const auto before = badges.getRedPointInfos();
  badges.setToolbarRedPonintInfo();  // counts anew
  for (const auto& [type, num] : before) {
    const int counted = badges.getRedPointNum(type);
    if (counted != num) report(fmt::format("badge {}", int(type)), fmt::format("shows {}, counts {}", num, counted));
  }
}

void CloseLook::checkTexts() {
  for (const auto& [what, text] : Client::unreadable()) report(withoutNumbers(what), text);
}

void CloseLook::lookClosely() {
  skipGuide();
  lookedAt_.merge(panelNames());
  std::cout << LookedAt{panelNames()}.asLine() << std::endl;
  checkBadges();
  checkTexts();

  // This card comes when there is room for it, and its hint when the player has had time to read the card.
  std::set<std::string> restless{"UnlockNewPanel", "UnlockNewPanel UnlockNewPanel/hintTxt"};
  const Seen first = seenNow();
  passFrames(second);
  const Seen before = seenNow();
  restless.merge(Seen::differing(first, before));

  auto tellNews = [] {
    for (BasicPanel* panel : Client::panels()) tellAllExcept(*panel, AppEvent::NET_FAIL_CONNECT);
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO);  // it has a payload, and so wasn't among them
  };
  constexpr bool mayClosePanels = true;
  const Seen afterNews = compareAfter(tellNews, "told of news", before, restless, mayClosePanels);

  auto showAnew = [] {
    for (const std::string& name : GameUi::current().getShowModuleNameList()) {
      if (name != Modules::MapModule.name && !name.starts_with("Gallery"))  // a lost link closes the map
        GameBaseState::current().getModule(name)->refresh();
    }
  };
  compareAfter(showAnew, "shown anew", afterNews, restless);
}

Seen CloseLook::compareAfter(const std::function<void()>& deed, const std::string& when, const Seen& before,
                             std::set<std::string>& restless, bool mayClosePanels) {
  // The server answers a little later: what changes only then, such as the ranks of others, has really changed, and is
  // no fault of the panels.
  constexpr double moment = 0.01;  // s
  server().beLate(moment);
  deed();
  passFrames(2 * second);
  const Seen unanswered = seenNow();
  if (mayClosePanels) restless.merge(Seen::panelsThatCameOrWent(before, unanswered));

  server().beLate(0);
  Clock::step(moment);
  passFrames(second);
  Clock::step(-moment);  // else a second may have begun
  const Seen answered = seenNow();
  restless.merge(Seen::differing(unanswered, answered));

  reportChanges(when, before, answered, restless);
  return answered;
}

void CloseLook::reportChanges(const std::string& when, const Seen& before, const Seen& after,
                              std::set<std::string> restless) {
  if (Seen::changes(before, after, restless).empty()) return;

  // What goes on changing by itself, such as lines that float by, doesn't count.
  Seen last = after;
  for (int looks = 0; looks < 10; ++looks) {
    passFrames(second);
    Seen now = seenNow();
    restless.merge(Seen::differing(last, now));
    last = std::move(now);
  }

  for (const Seen::Change& change : Seen::changes(before, after, restless)) {
    report(fmt::format("{} {}, {}", change.panel, change.widget, when),
           fmt::format("said \"{}\", says \"{}\"", change.before, change.after));
  }
}

// ---- buttons

void CloseLook::tryButtons(bool looksClosely) {
  std::vector<Button*> buttons;
  for (BasicPanel* panel : Client::panels()) findButtons(panel->getPanelRoot(), buttons);
  std::map<std::string, std::vector<Button*>> kinds;  // those in the rows of a list are of the same kind
  for (Button* button : buttons) {
    const std::string kind = withoutNumbers(pathOf(*button));
    if (!triedButtons_.contains(kind) && isReachable(*button)) kinds[kind].push_back(button);
  }

  for (const auto& [kind, ofKind] : kinds) {
    constexpr size_t most = 6;
    triedButtons_.insert(kind);
    bool isAnswered = false;
    for (size_t i = 0; i < std::min(most, ofKind.size()); ++i) {
      // One button stands for its kind, but the tab that is chosen already does nothing.
      if (isAnswered && !isTab(*ofKind[i])) break;
      isAnswered |= tryButton(*ofKind[i], looksClosely);
    }

    // 发送 when nothing is written, and buttons of the tests' gallery that only move pictures.
    static const std::regex maySayNothing("ChatModule/ChannelPanel/bar/sendBtn|.*/GalleryPreviewPanel/.*");
    if (!isAnswered && !isTab(*ofKind.front()) && !std::regex_match(kind, maySayNothing))
      report(kind + " does nothing", ofKind.front()->text());
  }
}

bool CloseLook::tryButton(const Button& button, bool looksClosely) {
  const Json outcome = runInFork([&]() -> Json {
    listenForRefusal();
    UISysMessage::takeShown();
    const Json before = outcomes();
    tap(middleOf(button));
    passFrames(second / 2);
    const bool isTooSoon = refusal_.has_value();  // the button had only just appeared
    const bool isAnswered = isTooSoon || !UISysMessage::takeShown().empty() || before != outcomes();

    const bool mayLook = looksClosely && !isFighting() && !GuideManager::isStartGuide();  // which a look would end
    auto isNew = [this](const std::string& panel) { return !lookedAt_.contains(panel); };
    if (mayLook && std::ranges::any_of(panelNames(), isNew)) {
      passFrames(5 * second);
      stopTime();
      lookClosely();
    }
    return {{"isAnswered", isAnswered}, {"looked", lookedAt_}};
  });

  if (outcome.contains("fault")) {
    report(outcome["fault"], pathOf(button));
    return true;
  }
  for (const Json& panel : outcome["looked"]) lookedAt_.insert(panel);
  return outcome["isAnswered"];
}

// What shows that a tap has done something: the screen, popups, or a request, even if it waits for a slow server.
Json CloseLook::outcomes() {
  return {{"seen", Seen::nowWithoutSeconds().asJson()},
          {"sent", GameConfig::run().curSendNetNum},
          {"popups", Client::popups()}};
}

// ---- a new login

void CloseLook::logInAgain(const Seen& before, const std::function<Seen()>& look, std::set<std::string>& restless) {
  // The answer tells what the city has produced. A slow phone asks for it less often.
  NetChannel::send<BuildingProxy::ASK_FOR_RESOURCES>();
  passFrames(second / 2);
  const std::map<std::string, int64_t> held = holdings();

  auto logIn = [this] {
    log("log in again");
    server().drop();
    passFrames(second);
    reachCity();
  };
  logIn();

  for (const auto& [thing, count] : holdings()) {
    const int64_t countBefore = held.at(thing);
    const bool hasGrownBack = growsBack(thing) && count == countBefore + 1;
    if (count != countBefore && !hasGrownBack)
      report(fmt::format("a login changes {}", thing), fmt::format("{}, then {}", countBefore, count));
  }

  const Seen after = look();
  const bool hasChanged = !Seen::changes(before, after, restless).empty();
  if (hasChanged) {  // the server may choose other legions or rivals at each login
    logIn();
    restless.merge(Seen::differing(after, look()));
  }
  reportChanges("after a login", before, after, restless);
}
