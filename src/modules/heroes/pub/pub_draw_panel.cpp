#include "modules/heroes/pub/pub_draw_panel.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/effect_queue_manager.h"
#include "game/game_ui.h"
#include "game/guide_manager.h"
#include "game/module_jump_manager.h"
#include "game/player_power_define.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/heroes/pub/rich_text_animation.h"
#include "platform/scene/action.h"

namespace {

constexpr int kFullPrice = 10;     // tenths
constexpr double kLookTime = 700;  // ms that the last card is looked at before other effects may cover it

int tokensFor(bool isNine) { return isNine ? 9 : 1; }

struct Look {
  int tip;                  // 寻访天下名士，每次必有所获
  int useNine;              // 是否使用9枚寻访令，连续寻访九次？
  int oneLimit, nineLimit;  // 今日已用元宝寻访{}次，充值提升VIP等级可增加次数
  const char* token;
  const char* goldForNine;
  const char* shine;
};
constexpr Look kLooks[] = {  // by Pub
    {366005, 366013, 366000, 366001, "images/pub/nverhong.png", "images/newGui1/IconYuanBao.png", "rgb-jg-yinbei"},
    {366006, 366014, 366002, 366003, "images/pub/zhuyeqing.png", "images/newGui1/IconRes6.png", "rgb-jg-jinbei"}};
const Look& lookOf(Pub pub) { return kLooks[size_t(pub) - 1]; }

}  // namespace

PubDrawPanel::PubDrawPanel(const PanelPlace& place, Pub pub) : BasicPanel(place, "PubDrawPanel"), pub_(pub) {
  setText("bar/tipLab", TextWords::get(lookOf(pub).tip));
  TextureManager::updateImageView(find("bar/held/tokenImg"), lookOf(pub).token);

  // A tap on the wrong card does no harm: the player has agreed to the draw before, and all jars are the same.
  for (size_t i = 0; i < cards_.size(); ++i)
    offerOn(cards_[i].cover, this, handler(this, &PubDrawPanel::openCardOffer, i), {.isHarmless = true});
  onTap(freeBtn_, &PubDrawPanel::startPicking);
  onTap(bigTouchPanel_, &PubDrawPanel::beginAnew);
  exposeToGuide("nineBtn", nineBtn_);

  listen(AppEvent::PROXY_PUB_INFO_UPDATE, &PubDrawPanel::onInfo);
  listen(AppEvent::PROXY_PUB_HISTORY_UPDATE, &PubDrawPanel::onHistory);
  listen(AppEvent::PROXY_PUB_BUYITEM, &PubDrawPanel::onBought);
  listen(AppEvent::PROXY_PUB_OPEN, &PubDrawPanel::onDrawn);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &PubDrawPanel::drawBar);
  listen(AppEvent::PROXY_ITEM_COIN_COUNT_UPDATE, &PubDrawPanel::drawBar);
  setState(State::Start);
}

// After a new login the player goes on picking, and cards go on opening. If he was waiting for an answer, it is lost,
// and the table begins anew. If the cards were waiting in the effect queue, they join it again.
void PubDrawPanel::onShowHandler() {
  const bool isWaiting = state_ == State::Opening && begunCount_ == 0 && !effectTurn_.isOpen();
  const bool isAnswered = !drawnRewards_.empty();
  if (isWaiting && !isAnswered) setState(State::Start);
  if (isWaiting && isAnswered) awaitTurn();

  drawBar();
  proxy<PubProxy>().askHistory(pub_);
  proxy<PubProxy>().askInfo(pub_);
}

void PubDrawPanel::breakOffDraw() {
  stopOpening();
  setState(State::Start);
  RichTextAnimation::on(notices_).removeAll();
}

void PubDrawPanel::beginAnew() {
  stopOpening();
  setState(State::Start);
  drawBar();
}

void PubDrawPanel::onInfo(Pub pub) {
  if (pub == pub_) drawBar();
}

void PubDrawPanel::onHistory(Pub pub) {
  if (pub == pub_) RichTextAnimation::on(notices_).updateTextInfos(proxy<PubProxy>().getHistoryInfos(pub));
}

void PubDrawPanel::setState(State state) {
  state_ = state;
  bar_.setVisible(state == State::Start);
  hint_.setVisible(state == State::Picking);
  bigTouchPanel_.setVisible(state == State::Done);

  for (Card& card : cards_) {
    card.cover.setTouchEnabled(state == State::Picking);
    card.jar.stopActions();
    card.jar.setRotation(0);
    if (state != State::Start) continue;
    card.cover.setVisible(true);
    card.open.setVisible(false);
  }
}

// EndGuideId is a new player's first guide. It leads him to draw nine times, with the tokens that he was given for it.
bool PubDrawPanel::isGuided() const {
  return pub_ == Pub::BANQUET && GuideManager::getCurGuideId() == GuideManager::EndGuideId;
}

// A free draw comes before all others, but for those of the guide.
bool PubDrawPanel::isFree() const { return proxy<PubProxy>().getPubFreeData(pub_) > 0 && !isGuided(); }

// ---- what a draw costs

