// A player with some sense goes through the screens, on a sound server, while days begin and goods come. Now and then
// he stops and looks closely. Time stands still meanwhile, on the server, too, so nothing grows and nobody else talks:
// what he sees must not change when
//   - the panels are told that whatever they listen for has just happened: else they were out of date,
//   - they are shown anew, as after a lost link: else they have forgotten what he had chosen, or were out of date,
//   - he logs in again and opens the same screen: else the login tells something else than what came before it.
#include <fmt/format.h>

#include <regex>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "framework/config_data_manager.h"
#include "framework/tell_all.h"
#include "game/count_down_manager.h"
#include "game/game_config.h"
#include "game/game_power_config.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "modules/events/activity_module.h"
#include "monkey/random_player.h"
#include "monkey/seen.h"
#include "platform/core/clock.h"
#include "platform/scene/director.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/scroll_view.h"
#include "platform/scene/touch.h"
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
    enter(frame);
    for (int step = 0; step < steps;) {
      getBack();
      trail_.clear();
      wasLate_ = false;
      say(fmt::format("{} at {:.0f} x {:.0f}", account_, frame.width, frame.height));
      open_ = toAny();
      open_();
      pass(60);
      for (size_t acts = random_.below(6); acts > 0; --acts, ++step) {
        act();
        pass(random_.below(60));
      }
      ++step;
      server().late(0);
      server().refuse({});
      pass(360);
      while (isFighting()) pass(second);
      if (!Client::isAt(GameStates::Scene) || !GameConfig::run().isInitRoleInfo) continue;
      if (random_.chance(30)) waitForTheEnd();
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

  // What has run out makes way for what comes then.
  void waitForTheEnd() {
    const std::set<std::string> over = Seen::now().over();
    pass(5 * second);
    for (const std::string& widget : Seen::now().over())
      if (over.contains(widget)) report(widget + " stands at zero", "");
  }
  void countAnew() {
    auto& badges = proxy<RedPointProxy>();
    const auto before = badges.getRedPointInfos();
    badges.setToolbarRedPonintInfo();
    for (const RedPointInfo& was : before)
      if (int num = badges.getRedPointNum(was.type); num != was.num)
        report(fmt::format("badge {}", int(was.type)), fmt::format("shows {}, counts {}", was.num, num));
  }

  void lookClosely() {
    endGuide();
    countAnew();
    readClosely();
    const Seen first = Seen::now(wasLate_);
    pass(second);
    Seen before = Seen::now(wasLate_);
    std::set<std::string> restless = Seen::moving(first, before);
    for (BasicPanel* panel : Seen::panels()) {
      tellAll(*panel);
    }
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO);
    pass(second);
    Seen after = Seen::now(wasLate_);
    std::set<std::string> atNews = Seen::comings(before, after);  // some news say that a screen is over
    atNews.insert(restless.begin(), restless.end());
    compare("told of news", before, after, atNews);
    // The panels get no answer at first: what the answers change, as the ranks of others, has happened meanwhile.
    constexpr double moment = 0.01;
    server().late(moment);
    for (const std::string& name : GameUi::current().getShowModuleNameList())
      GameBaseState::current().getModule(name)->refresh();
    pass(2 * second);
    const Seen unanswered = Seen::now(wasLate_);
    server().late(0);
    Clock::step(moment);
    pass(second);
    const Seen answered = Seen::now(wasLate_);
    restless.merge(Seen::moving(unanswered, answered));
    compare("shown anew", after, answered, restless);
  }

  void readClosely() {
    static const std::regex numbers("[0-9]+");
    for (const auto& [what, text] : Client::unreadable()) report(std::regex_replace(what, numbers, "#"), text);
  }

  Seen openAgain() {
    getBack();
    open_();
    pass(5 * second);
    return Seen::now(wasLate_);
  }
  // Finer than what the screens tell.
  static std::map<std::string, int64_t> holdings() {
    std::map<std::string, int64_t> all;
    for (const TableName& table : {ConfigData::ResourceConfig, ConfigData::ItemConfig})
      for (Row thing : ConfigDataManager::table(table)) {
        const int kind = table == ConfigData::ItemConfig ? GamePowerConfig::Item : GamePowerConfig::Resource;
        all[fmt::format("{} {}", kind, thing.num("ID"))] = proxy<RoleProxy>().getRolePowerValue(kind, thing.num("ID"));
      }
    return all;
  }
  void logInAgain() {
    say("open it again");
    const Seen first = openAgain(), before = openAgain();
    const auto held = holdings();
    say("log in again");
    server().drop();
    pass(second);
    reachCity();
    for (const auto& [thing, count] : holdings())
      if (count != held.at(thing))
        report(fmt::format("a login changes {}", thing), fmt::format("{}, then {}", held.at(thing), count));
    compare("after a login", before, openAgain(), Seen::moving(first, before));
  }

  // What goes on changing by itself afterwards, as lines that float by, says nothing.
  void compare(const std::string& how, const Seen& before, const Seen& after, std::set<std::string> restless) {
    if (Seen::changes(before, after, restless).empty()) return;
    Seen last = after;
    for (int looks = 0; looks < 10; ++looks) {
      pass(second);
      Seen now = Seen::now(wasLate_);
      restless.merge(Seen::moving(last, now));
      last = std::move(now);
    }
    for (const Seen::Change& change : Seen::changes(before, after, restless))
      report(fmt::format("{} {}, {}", change.panel, change.widget, how),
             fmt::format("said \"{}\", says \"{}\"", change.said, change.says));
  }

  // ---- what he does

  void act() {
    endGuide();
    const size_t kind = random_.below(100);
    Node* chosen = kind < 80 ? somethingNew() : nullptr;
    if (kind < 15) {
      for (int tries = 0; tries < 20 && !dynamic_cast<ScrollView*>(chosen); ++tries) chosen = something();
      if (chosen) drag(*chosen);
    } else if (kind < 80) {
      if (!chosen) return;
      say("tap " + nameOf(*chosen));
      const bool isWritten = dynamic_cast<EditBox*>(chosen);
      tap(middleOf(*chosen));
      if (isWritten) Keyboard::type("8");
    } else if (kind < 83) {
      say("a day begins");
      server().beginDay();
    } else if (kind < 87) {
      const int item = int(2000 + random_.below(2300));
      const auto gold = int64_t(random_.below(20'000)) - 5'000, experience = int64_t(random_.below(500));
      say(fmt::format("get item {}, {} gold and {} experience", item, gold, experience));
      server().give({{401, item, 50}, {407, 206, gold}, {407, 101, experience}});
    } else if (kind < 91) {
      loseSomething();
    } else if (kind < 94) {
      say("the server refuses all that pays");
      server().refuse([](int) { return std::ranges::any_of(BasicProxy::all(), &BasicProxy::isAsking); });
    } else if (kind < 97) {
      const size_t seconds = 10 + random_.below(50);
      say(fmt::format("wait {} s", seconds));
      pass(seconds * 60);
    } else {
      say("the server is late");
      server().late(2);
      wasLate_ = true;
    }
  }
  // As when he plays on another phone, too, or the activity that he looks at is withdrawn.
  void loseSomething() {
    const auto items = proxy<ItemProxy>().getAllItemList();
    const ActivityModule* shown = nullptr;
    for (const std::string& name : GameUi::current().getShowModuleNameList())
      if (auto* module = dynamic_cast<ActivityModule*>(GameBaseState::current().getModule(name))) shown = module;
    if (shown && shown->activity()) {
      constexpr int64_t hour = 3600, day = 24 * hour;
      say(fmt::format("activity {} is withdrawn", shown->activityId()));
      server().planActivity(shown->activityId(), hour, day);
    } else if (!items.empty()) {
      const ItemInfo& item = random_.oneOf(items).serverData;
      say(fmt::format("lose item {}", item.typeid_));
      server().give({{GamePowerConfig::Item, item.typeid_, -int64_t(item.num)}});
    }
  }
  void drag(const Node& widget) {
    constexpr int moves = 8, rest = 10;
    const Vec2 at = middleOf(widget), by{float(random_.below(600)) - 300, float(random_.below(600)) - 300};
    say(fmt::format("drag {} by {} {}", nameOf(widget), by.x, by.y));
    Touch::began(0, at);
    for (int i = 1; i <= moves; ++i, pass(1)) Touch::moved(0, at + by * (float(i) / moves));
    pass(rest);
    Touch::ended(0, at + by);
  }

  Way open_;              // leads to the screen that he looks at
  double still_ = 0;      // the server's time, while it stands still
  bool wasLate_ = false;  // so seconds were told too late
};

}  // namespace

std::unique_ptr<RandomPlayer> makeMirror(unsigned seed) { return std::make_unique<Mirror>(seed); }
