#include "modules/war/campaign/dungeon_map_panel.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/player/ui_command.h"
#include "component/widget/ui_icon.h"
#include "framework/app_event.h"
#include "framework/config_data_manager.h"
#include "framework/nth.h"
#include "framework/value.h"
#include "game/effect_queue_manager.h"
#include "game/modules/war.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/team_detail_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/war/campaign/stage_panels.h"
#include "platform/scene/action.h"

namespace {

constexpr int kAttackTag = 32;  // marks the attack's action on the map, so that it can be stopped
constexpr int kArmyZ = 999;

}  // namespace

DungeonMapPanel::DungeonMapPanel(const PanelPlace& place) : BasicPanel(place) {
  frame().setCloseMultiBtn();  // leads straight back to the city
  exposeToGuide("exitBtn", frame().getCloseBtn());
  onGuardedTap(find("facts/buyBtn"), &DungeonMapPanel::onBuy);
  award_.onStamped = handler(this, &DungeonMapPanel::liftFog);

  for (int i = 1; i <= int(boxes_.size()); ++i) {
    Box& box = boxes_[size_t(i - 1)];
    box.glow = &Effects::play("rgb-gk-xiang", box.root);
    box.glow->setPosition(box.btn.position());
    onTap(box.btn, &DungeonMapPanel::onBox, i);
    exposeToGuide("boxBtn" + std::to_string(i), box.btn);
  }

  listen(AppEvent::PROXY_DUNGEON_GET_INFOS, &DungeonMapPanel::onDetails);
  listen(AppEvent::PROXY_DUNGEON_GET_BOXREWARD, &DungeonMapPanel::showBoxes);
  listen(AppEvent::PROXY_DUNGEON_RESET_DATA, &DungeonMapPanel::showEnergyOrTries);
  listen(AppEvent::PROXY_DUNGEON_BUY_TIMES, &DungeonMapPanel::onTriesAnswer);
  listen(AppEvent::PROXY_DUNGEON_FIRST_PASS, &DungeonMapPanel::onFirstPass);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &DungeonMapPanel::onRoleChanged);
  listen(AppEvent::PROXY_TILI_UPDATE, &DungeonMapPanel::showEnergyOrTries);
  listen(AppEvent::MODULE_OPEN_EVENT, &DungeonMapPanel::onModuleOpened);
  listen(AppEvent::PROXY_BATTLE_REFUSED, &DungeonMapPanel::endAttack);
  listen(AppEvent::NET_FAIL_CONNECT, &DungeonMapPanel::endAttack);
}

float DungeonMapPanel::roadPercent(int place) const {
  constexpr float percents[CITIES] = {1, 1, 2, 22, 24, 44, 44, 48, 75, 78, 100, 100};
  return map_.nearestPercentShowing(map_.city(std::clamp(place, 1, CITIES)), nth(percents, place));
}

// ---- the stages

void DungeonMapPanel::onShowHandler() {
  if (!campaign().details()) proxy<DungeonProxy>().askDungeon(campaign().target().id);
  showDungeon();
}

void DungeonMapPanel::showDungeon() {
  award_.end();
  Row dungeon = campaign().dungeon();
  bool isChapter = campaign().target().isChapter();
  setTitle(std::string(dungeon.text("name")));
  setText("facts/kindTxt", TextWords::get(isChapter ? 200103 : 200104));  // 体力 / 次数
  map_.setGround(campaign().ground());
  map_.pointAt(nullptr);
  for (int place = 1; place <= CITIES; ++place) map_.city(place).setVisible(false);

  showEnergyOrTries();
  const DungeonDetailInfo* info = campaign().details();
  find("strip")->setVisible(info);
  find<Effect>("awaited").load(info ? "" : "shared/awaited");
  if (!info) return setText("facts/progressTxt", "");

  openStages_ = std::min(int(info->eventInfo.size()), CITIES);
  // The place of the stage whose stars have yet to be shown, or 0. The next stage opens after them.
  const int justWon = award_.findNewVictory(*info, openStages_);
  int wonStages = 0;
  for (int place = 1; place <= openStages_; ++place) {
    const auto& [id, star] = info->eventInfo[size_t(place - 1)];
    if (star > 0) ++wonStages;
    const bool isOpen = justWon == 0 || place <= justWon;
    drawCity({ConfigDataManager::find(stageTable(), id), star}, place, isOpen);
  }
  for (Row stage : ConfigDataManager::filter(stageTable(), {{"chapter", info->dungeoId}})) {
    const int place = stage.num("sort");
    if (place > openStages_) drawCity({stage}, place, false);
  }
  setText("facts/progressTxt", std::to_string(wonStages) + "/" + std::to_string(CITIES));

  if (justWon == 0) pointAtNext(openStages_);
  map_.jumpTo(roadPercent(justWon ? justWon : openStages_));
  showBoxes();
  if (justWon != 0) award_.playInTurn();  // after the jump, as the stars fly from where the city lies on the screen
}