// Only the price of nine draws depends on how many the player has bought today.
PubDrawPanel::GoldPrice PubDrawPanel::goldPrice(bool isNine) const {
  int kind = ConfigDataManager::find(ConfigData::PubDrawConfig, int(pub_)).num(isNine ? "preci2" : "preci1");
  const auto& limit = proxy<PubProxy>().getLimit(pub_);
  int nextDraw = limit ? limit->nextNimeTime : 0;  // its number among today's draws of nine

  Row price;
  for (Row row : ConfigDataManager::filter(ConfigData::PubPreciConfig, {{"tepy", kind}})) {
    const bool isForNextDraw = isNine && row.num("min") <= nextDraw && nextDraw <= row.num("max");
    if (!price || isForNextDraw) price = row;
  }
  return {price.num("preci"), price.num("discount")};
}

void PubDrawPanel::drawBar() {
  const auto& pubs = proxy<PubProxy>();
  const auto& role = proxy<RoleProxy>();
  freeBtn_.setVisible(isFree());
  for (Node* part : std::initializer_list<Node*>{&oneBtn_, &nineBtn_}) part->setVisible(!isFree());
  bool isPriceKnown = pubs.getLimit(pub_).has_value();
  prices_.setVisible(!isFree() && isPriceKnown);
  updatePrice(onePrice_);
  updatePrice(ninePrice_);

  constexpr bool isNine = true;  // what follows stands on the button for nine draws
  int tokens = PubProxy::getTokenCount(pub_);
  int discount = goldPrice(isNine).discount;
  Sprite& discountImg = find("bar/nineBtn/discountImg");
  discountImg.setVisible(isPriceKnown && pub_ == Pub::FEAST && discount != kFullPrice && tokens < tokensFor(isNine));
  // images/pub/discount{}.png
  if (discountImg.isVisible()) TextureManager::updateImageView(discountImg, TextWords::get(366012, discount));
  // Counts down to the nine draws whose soldiers are doubled.
  find("bar/nineBtn/double")->setVisible(isPriceKnown && pub_ == Pub::FEAST);
  setText("bar/nineBtn/double/doubleTipsLab", std::to_string(pubs.getDoubleTime()));

  setText("bar/held/tokenTxt", std::to_string(tokens));
  setText("bar/held/goldTxt", std::to_string(role.getRoleAttrValue(PlayerPowerDefine::POWER_gold)));
  setText("bar/held/pointTxt", std::to_string(role.getRoleAttrValue(PlayerPowerDefine::POWER_jiuling)));
}

void PubDrawPanel::updatePrice(Price& price) {
  int need = tokensFor(price.isNine);
  bool byToken = PubProxy::getTokenCount(pub_) >= need;
  const char* gold = price.isNine ? lookOf(pub_).goldForNine : "images/newGui1/IconRes6.png";
  TextureManager::updateImageView(price.icon, byToken ? lookOf(pub_).token : gold);
  int amount = byToken ? need : goldPrice(price.isNine).gold;
  price.num.setText(std::to_string(amount));
  offerOn(price.isNine ? nineBtn_ : oneBtn_, this, &PubDrawPanel::drawOffer, price.isNine);
}

std::optional<Offer> PubDrawPanel::drawOffer(bool isNine) {
  if (state_ != State::Start || isFree()) return {};
  if (PubProxy::getTokenCount(pub_) >= tokensFor(isNine)) return drawForTokensOffer(isNine);

  const auto& limit = proxy<PubProxy>().getLimit(pub_);
  const bool areUsedUp = limit && (isNine ? limit->nineLotteryTime : limit->oneLotteryTime) <= 0;
  return areUsedUp ? moreDrawsOffer(isNine) : drawForGoldOffer(isNine);
}

// A rule of the game: while another guide runs, tokens don't pay for nine draws.
Offer PubDrawPanel::drawForTokensOffer(bool isNine) {
  const bool isLedElsewhere = pub_ == Pub::BANQUET && GameUi::current().isStartGuide() && !isGuided();
  return {.key = {isNine, "tokens"},
          .costs = {{GamePowerConfig::Item, PubProxy::tokenOf(pub_), tokensFor(isNine)}},
          .content = isNine && !isGuided() ? TextWords::get(lookOf(pub_).useNine) : "",
          .onYes = handler(this, isNine ? &PubDrawPanel::drawNine : &PubDrawPanel::startPicking),
          .whyNot = isNine && isLedElsewhere ? Words::underWay : 0};
}

// Today's draws for gold are used up, so their limit is known. A higher VIP level has more.
Offer PubDrawPanel::moreDrawsOffer(bool isNine) const {
  const PubLimitInfo& limit = *proxy<PubProxy>().getLimit(pub_);
  const Look& texts = lookOf(pub_);
  const int drawn = std::max(0, (isNine ? limit.nextNimeTime : limit.nextOneTime) - 1);
  const bool canRise = proxy<VipProxy>().getVipLevel() < VipProxy::getMaxVIPLv();
  const int usedUp = isNine ? 366017 : 366016;  // 今日的元宝九连次数已用完 / 今日的元宝次数已用完

  return {.key = {isNine, "limit"},
          .content = TextWords::get(isNine ? texts.nineLimit : texts.oneLimit, drawn),
          .onYes = handler(&ModuleJumpManager::toRecharge),
          .okText = TextWords::get(366015),  // 前往充值
          .whyNot = canRise ? 0 : usedUp};
}

