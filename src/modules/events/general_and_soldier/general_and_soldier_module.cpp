#include "modules/events/general_and_soldier/general_and_soldier_module.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/animation_config.h"
#include "component/widget/army/ui_soldier_info.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/words.h"
#include "platform/core/chance.h"
#include "platform/scene/action.h"

namespace {

constexpr int kRecruitsAtOnce = 10;

}  // namespace

GeneralAndSoldierPanel::GeneralAndSoldierPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("tjqb");
  setBusyWhileAsking(proxy<GeneralAndSoldierProxy>(), {.onTap = Words::underWay});
  frame().setBgType(ModulePanelBgType::CELESTIALSOLDIER);
  setText("infoTxt", TextWords::get(260009));  // 招募可得名将麾下精兵的碎片，集齐即可操练成军
  for (size_t i = 0; i < sides_.size(); ++i) onTap(sides_[i].figure, &GeneralAndSoldierPanel::onFigure, i);
  onTap(find("infoBtn"), &GeneralAndSoldierPanel::onHelp);
  listen(AppEvent::PROXY_GENERAL_SOLDIER_UPDATE, &GeneralAndSoldierPanel::updateIfIdle);
  listen(AppEvent::PROXY_GENERAL_SOLDIER_RECRUIT, &GeneralAndSoldierPanel::onRecruited);
  listen(AppEvent::PROXY_GENERAL_SOLDIER_TRAIN, &GeneralAndSoldierPanel::onTrained);
}

// Pieces that were flying when the screen was left have arrived.
void GeneralAndSoldierPanel::startAnew() {
  getPanelRoot().stopActions();
  for (Side& side : sides_) side.flight.removeChildren();
}

void GeneralAndSoldierPanel::updateIfIdle() {
  if (!isRevealing()) updateThisPanel();
}

void GeneralAndSoldierPanel::updateThisPanel() {
  if (!activity()) return;
  showPeriodWithoutCaption("timeTxt");
  auto pieces = proxy<GeneralAndSoldierProxy>().getSuipianInfos(activityId());
  for (size_t i = 0; i < sides_.size(); ++i) {
    sides_[i].root.setVisible(i < pieces.size());
    if (i < pieces.size()) drawSide(sides_[i], pieces[i]);
  }
  setBtn();
}

void GeneralAndSoldierPanel::drawSide(Side& side, const GeneralAndSoldierProxy::Pieces& pieces) {
  constexpr const char* families[] = {"dao_", "qi_", "qiang_", "gong_"};
  side.pieces = pieces;
  Row soldier = ConfigDataManager::find(ConfigData::ArmKindsConfig, pieces.soldierType);
  int family = std::clamp(soldier.num("icon") / 100, 1, 4);  // 203 is the third grade of the second family
  int grade = soldier.num("icon") % 100;

  TextureManager::updateImageViewFile(side.figure,
                                      fmt::format("bg/barrack/{}{}.png", families[size_t(family - 1)], grade));
  TextureManager::updateImageView(side.arm, fmt::format("images/newGui1/IconBingYing{}.png", family));
  TextureManager::updateImageView(side.grade, fmt::format("images/newGui2/Icon_level{}.png", grade));

  side.name.setText(soldier.text("name"));
  side.name.setColor(ColorUtils::getColorByQuality(soldier.num("color")));
  side.count.setText(fmt::format("{}/{}", pieces.currentNum, pieces.needNum));
  side.bar.setProgress(pieces.currentNum, pieces.needNum);

  NodeUtils::setEnable(side.trainBtn, pieces.currentNum >= pieces.needNum);
  offerAlsoAfterEndOn(side.trainBtn, &GeneralAndSoldierPanel::trainSoldiersOffer, pieces.id);
}

void GeneralAndSoldierPanel::setBtn() {
  auto price = proxy<GeneralAndSoldierProxy>().getPrice(activityId());
  bool isFree = proxy<GeneralAndSoldierProxy>().recordOf(activityId()).free > 0;
  // 免费招募 / {}次
  recruitBtn_.setText(isFree ? TextWords::get(1876) : TextWords::get(Words::recruit) + TextWords::get(1875, 1));
  recruitTenBtn_.setText(TextWords::get(Words::recruit) + TextWords::get(1875, kRecruitsAtOnce));  // {}次

  setText("onePrice/numTxt", std::to_string(isFree ? 0 : price.one));
  setText("tenPrice/numTxt", std::to_string(price.ten));
  offerOn(recruitBtn_, &GeneralAndSoldierPanel::recruitOffer, 1);
  offerOn(recruitTenBtn_, &GeneralAndSoldierPanel::recruitOffer, kRecruitsAtOnce);
}

void GeneralAndSoldierPanel::onHelp() { UITip::showTexts(230301, 230304); }
void GeneralAndSoldierPanel::onFigure(size_t sideIndex) { UISoldierInfo::show(sides_[sideIndex].pieces.soldierType); }

// ---- recruiting

