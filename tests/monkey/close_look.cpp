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
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "monkey/aside.h"
#include "monkey/findings.h"
#include "platform/core/clock.h"
#include "platform/scene/button.h"
#include "platform/scene/touch.h"
#include "play/client.h"

namespace {

// How much the player has of everything. Screens show rounded numbers.
std::map<std::string, int64_t> holdings() {
  std::map<std::string, int64_t> all;
  for (const TableName& table : {ConfigData::ResourceConfig, ConfigData::ItemConfig}) {
    for (Row thing : ConfigDataManager::table(table)) {
      const int kind = table == ConfigData::ItemConfig ? GamePowerConfig::Item : GamePowerConfig::Resource;
      all[fmt::format("{} {}", kind, thing.num("ID"))] = proxy<RoleProxy>().getRolePowerValue(kind, thing.num("ID"));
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

}  // namespace

Json CloseLook::listOf(const std::set<std::string>& names) {
  Json list = Json::array();
  for (const std::string& name : names) list.push_back(name);
  return list;
}

// While time stands still, only the widgets' own movements go on.
void CloseLook::frame() {
  player_.frame(!still_);
  if (still_) CountDownManager::setServerTime(*still_);
}

void CloseLook::stopTime() {
  constexpr double late = 0.9;  // of a second: later, the next one would begin while he looks, and change numbers
  while (std::fmod(Clock::seconds(), 1) > late) pass(1);
  isSpared_ = true;
  still_ = GameConfig::run().serverTime;
  server().ask(signOfLife, "{}");  // its answer brings up to date what grows with time
  pass(second);
}

void CloseLook::startTime() {
  isSpared_ = false;
  still_.reset();
}

std::set<std::string> CloseLook::panels() {
  std::set<std::string> names;
  for (const BasicPanel* panel : Client::panels()) names.emplace(panel->getName());
  return names;
}

// A countdown that has run out must soon make way for something else.
void CloseLook::waitForTheEnd() {
  const std::set<std::string> before = Seen::now().timesUp();
  pass(5 * second);
  for (const std::string& widget : Seen::now().timesUp())
    if (before.contains(widget)) report(widget + " stands at zero", "");
}

void CloseLook::checkBadges() {
  auto& badges = proxy<RedPointProxy>();
  const auto before = badges.getRedPointInfos();
  badges.setToolbarRedPonintInfo();
  for (const RedPointInfo& was : before) {
    if (int num = badges.getRedPointNum(was.type); num != was.num)
      report(fmt::format("badge {}", int(was.type)), fmt::format("shows {}, counts {}", was.num, num));
  }
}

void CloseLook::readClosely() {
  static const std::regex numbers("[0-9]+");
  for (const auto& [what, text] : Client::unreadable()) report(std::regex_replace(what, numbers, "#"), text);
}

void CloseLook::lookClosely() {
  endGuide();
  looked_.merge(panels());
  std::cout << Looked{panels()}.line() << std::endl;
  checkBadges();
  readClosely();
  // This card comes when there is room for it, and its hint when the player has had time to read the card.
  std::set<std::string> restless{"UnlockNewPanel", "UnlockNewPanel UnlockNewPanel/hintTxt"};
  const Seen first = seenNow();
  pass(second);
  Seen before = seenNow();
  restless.merge(Seen::moving(first, before));
  constexpr bool mayClosePanels = true;
  auto tellNews = [] {
    for (BasicPanel* panel : Client::panels()) tellAllExcept(*panel, AppEvent::NET_FAIL_CONNECT);
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO);  // it has a payload, and so wasn't among them
  };
  const Seen atNews = mustStay("told of news", before, restless, tellNews, mayClosePanels);
  mustStay("shown anew", atNews, restless, [] {
    for (const std::string& name : GameUi::current().getShowModuleNameList()) {
      if (name != Modules::MapModule.name && !name.starts_with("Gallery"))  // a lost link closes the map
        GameBaseState::current().getModule(name)->refresh();
    }
  });
}

// The server answers a little later: what changes only then, such as the ranks of others, has really changed, and is no
// fault of the panels.
Seen CloseLook::mustStay(const std::string& how, const Seen& before, std::set<std::string>& restless,
                         const std::function<void()>& deed, bool mayClosePanels) {
  constexpr double moment = 0.01;
  server().beLate(moment);
  deed();
  pass(2 * second);
  const Seen unanswered = seenNow();
  if (mayClosePanels) restless.merge(Seen::comings(before, unanswered));
  server().beLate(0);
  Clock::step(moment);
  pass(second);
  Clock::step(-moment);  // else a second may have begun
  Seen answered = seenNow();
  restless.merge(Seen::moving(unanswered, answered));
  compare(how, before, answered, restless);
  return answered;
}

void CloseLook::tryButtons(bool looksOn) {
  std::vector<Button*> buttons;
  for (BasicPanel* panel : Client::panels()) findButtons(panel->getPanelRoot(), buttons);
  std::map<std::string, std::vector<Button*>> kinds;
  for (Button* button : buttons) {
    static const std::regex numbers("[0-9]+");
    const std::string name = std::regex_replace(nameOf(*button), numbers, "#");
    if (!tried_.contains(name) && Touch::taker(middleOf(*button)) == button) kinds[name].push_back(button);
  }
  for (const auto& [name, some] : kinds) {
    constexpr size_t most = 6;
    tried_.insert(name);
    bool isAnswered = false;
    for (size_t i = 0; i < std::min(most, some.size()); ++i) {  // the one that is chosen already does nothing
      if (isAnswered && !isTab(*some[i])) break;
      isAnswered |= tryButton(*some[i], looksOn);
    }
    // 发送 when nothing is written, and buttons of the tests' gallery that only move pictures.
    static const std::regex saysNothing("ChatModule/ChannelPanel/bar/sendBtn|.*/GalleryPreviewPanel/.*");
    if (!isAnswered && !isTab(*some.front()) && !std::regex_match(name, saysNothing))
      report(name + " does nothing", some.front()->text());
  }
}

bool CloseLook::tryButton(const Button& button, bool looksOn) {
  const Json told = aside([&]() -> Json {
    bool isTooSoon = false;  // the button had only just appeared
    Touch::onRefused(handler([&isTooSoon] { isTooSoon = true; }));
    UISysMessage::takeShown();
    const Json before = traces();
    tap(middleOf(button));
    pass(second / 2);
    const bool isAnswered = isTooSoon || !UISysMessage::takeShown().empty() || before != traces();
    if (looksOn && !isFighting() && !GuideManager::isStartGuide() &&  // a close look would end the guide
        std::ranges::any_of(panels(), [this](auto& name) { return !looked_.contains(name); })) {
      pass(5 * second);
      stopTime();
      lookClosely();
    }
    return {{"isAnswered", isAnswered}, {"looked", listOf(looked_)}};
  });
  if (told.contains("fault")) {
    report(told["fault"], nameOf(button));
    return true;
  }
  for (const Json& name : told["looked"]) looked_.insert(name);
  return told["isAnswered"];
}

// What shows that a tap has done something: the screen, popups, or a request, even if it waits for a slow server.
Json CloseLook::traces() {
  Json popups = Json::array();
  for (const std::string& name : Client::popups()) popups.push_back(name);
  return {{"seen", Seen::nowWithoutSeconds().asJson()}, {"sent", GameConfig::run().curSendNetNum}, {"popups", popups}};
}

void CloseLook::logInAgain(const Seen& before, const std::function<Seen()>& look, std::set<std::string>& restless) {
  NetChannel::send<signOfLife>();  // its answer tells what the city has produced; a slow phone asks less often
  pass(second / 2);
  const auto held = holdings();
  auto logIn = [this] {
    say("log in again");
    server().drop();
    pass(second);
    reachCity();
  };
  logIn();
  for (const auto& [thing, count] : holdings()) {
    if (count != held.at(thing) && !(growsBack(thing) && count == held.at(thing) + 1))  // it has just grown by a point
      report(fmt::format("a login changes {}", thing), fmt::format("{}, then {}", held.at(thing), count));
  }
  const Seen after = look();
  if (!Seen::changes(before, after, restless).empty()) {  // the server may choose other legions or rivals at each login
    logIn();
    restless.merge(Seen::moving(after, look()));
  }
  compare("after a login", before, after, restless);
}

// What goes on changing by itself afterwards, such as lines that float by, doesn't count.
void CloseLook::compare(const std::string& how, const Seen& before, const Seen& after, std::set<std::string> restless) {
  if (Seen::changes(before, after, restless).empty()) return;
  Seen last = after;
  for (int looks = 0; looks < 10; ++looks) {
    pass(second);
    Seen now = seenNow();
    restless.merge(Seen::moving(last, now));
    last = std::move(now);
  }
  for (const Seen::Change& change : Seen::changes(before, after, restless)) {
    report(fmt::format("{} {}, {}", change.panel, change.widget, how),
           fmt::format("said \"{}\", says \"{}\"", change.said, change.says));
  }
}
