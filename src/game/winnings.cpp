#include "game/winnings.h"

#include "game/gain_animation.h"
#include "game/game_ui.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/missed_gains.h"

void hearOfWinnings(Owner& owner, const AnyEvent& event, const AnyHandler& call, const Handler<bool()>& mayHear) {
  Handler<void(const Anything&)> whileOpen = handler(&owner, [call, mayHear](const Anything& payload) {
    WinningsShown answer = WinningsShown::NO;
    if (mayHear()) call.run(&payload, &answer);
    if (answer == WinningsShown::YES) MsgCenter::take();
  });
  MsgCenter::add(event, whileOpen);
}

// Heroes are shown by HeroProxy when they are delivered.
void showWinningsAnywhere(const std::vector<RewardItem>& won) {
  std::vector<RewardItem> others;
  std::ranges::remove_copy_if(won, std::back_inserter(others), &HeroProxy::isHero);
  if (others.empty()) return;
  bool areAdvisers = others[0].power == GamePowerConfig::Counsellor;  // shown as a list that flies into the bag
  GameUi::current().playAnimation(
      {.type = areAdvisers ? GainAnimation::GetGoodsEffect : GainAnimation::BagFreshFly, .rewards = others});
}

Reveal::Reveal() { MsgCenter::addEventListener(AppEvent::PLAYER_LEAVES, handler(this, &Reveal::onPlayerLeaves)); }

std::shared_ptr<Reveal> Reveal::of(const std::vector<RewardItem>& won) {
  auto reveal = std::make_shared<Reveal>();
  reveal->rewards_ = won;
  return reveal;
}

void Reveal::onPlayerLeaves() {
  if (rewards_) rememberUnseenPrizes(*rewards_);
}
