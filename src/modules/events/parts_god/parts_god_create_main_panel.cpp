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

void stopAt(Node& node, Vec2 place, float scale, int opacity) {
  node.stopActions();
  node.setPosition(place);
  node.setScale(scale);
  node.setOpacity(opacity);
}

}  // namespace

PartsGodCreateMainPanel::PartsGodCreateMainPanel(const PanelPlace& place) : ActivityPanel(place) {
  setText("infoTxt", TextWords::get(260001));  // 锻造可得军械碎片与珍稀道具，每次锻造都会获得积分
  onHarmlessTap(sureBtn_, &PartsGodCreateMainPanel::onSure);
  onHarmlessTap(find("infoBtn"), &PartsGodCreateMainPanel::onInfo);
  Effects::play("rgb-duanzao", forgePlace_);
  listen(AppEvent::PROXY_ACTIVITY_PARTSGOD_GETREWARD, &PartsGodCreateMainPanel::onForged);
  listen(AppEvent::PROXY_ACTIVITY_PARTSGOD_SETFREE, &PartsGodCreateMainPanel::showButtons);
}

void PartsGodCreateMainPanel::startAnew() {
  getPanelRoot().stopActions();
  drawPrizes();
}

void PartsGodCreateMainPanel::onShowHandler() {
  showPeriodWithoutCaption("timeTxt");
  showButtons();
}

void PartsGodCreateMainPanel::drawPrizes() {
  int group = ForgingProxy::getRules(activityId()).num("rewardgroup");
  auto all = ConfigDataManager::filter(ConfigData::CurrentRewardConfig, {{"rewardgroup", group}});
  for (size_t i = 0; i < prizes_.size(); ++i) {
    Cell& cell = prizes_[i];
    stopAt(cell.root, cell.home, cell.scale, 255);
    const auto& given = i < all.size() ? all[i].cells<RewardItem>("item") : std::vector<RewardItem>{};
    cell.root.setVisible(!given.empty());
    if (!given.empty()) fill(cell, given[0], all[i].num("ntegral"));  // points; the table spells it so
  }

  prizeGrid_.setVisible(true);
  for (Cell& cell : won_) cell.root.setVisible(false);
  big_.root.setVisible(false);
  sureBtn_.setVisible(false);
  buttons_.setVisible(true);
  letAnnouncementsCome();
}

void PartsGodCreateMainPanel::fill(Cell& cell, const RewardItem& prize, int points) {
  auto& icon = UIIcon::on(cell.icon);
  icon.updateData(prize, {.otherInfo = fmt::format("抽中可获得积分：{}", points)});
  icon.writeName(cell.name);
  cell.flash.stopActions();
  cell.flash.setOpacity(0);
}

void PartsGodCreateMainPanel::showButtons() {
  bool isFree = proxy<ForgingProxy>().getPartsGodFreeTime(activityId()) > 0;
  freeBtn_.setVisible(isFree);
  oneBtn_.setVisible(!isFree);
  offerOn(isFree ? freeBtn_ : oneBtn_, find("buttons/onePrice"), &PartsGodCreateMainPanel::forgingsOffer,
          ForgingProxy::ONE);
  offerOn(tenBtn_, find("buttons/tenPrice"), &PartsGodCreateMainPanel::forgingsOffer, ForgingProxy::TEN);
}

// ---- forging

std::optional<Offer> PartsGodCreateMainPanel::forgingsOffer(ForgingProxy::Type type) const {
  bool isFree = type == ForgingProxy::ONE && proxy<ForgingProxy>().getPartsGodFreeTime(activityId()) > 0;
  int price = isFree ? 0 : ForgingProxy::getRules(activityId()).num(type == ForgingProxy::TEN ? "tenprice" : "price");
  return Offer{.key = {int(type)},
               .gold = price,
               .isOnlyAboutGold = true,
               .content = TextWords::get(Words::spendGold, price),
               .onYes = handler([id = activityId(), paid = isFree ? ForgingProxy::FREE : type] {
                 proxy<ForgingProxy>().forge(id, paid);
               }),
               .checksGoldFirst = true};
}

Winnings PartsGodCreateMainPanel::onForged(const Forged& forged) {
  constexpr float burnTime = 0.7f;  // until the last prize has burnt
  if (forged.activityId != activityId()) return Winnings::NOT_SHOWN;

  beginReveal(forged.rewards());
  keepAnnouncementsBack();
  forged_ = forged;
  buttons_.setVisible(false);

  Vec2 fire = prizeGrid_.toLocal(forgePlace_.worldPosition());
  for (size_t i = 0; i < prizes_.size(); ++i) {
    Node& cell = prizes_[i].root;
    Vec2 from = cell.position();
    Vec2 bend{from.x, (from.y + fire.y) / 2};
    prizes_[i].flash.run(act::fadeTo(kFlightTime, 255));
    cell.run(act::sequence(act::delay(kLeaveTimes[i]),
                           act::together(act::bezierTo(kFlightTime, from, bend, fire),
                                         act::scaleTo(kFlightTime, kFireScale), act::fadeOut(kFlightTime))));
  }

  after(burnTime, handler(this, &PartsGodCreateMainPanel::reveal));
  return Winnings::SHOWN;
}

void PartsGodCreateMainPanel::reveal() {
  constexpr float allOut = 1.2f, oneOut = 0.7f;
  prizeGrid_.setVisible(false);
  Effects::play("rgb-qianghua", forgePlace_, {.once = true});

  bool isMany = forged_.ordnanceInfo.size() > 1;
  for (size_t i = 0; i < forged_.ordnanceInfo.size() && i < won_.size(); ++i) {
    const ForgedItem& item = forged_.ordnanceInfo[i];
    Cell& cell = isMany ? won_[i] : big_;
    fill(cell, item.reward(), item.integral);
    flyOut(cell, isMany ? kComeTimes[i] : 0);
  }
  after(isMany ? allOut : oneOut, handler(this, &PartsGodCreateMainPanel::onAllOut));
}

void PartsGodCreateMainPanel::onAllOut() {
  endReveal();
  sureBtn_.setVisible(true);
}

void PartsGodCreateMainPanel::flyOut(Cell& cell, float delay) {
  Node& root = cell.root;
  stopAt(root, root.parent()->toLocal(forgePlace_.worldPosition()), kFireScale, 0);
  root.setVisible(true);
  root.run(act::sequence(act::delay(delay), act::fadeIn(0),
                         act::together(act::moveTo(kFlightTime, cell.home), act::scaleTo(kFlightTime, cell.scale)),
                         act::call(handler(this, [this, &cell] { onOut(cell); }))));
}

void PartsGodCreateMainPanel::onOut(Cell& cell) {
  Effects::play("rgb-huoquwupin", cell.icon, {.once = true}).setPosition(cell.icon.width() / 2, cell.icon.height() / 2);
  if (&cell == &big_) return;
  cell.flash.setOpacity(255);
  cell.flash.run(act::sequence(act::fadeTo(0.5f, 180), act::fadeOut(0.2f)));
}

// The prizes that were won make room for those that can be won, which come back one by one.
void PartsGodCreateMainPanel::onSure() {
  drawPrizes();
  showButtons();
  for (size_t i = 0; i < prizes_.size(); ++i) {
    prizes_[i].root.setOpacity(0);
    prizes_[i].root.run(act::sequence(act::delay(kLeaveTimes[i]), act::fadeIn(kFlightTime)));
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
