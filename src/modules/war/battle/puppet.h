// A troop on the battlefield: several figures of one model that act together, or an adviser alone.
#pragma once
#include <array>
#include <map>
#include <memory>
#include <vector>

#include "game/proxy/war/battle_report.h"
#include "modules/war/battle/battle_const.h"
#include "modules/war/battle/fight_show.h"
#include "modules/war/battle/hurt_number.h"

class Battle;
class Skeleton;
struct BattlePlace;
class Effect;

// Plays the effect of a blow or a spell once.
void playBlow(Node& parent, const std::string& name, Vec2 at, float facing);

class Puppet : public Owner {
 public:
  Puppet(const BattlePuppet::Attr& attr, BattlePlace& place, Battle& battle);
  ~Puppet();

  BattleConst::BattleCamp camp() const { return BattleConst::campOf(slot_); }
  bool isAdviser() const { return BattleConst::isAdviserSlot(slot_); }
  int model() const { return model_; }
  // The row of FightShowConfig that shows the troop's strike. The rows have the numbers of models, and a model that
  // stands in for another one strikes in its own way.
  int shownSkill(int skillId) const { return isSubstitute_ ? model_ : skillId; }
  bool isStanding() const { return !figures_.empty() && figures_[0].state == Figure::Alive; }
  Vec2 centre() const;  // on the map

  void setVisible(bool visible);
  void setHeroNameVisible(bool visible);  // false: the number of soldiers is shown in place of the hero's name

  // Both handlers are always called, `onHit` first: an animation that can't play, or that is replaced by another one,
  // counts as done.
  void play(std::string_view animation, const Handler<void()>& onDone, const Handler<void()>& onHit = {}) {
    animate(animation, false, onDone, onHit);
  }
  void loop(std::string_view animation) { animate(animation, true, {}, {}); }
  void birthMove(const Handler<void()>& onArrived);  // marches in
  void playBirthBuffEffect();                        // shows the buffs that the troop brings with it
  // The figures take their places in another formation.
  void changeZhenfa(int formation, float seconds, const Handler<void()>& onDone = {});
  void restoreZhenfa(float seconds, const Handler<void()>& onDone) { changeZhenfa(defaultFormation_, seconds, onDone); }

  // The troop takes a blow. `onDone` is called when it has reacted to it.
  void beHurt(const std::vector<BattleBlood>& bloods, int soldiersLeft, const HurtTiming& timing,
              const Handler<void()>& onDone);
  // A buff gives the troop health, or takes it if `change` is below 0. Nobody waits for it.
  void changeHealth(int64_t change, int soldiersLeft);
  void updateBuffs(const std::vector<BattleBuff>& buffs);

  void characterColor(Color color);  // the figures flash in it
  void playEffect(const std::string& name, float dx, float dy);

 private:
  struct Figure {
    enum State : uint8_t { Alive, Falling, Gone };
    Skeleton* skeleton;
    State state = Alive;
  };
  void chooseModel(int wanted);
  void animate(std::string_view animation, bool loops, const Handler<void()>& onDone, const Handler<void()>& onHit);
  void addFigures();
  void showLabels(const BattlePuppet::Attr& attr);
  Vec2 figurePosition(int formation, int number) const;  // number: the figure's in the formation, from 1
  void finishAnimation();                                // calls the handlers that still wait for it
  void takeDamage(HurtType type, int64_t damage, const HurtTiming& timing);  // a damage below 0 heals
  void countUpDamage(HurtType type, int64_t damage, const HurtTiming& timing);
  void showNumber(HurtType type, const HurtNumber::Showing& showing);
  void makeFiguresFall(size_t standing, const Handler<void()>& onAllGone);  // all but the first `standing` ones
  void leaveField();

  Battle& battle_;
  BattlePlace& place_;
  int slot_, model_ = 0;
  bool isSubstitute_ = false;  // the model stands in for another one, which has no files
  float facing_ = 1;
  int defaultFormation_ = 0, formation_ = 0;  // each a `type` of ZhenfaConfig
  int64_t fullHealth_, health_;
  std::vector<BattleBuff> birthBuffs_;
  std::vector<Figure> figures_;                 // the first one falls last
  Handler<void()> onDone_, onHit_, onAllGone_;  // empty once they have been called
  std::map<HurtType, HurtNumber> numbers_;
  std::map<std::string, Effect*> buffEffects_;
};
