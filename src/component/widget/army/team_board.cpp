#include "component/widget/army/team_board.h"

#include "component/screen/basic_module.h"
#include "component/widget/army/soldier_slot.h"
#include "component/widget/army/ui_set_team_panel.h"
#include "component/widget/army/ui_team_mess_panel.h"
#include "component/widget/gear/ui_adviser_list.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/lord_city_battle_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

constexpr float kStep = 0.08f;  // seconds between two posts that fill

std::vector<Node*> postsOf(Node& place) {
  std::vector<Node*> posts;
  for (int post = 1; post <= Team::POSTS; ++post) posts.push_back(&place.find<Node>("post" + std::to_string(post)));
  return posts;
}

}  // namespace

TeamBoard::TeamBoard(BasicPanel& host, Node& place)
    : BasicComponent(place), host_(host), posts_(postsOf(place)), drag_(posts_) {
  drag_.isOpen = handler(this, &TeamBoard::isOpen);
  drag_.onTap = handler(this, &TeamBoard::onPost);
  drag_.onSwap = handler(this, &TeamBoard::onSwap);
  drag_.onHeld = handler(this, &TeamBoard::onHeld);

  onGuardedTap(adviser_, &TeamBoard::onAdviser);
  onTap(find("heroBtn"), &TeamBoard::toggleHeroes);

  MsgCenter::addEventListener(AppEvent::BUILDING_LEVEL_UP, handler(this, &TeamBoard::onBuildingGrown));
  MsgCenter::addEventListener(AppEvent::PROXY_HERO_UPDATE_INFO, handler(this, &TeamBoard::onWorthChanged));
  MsgCenter::addEventListener(AppEvent::PROXY_TREASURE_UPDATE_INFO, handler(this, &TeamBoard::onWorthChanged));
  MsgCenter::addEventListener(AppEvent::PROXY_TREASURE_POSTINFOS_UPDATE, handler(this, &TeamBoard::onWorthChanged));
  MsgCenter::addEventListener(AppEvent::PARTS_UPDATE_INFO, handler(this, &TeamBoard::onWorthChanged));
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &TeamBoard::onRoleChanged));
  MsgCenter::addEventListener(AppEvent::PROXY_DEFTEAM_UPDATE, handler(this, &TeamBoard::removeAbsent));
}

// ---- what is shown

void TeamBoard::show(const TeamSlots& slots) {
  isArranged_ = false;
  bringIn(slots);
}

void TeamBoard::bringIn(const TeamSlots& slots) {
  mayArrange_ = true;
  team_.set(slots);
  for (int post = 1; post <= Team::POSTS; ++post) draw(post, kStep * float(post));
  drawAdviser(adviserOf(team_.slots()));
  notifyChange();
}

void TeamBoard::wireTeamButtons(Node& form, bool offersMaxLoad, int lordCity) {
  form_ = &form;
  offersMaxLoad_ = offersMaxLoad;
  lordCity_ = lordCity;

  onTap(form.find("squreBtn"), &TeamBoard::askForPreset);
  onGuardedTap(form.find("maxFightBtn"), &TeamBoard::fill, Team::Best::FIGHT);
  onGuardedTap(form.find("maxWeightBtn"), &TeamBoard::fill, Team::Best::LOAD);
  showBestButton(Team::Best::FIGHT);
}

void TeamBoard::showBestButton(Team::Best next) {
  const bool staysStrongest = !offersMaxLoad_ || GameUi::current().isStartGuide();  // the guide may point there again
  form_->find("maxFightBtn")->setVisible(staysStrongest || next == Team::Best::FIGHT);
  form_->find("maxWeightBtn")->setVisible(!staysStrongest && next == Team::Best::LOAD);
}

