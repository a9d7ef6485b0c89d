// A player who looks for half a second before each tap, as most players do. What hasn't changed in that time must
// react, whatever he has tapped before, on a small phone and on a tall one.
#include <fmt/format.h>

#include <regex>

#include "component/screen/game_layer.h"
#include "component/screen/tap.h"
#include "game/guide_manager.h"
#include "monkey/random_player.h"
#include "platform/core/clock.h"
#include "platform/scene/button.h"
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
    if (random_.chance(50)) equip();
    enter(chosenWindow());
    while (steps > 0) {
      const bool isBack = !Client::isAt(GameStates::Scene) || random_.chance(70);
      if (isBack) getBack();  // else he taps on where he is
      trail_.clear();
      say(account_);
      pass(second / 4);  // until his last tap is answered
      awaitScreen();
      if (isBack && random_.chance(80)) {  // from elsewhere, the new screen might open behind what lies there
        go(toAny());
        pass(1);
      }
      for (size_t taps = 5 + random_.below(20); taps > 0; --taps, --steps) tapAfterLook();
    }
  }

 private:
  static constexpr double look = 0.5;  // s
  static bool isMasked() { return GameLayer::isMask(); }

  // While a screen opens, a mask keeps off all taps.
  void awaitScreen() {
    constexpr double longest = 2.5;  // s
    const double since = Clock::secondsAwake();
    while (isMasked() && Clock::secondsAwake() - since < longest) pass(1);
    if (isMasked() && !GuideManager::isStartGuide()) report("nothing can be tapped", "a mask lies over all");
  }

  // Taps the same place again, as often as not.
  void tapAfterLook() {
    if (random_.chance(10)) drag();
    awaitScreen();
    Node* chosen = random_.chance(40) ? Touch::taker(last_) : something();
    if (!chosen) chosen = something();
    if (!chosen) return pass(second);
    const Vec2 at = Touch::taker(last_) == chosen ? last_ : middleOf(*chosen);
    Node* shown = Touch::taker(at);
    if (!shown) return;
    const std::string seen = meaningOf(*shown);
    const PressMeaning offered = PressMeaning::of(*shown);
    const double heard = Taps::lastTime();
    for (const double end = Clock::secondsAwake() + look; Clock::secondsAwake() < end;) {
      pass(1);
      if (Taps::lastTime() != heard) return;  // his last tap was heard only now
      Node* now = Touch::taker(at);
      const bool isSame = now && meaningOf(*now) == seen && PressMeaning::of(*now) == offered;  // also what it costs
      if (!isSame || isMasked()) return;                                                        // he looks anew
      shown = now;
    }
    if (offered.isNothing() || isRolling(*shown)) return;
    say("tap " + seen);
    last_ = at;
    // Packs and cards stay locked, so that nobody pays twice, and so does a task's reward for a moment.
    static const std::regex lockedLonger(".*(GiftBagPanel|WeekCardPanel|MainTaskPanel/.*claimBtn).*");
    const bool isLocked = Taps::isWired(*shown) && Taps::isLocked(*shown) && !std::regex_match(seen, lockedLonger);
    refused_.reset();
    Touch::onRefused(handler([this](const Touch::RefusedPress& press) { refused_ = press.why; }));
    tap(at);
    if (refused_ == Touch::Refusal::NotSeen || isLocked)
      report(fmt::format("{} doesn't hear", seen), isLocked ? "it is locked" : "it has just come");
  }
  void drag() {
    const Vec2 at = middleOf(*Director::scene());
    const Vec2 by{float(random_.below(400)) - 200, float(random_.below(600)) - 300};
    say(fmt::format("drag by {:.0f} {:.0f}", by.x, by.y));
    constexpr int moves = 6;
    dragFrom(at, by, moves);
  }
  static std::string meaningOf(const Node& widget) {
    auto* button = dynamic_cast<const Button*>(&widget);
    return nameOf(widget) + (button ? " " + button->text() : "");
  }
  static bool isRolling(const Node& widget) {
    for (const Node* at = &widget; at; at = at->parent())
      if (auto* list = dynamic_cast<const ScrollView*>(at); list && list->isGliding()) return true;
    return false;
  }

  Vec2 last_{320, 480};
  std::optional<Touch::Refusal> refused_;
};

}  // namespace

std::unique_ptr<RandomPlayer> makeCalm(unsigned seed) { return std::make_unique<Calm>(seed); }
