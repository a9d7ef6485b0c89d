#include "modules/events/cooking_wine/cooking_wine_module.h"

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/image_paths.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/audio_manager.h"
#include "game/proxy/events/activity_rank_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/words.h"
#include "platform/scene/action.h"

namespace {

// How many of his pieces it takes to hire a hero, or to give him the next star that costs pieces; 0: none does.
int piecesFor(int heroTypeId, const HeroInfo* owned) {
  if (!owned) return ConfigDataManager::find(ConfigData::HeroPieceConfig, {{"compound", heroTypeId}}).num("num");
  for (int star = owned->heroStar + 1; Row next = HeroProxy::getStarConfig(*owned, star); ++star) {
    for (const RewardItem& need : next.cells<RewardItem>("itemneed"))
      if (need.power == GamePowerConfig::HeroFragment) return int(need.num);
  }
  return 0;
}

}  // namespace

CookingWineModule::CookingWineModule() : ActivityModule(ActivityDefine::LIMIT_COOKINGWINE_ID) {
  addPanels<CookingWinePanel, CookingSelectHeroPanel>();
}

// The ranking may not count the latest cups yet.
std::optional<int64_t> CookingWineModule::points() const {
  int64_t rankedPoints = proxy<ActivityRankProxy>().getOwnPlace(activityId()).rankValue;
  return std::max(rankedPoints, proxy<CookingProxy>().recordOf(activityId()).integral);
}

// ---- the frame

CookingWinePanel::CookingWinePanel(const PanelPlace& place) : RankedActivityPanel(place) {
  setTitleImg("enfeoffs");
  setBusyWhileAsking(proxy<CookingProxy>(), {.onTap = 420016});  // 正在煮酒，请稍候
  tabs_.add<CookingWineMainPanel>(TextWords::get(420000));       // 煮酒
  addRanking<CookingWineRankPanel>(TextWords::get(Words::ranking));
}

// ---- the table

CookingWineMainPanel::CookingWineMainPanel(const PanelPlace& place) : ActivityPanel(place) {
  setText("head/infoTxt", TextWords::get(420002));  // 邀两位武将对饮，情谊满时以将魂相赠
  setText("head/moreTxt", TextWords::get(260003));  // 每次煮酒都有好礼，所得积分决定排行名次
  for (int i = 1; i <= PRIZES; ++i) prizes_.push_back(&find<Node>("prizes/prize" + std::to_string(i)));
  for (int i = 0; i < SEATS; ++i) onTap(seats_[size_t(i)].root, &CookingWineMainPanel::onSeat, i);
  Effects::play("rgb-zjlyx-jiutan", jar_).setPosition(jar_.width() / 2, jar_.height());
  listen(AppEvent::PROXY_UPDATE_COOKINFO, &CookingWineMainPanel::updateCookingView);
  listen(AppEvent::PROXY_AFTER_TOAST, &CookingWineMainPanel::afterToast);
}

void CookingWineMainPanel::startAnew() {
  getPanelRoot().stopActions();
  prizeRow_.setVisible(false);
  letAnnouncementsCome();
}

// A cup that is on its way is seen before the table is drawn anew.
void CookingWineMainPanel::updateCookingView() {
  if (isRevealing() || !activity()) return;
  showPeriod("head/timeTxt");
  for (int i = 0; i < SEATS; ++i) drawSeat(i);
  const bool isFree = proxy<CookingProxy>().getCookFreeTime(activityId()) > 0;
  oneBtn_.setText(TextWords::get(isFree ? 420020 : 420021));  // 免费煮酒 / 煮酒一次
  offerOn(oneBtn_, find("onePrice"), &CookingWineMainPanel::toastOffer, CookingProxy::ONE);
  offerOn(fiveBtn_, find("fivePrice"), &CookingWineMainPanel::toastOffer, CookingProxy::FIVE);
}

