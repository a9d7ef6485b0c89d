// A player who keeps tapping the same place, on any button of any screen: first once or twice a second, then, in the
// same situation, three times a second. The fast taps must get as much done as the slow ones, and must not pay for
// anything that the slow ones haven't paid for.
#include <fmt/format.h>

#include "component/screen/tap.h"
#include "game/player_power_define.h"
#include "game/proxy/player/role_proxy.h"
#include "monkey/random_player.h"
#include "platform/core/clock.h"
#include "platform/scene/button.h"
#include "platform/scene/touch.h"
#include "play/client.h"

namespace {

class Drummer final : public RandomPlayer {
 public:
  using RandomPlayer::RandomPlayer;

  void play(int) override {
    // The lock after a request swallows every other fast tap. So a slow one takes at least as long as two of these.
    constexpr double fastPause = 0.3, slowPauses[] = {0.6, 0.8, 1};  // s
    const Outcome slow = drum(slowPauses[seed_ % std::size(slowPauses)]);
    const Outcome fast = drum(fastPause);
    if (slow.button != fast.button) return log("the screens differ");

    // Later taps may meet something else, once the first thing is done: only the first command counts.
    if (slow.command == fast.command && fast.timesSent < slow.timesSent - 1) {
      report(fmt::format("{} is sent less often when tapped faster", slow.command),
             fmt::format("{}: {} times, not {}", slow.button, fast.timesSent, slow.timesSent));
    }
    if (slow.command == kNone && fast.command != kNone)
      report(fmt::format("{} is sent only when tapped faster", fast.command), fast.button);
    if (slow.command != kNone && fast.command == kNone)
      report(fmt::format("{} isn't sent when tapped faster", slow.command), slow.button);
    if (fast.goldPaid > 0 && slow.goldPaid == 0)
      report("gold is paid only when tapped faster", fmt::format("{}: {}", fast.button, fast.goldPaid));
  }

 private:
  static constexpr int kNone = 0;
  struct Outcome {
    std::string button;
    int command = kNone;  // the first one that the taps have sent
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
    for (int tries = 40; tries > 0 && !isTextButton(chosen); --tries) chosen = randomTarget();
    if (!chosen) return {};
    Outcome outcome{pathOf(*chosen)};
    const Vec2 at = middleOf(*chosen);
    log("tap on " + outcome.button);

    const int64_t goldBefore = gold();
    server().forgetSent();
    tapAgainAndAgain(at, pause);
    const std::vector<int> orders = sentOrders();
    if (!orders.empty()) {
      outcome.command = orders[0];
      outcome.timesSent = int(std::ranges::count(orders, orders[0]));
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

  static bool isTextButton(Node* node) {  // which a finger can reach
    auto* button = dynamic_cast<Button*>(node);
    return button && !button->text().empty() && Touch::taker(middleOf(*node)) == node;
  }
  static int64_t gold() { return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold); }

  // The commands that the player has caused. Other requests are also sent without a tap.
  std::vector<int> sentOrders() {
    std::vector<int> commands;
    for (const std::string& request : server().sent()) commands.push_back(std::atoi(request.c_str()));
    std::erase_if(commands, [](int command) { return !hasOrdered(command); });
    return commands;
  }
};

}  // namespace

std::unique_ptr<RandomPlayer> makeDrummer(unsigned seed) { return std::make_unique<Drummer>(seed); }
