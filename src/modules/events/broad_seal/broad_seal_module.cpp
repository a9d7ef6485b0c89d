#include "modules/events/broad_seal/broad_seal_module.h"

#include <numeric>

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/army/ui_soldier_info.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/audio_manager.h"
#include "game/gain_animation.h"
#include "game/game_ui.h"
#include "platform/core/chance.h"
#include "platform/scene/action.h"

namespace {

constexpr int kDrawsAtOnce = 10;
constexpr Color kUnlitTint{100, 100, 100}, kLitTint{255, 255, 255}, kTooFewColor = color(0xffb0a0);

}  // namespace

BroadSealPanel::BroadSealPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("broadSeal");
  setBusyWhileAsking(proxy<BroadSealProxy>());
  setText("head/infoTxt", TextWords::get(440000));  // 集齐九种玉玺残片，合成精锐之师
  onTap(find("head/infoBtn"), &BroadSealPanel::showSoldier);
  Effects::play("rgb-gzzq-anniu", find("composeLight"));
  listen(AppEvent::PROXY_UPDATE_BROADSEALINFO, &BroadSealPanel::updateBroadSealView);
  listen(AppEvent::PROXY_BROADSEAL_COLLECT, &BroadSealPanel::afterCollect);
  listen(AppEvent::PROXY_BROADSEAL_COMPOSE, &BroadSealPanel::afterCompose);
}

// New counts of pieces are shown once the pieces have lit up.
void BroadSealPanel::updateBroadSealView() {
  if (isRevealing() || !activity()) return;
  const auto& seals = proxy<BroadSealProxy>();
  Row rules = seals.getRules(activityId());
  Row soldier = ConfigDataManager::find(ConfigData::ArmKindsConfig, rules.num("showID"));

  showPeriod("head/timeTxt");
  setText("soldier/nameTxt", soldier.text("name"));
  setText("soldier/hpTxt", std::to_string(soldier.num("hpmax")));
  setText("soldier/atkTxt", std::to_string(soldier.num("atk")));
  setText("soldier/loadTxt", std::to_string(soldier.num("load")));

  onceBtn_.setText(
      TextWords::get(seals.getBroadSealFreeTime(activityId()) > 0 ? 440008 : 440009));  // 免费收集 / 收集一次
  offerOn(onceBtn_, find("oncePrice"), &BroadSealPanel::drawOffer, 1);
  offerOn(tenBtn_, find("tenPrice"), &BroadSealPanel::drawOffer, kDrawsAtOnce);

  const BroadSealInfo& seal = seals.recordOf(activityId());
  int needed = rules.num("costTime");
  for (size_t i = 0; i < pieces_.size(); ++i) {
    Piece& piece = pieces_[i];
    int owned = seal.numOfPieces(int(i) + 1);
    TextureManager::updateImageView(piece.picture,
                                    fmt::format("images/broadSeal/{}_{}.png", rules.num("showID"), i + 1));
    piece.num.setText(fmt::format("{}/{}", owned, needed));
    piece.num.setColor(owned >= needed ? ColorUtils::wordGreenColor : kTooFewColor);
    setLit(i, owned > 0);
    offerOn(piece.root, &BroadSealPanel::buyPiecesOffer, int(i) + 1);
  }

  offerAlsoAfterEndOn(composeBtn_, &BroadSealPanel::composeSealOffer);
  int compositions = seals.getBroadSealIsCanComposeNum(activityId());
  find("composeLight")->setVisible(compositions > 0);
  std::string hint = TextWords::get(440007);  // 点击残片可直接购买
  if (compositions > 0) {
    const int64_t soldiers = compositions * rules.cell<RewardItem>("reward").num;
    hint = TextWords::get(440006, soldiers, soldier.text("name")) + "，" + hint;  // 可合成{}名{}
  }
  setText("hintTxt", hint);
}

void BroadSealPanel::setLit(size_t index, bool isLit) { pieces_[index].picture.setTint(isLit ? kLitTint : kUnlitTint); }

// ---- taps

