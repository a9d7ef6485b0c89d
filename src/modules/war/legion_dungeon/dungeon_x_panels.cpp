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

Row rowOf(int stronghold) { return ConfigDataManager::find(ConfigData::LegionEventConfig, stronghold); }

int priceOf(int stronghold) {                                     // what its box costs, in contribution to the legion
  const auto& price = rowOf(stronghold).cells<int>("openprice");  // kind, id, number
  return price.size() < 3 ? 0 : price[2];
}

struct Stronghold {
  Node& root;
  Node& targetIcon = root.find("targetIcon");
  Node& progressBG = root.find("progressBG");
  ProgressBar& bar = progressBG.find("bar");
  Node& chest = root.find("chest");  // an empty chest
  Effect& glow = root.find("glow");  // a full chest
};

// The stronghold has fallen, or with a new day it stands behind others again.
void sayWhyNot(const LegionDungeonEventInfo* stronghold) {
  say(stronghold && stronghold->isLocked() ? 3706 : 3704);  // 此据点尚未开放 / 此处已被攻克
}

}  // namespace

// ---- the map

DungeonXMapPanel::DungeonXMapPanel(const PanelPlace& place) : BasicPanel(place) {
  frame().setCloseMultiBtn();  // leads straight back to the city
  map_.setGround(1);           // one picture for all chapters
  for (int i = 1; i <= kStrongholds; ++i) exposeToGuide("city" + std::to_string(i), map_.city(i));
  listen(AppEvent::PROXY_DUNGEONX_EVENT_UPDATE, &DungeonXMapPanel::follow);
  listen(AppEvent::PROXY_DUNGEONX_BOX_UPDATE, &DungeonXMapPanel::draw);
  listen(AppEvent::PROXY_DUNGEONX_TIP_UPDATE, &DungeonXMapPanel::draw);  // the number of fights left has changed
}

// Back from the team, the player finds the map as he left it.
void DungeonXMapPanel::onShowHandler() {
  if (seenNext_ != 0) return follow();
  draw();
  seenNext_ = nextPlace();
  map_.jumpToStart();
}

void DungeonXMapPanel::follow() {
  constexpr float places[kStrongholds] = {0, 15, 50, 80, 100};  // of the strongholds on the road, in percent
  draw();
  const int before = std::exchange(seenNext_, nextPlace());
  if (seenNext_ == before) return;
  const int fought = std::min(seenNext_, kStrongholds);  // the last one when all have fallen
  map_.jumpTo(map_.nearestShowing(map_.city(fought), places[fought - 1]));
}

// The first stronghold that hasn't fallen, counted from 1. When all have, one more than there are.
int DungeonXMapPanel::nextPlace() const {
  return int(std::ranges::find_if_not(shown(), &LegionDungeonEventInfo::isCleared) - shown().begin()) + 1;
}

void DungeonXMapPanel::draw() {
  const auto& dungeon = proxy<DungeonXProxy>();
  Row chapter = ConfigDataManager::find(ConfigData::LegionCapterConfig, module<DungeonXModule>().chapter());
  setTitle(std::string(chapter.text("name")));

  const LegionDungeonState& state = dungeon.getAllDungeonData();
  Text& left = find("facts/countTxt");
  left.setText(std::to_string(state.curCount));
  left.setColor(state.curCount == 0 ? ColorUtils::wordRedColor : ColorUtils::wordGreenColor);
  setText("facts/mostTxt", "/" + std::to_string(state.totalCount));

  for (int place = 1; place <= kStrongholds; ++place) drawCity(shown()[size_t(place - 1)], place);
  const bool isFought = std::ranges::any_of(shown(), &LegionDungeonEventInfo::isOpen);
  map_.point(isFought ? &map_.city(nextPlace()) : nullptr);
}

void DungeonXMapPanel::drawCity(const LegionDungeonEventInfo& stronghold, int place) {
  Node& city = map_.city(place);
  Row row = rowOf(stronghold.id);
  bool isCleared = stronghold.isCleared();
  StageMap::write(city, row.text(isCleared ? "boxname" : "name"), isCleared ? 0 : row.num("icon"));

  // There is no fog before the furthest stronghold that the legion has ever taken. That stronghold itself lies in fog
  // until it can be fought for again.
  StageMap::setFog(city, stronghold.isLocked() && stronghold.id >= proxy<DungeonXProxy>().getMaxPassedID());

  const TapOptions darkens{.tint = true};
  if (isCleared) {
    offerOn(city, this, handler(this, &DungeonXMapPanel::boxOffer, stronghold.id), darkens);
  } else {
    onHarmlessTap(city, &DungeonXMapPanel::onStronghold, stronghold.id, darkens);
  }
  city.setTouchEnabled(!stronghold.isLocked());

  bool isFull = isCleared && stronghold.haveBox == 1;
  auto& parts = city.getOrAttach<Stronghold>();
  parts.targetIcon.setVisible(!isCleared);
  parts.progressBG.setVisible(stronghold.isOpen());
  parts.bar.setPercent(float(stronghold.curProgress) / 100);
  parts.chest.setVisible(isCleared && !isFull);
  NodeUtils::setGray(parts.chest, true);
  parts.glow.setPlaying(isFull);
}

