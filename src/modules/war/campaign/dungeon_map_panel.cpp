#include "modules/war/campaign/dungeon_map_panel.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/player/ui_command.h"
#include "component/widget/ui_icon.h"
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

constexpr int kAttackTag = 32, kArmyZ = 999;

}  // namespace

DungeonMapPanel::DungeonMapPanel(const PanelPlace& place) : BasicPanel(place) {
  frame().setCloseMultiBtn();  // leads straight back to the city
  exposeToGuide("exitBtn", frame().getCloseBtn());
  onTap(find("facts/buyBtn"), &DungeonMapPanel::onBuy);
  award_.onStamped = handler(this, &DungeonMapPanel::liftFog);

  for (int i = 1; i <= int(boxNodes_.size()); ++i) {
    Box& box = boxNodes_[size_t(i - 1)];
    box.glow = &Effects::play("rgb-gk-xiang", box.root);
    box.glow->setPosition(box.btn.position());
    onHarmlessTap(box.btn, &DungeonMapPanel::onBox, i);
    exposeToGuide("boxBtn" + std::to_string(i), box.btn);
  }

  listen(AppEvent::PROXY_DUNGEON_GET_INFOS, &DungeonMapPanel::onInfo);
  listen(AppEvent::PROXY_DUNGEON_GET_BOXREWARD, &DungeonMapPanel::showBoxes);
  listen(AppEvent::PROXY_DUNGEON_RESET_DATA, &DungeonMapPanel::showCount);
  listen(AppEvent::PROXY_DUNGEON_BUY_TIMES, &DungeonMapPanel::onTimes);
  listen(AppEvent::PROXY_DUNGEON_FIRST_PASS, &DungeonMapPanel::onFirstPass);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &DungeonMapPanel::onRole);
  listen(AppEvent::PROXY_TILI_UPDATE, &DungeonMapPanel::showCount);
}

float DungeonMapPanel::percentFor(int place) const {
  constexpr float percents[CITIES] = {1, 1, 2, 22, 24, 44, 44, 48, 75, 78, 100, 100};
  return map_.nearestShowing(map_.city(std::clamp(place, 1, CITIES)), nth(percents, place));
}

// ---- the stages

void DungeonMapPanel::onShowHandler() {
  if (!campaign().known()) proxy<DungeonProxy>().askDungeon(campaign().target().id);
  showDungeon();
}

void DungeonMapPanel::showDungeon() {
  award_.end();
  Row dungeon = campaign().dungeon();
  bool isChapter = campaign().target().isChapter();
  setTitle(std::string(dungeon.text("name")));
  setText("facts/kindTxt", TextWords::get(isChapter ? 200103 : 200104));  // 体力 / 次数
  map_.setGround(std::max(1, dungeon.num("bgicon")));
  map_.point(nullptr);
  for (int place = 1; place <= CITIES; ++place) map_.city(place).setVisible(false);

  showCount();
  const DungeonDetailInfo* info = campaign().known();
  find("strip")->setVisible(info);
  find<Effect>("awaited").load(info ? "" : "shared/awaited");
  if (!info) return setText("facts/progressTxt", "");

  openStages_ = std::min(int(info->eventInfo.size()), CITIES);
  int justWon = award_.find(*info, openStages_);  // its stars have yet to be shown, and the next stage opens after them
  int won = 0;
  for (int place = 1; place <= openStages_; ++place) {
    const auto& [id, star] = info->eventInfo[size_t(place - 1)];
    won += star > 0;
    drawCity({ConfigDataManager::find(stages(), id), star}, place, justWon == 0 || place <= justWon);
  }
  for (Row stage : ConfigDataManager::filter(stages(), {{"chapter", info->dungeoId}}))
    if (int place = stage.num("sort"); place > openStages_) drawCity({stage}, place, false);
  setText("facts/progressTxt", std::to_string(won) + "/" + std::to_string(CITIES));

  if (justWon == 0) showNext(openStages_);
  map_.jumpTo(percentFor(justWon ? justWon : openStages_));
  showBoxes();
  if (justWon != 0) award_.begin();  // its stars fly from where the town lies now
}