void TeamBoard::fill(Team::Best best) {
  showBestButton(best == Team::Best::FIGHT ? Team::Best::LOAD : Team::Best::FIGHT);
  const TeamSlots before = team_.slots();
  team_.fill(best);

  if (lordCity_ != 0) {
    const TeamSlots admitted = LordCityBattleProxy::updateCommand(lordCity_, team_.slots());
    team_.set(admitted);
  }

  if (team_.isEmpty()) {
    say(Words::noSoldiers);
  } else if (team_.slots() == before) {
    say(800022);  // 已是最佳阵容
  }

  isArranged_ = true;
  bringIn(team_.slots());
}

bool TeamBoard::isReadyOrSay(const TeamSlots& team) const {
  int refusal = 0;
  if (team != team_.slots()) {
    refusal = Words::changedMeanwhile;
  } else if (team_.isEmpty()) {
    refusal = proxy<SoldierProxy>().getTotalSoldierList().empty() ? Words::noSoldiers : 747;  // 请先安排士兵
  }
  if (refusal != 0) say(refusal);
  return refusal == 0;
}

void TeamBoard::setWithoutHeroes(bool isWithout) {
  team_.withoutHeroes = isWithout;
  if (isWithout && showsHeroes_) toggleHeroes();
}

void TeamBoard::showFixed(const TeamSlots& slots, Heroes heroes) {
  mayArrange_ = false;
  heroes_ = heroes;

  team_ = Team();
  for (const TeamSlot& slot : slots)
    if (slot.isSoldiers() && slot.post >= 1 && slot.post <= Team::POSTS) team_.put(slot);

  for (int post = 1; post <= Team::POSTS; ++post) draw(post, kStep * float(post));
  drawAdviser(adviserOf(slots));
}

void TeamBoard::draw(int number, float enterAfter) {
  const TeamSlot& soldiers = team_.at(number);
  Node& widget = post(number);
  SoldierSlot& slot = SoldierSlot::on(widget);

  auto opening = mayArrange_ ? proxy<TroopPowerProxy>().isTroopsOpen(number) : TroopPowerProxy::Opening{true};
  Text& lock = widget.find("lockTxt");
  lock.setVisible(!opening.isOpen);
  lock.setText(opening.needs + TextWords::get(7057));  // 级开启
  slot.setLocked(!opening.isOpen);

  if (!soldiers.isFilled()) return slot.showEmpty(opening.isOpen ? number : 0);
  slot.showSoldier(soldiers.typeid_, {.count = soldiers.num, .enterAfter = enterAfter});

  Node& figure = widget.find("figure");
  if (facesRight) figure.setScale(-std::abs(figure.scaleX()), figure.scaleY());

  if (!showsHeroes_) return;
  const auto& heroes = proxy<HeroProxy>();
  auto hero = heroes_ == Heroes::OTHERS ? heroes.getHeroName(soldiers.heroType) : heroes.getHeroNameByPos(number);
  slot.setInfo(hero.name, hero.color);
}

void TeamBoard::drawAll() {
  for (int post = 1; post <= Team::POSTS; ++post) draw(post);
}

void TeamBoard::drawAdviser(const TeamSlot* adviser) {
  AdviserSlot& slot = AdviserSlot::on(adviser_);
  slot.setLocked(mayArrange_ && !proxy<RoleProxy>().isOpen(FunctionId::ADVISERS));
  if (adviser) {
    slot.showAdviser(adviser->typeid_, adviser->adviserLv);
  } else {
    slot.showEmpty();
  }
}

void TeamBoard::notifyChange() {
  needsNotice_ = false;
  lastCap_ = team_.cap();
  onChange();
}

// The sums take long, and nearly all that the player does elsewhere changes them: they wait until the board is seen.
void TeamBoard::notifyWhenSeen() {
  needsNotice_ = true;
  host_.whenSeen(handler(this, &TeamBoard::onSeen));
}

void TeamBoard::onSeen() {
  if (needsNotice_) notifyChange();
}

void TeamBoard::onArranged() {
  isArranged_ = true;
  notifyChange();
}

// ---- what changes by itself, also while the player looks at another tab

