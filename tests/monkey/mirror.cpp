// A player with some sense goes through the screens, on a sound server, while days begin and goods come. Now and then
// he stops and looks closely, and logs in again.
#include <fmt/format.h>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "framework/app_event.h"
#include "game/player_power_define.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "modules/events/activity_module.h"
#include "monkey/close_look.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/scroll_view.h"

namespace {

class Mirror final : public CloseLook {
 public:
  using CloseLook::CloseLook;

  void play(int steps) override {
    // A beginner would have to choose a name, at each login anew.
    static const std::vector<std::string> accounts{"player", "veteran", "veteran", "settler", "newcomer"};
    account_ = random_.oneOf(accounts);
    const Size window = random_.chance(30) ? Size{1080, 2400} : Size{640, 960};
    startAndReachCity(window);

    for (int step = 0; step < steps; ++step) {
      returnToCity();
      trail_.clear();
      log(fmt::format("{} at {:.0f} x {:.0f}", account_, window.width, window.height));
      route_ = toRandomPlace();
      go(route_);
      passFrames(60);

      const std::set<std::string> firstPanels = panelNames();
      for (size_t acts = random_.below(10); acts > 0 && !hasFoundNewPanel(firstPanels); --acts, ++step) {
        act();
        passFrames(random_.below(60));
      }

      server().beLate(0);
      server().refuse({});
      passFrames(360);
      while (isFighting()) passFrames(second);
      if (!isPlaying()) continue;

      if (random_.chance(30)) checkCountdowns();
      stopTime();
      lookClosely();
      if (random_.chance(30)) compareWithNewLogin();
      startTime();
    }
  }

 private:
  void compareWithNewLogin() {
    log("open it again");
    auto openAgain = [this] {
      returnToCity();
      // As a touch does, this hides the hint that beginners see when they come into their city.
      MsgCenter::sendNotification(AppEvent::UNLOCK_BEGIN_EVENT);
      go(route_);
      passFrames(5 * second);
      return seenNow();
    };
    const Seen first = openAgain();
    const Seen before = openAgain();
    std::set<std::string> restless = Seen::differing(first, before);
    logInAgain(before, openAgain, restless);
    wasLate_ = false;
  }

  // Whether the player has found a page or popup that is new to him. He looks at it now: he may not find it again.
  bool hasFoundNewPanel(const std::set<std::string>& firstPanels) {
    for (const std::string& panel : panelNames()) {
      if (firstPanels.contains(panel)) continue;
      const bool isNew = foundPanels_.insert(panel).second;
      if (isNew) return true;
    }
    return false;
  }

  // ---- what he does

  void act() {
    skipGuide();
    const size_t kind = random_.below(100);
    Node* chosen = kind < 80 ? leastChosenTarget() : nullptr;
    if (kind < 15) {
      for (int tries = 0; tries < 20 && !dynamic_cast<ScrollView*>(chosen); ++tries) chosen = randomTarget();
      if (chosen) drag(*chosen);
    } else if (kind < 80) {
      if (chosen) tapOrWrite(*chosen);
    } else if (kind < 83) {
      beginDay();
    } else if (kind < 87) {
      gainSomething();
    } else if (kind < 91) {
      loseSomething();
    } else if (kind < 94) {
      log("the server refuses all that pays");
      server().refuse([](int) { return std::ranges::any_of(BasicProxy::all(), &BasicProxy::isRequesting); });
    } else if (kind < 97) {
      const size_t seconds = 10 + random_.below(50);
      log(fmt::format("wait {} s", seconds));
      passFrames(seconds * 60);
    } else {
      log("the server is late");
      server().beLate(2);
      wasLate_ = true;
    }
  }

  void drag(const Node& widget) {
    constexpr int moves = 8;
    constexpr size_t restFrames = 10;
    const Vec2 by{float(random_.below(600)) - 300, float(random_.below(600)) - 300};
    log(fmt::format("drag {} by {} {}", pathOf(widget), by.x, by.y));
    dragFrom(middleOf(widget), by, moves, restFrames);
  }

  void tapOrWrite(const Node& widget) {
    log("tap " + pathOf(widget));
    const bool isWritten = dynamic_cast<const EditBox*>(&widget);  // asked now: the tap may remove the widget
    tap(middleOf(widget));
    if (isWritten) Keyboard::type("8");
  }

  void gainSomething() {
    const int item = randomItem();
    const int64_t gold = int64_t(random_.below(20'000)) - 5'000;
    const auto experience = int64_t(random_.below(500));
    log(fmt::format("get item {}, {} gold and {} experience", item, gold, experience));
    server().give({{GamePowerConfig::Item, item, 50},
                   {GamePowerConfig::Resource, PlayerPowerDefine::POWER_gold, gold},
                   {GamePowerConfig::Resource, PlayerPowerDefine::POWER_exp, experience}});
  }

  // Withdraws the activity that the player looks at, or takes an item from him, as if he had used it on another phone.
  void loseSomething() {
    const auto items = proxy<ItemProxy>().getAllItemList();
    const ActivityModule* shown = nullptr;
    for (const std::string& name : GameUi::current().getShowModuleNameList())
      if (auto* module = dynamic_cast<ActivityModule*>(GameBaseState::current().getModule(name))) shown = module;

    if (shown && shown->activity()) {
      constexpr int64_t hour = 3600, day = 24 * hour;  // s
      log(fmt::format("activity {} is withdrawn", shown->activityId()));
      server().planActivity(shown->activityId(), hour, day);
    } else if (!items.empty()) {
      const ItemInfo& item = random_.oneOf(items).serverData;
      log(fmt::format("lose item {}", item.typeid_));
      server().give({{GamePowerConfig::Item, item.typeid_, -int64_t(item.num)}});
    }
  }

  std::set<std::string> foundPanels_;  // while the player looked around
  Route route_;                        // leads to the screen that he looks at
};

}  // namespace

std::unique_ptr<RandomPlayer> makeMirror(unsigned seed) { return std::make_unique<Mirror>(seed); }
