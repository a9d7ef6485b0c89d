// A player who keeps tapping the same place, on any button of any screen: first once or twice a second, then, in the
// same situation, three times a second. The fast taps must get as much done as the slow ones, and must not pay for
// anything that these haven't paid for.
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
    const Done slowly = drum(slowPauses[seed_ % std::size(slowPauses)]);
    const Done fast = drum(fastPause);
    if (slowly.button != fast.button) return say("the screens differ");
    // His later taps may meet something else, once the first thing is done: only the first command counts.
    if (slowly.first == fast.first && fast.count < slowly.count - 1) {
      report(fmt::format("{} is sent less often by who taps faster", slowly.first),
             fmt::format("{}: {} times, not {}", slowly.button, fast.count, slowly.count));
    }
    if (slowly.first == 0 && fast.first != 0)
      report(fmt::format("{} is sent by who taps faster alone", fast.first), fast.button);
    if (slowly.first != 0 && fast.first == 0)
      report(fmt::format("{} isn't sent by who taps faster", slowly.first), slowly.button);
    if (fast.gold > 0 && slowly.gold == 0)
      report("gold is paid by who taps faster alone", fmt::format("{}: {}", fast.button, fast.gold));
  }

 private:
  struct Done {
    std::string button;
    int first = 0, count = 0;  // the first command that his taps have sent, and how often
    int64_t gold = 0;
  };

  static int64_t gold() { return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold); }
  // What he has ordered. Other requests are also sent without a tap.
  std::vector<int> deeds() {
    std::vector<int> all;
    for (const std::string& sent : server().sent()) all.push_back(std::atoi(sent.c_str()));
    std::erase_if(all, [](int command) { return !hasOrdered(command); });
    return all;
  }

  Done drum(double pause) {
    constexpr double drumTime = 7;  // s
    constexpr size_t briefly = 2;   // frames
    random_ = Nonsense(seed_);
    Client::stop();
    account_ = random_.oneOf(allAccounts);
    server().play(account_ == "veteran" ? "beginner" : "veteran");  // so that his world begins anew
    server().play(account_);
    equip();
    enter(chosenWindow());
    getBack();
    trail_.clear();
    say(fmt::format("{}, every {} s", account_, pause));
    go(toAny());
    pass(2 * second);
    endGuide();
    Node* chosen = something();
    for (int tries = 40; tries > 0 && !isWorthIt(chosen); --tries) chosen = something();
    if (!chosen) return {};
    Done done{nameOf(*chosen)};
    const Vec2 at = middleOf(*chosen);
    say("tap on " + done.button);
    const int64_t before = gold();
    server().forgetSent();
    for (const double end = Clock::seconds() + drumTime; Clock::seconds() < end;) {
      const double next = Clock::seconds() + pause;
      tap(at, briefly);
      while (Clock::seconds() < next) pass(1);
    }
    const std::vector<int> all = deeds();
    if (!all.empty()) {
      done.first = all[0];
      done.count = int(std::ranges::count(all, all[0]));
    }
    done.gold = before - gold();
    return done;
  }
  static bool isWorthIt(Node* node) {
    auto* button = dynamic_cast<Button*>(node);
    return button && !button->text().empty() && Touch::taker(middleOf(*node)) == node;
  }
};

}  // namespace

std::unique_ptr<RandomPlayer> makeDrummer(unsigned seed) { return std::make_unique<Drummer>(seed); }
