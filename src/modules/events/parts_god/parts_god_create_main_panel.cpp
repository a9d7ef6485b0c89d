#include "modules/events/parts_god/parts_god_create_main_panel.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/action.h"

namespace {

constexpr float kFlightTime = 0.3f;
constexpr float kFireScale = 0.4f;
// Seconds until each prize leaves: no two neighbours at once.
constexpr float kLeaveTimes[] = {0.2f, 0.25f, 0.3f, 0.25f, 0.2f, 0.15f, 0.2f, 0.25f, 0.2f, 0.15f,
                                 0.1f, 0.15f, 0.2f, 0.15f, 0.1f, 0.02f, 0.1f, 0.15f, 0.1f, 0.02f};
// Seconds until each prize that was won comes out of the forge.
constexpr float kComeTimes[] = {0.71f, 0.41f, 0.3f, 0.51f, 0.75f, 0.21f, 0.11f, 0.01f, 0.21f, 0.25f};

void stopAndPlace(Node& node, Vec2 place, float scale, int opacity) {
  node.stopActions();
  node.setPosition(place);
  node.setScale(scale);
  node.setOpacity(opacity);
}

}  // namespace

PartsGodCreateMainPanel::PartsGodCreateMainPanel(const PanelPlace& place) : ActivityPanel(place) {
  setText("infoTxt", TextWords::get(260001));  // 锻造可得军械碎片与珍稀道具，每次锻造都会获得积分
  onTap(sureBtn_, &PartsGodCreateMainPanel::onSure);
  onTap(find("infoBtn"), &PartsGodCreateMainPanel::onInfo);
  Effects::play("rgb-duanzao", forgePlace_);
  listen(AppEvent::PROXY_ACTIVITY_PARTSGOD_GETREWARD, &PartsGodCreateMainPanel::onForged);
  listen(AppEvent::PROXY_ACTIVITY_PARTSGOD_SETFREE, &PartsGodCreateMainPanel::showButtons);
}

void PartsGodCreateMainPanel::startAnew() {
  getPanelRoot().stopActions();
  resetBoard();
}

void PartsGodCreateMainPanel::onShowHandler() {
  showPeriodWithoutCaption("timeTxt");
  showButtons();
}

void PartsGodCreateMainPanel::resetBoard() {
  int group = ForgingProxy::getRules(activityId()).num("rewardgroup");
  auto all = ConfigDataManager::filter(ConfigData::CurrentRewardConfig, {{"rewardgroup", group}});
  for (size_t i = 0; i < prizeCells_.size(); ++i) {
    Cell& cell = prizeCells_[i];
    stopAndPlace(cell.root, cell.home, cell.scale, 255);
    const auto& items = i < all.size() ? all[i].cells<RewardItem>("item") : std::vector<RewardItem>{};
    cell.root.setVisible(!items.empty());
    if (!items.empty()) fillCell(cell, items[0], all[i].num("ntegral"));  // points; the table spells it so
  }

  prizeGrid_.setVisible(true);
  for (Cell& cell : wonCells_) cell.root.setVisible(false);
  singleWonCell_.root.setVisible(false);
  sureBtn_.setVisible(false);
  buttons_.setVisible(true);
  letAnnouncementsCome();
}

void PartsGodCreateMainPanel::fillCell(Cell& cell, const RewardItem& prize, int points) {
  UIIcon::on(cell.icon).updateWithName(prize, cell.name, {.otherInfo = fmt::format("抽中可获得积分：{}", points)});
  cell.flash.stopActions();
  cell.flash.setOpacity(0);
}

void PartsGodCreateMainPanel::showButtons() {
  bool isFree = proxy<ForgingProxy>().getPartsGodFreeTime(activityId()) > 0;
  freeBtn_.setVisible(isFree);
  oneBtn_.setVisible(!isFree);
  Button& singleBtn = isFree ? freeBtn_ : oneBtn_;
  offerOn(singleBtn, find("buttons/onePrice"), &PartsGodCreateMainPanel::forgeOffer, ForgingProxy::ONE);
  offerOn(tenBtn_, find("buttons/tenPrice"), &PartsGodCreateMainPanel::forgeOffer, ForgingProxy::TEN);
}

// ---- forging

