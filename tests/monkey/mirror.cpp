// A player with some sense goes through the screens, on a sound server, while days begin and goods come. Now and then
// he stops and looks closely. Time stands still meanwhile, on the server, too, so nothing grows and nobody else talks:
// what he sees must not change when
//   - the panels are told that whatever they listen for has just happened: else they were out of date,
//   - they are shown anew, as after a lost link: else they have forgotten what he had chosen, or were out of date,
//   - he logs in again and opens the same screen: else the login tells something else than what came before it.
#include <fmt/format.h>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "framework/tell_all.h"
#include "game/count_down_manager.h"
#include "game/game_config.h"
#include "game/guide_manager.h"
#include "game/modules/city.h"
#include "game/proxy/player/role_proxy.h"
#include "monkey/random_player.h"
#include "monkey/seen.h"
#include "platform/scene/director.h"
#include "play/client.h"

namespace {

class Mirror final : public RandomPlayer {
 public:
  using RandomPlayer::RandomPlayer;

  void play(int steps) override {
    // A beginner would have to choose a name, at each login anew.
    static const std::vector<std::string> accounts{"player", "veteran", "veteran", "settler", "newcomer"};
    account_ = random_.oneOf(accounts);
    const Size frame = random_.chance(30) ? Size{1080, 2400} : Size{640, 960};
    Client::start(frame, server());
    reachCity();
    pass(200);
    for (int step = 0; step < steps;) {
      getBack();
      trail_.clear();
      say(fmt::format("{} at {:.0f} x {:.0f}", account_, frame.width, frame.height));
      open_ = chooseScreen();
      open_();
      pass(60);
      for (size_t acts = random_.below(6); acts > 0; --acts, ++step) {
        act();
        pass(random_.below(60));
      }
      ++step;
      server().late(0);
      pass(360);
      if (!Client::isAt(GameStates::Scene) || !GameConfig::run().isInitRoleInfo) continue;
      rest(true);
      lookClosely();
      if (random_.chance(30)) logInAgain();
      rest(false);
    }
  }

 private:
  // Time stands still, but for the widgets' own movements. What grows with it is told once more by the server's answer to
  // a sign of life.
  void frame() override {
    player_.frame(!still_);
    if (still_) CountDownManager::setServerTime(still_);
  }
  void rest(bool on) {
    constexpr int signOfLife = 280015;
    still_ = on ? GameConfig::run().serverTime : 0;
    if (!on) return;
    server().ask(signOfLife, "{}");
    pass(second);
  }

  void getBack() {
    reachCity();
    endGuide();
    if (!GameUi::current().isModuleShow(Modules::MainSceneModule)) GameUi::current().openModule(Modules::MainSceneModule);
    closeScreens();
    pass(30);
  }
  void endGuide() {
    if (GuideManager::isStartGuide()) GuideManager::skipGuide();
  }

  void lookClosely() {
    endGuide();
    const Seen first = Seen::now();
    pass(second);
    Seen before = Seen::now();
    const std::set<std::string> restless = Seen::moving(first, before);
    for (BasicPanel* panel : Seen::panels()) tellAll(*panel);
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO);
    pass(second);
    Seen after = Seen::now();
    compare("told of news", before, after, restless);
    for (const std::string& name : GameUi::current().getShowModuleNameList())
      GameBaseState::current().getModule(name)->refresh();
    pass(2 * second);
    compare("shown anew", after, Seen::now(), restless);
  }

  Seen openAgain() {
    getBack();
    open_();
    pass(5 * second);
    return Seen::now();
  }
  void logInAgain() {
    say("open it again");
    const Seen first = openAgain(), before = openAgain();
    say("log in again");
    server().drop();
    pass(second);
    compare("after a login", before, openAgain(), Seen::moving(first, before));
  }

  // What goes on changing by itself afterwards, as lines that float by, says nothing.
  void compare(const std::string& how, const Seen& before, const Seen& after, std::set<std::string> restless) {
    if (Seen::changes(before, after, restless).empty()) return;
    Seen last = after;
    for (int looks = 0; looks < 10; ++looks) {
      pass(second);
      Seen now = Seen::now();
      restless.merge(Seen::moving(last, now));
      last = std::move(now);
    }
    for (const Seen::Change& change : Seen::changes(before, after, restless))
      report(fmt::format("{} {}, {}", change.panel, change.widget, how),
             fmt::format("said \"{}\", says \"{}\"", change.said, change.says));
  }

  // ---- what he does

  Way chooseScreen() {
    const size_t kind = random_.below(100);
    if (kind < 15) return toActivity();
    if (kind < 20) return toTile({int(100 + random_.below(60)), int(30 + random_.below(40))});  // around his city
    return kind < 25 ? toHero() : toScreen();
  }
  void act() {
    endGuide();
    const size_t kind = random_.below(100);
    if (kind < 85) {
      Node* chosen = something();
      if (!chosen) return;
      say("tap " + nameOf(*chosen));
      tap(middleOf(*chosen));
    } else if (kind < 88) {
      say("a day begins");
      server().beginDay();
    } else if (kind < 94) {
      const int item = int(2000 + random_.below(2300));
      const auto gold = int64_t(random_.below(20'000)) - 5'000, experience = int64_t(random_.below(500));
      say(fmt::format("get item {}, {} gold and {} experience", item, gold, experience));
      server().give({{401, item, 50}, {407, 206, gold}, {407, 101, experience}});
    } else if (kind < 98) {
      const size_t seconds = 10 + random_.below(50);
      say(fmt::format("wait {} s", seconds));
      pass(seconds * 60);
    } else {
      say("the server is late");
      server().late(2);
    }
  }
  static std::string nameOf(const Node& widget) {
    std::string path;
    int names = 0;
    for (const Node* node = &widget; node && names < 4; node = node->parent())
      if (!node->name().empty()) path = node->name() + (path.empty() ? "" : "/") + path, ++names;
    return path;
  }

  static constexpr size_t second = 70;  // frames of a little more than a second
  Way open_;                            // leads to the screen that he looks at
  double still_ = 0;                    // the server's time, while it stands still
};

}  // namespace

std::unique_ptr<RandomPlayer> makeMirror(unsigned seed) { return std::make_unique<Mirror>(seed); }