std::optional<Offer> GeneralAndSoldierPanel::recruitOffer(int times) const {
  const auto& soldiers = proxy<GeneralAndSoldierProxy>();
  auto [priceOfOne, priceOfTen] = soldiers.getPrice(activityId());
  const bool isFree = times == 1 && soldiers.recordOf(activityId()).free > 0;
  int price = times == kRecruitsAtOnce ? priceOfTen : priceOfOne;
  if (isFree) price = 0;

  return Offer{.key = {times},
               .gold = price,
               .isOnlyAboutGold = true,
               .content = TextWords::get(Words::spendGold, price),
               .onYes = handler([id = activityId(), times] { proxy<GeneralAndSoldierProxy>().recruit(id, times); })};
}

// Odd kinds of pieces are those of the left soldier.
void GeneralAndSoldierPanel::onRecruited(const SoldierRecruit& recruit) {
  constexpr float flightTime = 2.65f;
  if (recruit.activityId != activityId()) return;
  beginReveal({});

  int leftPieces = 0, rightPieces = 0;
  for (const GainedPieces& pieces : recruit.pieces) {
    int& count = pieces.type % 2 == 1 ? leftPieces : rightPieces;
    count += pieces.times;
  }

  // Each side has its own list of places to fly from. The pieces on the left skip as many of their places as there are
  // pieces on the right.
  fly(RIGHT, rightPieces, 0);
  fly(LEFT, leftPieces, rightPieces);
  after(flightTime, handler(this, &GeneralAndSoldierPanel::onAllLanded));
}

void GeneralAndSoldierPanel::fly(size_t sideIndex, int pieces, int firstStart) {
  constexpr float timeStep = 0.1f;
  constexpr int fewestSteps = int(TJQB::TIME3 / timeStep);
  constexpr int mostSteps = int(TJQB::TIME4 / timeStep);

  Side& side = sides_[sideIndex];
  const bool isLeft = sideIndex == LEFT;
  const TJQB::Starts& starts = isLeft ? TJQB::startsLeft : TJQB::startsRight;
  if (pieces > 0) Effects::play("rgb-jsf-zhaomulan", side.feet, {.once = true});

  const int count = std::min(pieces, kRecruitsAtOnce);
  for (int i = 0; i < count; ++i) {
    const bool isLast = i == count - 1;
    // On the left all pieces fly on the same curve, on the right each on its own.
    auto [bend1, bend2] = isLeft ? TJQB::BEZIER_POINTS_YIN : TJQB::BEZIER_POINTS_JIN[size_t(i)];
    float time = timeStep * float(Chance::pick(fewestSteps, mostSteps));
    const Vec2 start = starts[size_t(firstStart + i) % starts.size()];
    const Vec2 target = side.arrival.position() - side.flight.position();
    Effect& piece = Effects::play("rgb-energy-jinse", side.flight);
    piece.run(act::sequence(act::moveTo(TJQB::TIME1, start), act::delay(TJQB::TIME2),
                            act::ease(act::Curve::SineOut, act::bezierTo(time, bend1, bend2, target)),
                            act::call(handler(this, [this, &side, isLast] { land(side, isLast); })),
                            act::removeSelf()));
  }
}

void GeneralAndSoldierPanel::land(Side& side, bool isLast) {
  Effects::play("rgb-huoquwupin", side.arrival, {.once = true});
  if (isLast) Effects::playInMiddle("rgb-jdt-huang", side.bar, {.once = true});
}

void GeneralAndSoldierPanel::onAllLanded() {
  endReveal();
  updateThisPanel();
}

// ---- training

std::optional<Offer> GeneralAndSoldierPanel::trainSoldiersOffer(int id) const {
  auto all = proxy<GeneralAndSoldierProxy>().getSuipianInfos(activityId());
  const auto* pieces = lookUp(all, id, &GeneralAndSoldierProxy::Pieces::id);
  bool isComplete = pieces && pieces->currentNum >= pieces->needNum;
  return Offer{.key = {id},
               .onYes = handler([activity = activityId(), id] { proxy<GeneralAndSoldierProxy>().train(activity, id); }),
               .whyNot = isComplete ? 0 : 230305};  // 碎片不足，无法操练
}

WinningsShown GeneralAndSoldierPanel::onTrained(const SoldierTraining& training) {
  constexpr float time = 0.4f, growth = 1.1f, rise = 20;
  if (training.activityId != activityId()) return WinningsShown::NO;

  updateThisPanel();
  Side* side = lookUp(sides_, training.id, [](const Side& candidate) { return candidate.pieces.id; });
  if (!side) return WinningsShown::NO;

  Effects::play("rgb-wj-zi", side->feet, {.once = true});
  Node& ghost = side->root.addChild(side->figure.clone(), side->figure.z());
  ghost.setTouchEnabled(false);
  ghost.run(act::sequence(act::together(act::scaleTo(time, side->figure.scale() * growth), act::fadeOut(time),
                                        act::moveBy(time, {0, rise})),
                          act::removeSelf()));
  return WinningsShown::YES;
}