std::optional<Offer> BroadSealPanel::drawOffer(int times) const {
  const auto& seals = proxy<BroadSealProxy>();
  bool isFree = times == 1 && seals.getBroadSealFreeTime(activityId()) > 0;
  int price = isFree ? 0 : seals.getPrice(activityId(), times);
  int paidDraws = isFree ? 0 : times;

  return Offer{.key = {times},
               .gold = price,
               .isOnlyAboutGold = true,
               .content = TextWords::get(440002, price, times),  // 是否花费{}元宝，收集{}次？
               .onYes = handler([id = activityId(), paidDraws] { proxy<BroadSealProxy>().draw(id, paidDraws); }),
               .checksGoldFirst = true};
}

std::optional<Offer> BroadSealPanel::buyPiecesOffer(int pos) const {
  Row rules = proxy<BroadSealProxy>().getRules(activityId());
  const int price = rules.num("buyPrice");
  return Offer{.key = {pos},
               .gold = price,
               .content = TextWords::get(440001, price, rules.num("buyTime")),  // 是否花费{}元宝，购买此处残片{}枚？
               .onYes = handler([id = activityId(), pos] { proxy<BroadSealProxy>().buy(id, pos); })};
}

std::optional<Offer> BroadSealPanel::composeSealOffer() const {
  int times = proxy<BroadSealProxy>().getBroadSealIsCanComposeNum(activityId());
  return Offer{.key = {activityId()},
               .level = times,
               .onYes = handler([id = activityId()] { proxy<BroadSealProxy>().compose(id); }),
               .whyNot = times == 0 ? 440003 : 0};  // 残片不足，无法合成
}

void BroadSealPanel::showSoldier() {
  UISoldierInfo::show(proxy<BroadSealProxy>().getRules(activityId()).num("showID"));
}

// ---- a light runs over the pieces before the new ones flash

void BroadSealPanel::afterCollect(const SealDraw& draw) {
  constexpr int rounds = 2;
  if (draw.activityId != activityId()) return;
  beginReveal({});
  drawn_ = draw;

  blinkOrder_.clear();
  for (int round = 0; round < rounds; ++round) {
    std::vector<size_t> all(pieces_.size());
    std::iota(all.begin(), all.end(), size_t(0));
    Chance::shuffle(all);
    blinkOrder_.insert(blinkOrder_.end(), all.begin(), all.end());
  }
  lightNextPiece();
}

void BroadSealPanel::lightNextPiece() {
  constexpr float blinkTime = 0.06f;
  for (size_t i = 0; i < pieces_.size(); ++i) setLit(i, !blinkOrder_.empty() && blinkOrder_.back() == i);
  if (blinkOrder_.empty()) return flashWonPieces();
  blinkOrder_.pop_back();
  after(blinkTime, handler(this, &BroadSealPanel::lightNextPiece));
}

void BroadSealPanel::flashWonPieces() {
  constexpr float flashTime = 0.1f, showTime = 0.7f;
  const BroadSealInfo& seal = proxy<BroadSealProxy>().recordOf(drawn_.activityId);
  for (size_t i = 0; i < pieces_.size(); ++i) setLit(i, seal.numOfPieces(int(i) + 1) > 0);

  for (int pos : drawn_.changePosInfos) {
    if (pos < 1 || pos > BroadSealProxy::PIECES) continue;
    Piece& piece = pieces_[size_t(pos) - 1];
    AudioManager::playEffect("yx_item");
    piece.picture.run(
        act::repeat(2, act::sequence(act::tintTo(flashTime, kUnlitTint), act::tintTo(flashTime, kLitTint))));
    after(showTime, handler(this, [&piece] { Effects::play("rgb-gzzq-shuzi", piece.effect, {.once = true}); }));
  }

  after(showTime, handler(this, &BroadSealPanel::endShow));
}

void BroadSealPanel::endShow() {
  endReveal();
  updateBroadSealView();
}

WinningsShown BroadSealPanel::afterCompose(const SealComposed& composed) {
  if (composed.activityId != activityId()) return WinningsShown::NO;
  beginReveal(composed.rewardList);
  AudioManager::playEffect("yx_jiesuo");
  Effects::playInMiddle("rgb-gzzq-zhuzhuang", seal_,
                        {.once = true, .onComplete = handler(this, &BroadSealPanel::onComposed, composed.rewardList)});
  return WinningsShown::YES;
}

void BroadSealPanel::onComposed(const std::vector<RewardItem>& soldiers) {
  if (!isRevealing()) return;  // the screen was left meanwhile
  endShow();
  GameUi::current().playAnimation({.type = GainAnimation::GetGoodsEffect, .rewards = soldiers});
}
