#include "modules/war/legion_dungeon/dungeon_x_panels.h"

#include "component/screen/node_utils.h"
#include "component/widget/offer_button.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/button.h"
#include "platform/scene/effect.h"
#include "platform/scene/text.h"

namespace {

constexpr int kStrongholds = LegionDungeonState::STRONGHOLDS;

Row rowOf(int strongholdId) { return ConfigDataManager::find(ConfigData::LegionEventConfig, strongholdId); }

// The price is paid in contribution to the legion.
int boxPriceOf(int strongholdId) {
  const auto& price = rowOf(strongholdId).cells<int>("openprice");  // kind, id, number
  return price.size() < 3 ? 0 : price[2];
}

struct StrongholdNodes {
  Node& root;
  Node& targetIcon = root.find("targetIcon");
  Node& progressBG = root.find("progressBG");
  ProgressBar& bar = progressBG.find("bar");
  Node& chest = root.find("chest");  // an empty chest
  Effect& glow = root.find("glow");  // a full chest
};

// Says why the stronghold can't be fought for any more: it has fallen, or a new day has begun and others come first
// again.
void sayWhyClosed(const LegionDungeonEventInfo* stronghold) {
  say(stronghold && stronghold->isLocked() ? 3706 : 3704);  // 此据点尚未开放 / 此处已被攻克
}

}  // namespace

// ---- the map

DungeonXMapPanel::DungeonXMapPanel(const PanelPlace& place) : BasicPanel(place) {
  frame().setCloseMultiBtn();  // leads straight back to the city
  map_.setGround(GROUND);
  for (int i = 1; i <= kStrongholds; ++i) exposeToGuide("city" + std::to_string(i), map_.city(i));
  listen(AppEvent::PROXY_DUNGEONX_EVENT_UPDATE, &DungeonXMapPanel::followProgress);
  listen(AppEvent::PROXY_DUNGEONX_BOX_UPDATE, &DungeonXMapPanel::draw);
  listen(AppEvent::PROXY_DUNGEONX_TIP_UPDATE, &DungeonXMapPanel::draw);  // the number of fights left has changed
}

// Back from the team, the player finds the map as he left it.
void DungeonXMapPanel::onShowHandler() {
  if (shownNextPlace_ != 0) return followProgress();
  draw();
  shownNextPlace_ = nextPlace();
  map_.jumpToStart();
}

void DungeonXMapPanel::followProgress() {
  constexpr float places[kStrongholds] = {0, 15, 50, 80, 100};  // of the strongholds on the road, in percent
  draw();
  const int next = nextPlace();
  if (shownNextPlace_ == next) return;
  shownNextPlace_ = next;
  const int place = std::min(next, kStrongholds);  // the last one when all have fallen
  map_.jumpTo(map_.nearestPercentShowing(map_.city(place), places[place - 1]));
}

// The first stronghold that hasn't fallen, counted from 1. When all have, one more than there are.
int DungeonXMapPanel::nextPlace() const {
  const auto& all = strongholds();
  const auto next = std::ranges::find_if_not(all, &LegionDungeonEventInfo::isCleared);
  return int(next - all.begin()) + 1;
}

void DungeonXMapPanel::draw() {
  const auto& dungeon = proxy<DungeonXProxy>();
  Row chapter = ConfigDataManager::find(ConfigData::LegionCapterConfig, module<DungeonXModule>().chapter());
  setTitle(std::string(chapter.text("name")));

  const LegionDungeonState& state = dungeon.getAllDungeonData();
  Text& fightsLeft = find("facts/countTxt");
  fightsLeft.setText(std::to_string(state.curCount));
  fightsLeft.setColor(state.curCount == 0 ? ColorUtils::wordRedColor : ColorUtils::wordGreenColor);
  setText("facts/mostTxt", "/" + std::to_string(state.totalCount));

  for (int place = 1; place <= kStrongholds; ++place) drawCity(strongholds()[size_t(place - 1)], place);
  const bool isFought = std::ranges::any_of(strongholds(), &LegionDungeonEventInfo::isOpen);
  map_.pointAt(isFought ? &map_.city(nextPlace()) : nullptr);
}

void DungeonXMapPanel::drawCity(const LegionDungeonEventInfo& stronghold, int place) {
  Node& city = map_.city(place);
  Row row = rowOf(stronghold.id);
  bool isCleared = stronghold.isCleared();
  StageMap::showName(city, row.text(isCleared ? "boxname" : "name"), isCleared ? 0 : row.num("icon"));

  // No fog covers the strongholds before the furthest one that the legion has ever taken. The furthest one itself lies
  // in fog until it can be fought for again.
  StageMap::setFog(city, stronghold.isLocked() && stronghold.id >= proxy<DungeonXProxy>().getMaxPassedID());

  const TapOptions darkening{.tint = true};
  if (isCleared) {
    offerOn(city, this, handler(this, &DungeonXMapPanel::buyBoxOffer, stronghold.id), darkening);
  } else {
    onTap(city, &DungeonXMapPanel::onStronghold, stronghold.id, darkening);
  }
  city.setTouchEnabled(!stronghold.isLocked());

  bool isFull = isCleared && stronghold.haveBox == 1;
  auto& nodes = city.getOrAttach<StrongholdNodes>();
  nodes.targetIcon.setVisible(!isCleared);
  nodes.progressBG.setVisible(stronghold.isOpen());
  nodes.bar.setPercent(float(stronghold.curProgress) / 100);  // from hundredths of a percent
  nodes.chest.setVisible(isCleared && !isFull);
  NodeUtils::setGray(nodes.chest, true);
  nodes.glow.setPlaying(isFull);
}

