#include "modules/war/battle/battle_panel.h"

#include "component/screen/texture_manager.h"
#include "component/widget/army/ui_war_book_fight.h"
#include "component/widget/ui_head_img.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/battle_type.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "modules/war/battle/battle.h"
#include "platform/core/scheduler.h"
#include "platform/scene/pictures.h"
#include "platform/scene/screen.h"

using namespace BattleConst;

namespace {

constexpr float kTrailTime = 1.5f;  // s
constexpr int kBossSlot = 25;

// Troops further away are smaller.
float getScaleByY(float y) { return 1.2f - 0.0006f * y; }

bool isBossFight(int type) { return type == BattleType::world_boss || type == BattleType::lord_boss; }

std::string groundOf(const BattleRecord& battle) {
  constexpr int firstFolder = 101, lastFolder = 105;  // in bg/battle
  const bool hasFolder = battle.bgIcon >= firstFolder && battle.bgIcon <= lastFolder;
  const int folder = hasFolder ? battle.bgIcon : firstFolder;
  return "bg/battle/" + std::to_string(folder) + "/bg.webp";
}

}  // namespace

BattlePanel::BattlePanel(const PanelPlace& place) : BasicPanel(place) {
  for (int camp : {Left, Right}) {
    for (int post : {1, 2, 3, 4, 5, 6, adviserPost}) {
      int slot = camp * 10 + post;
      BattlePlace& battlePlace = find("field/mapPanel/indexPanel" + std::to_string(slot)).getOrAttach<BattlePlace>();
      places_[slot] = &battlePlace;
      preparePlace(battlePlace, slot);
    }
  }

  headPanel_.setVisible(false);
  downPanel_.setVisible(false);

  onTap(skipBtn_, &BattlePanel::onSkip);
  onTap(accelerateBtn_, &BattlePanel::onAccelerate);
  onTap(watchNameBtn_, &BattlePanel::onSwitchNames);
  exposeToGuide("skipBtn", skipBtn_);
}

void BattlePanel::preparePlace(BattlePlace& place, int slot) {
  constexpr int aboveTroops = 2000, frontZ = 960, advisersFrontZ = 1280;
  constexpr float numberScale = 0.75f;  // so that numbers of five digits fit on the screen

  place.root.setScale(getScaleByY(place.home.y));
  place.root.setZ((isAdviserSlot(slot) ? advisersFrontZ : frontZ) - int(place.home.y));
  place.root.setVisible(false);
  if (isAdviserSlot(slot)) return;

  place.numbers = &mapPanel_.add<Node>();
  place.numbers->setPosition(place.home + Vec2{12, 16});
  place.numbers->setScale(place.root.scale() * numberScale);
  place.numbers->setZ(place.root.z() + aboveTroops);
}

BattlePanel::Header BattlePanel::findHeader(Camp camp) {
  auto path = [camp](const char* name) { return "headPanel/" + (name + std::to_string(camp)); };
  return {find(path("nameTxt")),        find(path("first")),       find(path("hpTxt")),       find(path("hpBar")),
          find(path("hpBar") + "_red"), find(path("headIconImg")), find(path("panelWarBook"))};
}

BattlePlace* BattlePanel::place(int slot) const { return lookUpOrEmpty(places_, slot); }

// ---- a battle begins and ends

void BattlePanel::loadGround(const BattleReport& report) { TextureCache::preload(groundOf(report.battle), {}); }

void BattlePanel::begin(Battle& battle, const BattleReport& report) {
  const BattleRecord& record = report.battle;
  battle_ = &battle;
  isAgainstBoss_ = isBossFight(record.type);
  TextureManager::updateImageViewFile(ground_, groundOf(record));
  ground_.cover(Screen::layoutSize());
  onUpdateRound(0);

  int64_t health[2] = {};  // of the left and the right camp
  for (const BattlePuppet& puppet : record.puppets) {
    int slot = puppet.attr.index;
    int64_t& campHealth = health[campOf(slot) - 1];
    bool isBossAgain = isAgainstBoss_ && slot == kBossSlot && campHealth != 0;  // he may be listed twice
    if (countsForHealth(slot) && !isBossAgain) campHealth += puppet.attr.hp;
  }

  // If the report names no head for the left side, that side is the player himself.
  int ownHead = record.headIconL ? record.headIconL : proxy<RoleProxy>().getHeadId();
  showHeader(headers_[0], record.leftName, record.firstL, health[0]);
  showHeader(headers_[1], record.rightName, record.firstR, health[1]);
  showPortrait(headers_[0].portrait, ownHead, record.headIdL);
  showPortrait(headers_[1].portrait, record.headIconR, record.headIdR);
  setWarBook(record);
}

