#include "modules/events/jing_jue_city/jing_jue_city_module.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "game/words.h"
#include "platform/scene/action.h"

JingJueCityModule::JingJueCityModule() : ActivityModule(ActivityDefine::LIMIT_JINGJUECITY_ID) {
  addPanels<JingJueCityPanel>();
}

JingJueCityPanel::JingJueCityPanel(const PanelPlace& place) : RankedActivityPanel(place) {
  setTitleImg("jingJueCity");
  setBusyWhileAsking(proxy<JingJueCityProxy>(), {.onTap = Words::underWay});
  tabs_.add<JingJueMainPanel>(TextWords::get(460000));  // 寻宝
  tabs_.add<JingJueShopPanel>(TextWords::get(460001));  // 黑市
  addRanking<JingJueRankPanel>(TextWords::get(Words::ranking));
}

// ---- the doors

JingJueMainPanel::JingJueMainPanel(const PanelPlace& place) : ActivityPanel(place) {
  constexpr float blink = 1;
  // 每次寻宝可选择一扇石门，门后必有珍宝…寻宝可得积分与凤凰眼，凤凰眼可在黑市兑换珍品
  setText("infoTxt", TextWords::get(460003) + "\n" + TextWords::get(260006));
  setText("choiceTxt", TextWords::get(460011));  // 请选择一扇石门
  Node& coverTip = cover_.find("tipTxt");
  for (Node* tip : {&choice_, &coverTip})
    tip->run(act::forever(act::sequence(act::fadeIn(blink), act::fadeOut(blink))));

  for (int pos = 1; pos <= DOORS; ++pos) onGuardedTap(doors_[size_t(pos - 1)].root, &JingJueMainPanel::onDoor, pos);
  onGuardedTap(resetBtn_, &JingJueMainPanel::onReset);
  onTap(cover_, &JingJueMainPanel::onCover);
  listen(AppEvent::PROXY_JINGJUECITY_OPEN, &JingJueMainPanel::afterOpen);
  listen(AppEvent::PROXY_JINGJUECITY_UPDATE, &JingJueMainPanel::updateJingJueView);
}

// A door that was opening when the screen was left stands open.
void JingJueMainPanel::startAnew() {
  getPanelRoot().stopActions();
  cover_.setVisible(false);
  for (Door& door : doors_) door.effects.removeChildren();
}

void JingJueMainPanel::updateJingJueView() {
  if (isRevealing() || cover_.isVisible() || !activity()) return;  // onCover() draws the board

  Row rules = module<JingJueCityModule>().rules();
  const JingJueInfo& board = module<JingJueCityModule>().info();
  items_ = board.itemList;
  showPeriod("timeTxt");
  setText("leftTxt", TextWords::get(460013, std::max(0, rules.num("upperLimit") - board.opened())));  // 剩余次数：{}

  for (Door& door : doors_) {
    door.closed.setVisible(true);
    door.icon.setVisible(false);
  }
  for (const auto& item : board.itemList)
    if (item.pos > 0 && item.pos <= DOORS) showItem(doors_[size_t(item.pos - 1)], item.rewardInfo);

  const auto& prizes = rules.cells<RewardItem>("rewardShow");
  for (size_t i = 0; i < PREVIEWS && i < prizes.size(); ++i)
    UIIcon::on(preview_.find("icon" + std::to_string(i + 1))).updateData(prizes[i], {.showName = true});
  setFuncBtnShowStatus();
}

void JingJueMainPanel::showItem(Door& door, const RewardItem& item, Color tint) {
  door.closed.setVisible(false);
  door.icon.setVisible(true);
  UIIcon& icon = UIIcon::on(door.icon);
  icon.updateData(item, {.showName = true});
  for (const char* part : {"ground", "iconImg", "frame", "gleam"})  // not the name, which must stay readable
    icon.root().find(part)->setTint(tint);
}

