#include "modules/events/smash_egg/smash_egg_module.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/audio_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/core/chance.h"
#include "platform/scene/action.h"

SmashEggPanel::SmashEggPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("smashEgg");
  setBusyWhileAsking(proxy<SmashEggProxy>());
  setText("head/infoTxt1", TextWords::get(230401));  // 当日每消费100元宝，即得1把金锤
  setText("head/infoTxt2", TextWords::get(230402));  // 每把金锤可砸开1枚金蛋
  setText("head/infoTxt3", TextWords::get(230403));  // 每日最多可砸20枚金蛋
  for (Egg& egg : eggs_) Effects::play("rpg-jindan", egg.glow);
  onTap(mask_, &SmashEggPanel::onCollect, {}, {.mute = true});
  listen(AppEvent::PROXY_UPDATE_ACTVIEW_SMASHEGG, &SmashEggPanel::updateValue);
  listen(AppEvent::PROXY_SMASH_EGG_REWARDS, &SmashEggPanel::onSmashEggResp);
}

void SmashEggPanel::startAnew() {
  yard_.stopActions();
  restoreEggs();
  for (Prize& prize : prizes_) {
    prize.root.stopActions();  // a prize that was about to rise has flown into the bag
    prize.root.setVisible(false);
  }
  scheduleWobble();
}

void SmashEggPanel::onShowHandler() {
  showPeriod("head/timeTxt");
  updateValue();
}

void SmashEggPanel::restoreEggs() {
  letAnnouncementsCome();
  mask_.setVisible(false);
  dim_.stopActions();
  dim_.run(act::fadeOut(0.1f));
  allBtn_.setVisible(true);
  for (Egg& egg : eggs_) {
    egg.isBroken = false;
    egg.glow.setVisible(true);
    egg.shell.setRotation(0);
    TextureManager::updateImageView(egg.shell, "images/smashEgg/egg_idle.png");
  }
}

void SmashEggPanel::updateValue() {
  auto [hammers, left] = proxy<SmashEggProxy>().getSmashEggNumber(activityId());
  int dailyLimit = ConfigDataManager::find(ConfigData::SmashEggConfig, 1).num("numberMax");
  const int64_t spentToday = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_all_spend_coin);

  setText("head/spentTxt", std::to_string(spentToday));
  hammersTxt_.setText(std::to_string(hammers));
  leftTxt_.setText(fmt::format("{}/{}", left, dailyLimit));
  hammersTxt_.setColor(hammers > 0 ? ColorUtils::wordGreenColor : ColorUtils::wordWhiteColor);
  leftTxt_.setColor(left > 0 ? ColorUtils::wordGreenColor : ColorUtils::wordWhiteColor);

  for (int i = 0; i < EGGS; ++i) {
    offerAlsoAfterEndOn(eggs_[size_t(i)].root, &SmashEggPanel::smashOffer, i,
                        {.mute = true, .onBegan = handler(this, &SmashEggPanel::onEggTouched, i)});
  }
  offerAlsoAfterEndOn(allBtn_, &SmashEggPanel::smashOffer, ALL,
                      {.onBegan = handler(this, &SmashEggPanel::onEggTouched, ALL)});
}

void SmashEggPanel::after(float seconds, const Handler<void()>& call) { yard_.run(act::after(seconds, call)); }

// ---- taps

void SmashEggPanel::onEggTouched(int eggIndex) {
  auto [hammers, left] = proxy<SmashEggProxy>().getSmashEggNumber(activityId());
  if (eggIndex != ALL) wobble(eggs_[size_t(eggIndex)], -Chance::between(2, 5));
  if (left < 1) {
    pulse(leftTxt_);
  } else if (hammers < 1) {
    pulse(hammersTxt_);
  }
}

std::optional<Offer> SmashEggPanel::smashOffer(int eggIndex) {
  auto [hammers, left] = proxy<SmashEggProxy>().getSmashEggNumber(activityId());
  int times = eggIndex == ALL ? std::min(EGGS, hammers) : 1;  // there are never more hammers than eggs left
  int whyNot = hammers < 1 ? 230405 : 0;                      // 金锤不足，消费元宝可得金锤
  if (left < 1) whyNot = 230404;                              // 今日金蛋已全部砸完
  return Offer{.key = {eggIndex},
               .content = times > 1 ? TextWords::get(230406, times) : "",  // 是否使用{}把金锤，一次砸开多枚金蛋？
               .onYes = handler(this, [this, eggIndex, times] { smash(eggIndex, times); }),
               .whyNot = whyNot};
}

void SmashEggPanel::smash(int eggIndex, int times) {
  const bool isAsked = proxy<SmashEggProxy>().smash(activityId(), times);
  if (isAsked) tappedEgg_ = eggIndex;
}

