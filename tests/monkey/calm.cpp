// A player who looks for half a second before each tap, as most players do. What hasn't changed in that time must
// react, whatever he has tapped before, on a small phone and on a tall one.
#include <fmt/format.h>

#include <regex>

#include "component/screen/game_layer.h"
#include "component/screen/tap.h"
#include "game/guide_manager.h"
#include "monkey/random_player.h"
#include "platform/core/clock.h"
#include "platform/scene/director.h"
#include "platform/scene/scroll_view.h"
#include "platform/scene/touch.h"
#include "play/client.h"

namespace {

class Calm final : public RandomPlayer {
 public:
  using RandomPlayer::RandomPlayer;

  void play(int steps) override {
    isPatient_ = true;
    account_ = random_.oneOf(allAccounts);
    server().play(account_);
    if (random_.chance(50)) giveRiches();
    startAndReachCity(windowOfSeed());

    while (steps > 0) {
      const bool isBack = !Client::isAt(GameStates::Scene) || random_.chance(70);
      if (isBack) returnToCity();  // else the player taps on where he is
      trail_.clear();
      log(account_);
      passFrames(second / 4);  // until his last tap is answered
      awaitScreen();
      if (isBack && random_.chance(80)) {  // from elsewhere, the new screen might open behind what lies there
        go(toRandomPlace());
        passFrames(1);
      }

      for (size_t taps = 5 + random_.below(20); taps > 0; --taps, --steps) {
        if (random_.chance(10)) drag();
        tapAfterLook();
      }
    }
  }

 private:
  // While a screen opens, a mask keeps off all taps.
  void awaitScreen() {
    constexpr double longest = 2.5;  // s
    const double since = Clock::secondsAwake();
    while (GameLayer::isMask() && Clock::secondsAwake() - since < longest) passFrames(1);
    if (GameLayer::isMask() && !GuideManager::isStartGuide()) report("nothing can be tapped", "a mask lies over all");
  }

  void drag() {
    constexpr int moves = 6;
    const Vec2 by{float(random_.below(400)) - 200, float(random_.below(600)) - 300};
    log(fmt::format("drag by {:.0f} {:.0f}", by.x, by.y));
    dragFrom(middleOf(*Director::scene()), by, moves);
  }

  void tapAfterLook() {
    awaitScreen();
    const std::optional<Vec2> at = choosePlace();
    if (!at) return;
    Node* shown = Touch::taker(*at);
    if (!shown) return;

    const std::string label = labelOf(*shown);
    const PressMeaning meaning = PressMeaning::of(*shown);
    shown = lookAt(*at, label, meaning);
    if (!shown || meaning.isNothing() || isRolling(*shown)) return;

    log("tap " + label);
    lastPlace_ = *at;
    // Packs and cards stay locked, so that nobody pays twice, and so does a task's reward for a moment.
    static const std::regex lockedLonger(".*(GiftBagPanel|WeekCardPanel|MainTaskPanel/.*claimBtn).*");
    const bool isLocked = Taps::isWired(*shown) && Taps::isLocked(*shown) && !std::regex_match(label, lockedLonger);
    listenForRefusal();
    tap(*at);
    if (refusal_ == Touch::Refusal::NotSeen || isLocked)
      report(fmt::format("{} doesn't hear", label), isLocked ? "it is locked" : "it has just come");
  }

  // Often the place that was tapped last. None: there is nothing to tap.
  std::optional<Vec2> choosePlace() {
    Node* chosen = random_.chance(40) ? Touch::taker(lastPlace_) : randomTarget();
    if (!chosen) chosen = randomTarget();
    if (!chosen) {
      passFrames(second);
      return {};
    }
    return Touch::taker(lastPlace_) == chosen ? lastPlace_ : middleOf(*chosen);
  }

  // Looks for half a second, and returns what lies there then. Null: something has changed meanwhile, also what a press
  // means or costs, or the last tap was heard only now. Then the player looks anew.
  Node* lookAt(Vec2 at, const std::string& label, const PressMeaning& meaning) {
    constexpr double length = 0.5;  // s
    Node* shown = nullptr;
    const double lastTap = Taps::lastTime();
    const double end = Clock::secondsAwake() + length;
    while (Clock::secondsAwake() < end) {
      passFrames(1);
      if (Taps::lastTime() != lastTap) return nullptr;
      shown = Touch::taker(at);
      const bool isSame = shown && labelOf(*shown) == label && PressMeaning::of(*shown) == meaning;
      if (!isSame || GameLayer::isMask()) return nullptr;
    }
    return shown;
  }

  static bool isRolling(const Node& widget) {
    for (const Node* node = &widget; node; node = node->parent())
      if (auto* list = dynamic_cast<const ScrollView*>(node); list && list->isGliding()) return true;
    return false;
  }

  Vec2 lastPlace_{320, 480};
};

}  // namespace

std::unique_ptr<RandomPlayer> makeCalm(unsigned seed) { return std::make_unique<Calm>(seed); }