// Before the first door the player can only take a try, after the last one only reset the board. In between he can do
// both, or open all that is left.
void JingJueMainPanel::setFuncBtnShowStatus() {
  constexpr float centre = 320, left = 112, right = 528;
  const JingJueInfo& board = module<JingJueCityModule>().info();
  Row rules = module<JingJueCityModule>().rules();
  bool isFresh = board.opened() == 0;
  bool isAllOpen = board.opened() >= DOORS;
  bool isChoosing = board.buy == 1;
  bool isFree = proxy<JingJueCityProxy>().getJingJueFreeTime(activityId()) > 0;

  buttons_.setVisible(!isChoosing);
  preview_.setVisible(!isChoosing);
  choice_.setVisible(isChoosing);

  tryBtn_.setVisible(!isAllOpen);
  tryBtn_.setX(isFresh ? centre : left);
  tryBtn_.setText(TextWords::get(isFree ? 460014 : 460004));  // 免费寻宝 / 开始寻宝
  tryPrice_.setVisible(!isAllOpen && !isFree);
  tryPrice_.setX(tryBtn_.x());

  resetBtn_.setVisible(!isFresh);
  resetBtn_.setText(TextWords::get(460005));  // 重置石门
  allBtn_.setVisible(!isFresh && !isAllOpen);
  allBtn_.setX(right);
  allPrice_.setVisible(allBtn_.isVisible());
  allPrice_.setX(right);

  setText("functions/tryPrice/numTxt", std::to_string(rules.num("onePrice")));
  setText("functions/allPrice/numTxt", std::to_string(rules.num("allPrice")));

  offerOn(tryBtn_, &JingJueMainPanel::nextTryOffer);
  offerOn(allBtn_, &JingJueMainPanel::openAllDoorsOffer);
}

int JingJueMainPanel::priceOfTry() const {
  bool isFree = proxy<JingJueCityProxy>().getJingJueFreeTime(activityId()) > 0;
  return isFree ? 0 : module<JingJueCityModule>().rules().num("onePrice");
}

bool JingJueMainPanel::isUsedUp() const {
  const auto& city = module<JingJueCityModule>();
  return priceOfTry() > 0 && city.rules().num("upperLimit") <= city.info().opened();
}

std::optional<Offer> JingJueMainPanel::nextTryOffer() const {
  const JingJueInfo& board = module<JingJueCityModule>().info();
  int price = priceOfTry();
  if (board.buy == 1) return {};  // a door is still to be chosen for the last try

  return Offer{.key = {activityId()},
               .level = board.opened(),
               .gold = price,
               .isOnlyAboutGold = true,
               .content = TextWords::get(460009, price),  // 是否花费{}元宝寻宝一次？
               .onYes = handler([id = activityId()] { proxy<JingJueCityProxy>().takeTry(id); }),
               .checksGoldFirst = true,
               .whyNot = isUsedUp() ? 460012 : 0};  // 本轮寻宝次数已用完，请重置石门
}

std::optional<Offer> JingJueMainPanel::openAllDoorsOffer() const {
  const auto& city = module<JingJueCityModule>();
  int price = city.rules().num("allPrice");
  return Offer{.key = {activityId()},
               .level = city.info().opened(),
               .gold = price,
               .isOnlyAboutGold = true,
               .content = TextWords::get(460010, price),  // 是否花费{}元宝开启所有石门？
               .onYes = handler([id = activityId()] { proxy<JingJueCityProxy>().openAllDoors(id); }),
               .checksGoldFirst = true};
}

void JingJueMainPanel::onReset() {
  if (isIdleOrSay()) proxy<JingJueCityProxy>().resetDoors(activityId());
}

void JingJueMainPanel::onDoor(int pos) {
  auto& city = module<JingJueCityModule>();
  bool isOpen = !doors_[size_t(pos - 1)].closed.isVisible();
  if (!isIdleOrSay()) return;
  const bool isChoosing = city.info().buy == 1;
  if (isChoosing && !isOpen) proxy<JingJueCityProxy>().openDoor(city.activityId(), pos);
}

// ---- what lies behind the doors

WinningsShown JingJueMainPanel::afterOpen(const JingJueOpened& opened) {
  constexpr float interval = 0.1f;
  if (opened.activityId != activityId() || opened.doors.empty()) return WinningsShown::NO;

  beginReveal(opened.won);
  items_ = opened.itemList;
  buttons_.setVisible(false);
  preview_.setVisible(false);
  choice_.setVisible(false);

  const bool isSingle = opened.doors.size() == 1;
  for (int pos : opened.doors) {
    float delay = isSingle ? 0 : interval * float(pos);
    after(delay, handler(this, &JingJueMainPanel::openDoor, pos));
  }
  return WinningsShown::YES;
}

void JingJueMainPanel::openDoor(int pos) {
  Door& door = doors_[size_t(pos - 1)];
  door.closed.setVisible(false);
  Effects::play("rgb-jjgc-hou", door.effects, {.once = true});
  Effects::play("rgb-jjgc-qian", door.effects, {.once = true});
  Effect& item = Effects::play("rgb-jjgc-wupin", door.effects,
                               {.once = true, .onCue = handler(this, &JingJueMainPanel::onRevealed, pos)});
  item.onMark("pause02", handler(this, &JingJueMainPanel::showUnopenedDoors));
}