void CookingWineMainPanel::drawSeat(int seatIndex) {
  Seat& seat = seats_[size_t(seatIndex)];
  CookSeatInfo guest = proxy<CookingProxy>().recordOf(activityId()).seat(seatIndex + 1);
  int full = std::max(1, proxy<CookingProxy>().getRules(activityId()).num("fullFidelity"));
  bool isTaken = guest.typeId != 0;

  seat.add.setVisible(!isTaken);
  seat.info.setVisible(isTaken);
  seat.portrait.setVisible(isTaken);

  // A full friendship begins anew at once. While the cups fly, the player sees that it was full.
  if (isRevealing() && guest.fidelity < seat.fidelity) guest.fidelity = full;
  seat.fidelity = guest.fidelity;
  if (!isTaken) return;

  TextureManager::updateImageViewFile(seat.portrait, ImagePaths::getHeroHalfBodyUrl(guest.typeId));
  seat.name.setText(HeroProxy::getHeroName(guest.typeId).name);
  seat.num.setText(fmt::format("{}/{}", guest.fidelity, full));
  seat.bar.setProgress(guest.fidelity, full);
}

// The list of guests would lie over the prizes, so these fly into the bag.
void CookingWineMainPanel::onSeat(int seatIndex) {
  if (isRevealing()) {
    getPanelRoot().stopActions();
    prizeRow_.setVisible(false);
    breakOffReveal();
    letAnnouncementsCome();
    updateCookingView();
  }
  module().show<CookingSelectHeroPanel>(seatIndex + 1);
}

std::optional<Offer> CookingWineMainPanel::toastOffer(CookingProxy::Times times) const {
  const auto& cooking = proxy<CookingProxy>();
  const CookInfo& cook = cooking.recordOf(activityId());
  const bool isAnyEmpty = cook.seat(1).typeId == 0 || cook.seat(2).typeId == 0;
  bool isFree = times == CookingProxy::ONE && cooking.getCookFreeTime(activityId()) > 0;
  int price = isFree ? 0 : cooking.getPrice(activityId(), times);
  CookingProxy::Times requested = isFree ? CookingProxy::FREE : times;

  return Offer{.key = {int(times)},
               .gold = price,
               .isOnlyAboutGold = true,
               .content = TextWords::get(420014, price),  // 是否花费{}元宝煮酒？
               .onYes = handler([id = activityId(), requested] { proxy<CookingProxy>().toast(id, requested); }),
               .checksGoldFirst = true,
               .whyNot = isAnyEmpty ? 420015 : 0};  // 请先邀请两位武将入席
}

// ---- a toast: cups fly from the jar to the guests

WinningsShown CookingWineMainPanel::afterToast(const Toast& toast) {
  constexpr float cupInterval = 0.08f, firstPrizeDelay = 0.6f, prizeInterval = 0.2f, pauseAtEnd = 0.5f;
  if (toast.activityId != activityId() || module().isShown<CookingSelectHeroPanel>()) return WinningsShown::NO;

  beginReveal(toast.rewardList);
  keepAnnouncementsBack();
  toast_ = toast;
  prizeRow_.setVisible(false);
  size_t cups = std::clamp<size_t>(toast.rewardList.size(), 1, PRIZES);
  for (Node* prize : NodeUtils::showRow(prizeRow_, "prize", cups)) prize->setVisible(false);  // until its cup comes
  Effects::play("rgb-zjlyx-chuxian", jar_, {.once = true}).setPosition(jar_.width() / 2, jar_.height() - 30);

  const std::vector<int> seats = drinkingSeats();
  for (int seatIndex : seats) seats_[size_t(seatIndex)].willSpeak = true;
  const size_t flyingCups = std::max(cups, seats.size());
  for (size_t i = 0; i < flyingCups; ++i) pour(seats[i % seats.size()], cupInterval * float(i));

  // The first prize comes alone, the others two at a time.
  auto delayOf = [](size_t prize) { return firstPrizeDelay + prizeInterval * float((prize + 1) / 2); };
  for (size_t i = 0; i < cups; ++i) after(delayOf(i), handler(this, &CookingWineMainPanel::showPrize, i));
  after(delayOf(cups - 1) + pauseAtEnd, handler(this, &CookingWineMainPanel::endToast));
  return WinningsShown::YES;
}