void DungeonXMapPanel::onStronghold(int id) {
  if (const LegionDungeonEventInfo* now = proxy<DungeonXProxy>().find(id)) module().show<DungeonXCityInfoPanel>(*now);
}

std::optional<Offer> DungeonXMapPanel::boxOffer(int stronghold) {
  const LegionDungeonEventInfo* now = proxy<DungeonXProxy>().find(stronghold);
  if (!now || !now->isCleared()) return {};
  int price = priceOf(stronghold);
  return Offer{.key = {stronghold},
               .costs = {{GamePowerConfig::Resource, PlayerPowerDefine::POWER_contribute, price}},
               .content = price > 0 ? TextWords::get(3703, price) : std::string(),  // 是否消耗{}点同盟贡献开启宝箱？
               .onYes = handler(this, &DungeonXMapPanel::buyBox, stronghold),
               .whyNot = now->haveBox == 0 ? 3704 : 0};  // 此处已被攻克
}

void DungeonXMapPanel::buyBox(int stronghold) {
  if (proxy<LegionProxy>().getMineContribute() < priceOf(stronghold)) return say(3705);  // 同盟贡献不足
  proxy<DungeonXProxy>().openBox(stronghold);
}

// ---- a stronghold

DungeonXCityInfoPanel::DungeonXCityInfoPanel(const PanelPlace& place) : BasicPanel(place, "DungeonCityInfoPanel") {
  setTitle(TextWords::get(350005));  // 敌将信息
  info_.onGo = handler(this, &DungeonXCityInfoPanel::onGo);
  listen(AppEvent::PROXY_DUNGEONX_EVENT_UPDATE, &DungeonXCityInfoPanel::redrawOrClose);
}

// The whole legion wears the stronghold down while the player looks at it.
void DungeonXCityInfoPanel::redrawOrClose() {
  const LegionDungeonEventInfo* now = proxy<DungeonXProxy>().find(stronghold_.id);
  if (now && now->isOpen()) return setSubject(LegionDungeonEventInfo(*now));
  sayWhyNot(now);
  hide();
}

void DungeonXCityInfoPanel::setSubject(const LegionDungeonEventInfo& stronghold) {
  stronghold_ = stronghold;
  Row row = rowOf(stronghold.id);
  // Something for every fight, and more for the one in which the stronghold falls.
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

DungeonXCityPanel::DungeonXCityPanel(const PanelPlace& place) : BasicPanel(place, "DungeonCityPanel") {
  setTitleImg("budui");
  frame().setBgType(ModulePanelBgType::TEAM);
  listen(AppEvent::PROXY_DUNGEONX_EVENT_UPDATE, &DungeonXCityPanel::redrawOrClose);
}

static SortieTarget targetOf(const LegionDungeonEventInfo& stronghold) {
  TeamSlots left;  // stays empty if the server tells no numbers: then the stronghold is shown in full strength
  for (const auto& monster : stronghold.monsterInfos)
    if (monster.num > 0) left.push_back({monster.post, monster.id, monster.num});
  return {.battleType = BattleType::legion,
          .id = stronghold.id,
          .monsterGroup = rowOf(stronghold.id).num("monstergroup"),
          .posInfos = left,
          .force = stronghold.force,
          .isShowLost = false};  // a fight there costs no soldiers
}

void DungeonXCityPanel::setSubject(const LegionDungeonEventInfo& stronghold) {
  strongholdId_ = stronghold.id;
  sortie_.show(targetOf(stronghold));
  slideIn();
}

void DungeonXCityPanel::redrawOrClose() {
  const LegionDungeonEventInfo* now = proxy<DungeonXProxy>().find(strongholdId_);
  if (now && now->isOpen()) return sortie_.showEnemy(targetOf(*now));
  sayWhyNot(now);
  onClosePanelHandler();
}