void SmashEggPanel::pulse(Text& number) {
  number.run(act::sequence(act::ease(act::Curve::BackOut, act::scaleTo(0.1f, 2)),
                           act::ease(act::Curve::BackOut, act::scaleTo(0.2f, 1))));
}

// ---- what comes out

WinningsShown SmashEggPanel::onSmashEggResp(const SmashedEggs& answer) {
  constexpr float interval = 0.1f, readingTime = 1.6f;
  if (answer.activityId != activityId()) return WinningsShown::NO;

  beginReveal(answer.rewardList);
  keepAnnouncementsBack();
  mask_.setVisible(true);
  allBtn_.setVisible(false);
  hint_.stopActions();
  hint_.setOpacity(0);
  dim_.run(act::sequence(act::delay(0.4f), act::fadeIn(0.2f)));

  size_t count = std::min(answer.rewardList.size(), eggs_.size());
  for (size_t i = 0; i < count; ++i) {
    size_t eggIndex = tappedEgg_ == ALL ? i : size_t(tappedEgg_);
    after(interval * float(i),
          handler(this, [this, eggIndex, prize = answer.rewardList[i]] { breakEgg(eggIndex, prize); }));
  }
  after(interval * float(count) + readingTime, handler(this, &SmashEggPanel::awaitCollect));
  return WinningsShown::YES;
}

void SmashEggPanel::awaitCollect() {
  constexpr float blink = 0.7f;
  endReveal();
  hint_.run(act::forever(act::sequence(act::fadeIn(blink), act::fadeOut(blink))));
}

// The hammer needs a moment until it hits.
void SmashEggPanel::breakEgg(size_t eggIndex, const RewardItem& reward) {
  constexpr float hitDelay = 0.3f, riseDelay = 0.55f, riseTime = 0.4f;
  Egg& egg = eggs_[eggIndex];
  Prize& prize = prizes_[eggIndex];

  egg.isBroken = true;
  Effects::play("rgb-zajindan", egg.root, {.once = true}).setPosition(egg.shell.position());
  UIIcon::on(prize.icon).updateData(reward, {.showName = true});

  prize.root.stopActions();
  prize.root.setVisible(false);
  prize.root.setScale(0);
  prize.root.setPosition(prize.home);
  after(hitDelay, handler(this, &SmashEggPanel::crack, eggIndex));
  prize.root.run(act::sequence(act::delay(riseDelay), act::show(),
                               act::together(act::ease(act::Curve::BackOut, act::scaleTo(riseTime, 1)),
                                             act::ease(act::Curve::ExponentialOut, act::moveBy(riseTime, {0, 40})))));
}

void SmashEggPanel::crack(size_t eggIndex) {
  Egg& egg = eggs_[eggIndex];
  AudioManager::playEffect("yx_dianbing");
  egg.glow.setVisible(false);
  TextureManager::updateImageView(egg.shell, "images/smashEgg/egg_die.png");
}

// A tap takes all prizes, but only once the hint asks for it.
void SmashEggPanel::onCollect() {
  if (!hint_.hasActions()) return;
  hint_.stopActions();
  for (Prize& prize : prizes_)
    if (prize.root.isVisible()) flyToBag(prize);
  restoreEggs();
  updateValue();
}

void SmashEggPanel::flyToBag(Prize& prize) {
  const Vec2 bag{yard_.width() * 0.9f, 40};
  AudioManager::playEffect("TouchMarket");
  prize.root.run(act::sequence(act::ease(act::Curve::SineIn, act::moveTo(Chance::between(0.25f, 0.6f), bag)),
                               act::hide(), act::call(handler(this, [this, bag] {
                                 Effects::play("rgb-huoquwuping-beibao", yard_, {.once = true}).setPosition(bag);
                               }))));
}

// ---- now and then an egg wobbles

void SmashEggPanel::scheduleWobble() {
  after(Chance::between(1.5f, 4.5f), handler(this, [this] {
          Egg& egg = eggs_[size_t(Chance::pick(0, EGGS - 1))];
          if (!isRevealing() && !egg.isBroken) {
            const float degrees = Chance::between(2, 7);
            const bool isMirrored = Chance::happens(0.5f);
            wobble(egg, isMirrored ? -degrees : degrees);
          }
          scheduleWobble();
        }));
}

void SmashEggPanel::wobble(Egg& egg, float degrees) {
  using act::Curve;
  egg.shell.run(act::sequence(act::ease(Curve::SineOut, act::rotateTo(0.15f, degrees)),
                              act::ease(Curve::SineInOut, act::rotateTo(0.13f, -0.7f * degrees)),
                              act::ease(Curve::SineInOut, act::rotateTo(0.08f, 0.3f * degrees)),
                              act::ease(Curve::SineInOut, act::rotateTo(0.05f, 0))));
}