bool JingJueMainPanel::hasWonAll() const {
  return std::ranges::count_if(items_, [](const auto& item) { return item.pos > 0; }) >= DOORS;
}

void JingJueMainPanel::onRevealed(int pos) {
  const JingJueInfo::Item* item = lookUp(items_, pos, &JingJueInfo::Item::pos);
  if (item) showItem(doors_[size_t(pos - 1)], item->rewardInfo);
  if (std::ranges::all_of(doors_, [](const Door& door) { return door.icon.isVisible(); })) showCover();
}

// Shows what lies behind the doors that the player hasn't opened.
void JingJueMainPanel::showUnopenedDoors() {
  constexpr Color dimmed{100, 100, 100};
  if (cover_.isVisible() || hasWonAll()) return;
  auto next = items_.begin();
  for (Door& door : doors_) {
    if (!door.closed.isVisible()) continue;
    next = std::find_if(next, items_.end(), [](const auto& item) { return item.pos == 0; });
    if (next == items_.end()) break;
    showItem(door, next->rewardInfo, dimmed);
    ++next;
  }
  showCover();
}

void JingJueMainPanel::showCover() {
  cover_.setVisible(true);
  breakOffReveal();  // what was won flies into the bag
}

void JingJueMainPanel::onCover() {
  cover_.setVisible(false);
  updateJingJueView();
}

// ---- the market

void JingJueShopPanel::updateJingJueShopView() {
  Row rules = module<JingJueCityModule>().rules();
  const auto& currency = rules.cells<int>("compoundIcon");  // its power and typeId
  if (currency.size() < 2) return;

  const int64_t owned = module<JingJueCityModule>().info().num;
  UIIcon& icon = UIIcon::on(find("head/icon"));
  icon.updateData({currency[0], currency[1], owned}, {.showNum = false});
  setText("head/nameTxt", icon.look().name);
  RichLabel::on(find("head/infoTxt")).setString(icon.look().dec);
  setText("head/numTxt", std::to_string(owned));

  fillRows(list_, ConfigDataManager::filter(ConfigData::TombMarketConfig, {{"marketID", rules.num("marketID")}}),
           &JingJueShopPanel::drawGoods);
}

namespace {
struct Barter {
  RewardItem item, price;
  int limit = 0;  // how often it can be exchanged; 0: any number
};

Barter barterOf(const Row& row) {
  Barter barter;
  barter.limit = row.num("compoundTime");
  barter.item = firstOf(row.cells<RewardItem>("compoundItem"));
  if (row.has("expendItem")) barter.price = row.cell<RewardItem>("expendItem");
  return barter;
}
}  // namespace

void JingJueShopPanel::drawGoods(Goods& goods, const Row& row) {
  Barter barter = barterOf(row);
  UIIcon& icon = UIIcon::on(goods.icon);
  icon.updateWithName(barter.item, goods.name);
  RichLabel::on(goods.info).setString(icon.look().dec);
  int timesExchanged = proxy<JingJueCityProxy>().getJingJueMergeByActIdAndID(activityId(), row.num("ID"));
  goods.times.setText(barter.limit == 0 ? "" : fmt::format("{}/{}", timesExchanged, barter.limit));
  goods.price.setText(std::to_string(barter.price.num));
  UIIcon::on(goods.priceIcon).updateData(barter.price, {.showNum = false, .isTouchable = false});
  offerAlsoAfterEndOn(goods.btn, &JingJueShopPanel::exchangeOffer, row);
}

std::optional<Offer> JingJueShopPanel::exchangeOffer(const Row& row) const {
  const int id = row.num("ID");
  const Barter barter = barterOf(row);
  const int timesExchanged = proxy<JingJueCityProxy>().getJingJueMergeByActIdAndID(activityId(), id);
  const bool isUsedUp = barter.limit != 0 && timesExchanged >= barter.limit;
  const bool isTooDear = module<JingJueCityModule>().info().num < barter.price.num;
  int whyNot = isUsedUp ? 460007 : 0;  // 兑换次数已用完
  if (isTooDear) whyNot = 460006;      // 凤凰眼不足

  return Offer{.key = {id},
               .level = timesExchanged,
               .costs = {barter.price},
               .content = TextWords::get(460008, barter.price.num),  // 是否消耗{}枚凤凰眼兑换？
               .onYes = handler([activity = activityId(), id] { proxy<JingJueCityProxy>().exchange(activity, id); }),
               .whyNot = whyNot};
}