// The server also sends details of dungeons that are not on the screen. An award that is being shown goes on.
void DungeonMapPanel::onDetails(const DungeonDetailInfo& info) {
  if (info.dungeoId != campaign().target().id) return;
  if (!award_.isPlaying(campaign().target().id)) return showDungeon();
  showEnergyOrTries();
  showBoxes();
}

void DungeonMapPanel::drawCity(const CampaignStage& stage, int place, bool isOpen) {
  if (!stage.row || place < 1 || place > CITIES) return;
  Node& city = map_.city(place);

  city.setVisible(true);
  StageMap::showName(city, stage.row.text("name"), stage.row.num("icon"));
  StageMap::setFog(city, !isOpen);
  city.find("stars")->setVisible(stage.star > 0);
  ComponentUtils::renderStar(city.find("stars"), stage.star, DungeonDetailInfo::STARS);
  drawDrop(city, stage);

  onTap(city, &DungeonMapPanel::onCity, stage, {.tint = true});
  city.setTouchEnabled(isOpen);

  std::string name = "city" + std::to_string(place);
  if (isOpen) {
    exposeToGuide(name, city);
  } else {
    hideFromGuide(name);
  }
}

// Shows what a victory brings. In a chapter, the first one may bring something special.
void DungeonMapPanel::drawDrop(Node& city, const CampaignStage& stage) {
  bool hasFirstDrop = stage.star == 0 && campaign().target().isChapter() && stage.row.has("firstDropID");
  const auto& item = stage.row.cells<int>(hasFirstDrop ? "firstDropID" : "regularDropID");  // kind, id, number
  Node& drop = city.find("drop");
  drop.setVisible(item.size() == 3);
  city.setZ(drop.isVisible() ? 1 : 0);  // the drop's name may reach into a neighbour's fog
  if (!drop.isVisible()) return;

  UIIcon::on(drop.find("icon")).updateWithName({item[0], item[1], item[2]}, drop.find("nameTxt"));
}

void DungeonMapPanel::pointAtNext(int place) {
  const DungeonDetailInfo* info = campaign().details();
  bool isKnown = info && place >= 1 && place <= int(info->eventInfo.size());
  bool isNext = isKnown && info->eventInfo[size_t(place - 1)].star == 0;
  bool isPointedAt = isNext && !GameUi::current().isStartGuide();
  map_.pointAt(isPointedAt ? &map_.city(place) : nullptr);
}

// Called when the stars that were won are on the map: the next stage can be fought for.
void DungeonMapPanel::liftFog() {
  Node& next = map_.city(openStages_);
  StageMap::setFog(next, false);
  next.setTouchEnabled(true);
  exposeToGuide("city" + std::to_string(openStages_), next);
  pointAtNext(openStages_);
  if (isOpen()) map_.scrollTo(roadPercent(openStages_));
}

void DungeonMapPanel::leave() {
  endAnimations();
  map_.forgetPosition();
}

void DungeonMapPanel::endAnimations() {
  award_.end();
  map_.getPanelRoot().stopActions(kAttackTag);
  endAttack();
}

// ---- energy and challenges

void DungeonMapPanel::showEnergyOrTries() {
  const auto& dungeons = proxy<DungeonProxy>();
  const DungeonTarget& target = campaign().target();
  setText("facts/countTxt", fmt::format("{}/{}", dungeons.getTimes(target), dungeons.getMaxTimes(target)));
}

// Under the first guide, no marker points at the next stage. The guide ends with a gift, which changes the role: from
// then on the marker is shown.
void DungeonMapPanel::onRoleChanged() {
  showEnergyOrTries();
  if (!award_.hasAward() && !map_.isPointing()) pointAtNext(openStages_);
}

void DungeonMapPanel::onBuy() {
  if (campaign().target().isChapter()) {
    UICommand::showWaysToMore(CommandKind::ENERGY);
  } else {
    proxy<DungeonProxy>().askTimesPrice(campaign().target().id);
  }
}

