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
  onHarmlessTap(mask_, &SmashEggPanel::onCollect, {}, {.mute = true});
  listen(AppEvent::PROXY_UPDATE_ACTVIEW_SMASHEGG, &SmashEggPanel::updateValue);
  listen(AppEvent::PROXY_SMASH_EGG_REWARDS, &SmashEggPanel::onSmashEggResp);
}

void SmashEggPanel::startAnew() {
  yard_.stopActions();
  makeWhole();
  for (Prize& prize : prizes_) {
    prize.root.stopActions();  // one that was about to rise has flown into the bag
    prize.root.setVisible(false);
  }
  awaitWobble();
}

void SmashEggPanel::onShowHandler() {
  showPeriod("head/timeTxt");
  updateValue();
}

void SmashEggPanel::makeWhole() {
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
  int most = ConfigDataManager::find(ConfigData::SmashEggConfig, 1).num("numberMax");
  const int64_t spentToday = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_all_spend_coin);

  setText("head/spentTxt", std::to_string(spentToday));
  hammersTxt_.setText(std::to_string(hammers));
  leftTxt_.setText(fmt::format("{}/{}", left, most));
  for (auto [text, number] : {std::pair(&hammersTxt_, hammers), std::pair(&leftTxt_, left)})
    text->setColor(number > 0 ? ColorUtils::wordGreenColor : ColorUtils::wordWhiteColor);

  for (int i = 0; i < EGGS; ++i) {
    offerAlsoAfterEndOn(eggs_[size_t(i)].root, &SmashEggPanel::smashesOffer, i,
                        {.mute = true, .onBegan = handler(this, &SmashEggPanel::onTouched, i)});
  }
  offerAlsoAfterEndOn(allBtn_, &SmashEggPanel::smashesOffer, ALL,
                      {.onBegan = handler(this, &SmashEggPanel::onTouched, ALL)});
}

void SmashEggPanel::after(float seconds, const Handler<void()>& call) { yard_.run(act::after(seconds, call)); }

// ---- taps

void SmashEggPanel::onTouched(int egg) {
  auto [hammers, left] = proxy<SmashEggProxy>().getSmashEggNumber(activityId());
  if (egg != ALL) wobble(eggs_[size_t(egg)], -Chance::between(2, 5));
  if (left < 1 || hammers < 1) pulse(left < 1 ? leftTxt_ : hammersTxt_);
}

std::optional<Offer> SmashEggPanel::smashesOffer(int egg) {
  auto [hammers, left] = proxy<SmashEggProxy>().getSmashEggNumber(activityId());
  int times = egg == ALL ? std::min(EGGS, hammers) : 1;  // there are never more hammers than eggs left
  int whyNot = hammers < 1 ? 230405 : 0;                 // 金锤不足，消费元宝可得金锤
  if (left < 1) whyNot = 230404;                         // 今日金蛋已全部砸完
  return Offer{.key = {egg},
               .content = times > 1 ? TextWords::get(230406, times) : "",  // 是否使用{}把金锤，一次砸开多枚金蛋？
               .onYes = handler(this, [this, egg, times] { send(egg, times); }),
               .whyNot = whyNot};
}

void SmashEggPanel::send(int egg, int times) {
  if (proxy<SmashEggProxy>().smash(activityId(), times)) egg_ = egg;
}

void SmashEggPanel::pulse(Text& number) {
  number.run(act::sequence(act::ease(act::Curve::BackOut, act::scaleTo(0.1f, 2)),
                           act::ease(act::Curve::BackOut, act::scaleTo(0.2f, 1))));
}

// ---- what comes out