void DungeonXMapPanel::onStronghold(int strongholdId) {
  const LegionDungeonEventInfo* stronghold = proxy<DungeonXProxy>().findStronghold(strongholdId);
  if (stronghold) module().show<DungeonXCityInfoPanel>(*stronghold);
}

std::optional<Offer> DungeonXMapPanel::buyBoxOffer(int strongholdId) {
  const LegionDungeonEventInfo* stronghold = proxy<DungeonXProxy>().findStronghold(strongholdId);
  if (!stronghold || !stronghold->isCleared()) return {};
  int price = boxPriceOf(strongholdId);
  return Offer{.key = {strongholdId},
               .costs = {{GamePowerConfig::Resource, PlayerPowerDefine::POWER_contribute, price}},
               .content = price > 0 ? TextWords::get(3703, price) : std::string(),  // 是否消耗{}点同盟贡献开启宝箱？
               .onYes = handler(this, &DungeonXMapPanel::buyBox, strongholdId),
               .whyNot = stronghold->haveBox == 0 ? 3704 : 0};  // 此处已被攻克
}

void DungeonXMapPanel::buyBox(int strongholdId) {
  if (proxy<LegionProxy>().getMineContribute() < boxPriceOf(strongholdId)) return say(3705);  // 同盟贡献不足
  proxy<DungeonXProxy>().openBox(strongholdId);
}

// ---- a stronghold

DungeonXCityInfoPanel::DungeonXCityInfoPanel(const PanelPlace& place) : BasicPanel(place, "DungeonCityInfoPanel") {
  setTitle(TextWords::get(350005));  // 敌将信息
  info_.onGo = handler(this, &DungeonXCityInfoPanel::onGo);
  listen(AppEvent::PROXY_DUNGEONX_EVENT_UPDATE, &DungeonXCityInfoPanel::redrawOrClose);
}

// The whole legion wears the stronghold down while the player looks at it.
void DungeonXCityInfoPanel::redrawOrClose() {
  const LegionDungeonEventInfo* current = proxy<DungeonXProxy>().findStronghold(stronghold_.id);
  if (current && current->isOpen()) return setSubject(LegionDungeonEventInfo(*current));
  sayWhyClosed(current);
  hide();
}

void DungeonXCityInfoPanel::setSubject(const LegionDungeonEventInfo& stronghold) {
  stronghold_ = stronghold;
  Row row = rowOf(stronghold.id);
  // Every fight brings something, and the one in which the stronghold falls brings more.
  using Chance = UICityInfoPanel::Chance;
  auto prizes = UICityInfoPanel::prizesOf(row.cells<int>("fixchandrop"), Chance::CERTAIN);
  std::ranges::copy(UICityInfoPanel::prizesOf(row.cells<int>("fixkilldrop"), Chance::POSSIBLE),
                    std::back_inserter(prizes));
  info_.updateData({.monsterGroup = row.num("monstergroup"), .force = stronghold.force, .rewards = prizes});
}

void DungeonXCityInfoPanel::onGo() {
  hideAtOnce();
  module<DungeonXModule>().openSortie(stronghold_);
}

// ---- the team

DungeonXCityPanel::DungeonXCityPanel(const PanelPlace& place) : SortiePanel(place) {
  listen(AppEvent::PROXY_DUNGEONX_EVENT_UPDATE, &DungeonXCityPanel::redrawOrClose);
}

static SortieTarget targetOf(const LegionDungeonEventInfo& stronghold) {
  TeamSlots troopsLeft;  // stays empty if the server sends no numbers: then the stronghold is shown in full strength
  for (const auto& monster : stronghold.monsterInfos)
    if (monster.num > 0) troopsLeft.push_back({monster.post, monster.id, monster.num});
  return {.battleType = BattleType::legion,
          .id = stronghold.id,
          .monsterGroup = rowOf(stronghold.id).num("monstergroup"),
          .posInfos = troopsLeft,
          .force = stronghold.force,
          .isShowLost = false};  // a fight there costs no soldiers
}

void DungeonXCityPanel::setSubject(const LegionDungeonEventInfo& stronghold) {
  strongholdId_ = stronghold.id;
  prepare(targetOf(stronghold));
}

void DungeonXCityPanel::redrawOrClose() {
  const LegionDungeonEventInfo* current = proxy<DungeonXProxy>().findStronghold(strongholdId_);
  if (current && current->isOpen()) return sortie_.showEnemy(targetOf(*current));
  sayWhyClosed(current);
  onClosePanelHandler();
}
