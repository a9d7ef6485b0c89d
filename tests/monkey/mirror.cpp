// A player with some sense goes through the screens, on a sound server, while days begin and goods come. Now and then
// he stops and looks closely, and logs in again.
#include <fmt/format.h>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "game/game_config.h"
#include "game/player_power_define.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "modules/events/activity_module.h"
#include "monkey/close_look.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/scroll_view.h"
#include "platform/scene/touch.h"
#include "play/client.h"

namespace {

class Mirror final : public CloseLook {
 public:
  using CloseLook::CloseLook;

  void play(int steps) override {
    // A beginner would have to choose a name, at each login anew.
    static const std::vector<std::string> accounts{"player", "veteran", "veteran", "settler", "newcomer"};
    account_ = random_.oneOf(accounts);
    const Size frame = random_.chance(30) ? Size{1080, 2400} : Size{640, 960};
    enter(frame);
    for (int step = 0; step < steps;) {
      getBack();
      trail_.clear();
      say(fmt::format("{} at {:.0f} x {:.0f}", account_, frame.width, frame.height));
      open_ = toAny();
      go(open_);
      pass(60);
      const std::set<std::string> first = panels();
      for (size_t acts = random_.below(10); acts > 0 && !hasFoundMore(first); --acts, ++step) {
        act();
        pass(random_.below(60));
      }
      ++step;
      server().beLate(0);
      server().refuse({});
      pass(360);
      while (isFighting()) pass(second);
      const auto& run = GameConfig::run();
      if (!Client::isAt(GameStates::Scene) || !run.isConnected || !run.isInitRoleInfo) continue;
      if (random_.chance(30)) waitForTheEnd();
      stopTime();
      lookClosely();
      if (random_.chance(30)) {
        say("open it again");
        const Seen once = openAgain(), before = openAgain();
        std::set<std::string> restless = Seen::moving(once, before);
        logInAgain(before, [this] { return openAgain(); }, restless);
        wasLate_ = false;
      }
      startTime();
    }
  }

 private:
  Seen openAgain() {
    getBack();
    go(open_);
    pass(5 * second);
    return seenNow();
  }

  // ---- what he does

  // Whether he has found a page or popup that is new to him. He looks at it now: he may not find it again.
  bool hasFoundMore(const std::set<std::string>& first) {
    return std::ranges::any_of(panels(),
                               [&](auto& name) { return !first.contains(name) && known_.insert(name).second; });
  }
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
      beginDay();
    } else if (kind < 87) {
      const int item = int(2000 + random_.below(2300));
      const auto gold = int64_t(random_.below(20'000)) - 5'000, experience = int64_t(random_.below(500));
      say(fmt::format("get item {}, {} gold and {} experience", item, gold, experience));
      server().give({{GamePowerConfig::Item, item, 50},
                     {GamePowerConfig::Resource, PlayerPowerDefine::POWER_gold, gold},
                     {GamePowerConfig::Resource, PlayerPowerDefine::POWER_exp, experience}});
    } else if (kind < 91) {
      loseSomething();
    } else if (kind < 94) {
      say("the server refuses all that pays");
      server().refuse([](int) { return std::ranges::any_of(BasicProxy::all(), &BasicProxy::isRequesting); });
    } else if (kind < 97) {
      const size_t seconds = 10 + random_.below(50);
      say(fmt::format("wait {} s", seconds));
      pass(seconds * 60);
    } else {
      say("the server is late");
      server().beLate(2);
      wasLate_ = true;
    }
  }
  // Withdraws the activity that he looks at, or takes an item from him, as if he had used it on another phone.
  void loseSomething() {
    const auto items = proxy<ItemProxy>().getAllItemList();
    const ActivityModule* shown = nullptr;
    for (const std::string& name : GameUi::current().getShowModuleNameList())
      if (auto* module = dynamic_cast<ActivityModule*>(GameBaseState::current().getModule(name))) shown = module;
    if (shown && shown->activity()) {
      constexpr int64_t hour = 3600;
      constexpr int64_t day = 24 * hour;
      say(fmt::format("activity {} is withdrawn", shown->activityId()));
      server().planActivity(shown->activityId(), hour, day);
    } else if (!items.empty()) {
      const ItemInfo& item = random_.oneOf(items).serverData;
      say(fmt::format("lose item {}", item.typeid_));
      server().give({{GamePowerConfig::Item, item.typeid_, -int64_t(item.num)}});
    }
  }
  void drag(const Node& widget) {
    constexpr int moves = 8;
    constexpr size_t rest = 10;  // frames
    const Vec2 at = middleOf(widget), by{float(random_.below(600)) - 300, float(random_.below(600)) - 300};
    say(fmt::format("drag {} by {} {}", nameOf(widget), by.x, by.y));
    dragFrom(at, by, moves, rest);
  }

  std::set<std::string> known_;  // panels that he has come upon while he looked around
  Way open_;                     // leads to the screen that he looks at
};

}  // namespace

std::unique_ptr<RandomPlayer> makeMirror(unsigned seed) { return std::make_unique<Mirror>(seed); }