Winnings SmashEggPanel::onSmashEggResp(const SmashedEggs& answer) {
  constexpr float interval = 0.1f, readingTime = 1.6f;
  if (answer.activityId != activityId()) return Winnings::NOT_SHOWN;

  beginReveal(answer.rewardList);
  keepAnnouncementsBack();
  mask_.setVisible(true);
  allBtn_.setVisible(false);
  hint_.stopActions();
  hint_.setOpacity(0);
  dim_.run(act::sequence(act::delay(0.4f), act::fadeIn(0.2f)));

  size_t count = std::min(answer.rewardList.size(), eggs_.size());
  for (size_t i = 0; i < count; ++i) {
    size_t egg = egg_ == ALL ? i : size_t(egg_);
    after(interval * float(i), handler(this, [this, egg, prize = answer.rewardList[i]] { breakEgg(egg, prize); }));
  }
  after(interval * float(count) + readingTime, handler(this, &SmashEggPanel::awaitCollect));
  return Winnings::SHOWN;
}

void SmashEggPanel::awaitCollect() {
  constexpr float blink = 0.7f;
  endReveal();
  hint_.run(act::forever(act::sequence(act::fadeIn(blink), act::fadeOut(blink))));
}

// The hammer needs a moment until it hits.
void SmashEggPanel::breakEgg(size_t index, const RewardItem& item) {
  constexpr float hitDelay = 0.3f, riseDelay = 0.55f, riseTime = 0.4f;
  Egg& egg = eggs_[index];
  Prize& prize = prizes_[index];

  egg.isBroken = true;
  Effects::play("rgb-zajindan", egg.root, {.once = true}).setPosition(egg.shell.position());
  UIIcon::on(prize.icon).updateData(item, {.showName = true});

  prize.root.stopActions();
  prize.root.setVisible(false);
  prize.root.setScale(0);
  prize.root.setPosition(prize.home);
  after(hitDelay, handler(this, &SmashEggPanel::crack, index));
  prize.root.run(act::sequence(act::delay(riseDelay), act::show(),
                               act::together(act::ease(act::Curve::BackOut, act::scaleTo(riseTime, 1)),
                                             act::ease(act::Curve::ExponentialOut, act::moveBy(riseTime, {0, 40})))));
}

void SmashEggPanel::crack(size_t index) {
  Egg& egg = eggs_[index];
  AudioManager::playEffect("yx_dianbing");
  egg.glow.setVisible(false);
  TextureManager::updateImageView(egg.shell, "images/smashEgg/egg_die.png");
}

// The next tap takes all prizes, once it can be seen that they wait for it.
void SmashEggPanel::onCollect() {
  if (!hint_.hasActions()) return;
  hint_.stopActions();
  for (Prize& prize : prizes_)
    if (prize.root.isVisible()) fly(prize);
  makeWhole();
  updateValue();
}

void SmashEggPanel::fly(Prize& prize) {
  const Vec2 bag{yard_.width() * 0.9f, 40};
  AudioManager::playEffect("TouchMarket");
  prize.root.run(act::sequence(act::ease(act::Curve::SineIn, act::moveTo(Chance::between(0.25f, 0.6f), bag)),
                               act::hide(), act::call(handler(this, [this, bag] {
                                 Effects::play("rgb-huoquwuping-beibao", yard_, {.once = true}).setPosition(bag);
                               }))));
}

// ---- they are alive

void SmashEggPanel::awaitWobble() {
  after(Chance::between(1.5f, 4.5f), handler(this, [this] {
          Egg& egg = eggs_[size_t(Chance::pick(0, EGGS - 1))];
          if (!isRevealing() && !egg.isBroken)
            wobble(egg, Chance::between(2, 7) * (Chance::happens(0.5f) ? -1.f : 1.f));
          awaitWobble();
        }));
}

void SmashEggPanel::wobble(Egg& egg, float degrees) {
  using act::Curve;
  egg.shell.run(act::sequence(act::ease(Curve::SineOut, act::rotateTo(0.15f, degrees)),
                              act::ease(Curve::SineInOut, act::rotateTo(0.13f, -0.7f * degrees)),
                              act::ease(Curve::SineInOut, act::rotateTo(0.08f, 0.3f * degrees)),
                              act::ease(Curve::SineInOut, act::rotateTo(0.05f, 0))));
}
