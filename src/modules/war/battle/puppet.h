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
struct BattleSlot;
class Effect;

// Shows a blow or a spell, which is removed when it is over.
void playBlow(Node& parent, const std::string& name, Vec2 at, float facing);

class Puppet : public Owner {
 public:
  Puppet(const BattlePuppet::Attr& attr, BattleSlot& slot, Battle& battle);
  ~Puppet();

  BattleConst::BattleCamp camp() const { return BattleConst::campOf(index_); }
  bool isAdviser() const { return BattleConst::isAdviser(index_); }
  int model() const { return model_; }
  // The row of FightShowConfig that the troop strikes with. These rows have the numbers of models, and a model that
  // stands in for another one strikes in its own way.
  int skill(int wanted) const { return standsIn_ ? model_ : wanted; }
  bool stands() const { return !models_.empty() && models_[0].state == Model::Alive; }
  Vec2 centre() const;  // on the map

  void setVisible(bool visible);
  void setHeroNameVisible(bool visible);

  // Both handlers are always called, `onHit` first: an animation that can't play, or that another one replaces, counts
  // as done.
  void play(std::string_view animation, const Handler<void()>& onDone, const Handler<void()>& onHit = {}) {
    animate(animation, false, onDone, onHit);
  }
  void loop(std::string_view animation) { animate(animation, true, {}, {}); }
  void birthMove(const Handler<void()>& onArrived);
  void playBirthBuffEffect();
  void changeZhenfa(int formation, float seconds, const Handler<void()>& onDone = {});
  void restoreZhenfa(float seconds, const Handler<void()>& onDone) { changeZhenfa(defaultZhenfa_, seconds, onDone); }

  // The troop takes a blow. `onDone` is called when it has reacted to it.
  void beHurt(const std::vector<BattleBlood>& bloods, int soldiersLeft, const HurtTiming& timing,
              const Handler<void()>& onDone);
  // A buff gives the troop health, or takes it if `gain` is below 0. Nobody waits for it.
  void addHealth(int64_t gain, int soldiersLeft);
  void updateBuffs(const std::vector<BattleBuff>& buffs);

  void characterColor(Color color);
  void playEffect(const std::string& name, float dx, float dy);

 private:
  struct Model {
    enum State : uint8_t { Alive, Doomed, Gone };
    Skeleton* figure;
    State state = Alive;
  };
  void choose(int model);
  void animate(std::string_view animation, bool loops, const Handler<void()>& onDone, const Handler<void()>& onHit);
  void addModels();
  void label(const BattlePuppet::Attr& attr);
  Vec2 placeOf(int formation, int eye) const;  // eye: the number of a figure's place in it, from 1
  void settle();                               // tells those who still wait for an animation
  void lose(HurtType type, int64_t damage, const HurtTiming& timing);  // a damage below 0 heals
  void countUp(HurtType type, int64_t damage, const HurtTiming& timing);
  void showNumber(HurtType type, const HurtNumber::Showing& showing);
  void fall(size_t from, const Handler<void()>& onAllGone);
  void hide();

  Battle& battle_;
  BattleSlot& place_;
  int index_, model_ = 0;
  bool standsIn_ = false;
  float facing_ = 1;
  int defaultZhenfa_ = 0, zhenfa_ = 0;
  int64_t fullHealth_, health_;
  std::vector<BattleBuff> birthBuffs_;
  std::vector<Model> models_;  // figures; the first one falls last
  Handler<void()> onDone_, onHit_, onAllGone_;
  std::map<HurtType, HurtNumber> numbers_;
  std::map<std::string, Effect*> buffEffects_;
};