// The seats of the guests whose friendship has grown with this toast. If neither's has, the right one drinks alone.
std::vector<int> CookingWineMainPanel::drinkingSeats() const {
  const CookInfo& cook = proxy<CookingProxy>().recordOf(activityId());
  std::vector<int> seats;
  for (int i = 0; i < SEATS; ++i)
    if (cook.seat(i + 1).fidelity != seats_[size_t(i)].fidelity) seats.push_back(i);
  if (seats.empty()) seats.push_back(SEATS - 1);
  return seats;
}

void CookingWineMainPanel::pour(int seatIndex, float delay) {
  constexpr float flight = 0.5f, cupScale = 0.6f, arcHeight = 120;
  Node& table = *jar_.parent();
  Sprite& cup = table.addChild(TextureManager::createImageView("images/cookingWine/fs-jinzi.png"), 10);
  Vec2 from = jar_.position() + Vec2{0, jar_.height() / 2};
  Vec2 to = table.toLocal(seats_[size_t(seatIndex)].portrait.worldPosition());
  Vec2 bend{(from.x + to.x) / 2, std::max(from.y, to.y) + arcHeight};

  cup.setPosition(from);
  cup.setScale(0);
  cup.run(act::sequence(act::delay(delay),
                        act::together(act::bezierTo(flight, from, bend, to), act::scaleTo(flight, cupScale)),
                        act::call(handler(this, &CookingWineMainPanel::onPoured, seatIndex)), act::removeSelf()));
}

void CookingWineMainPanel::onPoured(int seatIndex) {
  Seat& seat = seats_[size_t(seatIndex)];
  AudioManager::playEffect("yx_item");
  Effects::play("rgb-zjlyx-bao", seat.root, {.once = true}).setPosition(seat.portrait.position());
  drawSeat(seatIndex);
  if (!seat.willSpeak) return;

  seat.willSpeak = false;
  Effects::play("rgb-jdt-huang", seat.bar, {.once = true})
      .setPosition(seat.bar.width() * seat.bar.percent() / 100, seat.bar.height() / 2);
  Effects::play(seatIndex == 0 ? "rgb-zjlyx-duihua" : "rgb-zjlyx-duihua2", seat.root, {.once = true})
      .setPosition(seat.root.width() * (seatIndex == 0 ? 0.74f : 0.26f), seat.root.height() - 40);  // beside his face
}

// A free cup may bring nothing: then its prize has no kind.
void CookingWineMainPanel::showPrize(size_t prizeIndex) {
  if (prizeIndex >= toast_.rewardList.size() || toast_.rewardList[prizeIndex].power == 0) return;
  prizeRow_.setVisible(true);
  Node& prize = *prizes_[prizeIndex];
  prize.setVisible(true);
  UIIcon::on(prize).updateData(toast_.rewardList[prizeIndex], {.showName = true});
  Effects::playInMiddle("rpg-zp-hq", prize, {.once = true});
}

// The next cup may be poured while the prizes are still seen.
void CookingWineMainPanel::endToast() {
  constexpr float showTime = 1;
  endReveal();
  updateCookingView();
  after(showTime, handler(this, &CookingWineMainPanel::hidePrizes));
}

void CookingWineMainPanel::hidePrizes() {
  if (isRevealing()) return;
  prizeRow_.setVisible(false);
  letAnnouncementsCome();
}

// ---- the guests

CookingSelectHeroPanel::CookingSelectHeroPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitle(TextWords::get(420008));  // 邀请武将
  listen(AppEvent::PROXY_CLOSE_COOKSELECTPANEL, &CookingSelectHeroPanel::onSeated);
  listen(AppEvent::PROXY_UPDATE_COOKINFO, &CookingSelectHeroPanel::draw);
}

void CookingSelectHeroPanel::setSubject(int seatPos) {
  seatPos_ = seatPos;
  heroTypeId_ = 0;
  draw();
}