std::optional<Offer> PartsGodCreateMainPanel::forgeOffer(ForgingProxy::Type type) const {
  bool isFree = type == ForgingProxy::ONE && proxy<ForgingProxy>().getPartsGodFreeTime(activityId()) > 0;
  const char* column = type == ForgingProxy::TEN ? "tenprice" : "price";
  int price = isFree ? 0 : ForgingProxy::getRules(activityId()).num(column);
  ForgingProxy::Type requested = isFree ? ForgingProxy::FREE : type;

  return Offer{.key = {int(type)},
               .gold = price,
               .isOnlyAboutGold = true,
               .content = TextWords::get(Words::spendGold, price),
               .onYes = handler([id = activityId(), requested] { proxy<ForgingProxy>().forge(id, requested); }),
               .checksGoldFirst = true};
}

WinningsShown PartsGodCreateMainPanel::onForged(const Forged& forged) {
  constexpr float burnTime = 0.7f;  // until the last prize has burnt
  if (forged.activityId != activityId()) return WinningsShown::NO;

  beginReveal(forged.rewards());
  keepAnnouncementsBack();
  forged_ = forged;
  buttons_.setVisible(false);

  Vec2 fire = prizeGrid_.toLocal(forgePlace_.worldPosition());
  for (size_t i = 0; i < prizeCells_.size(); ++i) {
    Node& cell = prizeCells_[i].root;
    Vec2 from = cell.position();
    Vec2 bend{from.x, (from.y + fire.y) / 2};
    prizeCells_[i].flash.run(act::fadeTo(kFlightTime, 255));
    cell.run(act::sequence(act::delay(kLeaveTimes[i]),
                           act::together(act::bezierTo(kFlightTime, from, bend, fire),
                                         act::scaleTo(kFlightTime, kFireScale), act::fadeOut(kFlightTime))));
  }

  after(burnTime, handler(this, &PartsGodCreateMainPanel::revealPrizes));
  return WinningsShown::YES;
}

void PartsGodCreateMainPanel::revealPrizes() {
  constexpr float allOut = 1.2f, oneOut = 0.7f;
  prizeGrid_.setVisible(false);
  Effects::play("rgb-qianghua", forgePlace_, {.once = true});

  bool isMany = forged_.ordnanceInfo.size() > 1;
  for (size_t i = 0; i < forged_.ordnanceInfo.size() && i < wonCells_.size(); ++i) {
    const ForgedItem& item = forged_.ordnanceInfo[i];
    Cell& cell = isMany ? wonCells_[i] : singleWonCell_;
    fillCell(cell, item.reward(), item.integral);
    flyOut(cell, isMany ? kComeTimes[i] : 0);
  }
  after(isMany ? allOut : oneOut, handler(this, &PartsGodCreateMainPanel::onAllFlownOut));
}

void PartsGodCreateMainPanel::onAllFlownOut() {
  endReveal();
  sureBtn_.setVisible(true);
}

void PartsGodCreateMainPanel::flyOut(Cell& cell, float delay) {
  Node& root = cell.root;
  stopAndPlace(root, root.parent()->toLocal(forgePlace_.worldPosition()), kFireScale, 0);
  root.setVisible(true);
  root.run(act::sequence(act::delay(delay), act::fadeIn(0),
                         act::together(act::moveTo(kFlightTime, cell.home), act::scaleTo(kFlightTime, cell.scale)),
                         act::call(handler(this, [this, &cell] { onFlownOut(cell); }))));
}

void PartsGodCreateMainPanel::onFlownOut(Cell& cell) {
  Effects::playInMiddle("rgb-huoquwupin", cell.icon, {.once = true});
  if (&cell == &singleWonCell_) return;
  cell.flash.setOpacity(255);
  cell.flash.run(act::sequence(act::fadeTo(0.5f, 180), act::fadeOut(0.2f)));
}

// The prizes that were won make room for those that can be won, which come back one by one.
void PartsGodCreateMainPanel::onSure() {
  resetBoard();
  showButtons();
  for (size_t i = 0; i < prizeCells_.size(); ++i) {
    prizeCells_[i].root.setOpacity(0);
    prizeCells_[i].root.run(act::sequence(act::delay(kLeaveTimes[i]), act::fadeIn(kFlightTime)));
  }
}

void PartsGodCreateMainPanel::onInfo() {
  constexpr int texts[] = {260014,   // 每日可免费锻造一次，连锻十次更省元宝
                           260011,   // 每件奖品都带来积分，越珍稀积分越高
                           260012,   // 积分决定排行名次，名次靠前者另有奖励
                           260013};  // 所得碎片存入军械仓库，道具放入背包
  RichLabelLines rules;
  for (int text : texts) rules.push_back({{TextWords::get(text), ColorUtils::tipSize20, ColorUtils::wordColorDark01}});
  UITip::show(rules, TextWords::get(Words::activityRules));
}