// The server also tells of dungeons that are not on the screen. An award that is being shown goes on.
void DungeonMapPanel::onInfo(const DungeonDetailInfo& info) {
  if (info.dungeoId != campaign().target().id) return;
  if (!award_.isPlaying(campaign().target().id)) return showDungeon();
  showCount();
  showBoxes();
}

void DungeonMapPanel::drawCity(const CampaignStage& stage, int place, bool isOpen) {
  if (!stage.row || place < 1 || place > CITIES) return;
  Node& city = map_.city(place);

  city.setVisible(true);
  StageMap::write(city, stage.row.text("name"), stage.row.num("icon"));
  StageMap::setFog(city, !isOpen);
  city.find("stars")->setVisible(stage.star > 0);
  ComponentUtils::renderStar(city.find("stars"), stage.star, DungeonDetailInfo::STARS);
  drawDrop(city, stage);

  onHarmlessTap(city, &DungeonMapPanel::onCity, stage, {.tint = true});
  city.setTouchEnabled(isOpen);

  std::string name = "city" + std::to_string(place);
  if (isOpen) {
    exposeToGuide(name, city);
  } else {
    hideFromGuide(name);
  }
}

// Shows what a stage brings: something special the first time.
void DungeonMapPanel::drawDrop(Node& city, const CampaignStage& stage) {
  bool isFirst = stage.star == 0 && campaign().target().isChapter() && stage.row.has("firstDropID");
  const auto& item = stage.row.cells<int>(isFirst ? "firstDropID" : "regularDropID");  // kind, id, number
  Node& drop = city.find("drop");
  drop.setVisible(item.size() == 3);
  city.setZ(drop.isVisible() ? 1 : 0);  // the drop's name may reach into a neighbour's fog
  if (!drop.isVisible()) return;

  UIIcon& icon = UIIcon::on(drop.find("icon"));
  icon.updateData({item[0], item[1], item[2]});
  icon.writeName(drop.find("nameTxt"));
}

void DungeonMapPanel::showNext(int place) {
  const DungeonDetailInfo* info = campaign().known();
  bool isKnown = info && place >= 1 && place <= int(info->eventInfo.size());
  bool isNext = isKnown && info->eventInfo[size_t(place - 1)].star == 0;
  map_.point(isNext && !GameUi::current().isStartGuide() ? &map_.city(place) : nullptr);
}

// Called when the stars that were won are on the map: the next stage can be fought for.
void DungeonMapPanel::liftFog() {
  Node& next = map_.city(openStages_);
  StageMap::setFog(next, false);
  next.setTouchEnabled(true);
  exposeToGuide("city" + std::to_string(openStages_), next);
  showNext(openStages_);
  if (isOpen()) map_.scrollTo(percentFor(openStages_));
}

void DungeonMapPanel::leave() {
  endShows();
  map_.leave();
}

void DungeonMapPanel::endShows() {
  award_.end();
  map_.getPanelRoot().stopActions(kAttackTag);
  if (std::exchange(isAttacking_, false)) GameUi::current().setMask(false);
}

// ---- energy and challenges

void DungeonMapPanel::showCount() {
  const auto& dungeons = proxy<DungeonProxy>();
  setText("facts/countTxt",
          fmt::format("{}/{}", dungeons.getTimes(campaign().target()), dungeons.getMostTimes(campaign().target())));
}

// The first guide shows no marker. It ends with a gift, which changes the role: from then on the marker shows the way.
void DungeonMapPanel::onRole() {
  showCount();
  if (!award_.isWaiting() && !map_.isPointing()) showNext(openStages_);
}