void DungeonMapPanel::onTriesAnswer(const ChallengeTimesAnswer& answer) {
  if (!answer.isGranted() || module().isShown<DungeonCityPanel>()) return;  // that panel has asked
  if (answer.dungeoId != campaign().target().id) return;                    // the player has gone on to another one
  if (answer.type == ChallengeTimes::ASK) return UITeamDetailPanel::askToBuyTimes(*this, answer.dungeoId);
  showEnergyOrTries();
  say(Words::bought);
}

// ---- star boxes

void DungeonMapPanel::showBoxes() {
  constexpr const char* pictures[] = {"images/newGui1/Icon_chest3.png", "images/newGui1/Icon_chest1.png",
                                      "images/newGui1/Icon_chest2.png"};  // by StarBox::State
  const DungeonDetailInfo* info = campaign().details();
  int mostStars = 1;

  for (const StarBox& starBox : campaign().starBoxes()) {
    Box& box = boxes_[size_t(starBox.number - 1)];
    mostStars = std::max(mostStars, starBox.neededStars);
    box.root.setVisible(starBox.neededStars > 0);
    box.root.find<Text>("numTxt").setText(std::to_string(starBox.neededStars));
    TextureManager::updateButtonNormal(box.btn, pictures[starBox.state]);
    box.btn.setOpacity(starBox.state == StarBox::FULL ? 0 : 255);  // the glow shows the chest itself
    box.glow->setPlaying(starBox.state == StarBox::FULL);
  }

  int stars = info ? info->star : 0;
  setText("strip/starTxt", std::to_string(stars) + "/" + std::to_string(mostStars));
  find<ProgressBar>("strip/barBg/bar").setProgress(stars, mostStars);
}

void DungeonMapPanel::onBox(int number) { module().show<DungeonRewardPanel>(number); }

// ---- into the fight

void DungeonMapPanel::onCity(CampaignStage stage, const Tap& tap) {
  award_.end();
  tappedPlace_ = stage.row.num("sort");
  const bool isChapter = campaign().target().isChapter();
  // What a stage brings is shown first, unless the guide taps in a chapter. All stages of adventures show it.
  const bool hasInfo = !isChapter || stage.row.num("showwinds") != 0;
  const bool isGuideInChapter = isChapter && tap.guide;
  if (!hasInfo || isGuideInChapter) {
    module<DungeonModule>().openSortie(stage);
    if (tap.guide) module().getPanel<DungeonCityPanel>().fillBest();
  } else {
    module().show<DungeonCityInfoPanel>(stage);
  }
}

void DungeonMapPanel::playAttack(const Handler<void()>& onArrived) {
  attackMask_.set(true);
  Node& city = map_.city(tappedPlace_);
  const bool isWon = city.find("stars")->isVisible();
  if (isWon) return onArrived();  // armies are only seen running up before the first victory

  const std::vector<Value> usual{"rgb-guanka-youshang", 0, 0, 1};  // effect, x, y, direction
  Row row = ConfigDataManager::find(ConfigData::DungeonAttackConfig, {{"cityID", tappedPlace_}});
  auto look = row.cells<Value>("name");
  for (size_t i = look.size(); i < usual.size(); ++i) look.push_back(usual[i]);  // what the table leaves out
  Effect& army = Effects::play(look[0].text(), city, {.once = true});
  army.setPosition(float(look[1].num()), float(look[2].num()));
  army.setScale(look[3].num() < 0 ? -1 : 1, 1);
  army.setZ(kArmyZ);
  map_.getPanelRoot().run(act::after(1.6f, onArrived), kAttackTag);
}

// The guide's overlay opens, too, while the army runs up.
void DungeonMapPanel::onModuleOpened(const std::string& opened) {
  if (opened == Modules::BattleModule.name) endAttack();
}

// Called when a chapter's last stage is won for the first time.
void DungeonMapPanel::onFirstPass(const ResultAnswer& push) {
  if (push.rs != 0) return;
  EffectQueueManager::addEffect(EffectQueueType::MessageBox, handler(this, &DungeonMapPanel::askForNextChapter));
}

void DungeonMapPanel::askForNextChapter(const EffectTurn& turn) {
  if (!isOpen()) return;  // the player has left the campaign meanwhile; the turn ends by itself
  // 本章已通关！是否前往下一章？
  GameUi::current().showMessageBox(
      {.content = TextWords::get(200107), .onOk = handler(this, &DungeonMapPanel::openHub), .effectTurn = turn});
}

void DungeonMapPanel::openHub() {
  GameUi::current().openModule(Modules::RegionModule);
  module().hideSelf();  // behind the clouds that bring the hub
}
