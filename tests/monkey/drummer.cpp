// A player who keeps tapping the same place, on any button of any screen: first once or twice a second, then, in the
// same situation, three times a second. The fast taps must get as much done as the slow ones, and must not pay for
// anything that the slow ones haven't paid for.
#include <fmt/format.h>

#include "game/player_power_define.h"
#include "game/proxy/player/role_proxy.h"
#include "monkey/random_player.h"
#include "platform/core/clock.h"
#include "play/client.h"

namespace {

class Drummer final : public RandomPlayer {
 public:
  using RandomPlayer::RandomPlayer;

  void play(int) override {
    // The lock after a request swallows every other fast tap. So a slow pause is at least as long as two fast ones.
    constexpr double fastPause = 0.3, slowPauses[] = {0.6, 0.8, 1};  // s
    const Outcome slow = drum(slowPauses[seed_ % std::size(slowPauses)]);
    const Outcome fast = drum(fastPause);
    if (slow.button != fast.button) return log("the screens differ");

    // Later taps may meet something else, once the first thing is done: only the first command counts.
    if (slow.command == fast.command && fast.timesSent < slow.timesSent - 1) {
      report(fmt::format("{} is sent less often when tapped faster", slow.command),
             fmt::format("{}: {} times, not {}", slow.button, fast.timesSent, slow.timesSent));
    }
    if (slow.command == none && fast.command != none)
      report(fmt::format("{} is sent only when tapped faster", fast.command), fast.button);
    if (slow.command != none && fast.command == none)
      report(fmt::format("{} isn't sent when tapped faster", slow.command), slow.button);
    if (fast.goldPaid > 0 && slow.goldPaid == 0)
      report("gold is paid only when tapped faster", fmt::format("{}: {}", fast.button, fast.goldPaid));
  }

 private:
  static constexpr int none = 0;
  struct Outcome {
    std::string button;
    int command = none;  // the first one that the taps have sent
    int timesSent = 0;
    int64_t goldPaid = 0;
  };

  // Begins anew, with the same choices each time, and taps a button with this pause between two taps.
  Outcome drum(double pause) {
    beginAnew();
    trail_.clear();
    log(fmt::format("{}, every {} s", account_, pause));
    go(toRandomPlace());
    passFrames(2 * second);
    skipGuide();

    Node* chosen = randomTarget();
    auto isWanted = [](const Node* widget) { return isTextButton(widget) && isReachable(*widget); };
    for (int tries = 40; tries > 0 && !isWanted(chosen); --tries) chosen = randomTarget();
    if (!chosen) return {};
    Outcome outcome{pathOf(*chosen)};
    const Vec2 at = middleOf(*chosen);
    log("tap on " + outcome.button);

    const int64_t goldBefore = gold();
    server().forgetSent();
    tapAgainAndAgain(at, pause);
    const std::vector<std::string> orders = sentOrders();
    if (!orders.empty()) {
      outcome.command = commandOf(orders[0]);
      outcome.timesSent = int(std::ranges::count(orders, outcome.command, commandOf));
    }
    outcome.goldPaid = goldBefore - gold();
    return outcome;
  }

  void beginAnew() {
    random_ = Nonsense(seed_);
    Client::stop();
    account_ = random_.oneOf(allAccounts);
    const std::string otherAccount = account_ == "veteran" ? "beginner" : "veteran";
    server().play(otherAccount);  // so that the world of this one begins anew
    server().play(account_);
    giveRiches();
    startAndReachCity(windowOfSeed());
    returnToCity();
  }

  void tapAgainAndAgain(Vec2 at, double pause) {
    constexpr double length = 7;      // s
    constexpr size_t shortTouch = 2;  // frames
    const double end = Clock::seconds() + length;
    while (Clock::seconds() < end) {
      const double next = Clock::seconds() + pause;
      tap(at, shortTouch);
      while (Clock::seconds() < next) passFrames(1);
    }
  }

  static int64_t gold() { return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold); }
};

}  // namespace

std::unique_ptr<RandomPlayer> makeDrummer(unsigned seed) { return std::make_unique<Drummer>(seed); }