// A building that has grown may have opened a post.
void TeamBoard::onBuildingGrown() {
  if (!mayArrange_) return;
  drawAll();
  notifyWhenSeen();
}

// The same men are worth more or less with other heroes or gear, which change on screens that lie over this one.
void TeamBoard::onWorthChanged() {
  if (mayArrange_ && !team_.isEmpty()) notifyWhenSeen();
}

// The player commands more men now, or fewer.
void TeamBoard::onRoleChanged() {
  if (mayArrange_ && team_.cap() != lastCap_) notifyWhenSeen();
}

// Some soldiers have left, on a march or for ever: they can't be sent once more. If the adviser has left, his place
// stays empty.
void TeamBoard::removeAbsent() {
  if (!mayArrange_ || team_.isEmpty()) return;
  TeamSlots present = TeamProxy::setCheckExample(team_.slots(), TeamProxy::Adviser::AS_CHOSEN);
  if (present == team_.slots()) return;

  team_.update(present);
  drawAll();
  if (team_.adviser().isZero()) drawAdviser(nullptr);
  notifyWhenSeen();
}

// ---- what the player does

bool TeamBoard::isOpen(int post) { return mayArrange_ && proxy<TroopPowerProxy>().isTroopsOpen(post).isOpen; }

void TeamBoard::onPost(int post) {
  if (team_.at(post).isFilled()) {
    team_.put({post});  // without soldiers
    draw(post);
    return onArranged();
  }

  if (freeSoldiersOrSay().empty()) return;
  chosenPost_ = post;
  host_.module().show<UITeamMessPanel>(SoldierChoice{.free = handler(this, &TeamBoard::freeSoldiersOrSay),
                                                     .cap = team_.cap(),
                                                     .onChosen = handler(this, &TeamBoard::onChosen)});
}

std::vector<SoldierInfo> TeamBoard::freeSoldiersOrSay() const {
  return proxy<SoldierProxy>().onShowEveryPosCount(team_.posts());
}

void TeamBoard::onChosen(const SoldierInfo& soldiers) {
  team_.put({chosenPost_, soldiers.typeid_, soldiers.num});
  draw(chosenPost_, 0);
  onArranged();
  removeAbsent();  // soldiers may have left while the player chose
}

void TeamBoard::onHeld(int heldPost) {
  for (int number = 1; number <= Team::POSTS; ++number) SoldierSlot::on(post(number)).setSelected(number == heldPost);
}

bool TeamBoard::onSwap(const DragSwap& swap) {
  std::swap(posts_[size_t(swap.from) - 1], posts_[size_t(swap.to) - 1]);
  team_.swap(swap.from, swap.to);
  draw(swap.from, 0);
  draw(swap.to, 0);
  onArranged();
  return true;  // any two open posts may change places
}

void TeamBoard::onAdviser() {
  if (!mayArrange_ || !proxy<RoleProxy>().isOpenOrSay(FunctionId::ADVISERS)) return;
  if (!team_.adviser().isZero()) return changeAdviser({});
  host_.module().show<UIAdviserList>(handler(this, &TeamBoard::changeAdviser));
}

// Each post holds more men under an adviser.
void TeamBoard::changeAdviser(Id id) {
  team_.changeAdviser(id);
  drawAdviser(adviserOf(team_.slots()));
  drawAll();
  onArranged();
}

void TeamBoard::askForPreset() {
  host_.module().show<UISetTeamPanel>(PresetChoice{team_.slots(), handler(this, &TeamBoard::onPreset)});
}

void TeamBoard::onPreset(const TeamSlots& team) {
  isArranged_ = true;
  bringIn(team);
}

void TeamBoard::toggleHeroes() {
  if (team_.withoutHeroes && !showsHeroes_) return say(618);  // 本关不能派遣武将
  showsHeroes_ = !showsHeroes_;
  setText("heroBtn", TextWords::get(showsHeroes_ ? 786 : Words::heroes));  // 兵力 / 武将
  drawAll();
}