Offer PubDrawPanel::drawForGoldOffer(bool isNine) {
  const auto& limit = proxy<PubProxy>().getLimit(pub_);
  int nextDraw = 0;  // its number among today's draws
  if (limit) nextDraw = isNine ? limit->nextNimeTime : limit->nextOneTime;
  const int gold = goldPrice(isNine).gold;

  return Offer{.key = {isNine, "gold"},
               .level = nextDraw,
               .gold = gold,
               .isOnlyAboutGold = true,
               .content = TextWords::get(Words::spendGoldToBuy, gold),
               .onYes = handler(this, isNine ? &PubDrawPanel::drawNine : &PubDrawPanel::buyToken),
               .checksGoldFirst = true,
               .whyNot = limit ? 0 : Words::underWay};  // the price isn't told yet
}

void PubDrawPanel::buyToken() { proxy<PubProxy>().buyToken(pub_); }
void PubDrawPanel::drawNine() { proxy<PubProxy>().drawNine(pub_); }

void PubDrawPanel::onBought(const PubBought& answer) {
  if (answer.pub == pub_ && answer.rs >= 0 && state_ == State::Start) startPicking();
}

// ---- the cards

std::optional<Offer> PubDrawPanel::openCardOffer(size_t card) {
  Offer offer{.key = {int64_t(card)}, .onYes = handler(this, &PubDrawPanel::onCard, card)};
  if (!isFree()) offer.costs = {{GamePowerConfig::Item, PubProxy::tokenOf(pub_), 1}};
  return offer;
}

void PubDrawPanel::onCard(size_t card) {
  const bool isSent = proxy<PubProxy>().drawOne(pub_);
  if (!isSent) return;
  setState(State::Opening);
  firstCard_ = card;
  constexpr float swing = 0.07f, angle = 5;  // the jar shakes until the answer comes
  cards_[card].jar.run(act::forever(act::sequence(act::rotateTo(swing, angle), act::rotateTo(swing, -angle))));
}

WinningsShown PubDrawPanel::onDrawn(const PubOpened& answer) {
  if (answer.pub != pub_) return WinningsShown::NO;
  if (answer.rs < 0 || answer.rewards.empty()) {
    beginAnew();
    return WinningsShown::YES;  // nothing was won
  }

  stopOpening();
  setState(State::Opening);
  isDoubled_ = answer.isDoubled;
  drawnRewards_ = answer.rewards;
  reveal_.begin(drawnRewards_);
  drawnRewards_.resize(std::min(drawnRewards_.size(), cards_.size()));
  if (answer.isNine) firstCard_ = 0;
  awaitTurn();
  return WinningsShown::YES;
}

void PubDrawPanel::awaitTurn() {
  effectTurn_ = EffectQueueManager::addEffect(EffectQueueType::PUB_CARDS, handler(this, &PubDrawPanel::openCards));
}

void PubDrawPanel::openCards() {
  constexpr double oneByOne = 1;  // ms: a card each frame
  Effects::play(lookOf(pub_).shine, shine_, {.once = true});
  openNext();  // at once: until a card has begun to open, a new login takes the cards for waiting
  TimerManager::add(oneByOne, handler(this, &PubDrawPanel::openNext), int(drawnRewards_.size()) - 1);
}

void PubDrawPanel::openNext() {
  size_t card = firstCard_ + begunCount_;
  ++begunCount_;
  AudioManager::playEffect("yx_dianbing");
  Effects::play("rgb-jg-xiangz", cards_[card].flash,
                {.once = true, .onCue = handler(this, &PubDrawPanel::onFlash, card)});
}

void PubDrawPanel::onFlash(size_t cardIndex) {
  constexpr float pop = 0.1f;
  Card& card = cards_[cardIndex];
  const RewardItem& reward = drawnRewards_[cardIndex - firstCard_];

  card.cover.setVisible(false);
  card.open.setVisible(true);
  card.doubled.setVisible(isDoubled_ && reward.power == GamePowerConfig::Soldier);
  UIIcon::on(card.reward).updateData(reward, {.showName = true, .isTouchable = false});
  card.reward.setScale(0.1f);
  card.reward.run(act::scaleTo(pop, 1));

  ++openCount_;
  if (openCount_ < drawnRewards_.size()) return;
  reveal_.end();
  setState(State::Done);
  TimerManager::addOnce(kLookTime, handler(this, &PubDrawPanel::stopOpening));
}

void PubDrawPanel::stopOpening() {
  TimerManager::remove(handler(this, &PubDrawPanel::openNext));
  TimerManager::remove(handler(this, &PubDrawPanel::stopOpening));
  for (Card& card : cards_) card.flash.removeChildren();
  drawnRewards_.clear();
  begunCount_ = openCount_ = 0;
  effectTurn_.end();
  reveal_.breakOff();
}