void DungeonMapPanel::onBuy() {
  if (campaign().target().isChapter()) {
    UICommand::showWaysToMore(CommandKind::ENERGY);
  } else {
    proxy<DungeonProxy>().askTimesPrice(campaign().target().id);
  }
}

void DungeonMapPanel::onTimes(const ChallengeTimesAnswer& answer) {
  if (!answer.isGranted() || module().getPanel<DungeonCityPanel>().isOpen()) return;  // the team's panel has asked
  if (answer.dungeoId != campaign().target().id) return;  // the player has gone on to another one
  if (answer.type == ChallengeTimes::ASK) return UITeamDetailPanel::askToBuyTimes(*this, answer.dungeoId);
  showCount();
  say(Words::bought);
}

// ---- star boxes

void DungeonMapPanel::showBoxes() {
  constexpr const char* pictures[] = {"images/newGui1/Icon_chest3.png", "images/newGui1/Icon_chest1.png",
                                      "images/newGui1/Icon_chest2.png"};  // by StarBox::State
  const DungeonDetailInfo* info = campaign().known();
  int mostStars = 1;

  for (const StarBox& box : campaign().boxes()) {
    Box& shown = boxNodes_[size_t(box.number - 1)];
    mostStars = std::max(mostStars, box.needed);
    shown.root.setVisible(box.needed > 0);
    shown.root.find<Text>("numTxt").setText(std::to_string(box.needed));
    TextureManager::updateButtonNormal(shown.btn, pictures[box.state]);
    shown.btn.setOpacity(box.state == StarBox::FULL ? 0 : 255);  // the glow shows the chest itself
    shown.glow->setPlaying(box.state == StarBox::FULL);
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
  const bool hasInfo = !isChapter || stage.row.num("showwinds") != 0;  // all adventures have it
  if (!hasInfo || (isChapter && tap.guide)) {
    module<DungeonModule>().openSortie(stage);
    if (tap.guide) module().getPanel<DungeonCityPanel>().fillBest();
  } else {
    module().show<DungeonCityInfoPanel>(stage);
  }
}

// No finger may disturb the attack. The battle that covers it takes the mask away.
void DungeonMapPanel::attack(const Handler<void()>& start) {
  isAttacking_ = true;
  GameUi::current().setMask(true);
  Node& city = map_.city(tappedPlace_);
  const bool isWon = city.find("stars")->isVisible();
  if (isWon) return start();  // armies only run up before the first victory

  const std::vector<Value> usual{"rgb-guanka-youshang", 0, 0, 1};  // effect, x, y, direction
  auto look = ConfigDataManager::find(ConfigData::DungeonAttackConfig, {{"cityID", tappedPlace_}}).cells<Value>("name");
  for (size_t i = look.size(); i < usual.size(); ++i) look.push_back(usual[i]);
  Effect& army = Effects::play(look[0].text(), city, {.once = true});
  army.setPosition(float(look[1].num()), float(look[2].num()));
  army.setScale(look[3].num() < 0 ? -1 : 1, 1);
  army.setZ(kArmyZ);
  map_.getPanelRoot().run(act::after(1.6f, start), kAttackTag);
}

// Called the first time that a chapter is won to its end.
void DungeonMapPanel::onFirstPass(const ResultAnswer& push) {
  if (push.rs != 0) return;
  EffectQueueManager::addEffect(EffectQueueType::MessageBox, handler(this, &DungeonMapPanel::askForNextChapter));
}

void DungeonMapPanel::askForNextChapter(const EffectTurn& turn) {
  if (!isOpen()) return;  // the player has left the campaign meanwhile; the turn ends by itself
  // 本章已通关！是否前往下一章？
  GameUi::current().showMessageBox(
      {.content = TextWords::get(200107), .onOk = handler(this, &DungeonMapPanel::toHub), .turn = turn});
}

void DungeonMapPanel::toHub() {
  GameUi::current().openModule(Modules::RegionModule);
  module().hideSelf();  // behind the clouds that bring the hub
}
