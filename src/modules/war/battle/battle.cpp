#include "modules/war/battle/battle.h"

#include "component/screen/effects.h"
#include "component/screen/game_layer.h"
#include "component/screen/node_utils.h"
#include "framework/look_up.h"
#include "game/audio_manager.h"
#include "game/proxy/war/battle_proxy.h"
#include "modules/war/battle/round_play.h"
#include "platform/core/log.h"
#include "platform/core/scheduler.h"
#include "platform/scene/action.h"
#include "platform/scene/particles.h"
#include "platform/scene/pictures.h"

using namespace BattleConst;

Battle::Battle(BattlePanel& field, std::shared_ptr<const BattleReport> report, const Handler<void()>& onOver)
    : field_(field), report_(std::move(report)), onOver_(onOver) {
  field_.begin(*this, *report_);
  Node& root = field_.getPanelRoot();
  sparks_ = &root.add<Particles>("huohua");
  sparks_->setPosition(root.middle());
}

Battle::~Battle() {
  Scheduler::setTimeScale(1);
  round_.reset();
  puppets_.clear();
  field_.map().stopActions();
  field_.reset();
  sparks_->removeFromParent();
}

Puppet* Battle::puppet(int slot) const { return lookUpOrEmpty(puppets_, slot).get(); }

void Battle::after(float seconds, const Handler<void()>& call) { field_.map().run(act::after(seconds, call)); }

void Battle::shake() {
  if (isShaking_) return;
  isShaking_ = true;
  NodeUtils::shark(GameLayer::current().getLayer(ModuleLayer::UI_TOP_LAYER),
                   handler(this, [this] { isShaking_ = false; }));
}

// Against a boss, the health of the right camp is the boss's alone: what other troops there lose doesn't count.
void Battle::cutCampHealth(int slot, int64_t damage) {
  if (field_.countsForHealth(slot)) field_.cutHpByCamp(damage, campOf(slot));
}

// ---- the way to the first round

void Battle::start() {
  if (!report_->isWatched()) return end();
  constexpr double highSpeed = 1.6;  // at first; the button below the field switches between 1 and 2
  Scheduler::setTimeScale(proxy<BattleProxy>().isAaccelerate() ? highSpeed : 1);
  addNextTroop();
}

// Puts one troop on the field each frame, so that no frame takes long. With each troop, it loads one of the pictures
// that the first blows need.
void Battle::addNextTroop() {
  static constexpr const char* pictures[] = {"ui/images/fonts/num_attack_2", "ui/images/fonts/num_attack_1",
                                             "images/battle/bg_eff",         "images/battle/bao_eff",
                                             "images/battle/ji_eff",         "images/battle/kz_eff",
                                             "images/battle/image19",        "ui/images/fonts/num_attack_3"};
  const auto& troops = report_->battle.puppets;
  if (nextTroop_ >= troops.size()) return showOpening();
  if (nextTroop_ < std::size(pictures)) Pictures::find(pictures[nextTroop_]);

  const BattlePuppet::Attr& attr = troops[nextTroop_].attr;
  ++nextTroop_;
  BattlePlace* place = field_.place(attr.index);
  if (attr.num == 0 || !place) {
    logger::error("出现数量为0的佣兵数据···attr：index={}、name={}、num={}", attr.index, attr.name, attr.num);
  } else {
    puppets_[attr.index] = std::make_unique<Puppet>(attr, *place, *this);
    FightShow::prepare(puppets_[attr.index]->model());
  }

  after(0.003f, handler(this, &Battle::addNextTroop));
}

void Battle::showOpening() {
  Node& root = field_.getPanelRoot();
  // A player who skips his fights comes here only to see one again. Such a replay begins without the sign of the duel.
  const bool skipsFights = report_->saveTraffic == 1;
  if (!skipsFights)
    Effects::play("rgb-duijue", root, {.once = true}).setPosition(root.width() / 2 + 20, root.height() / 2 + 45);
  field_.showControls();
  AudioManager::playEffect("battle_start");
  AudioManager::playDungeonMusic();
  after(0.06f, handler(this, &Battle::marchIn));
}

void Battle::marchIn() {
  marchingTroops_ = puppets_.size() + 1;  // one more, which is taken off when all have set out
  for (auto& [slot, puppet] : puppets_) puppet->birthMove(handler(this, &Battle::onArrived));
  onArrived();
}

void Battle::onArrived() {
  --marchingTroops_;
  if (marchingTroops_ == 0) after(0.33f, handler(this, &Battle::showOpeningBuffs));
}

void Battle::showOpeningBuffs() {
  for (auto& [slot, puppet] : puppets_) puppet->playBirthBuffEffect();
  after(1, handler(this, &Battle::standReady));
}

void Battle::standReady() {
  for (auto& [slot, puppet] : puppets_) puppet->loop("wait");
  after(0.3f, handler(this, &Battle::startRound));
}

// ---- rounds and the end

void Battle::startRound() {
  if (isOver_) return;
  const auto& rounds = report_->battle.rounds;
  if (nextRound_ >= rounds.size()) return playLosersFall();
  const BattleRound& round = rounds[nextRound_];
  ++nextRound_;
  round_ = std::make_unique<RoundPlay>(round, *this);
  field_.onUpdateRound(int(nextRound_));
  round_->start();
}

void Battle::playLosersFall() {
  BattleCamp loser = report_->rc == BattleReport::LEFT_WON ? Right : Left;
  Puppet* adviser = report_->hasResult() ? puppet(adviserSlot(loser)) : nullptr;
  if (!adviser) return end();
  adviser->play("die", handler(this, [this, adviser] {
                  adviser->setVisible(false);
                  end();
                }));
}

void Battle::end() {
  if (isOver_) return;
  isOver_ = true;
  Scheduler::setTimeScale(1);
  field_.hideButtons();
  onOver_();
}
