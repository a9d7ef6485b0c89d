#include "modules/war/battle/battle_panel.h"

#include "component/screen/texture_manager.h"
#include "component/widget/army/ui_war_book_fight.h"
#include "component/widget/ui_head_img.h"
#include "framework/config_data_manager.h"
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

bool isAgainstBoss(int type) { return type == BattleType::world_boss || type == BattleType::lord_boss; }

std::string groundOf(const BattleRecord& battle) {
  constexpr int first = 101, last = 105;  // folders in bg/battle
  int field = battle.bgIcon < first || battle.bgIcon > last ? first : battle.bgIcon;
  return "bg/battle/" + std::to_string(field) + "/bg.webp";
}

}  // namespace

BattlePanel::BattlePanel(const PanelPlace& place) : BasicPanel(place) {
  for (int camp : {Left, Right}) {
    for (int post : {1, 2, 3, 4, 5, 6, adviserPost}) {
      int index = camp * 10 + post;
      BattleSlot& slot = find("field/mapPanel/indexPanel" + std::to_string(index)).getOrAttach<BattleSlot>();
      slots_[index] = &slot;
      prepare(slot, index);
    }
  }

  headPanel_.setVisible(false);
  downPanel_.setVisible(false);

  onHarmlessTap(skipBtn_, &BattlePanel::onSkip);
  onHarmlessTap(accelerateBtn_, &BattlePanel::onAccelerate);
  onHarmlessTap(watchNameBtn_, &BattlePanel::onWatchName);
  exposeToGuide("skipBtn", skipBtn_);
}

void BattlePanel::prepare(BattleSlot& slot, int index) {
  constexpr int aboveTroops = 2000, frontZ = 960, advisersFrontZ = 1280;
  constexpr float numberScale = 0.75f;  // so that numbers of five digits fit on the screen

  slot.root.setScale(getScaleByY(slot.home.y));
  slot.root.setZ((isAdviser(index) ? advisersFrontZ : frontZ) - int(slot.home.y));
  slot.root.setVisible(false);
  if (isAdviser(index)) return;

  slot.numbers = &mapPanel_.add<Node>();
  slot.numbers->setPosition(slot.home + Vec2{12, 16});
  slot.numbers->setScale(slot.root.scale() * numberScale);
  slot.numbers->setZ(slot.root.z() + aboveTroops);
}

BattlePanel::Header BattlePanel::header(int camp) {
  auto path = [camp](const char* name) { return "headPanel/" + (name + std::to_string(camp)); };
  return {find(path("nameTxt")),        find(path("first")),       find(path("hpTxt")),       find(path("hpBar")),
          find(path("hpBar") + "_red"), find(path("headIconImg")), find(path("panelWarBook"))};
}

BattleSlot* BattlePanel::slot(int index) const {
  auto found = slots_.find(index);
  return found == slots_.end() ? nullptr : found->second;
}

// ---- a battle begins and ends

void BattlePanel::loadGround(const BattleReport& report) { TextureCache::preload(groundOf(report.battle), {}); }

void BattlePanel::begin(Battle& battle, const BattleReport& report) {
  const BattleRecord& record = report.battle;
  battle_ = &battle;
  isAgainstBoss_ = isAgainstBoss(record.type);
  TextureManager::updateImageViewFile(ground_, groundOf(record));
  ground_.cover(Screen::layoutSize());
  onUpdateRound(0);

  int64_t health[2] = {};
  for (const BattlePuppet& puppet : record.puppets) {
    int slot = puppet.attr.index;
    int64_t& sum = health[campOf(slot) - 1];
    bool isBossAgain = isAgainstBoss_ && slot == kBossSlot && sum != 0;  // he may be listed twice
    if (countsForHealth(slot) && !isBossAgain) sum += puppet.attr.hp;
  }

  // If the report leaves out the head of the player's side, it is the player's own.
  int ownHead = record.headIconL ? record.headIconL : proxy<RoleProxy>().getHeadId();
  showHeader(headers_[0], record.leftName, record.firstL, health[0]);
  showHeader(headers_[1], record.rightName, record.firstR, health[1]);
  showHead(headers_[0].head, ownHead, record.headIdL);
  showHead(headers_[1].head, record.headIconR, record.headIdR);
  setWarBook(record);
}

void BattlePanel::showHeader(Header& header, const std::string& name, int first, int64_t health) {
  header.name.setText(name);
  header.first.setText(std::to_string(first));
  header.fullHealth = header.health = health;
  header.trail.stopActions();
  drawHealth(header);
  header.trail.setPercent(header.bar.percent());
}

void BattlePanel::showHead(Node& place, int icon, Id playerId) {
  place.setVisible(icon != 0);
  UIHeadImg& head = UIHeadImg::on(place);
  head.updateData({.icon = icon, .playerId = playerId, .kind = HeadData::ANY});
  head.setHeadTransparency();  // without its plate and rim
}

void BattlePanel::showControls() {
  headPanel_.setVisible(true);
  downPanel_.setVisible(true);
  showsNames_ = false;
  watchNameBtn_.setText("显示武将");
  labelSpeed();
}

void BattlePanel::reset() {
  battle_ = nullptr;
  headPanel_.setVisible(false);
  downPanel_.setVisible(false);
  for (auto& [index, slot] : slots_) {
    slot->root.setVisible(false);
    slot->root.setPosition(slot->home);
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
  auto show = [](Node& place, const std::optional<WarBookFight>& book) {
    if (!book) return place.setVisible(false);
    int icon = ConfigDataManager::find(ConfigData::WarBookSequence, book->talentActivateId).num("firstIcon");
    UIWarBookFight::on(place).updateUI({.warBookFightId = book->warBookFightId,
                                        .skillLevel = {book->skillLevel1, book->skillLevel2},
                                        .sequenceIcon = icon,
                                        .isShowFirstAtkUI = true});
  };

  Row rule = ConfigDataManager::find(ConfigData::FightControlConfig, {{"fighttype", battle.type}});
  show(headers_[0].warBook, battle.warBookFightL);
  show(headers_[1].warBook, rule.num("formationShow") == 1 ? battle.warBookFightR : std::nullopt);
}

// ---- buttons

void BattlePanel::onSkip() {
  if (battle_) battle_->skip();
}

// The button for the speed says what the next tap does.
void BattlePanel::labelSpeed() { accelerateBtn_.setText(Scheduler::timeScale() > 1 ? "正常" : "X2"); }

void BattlePanel::onAccelerate() {
  if (!battle_ || battle_->isOver()) return;
  bool isFast = Scheduler::timeScale() > 1;
  proxy<BattleProxy>().setAaccelerate(!isFast);
  Scheduler::setTimeScale(isFast ? 1 : 2);
  labelSpeed();
}

void BattlePanel::onWatchName() {
  if (!battle_) return;
  showsNames_ = !showsNames_;
  watchNameBtn_.setText(showsNames_ ? "显示兵数" : "显示武将");
  for (auto& [slot, puppet] : battle_->puppets())
    if (!puppet->isAdviser()) puppet->setHeroNameVisible(showsNames_);
}