// The answer may be about the other seat, or come when the player is already choosing the next guest.
void CookingSelectHeroPanel::onSeated(const Seated& seated) {
  if (seated.activityId == activityId() && seated.pos == seatPos_ && !GameUi::current().hasPlayerMovedOn()) hide();
}

void CookingSelectHeroPanel::draw() {
  const auto& cooking = proxy<CookingProxy>();
  int price = cooking.getRules(activityId()).num("changePrice");
  bool isTaken = cooking.recordOf(activityId()).seat(seatPos_).typeId != 0;
  auto guests = cooking.getGuests(activityId());
  if (std::ranges::count(guests, heroTypeId_) == 0) heroTypeId_ = 0;  // the chosen hero has taken the other seat

  setText("tipTxt", isTaken ? "" : TextWords::get(420013, price));  // 首次邀请不花费元宝，更换需{}元宝
  find("price")->setVisible(isTaken);
  setText("price/numTxt", std::to_string(price));
  sureBtn_.setText(TextWords::get(isTaken ? 420018 : 420019));  // 更换 / 邀请
  offerOn(sureBtn_, &CookingSelectHeroPanel::inviteHeroOffer);
  fillCells(find("list"), guests, &CookingSelectHeroPanel::drawGuest);
}

void CookingSelectHeroPanel::drawGuest(Guest& cell, const int& heroTypeId) {
  const HeroInfo* owned = proxy<HeroProxy>().getHeroDataWithTypeId(heroTypeId);
  auto [name, color] = HeroProxy::getHeroName(heroTypeId);
  UIIcon::on(cell.icon).updateData({GamePowerConfig::Hero, heroTypeId, 1}, {.showNum = false});
  cell.name.setText(name);
  cell.name.setColor(color);
  cell.stars.setVisible(owned);
  if (owned)
    ComponentUtils::renderStar(cell.stars, owned->heroStar, HeroProxy::getHeroConfigInfo(heroTypeId).num("starmax"));
  cell.state.setText(owned ? "" : TextWords::get(420022));  // 未招募

  int ownedPieces = proxy<HeroProxy>().getHeroPieceNumByID(heroTypeId);
  int neededPieces = piecesFor(heroTypeId, owned);
  const bool isFull = owned && !HeroProxy::getStarConfig(*owned, owned->heroStar + 1);
  std::string pieces = isFull ? TextWords::get(420010) : "";                         // 已满星
  if (neededPieces > 0) pieces = TextWords::get(420009, ownedPieces, neededPieces);  // 碎片 {}/{}
  cell.pieces.setText(pieces);
  cell.pieces.setColor(neededPieces > ownedPieces ? ColorUtils::wordRedColor : ColorUtils::wordGreenColor);

  cell.chosen.setVisible(heroTypeId == heroTypeId_);
  onGuardedTap(cell.root, &CookingSelectHeroPanel::onGuest, heroTypeId);
}

void CookingSelectHeroPanel::onGuest(int heroTypeId) {
  heroTypeId_ = heroTypeId;
  draw();
}

// An empty seat costs nothing.
std::optional<Offer> CookingSelectHeroPanel::inviteHeroOffer() const {
  const auto& cooking = proxy<CookingProxy>();
  int guest = cooking.recordOf(activityId()).seat(seatPos_).typeId;
  int price = guest ? cooking.getRules(activityId()).num("changePrice") : 0;

  return Offer{.key = {seatPos_, guest, heroTypeId_},
               .gold = price,
               .content = guest ? TextWords::get(420012, price) : "",  // 是否花费{}元宝更换武将？其情谊将重新开始
               .onYes = handler([id = activityId(), pos = seatPos_, heroTypeId = heroTypeId_] {
                 proxy<CookingProxy>().seat(id, pos, heroTypeId);
               }),
               .checksGoldFirst = true,
               .whyNot = heroTypeId_ == 0 ? 420011 : 0};  // 请先选择武将
}