void BattlePanel::showHeader(Header& header, const std::string& name, int firstAttack, int64_t health) {
  header.name.setText(name);
  header.firstAttack.setText(std::to_string(firstAttack));
  header.fullHealth = header.health = health;
  header.trail.stopActions();
  drawHealth(header);
  header.trail.setPercent(header.bar.percent());
}

void BattlePanel::showPortrait(Node& portrait, int icon, Id playerId) {
  portrait.setVisible(icon != 0);
  UIHeadImg& head = UIHeadImg::on(portrait);
  head.updateData({.icon = icon, .playerId = playerId, .kind = HeadData::ANY});
  head.setHeadTransparency();  // without its plate and rim
}

void BattlePanel::showControls() {
  headPanel_.setVisible(true);
  downPanel_.setVisible(true);
  showsNames_ = false;
  watchNameBtn_.setText("显示武将");
  labelSpeedButton();
}

void BattlePanel::reset() {
  battle_ = nullptr;
  headPanel_.setVisible(false);
  downPanel_.setVisible(false);
  for (auto& [slot, place] : places_) {
    place->root.setVisible(false);
    place->root.setPosition(place->home);
  }
}

// ---- health

bool BattlePanel::countsForHealth(int slot) const {
  return !isAgainstBoss_ || campOf(slot) == Left || slot == kBossSlot;
}

void BattlePanel::cutHpByCamp(int64_t damage, Camp camp) {
  Header& header = headers_[camp - 1];
  header.health -= damage;
  drawHealth(header);
  header.trail.runTo(header.bar.percent(), kTrailTime);
}

void BattlePanel::drawHealth(Header& header) {
  header.hp.setText(std::to_string(header.health));
  header.bar.setProgress(header.health, header.fullHealth);
}

void BattlePanel::setWarBook(const BattleRecord& battle) {
  auto showBook = [](Node& holder, const std::optional<WarBookFight>& book) {
    if (!book) return holder.setVisible(false);
    int icon = ConfigDataManager::find(ConfigData::WarBookSequence, book->talentActivateId).num("firstIcon");
    UIWarBookFight::on(holder).updateUI({.warBookFightId = book->warBookFightId,
                                         .skillLevel = {book->skillLevel1, book->skillLevel2},
                                         .sequenceIcon = icon,
                                         .isShowFirstAtkUI = true});
  };

  Row rule = ConfigDataManager::find(ConfigData::FightControlConfig, {{"fighttype", battle.type}});
  showBook(headers_[0].warBook, battle.warBookFightL);
  showBook(headers_[1].warBook, rule.num("formationShow") == 1 ? battle.warBookFightR : std::nullopt);
}

// ---- buttons

void BattlePanel::onSkip() {
  if (battle_) battle_->skip();
}

// The button for the speed names the speed that the next tap sets.
void BattlePanel::labelSpeedButton() { accelerateBtn_.setText(Scheduler::timeScale() > 1 ? "正常" : "X2"); }

void BattlePanel::onAccelerate() {
  if (!battle_ || battle_->isOver()) return;
  bool isFast = Scheduler::timeScale() > 1;
  proxy<BattleProxy>().setAaccelerate(!isFast);
  Scheduler::setTimeScale(isFast ? 1 : 2);
  labelSpeedButton();
}

void BattlePanel::onSwitchNames() {
  if (!battle_) return;
  showsNames_ = !showsNames_;
  watchNameBtn_.setText(showsNames_ ? "显示兵数" : "显示武将");
  for (auto& [slot, puppet] : battle_->puppets())
    if (!puppet->isAdviser()) puppet->setHeroNameVisible(showsNames_);
}
