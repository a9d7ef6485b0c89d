#include "modules/war/battle/puppet.h"

#include "component/screen/effects.h"
#include "component/widget/item_look.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/game_config.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/war/battle/battle.h"
#include "platform/core/chance.h"
#include "platform/core/files.h"
#include "platform/core/whole.h"
#include "platform/scene/action.h"
#include "platform/scene/pictures.h"
#include "platform/scene/skeleton.h"
#include "platform/scene/sprite.h"
#include "platform/scene/texture.h"

namespace {

constexpr int kAdviserModel = 1001;
constexpr float kFrameTime = float(GameConfig::frequency);  // s
constexpr int kUsualFrames = 30;                            // how long a number stays if the table gives no time for it
constexpr ShaderEffect kRim{ShaderEffect::Outline, {0, 0, 0, 2}};  // black, with a radius of 2

bool hasFiles(int model) { return !Files::find("model/" + std::to_string(model) + "/skeleton.json").empty(); }

Row buffRow(int id) { return ConfigDataManager::find(ConfigData::BuffConfig, id); }

ActionPtr flash(Color color) { return act::sequence(act::tintTo(0.2f, color), act::tintTo(0.2f, {})); }

}  // namespace

Puppet::Puppet(const BattlePuppet::Attr& attr, BattlePlace& place, Battle& battle)
    : battle_(battle),
      place_(place),
      slot_(attr.index),
      fullHealth_(attr.hp),
      health_(attr.hp),
      birthBuffs_(attr.buffs) {
  chooseModel(isAdviser() ? kAdviserModel : attr.modelList);
  addFigures();
  showLabels(attr);
}

Puppet::~Puppet() {
  place_.root.stopActions();
  for (Figure& figure : figures_) figure.skeleton->removeFromParent();
  for (auto& [name, effect] : buffEffects_) effect->removeFromParent();
}

// ---- look

// A model's number ends in its grade. Where only the fifth grade has been delivered, it stands in for the others.
void Puppet::chooseModel(int wanted) {
  int fifthGrade = wanted / 100 * 100 + 5;
  isSubstitute_ = !hasFiles(wanted) && fifthGrade != wanted && hasFiles(fifthGrade);
  model_ = isSubstitute_ ? fifthGrade : wanted;
}

Vec2 Puppet::figurePosition(int formation, int number) const {
  Row row =
      ConfigDataManager::find(ConfigData::ZhenfaConfig, {{"type", formation}, {"eye", number}, {"camp", int(camp())}});
  if (!row && formation != defaultFormation_) return figurePosition(defaultFormation_, number);
  return {float(row.num("x")), float(row.num("y"))};
}

void Puppet::addFigures() {
  Row group = ConfigDataManager::find(ConfigData::ModelGroConfig, {{"modelID", model_}});
  defaultFormation_ = formation_ = group.num("formationID");
  facing_ = BattleConst::facingOf(camp()) * float(group ? group.num("dir") : 1);

  auto data = SkeletonData::load("model/" + std::to_string(model_), camp() == BattleConst::Left ? "blue" : "red");
  // A model without files is shown by painted figures, which have an outline already.
  std::shared_ptr<const ShaderEffect> rim;
  if (hasFiles(model_)) rim = std::make_shared<ShaderEffect>(kRim);

  const int count = std::clamp(group.num("num"), 1, BattleConst::mostFigures);
  for (int number = 1; number <= count; ++number) {
    auto& skeleton = place_.root.add<Skeleton>(data);
    Vec2 position = figurePosition(formation_, number);
    skeleton.setPosition(position);
    skeleton.setZ(100 - int(position.y));  // those further down the screen stand in front
    skeleton.setScale(facing_, 1);
    skeleton.setShaderEffect(rim);
    skeleton.play("wait", true);
    figures_.push_back({&skeleton});
  }
}

void Puppet::showLabels(const BattlePuppet::Attr& attr) {
  bool hasHero = attr.heroId > 0;
  bool hasStar = isAdviser() && attr.star >= 1 && attr.star <= 5;

  place_.soldiers.setText(std::to_string(attr.num));
  place_.hero.setVisible(hasHero && (!isAdviser() || hasStar));
  place_.star.setVisible(hasStar);
  place_.star.setText(std::to_string(attr.star));

  if (hasHero) {
    ItemLook look = ItemLook::of({isAdviser() ? GamePowerConfig::Counsellor : GamePowerConfig::Hero, attr.heroId, 1});
    place_.name.setText(look.name);
    place_.name.setColor(ColorUtils::getColorByQuality(look.quality));
    // An adviser's label has a star in place of the hero's picture, and beside it the number of his stars.
    if (place_.hero.isVisible())
      place_.hero.setFrame(Pictures::find(hasStar ? "images/newGui1/IconStarMini" : look.url));
  } else {
    place_.name.setText(TextWords::get(Words::noHeroes));
    place_.name.setColor({});
  }

  setHeroNameVisible(isAdviser() && hasHero);
  place_.info.setVisible(!isAdviser() || hasHero);
}

void Puppet::setHeroNameVisible(bool visible) {
  place_.name.setVisible(visible);
  place_.soldiers.setVisible(!visible && !isAdviser());
}

void Puppet::setVisible(bool visible) { place_.root.setVisible(visible); }
Vec2 Puppet::centre() const { return place_.root.position() + BattleConst::middleOfTroop; }

// ---- animations

// A handler is emptied before it is called, as it may begin another animation with handlers of its own. Calling an empty
// one does nothing.
void Puppet::finishAnimation() {
  std::exchange(onHit_, {})();
  std::exchange(onDone_, {})();
}

void Puppet::animate(std::string_view animation, bool loops, const Handler<void()>& onDone,
                     const Handler<void()>& onHit) {
  while (onDone_ || onHit_) finishAnimation();  // its handlers may have begun another one, which ends as well
  onDone_ = onDone;
  onHit_ = onHit;
  if (!isStanding()) return finishAnimation();

  for (Figure& figure : figures_)
    if (figure.state == Figure::Alive) figure.skeleton->play(animation, loops);
  // All figures of a troop move as one, so the events of the first one are enough.
  figures_[0].skeleton->onEvent(handler(this, [this](const SkeletonEvent& event) {
    if (event.name == "hit") std::exchange(onHit_, {})();
    if (event.name == "complete") finishAnimation();
  }));
}

void Puppet::birthMove(const Handler<void()>& onArrived) {
  constexpr float distance = 300, seconds = 1;
  setVisible(true);
  loop("run");
  place_.root.setPosition(place_.home + Vec2{distance * BattleConst::facingOf(camp()), 0});
  const Handler<void()> arrive = handler(this, [this, onArrived] {
    loop("wait");
    onArrived();
  });
  place_.root.run(act::sequence(act::moveTo(seconds, place_.home), act::call(arrive)));
}

void Puppet::playBirthBuffEffect() {
  constexpr float riseTime = 0.3f, leaveTime = 0.9f;
  bool hasIcon = false;
  for (const BattleBuff& buff : birthBuffs_) {
    int picture = buffRow(buff.id).num("showID");
    if (picture <= 0) continue;
    const float pause = hasIcon ? 1 : 0;  // only the first icon comes at once
    const float delay = pause + Chance::between(0, 0.5f);
    hasIcon = true;

    auto& icon = place_.root.add<Sprite>("images/buffIcon/" + std::to_string(picture));
    icon.setPosition(BattleConst::effectPlace);
    icon.setZ(1000);
    icon.setScale(0.1f);
    icon.setVisible(false);
    icon.run(act::sequence(act::delay(delay), act::show(),
                           act::together(act::moveBy(riseTime, {0, 28}), act::scaleTo(riseTime, 1)),
                           act::together(act::moveBy(leaveTime, {0, 75}), act::fadeOut(leaveTime)), act::removeSelf()));
  }

  if (hasIcon) loop("win");  // the troop cheers until the first round
}

void Puppet::changeZhenfa(int formation, float seconds, const Handler<void()>& onDone) {
  if (formation_ == formation) return onDone();
  formation_ = formation;
  for (size_t i = 0; i < figures_.size(); ++i)
    figures_[i].skeleton->run(act::moveTo(seconds, figurePosition(formation, int(i) + 1)));
  battle_.after(seconds, handler(this, [this, onDone] {
                  for (Figure& figure : figures_) figure.skeleton->setZ(100 - int(figure.skeleton->y()));
                  onDone();
                }));
}

void Puppet::characterColor(Color color) {
  for (Figure& figure : figures_) figure.skeleton->run(flash(color));
}

void Puppet::playEffect(const std::string& name, float dx, float dy) {
  playBlow(place_.root, name, BattleConst::effectPlace + Vec2{dx * facing_, dy}, facing_);
}

// ---- blows

void Puppet::beHurt(const std::vector<BattleBlood>& bloods, int soldiersLeft, const HurtTiming& timing,
                    const Handler<void()>& onDone) {
  if (!isStanding()) return onDone();
  for (const BattleBlood& blood : bloods) takeDamage(blood.state, blood.delta, timing);
  place_.soldiers.setText(std::to_string(soldiersLeft));
  if (health_ <= 0) {
    battle_.after(timing.deathDelay, handler(this, [this, onDone] { makeFiguresFall(0, onDone); }));
    return;
  }

  const double share = double(health_) / double(fullHealth_);
  const size_t standing = toWhole(std::ceil(share * double(figures_.size())), size_t(1), figures_.size());
  makeFiguresFall(standing, {});
  place_.info.setVisible(false);

  const Handler<void()> recover = handler(this, [this, onDone] {
    loop("wait");
    place_.info.setVisible(health_ > 0);
    onDone();
  });
  battle_.after(timing.hurtDelay, handler(this, [this, recover] {
                  characterColor({255, 0, 0});
                  play("hurt", recover);
                }));
}

void Puppet::changeHealth(int64_t change, int soldiersLeft) {
  if (!isStanding()) return;
  HurtTiming timing;
  takeDamage(change > 0 ? HurtType::AddHpHurt : HurtType::NormalHurt, -change, timing);
  place_.soldiers.setText(std::to_string(soldiersLeft));
  if (health_ <= 0) battle_.after(timing.deathDelay, handler(this, [this] { makeFiguresFall(0, {}); }));
}

void Puppet::takeDamage(HurtType type, int64_t damage, const HurtTiming& timing) {
  if (damage > 0 && health_ == 0) return;  // the troop is falling already
  damage = std::min(damage, health_);
  const int64_t healthBefore = health_;
  health_ = std::min(health_ - damage, fullHealth_);
  if (type == HurtType::CritHurt) battle_.shake();
  battle_.cutCampHealth(slot_, healthBefore - health_);
  countUpDamage(type, damage, timing);
}

void Puppet::countUpDamage(HurtType type, int64_t damage, const HurtTiming& timing) {
  std::vector<int> frames = timing.frames;  // when each number shows; a last entry says when they end
  while (int(frames.size()) < timing.steps + 1) {
    const int last = frames.empty() ? 0 : frames.back();
    frames.push_back(last + kUsualFrames);
  }
  for (int step = 0; step < timing.steps; ++step) {
    int from = frames[size_t(step)];
    int until = frames[size_t(step) + 1];
    HurtNumber::Showing showing{.value = damage * (step + 1) / timing.steps,
                                .seconds = kFrameTime * float(until - from),
                                .isFirst = step == 0,
                                .count = timing.steps};
    battle_.after(kFrameTime * float(from), handler(this, [this, type, showing] { showNumber(type, showing); }));
  }
}

void Puppet::showNumber(HurtType type, const HurtNumber::Showing& showing) {
  Node& layer = place_.numbers ? *place_.numbers : place_.root;
  auto entry = numbers_.try_emplace(type, layer, type).first;  // each kind of number is made once
  entry->second.show(showing);
}

// Lets all figures fall but the first `standing` ones. A place where nobody is left stays empty for the rest of the
// battle.
void Puppet::makeFiguresFall(size_t standing, const Handler<void()>& onAllGone) {
  if (standing == 0) {
    finishAnimation();
    place_.info.setVisible(false);
  }

  for (size_t i = standing; i < figures_.size(); ++i) {
    if (figures_[i].state != Figure::Alive) continue;
    figures_[i].state = Figure::Falling;
    figures_[i].skeleton->play("die");
    figures_[i].skeleton->onEvent(handler(this, [this, i](const SkeletonEvent& event) {
      if (event.name != "complete") return;
      figures_[i].state = Figure::Gone;
      figures_[i].skeleton->setVisible(false);
      const bool isAnyLeft = std::ranges::any_of(figures_, [](const Figure& f) { return f.state != Figure::Gone; });
      if (!isAnyLeft) leaveField();
    }));
  }

  if (standing > 0) return;
  // If an earlier blow has felled the troop already, the round of that blow needn't wait any longer.
  std::exchange(onAllGone_, {})();
  onAllGone_ = onAllGone;
  if (!place_.root.isVisible()) leaveField();  // nobody is left to fall
}

void Puppet::leaveField() {
  setVisible(false);
  std::exchange(onAllGone_, {})();
}

// ---- buffs

void Puppet::updateBuffs(const std::vector<BattleBuff>& buffs) {
  for (const BattleBuff& buff : buffs) {
    Row row = buffRow(buff.id);
    std::string name(row.text("ccb"));          // of the effect that shows the buff
    if (name.empty() || name == " ") continue;  // a blank in the table means none

    auto shown = buffEffects_.find(name);
    if (buff.lastRound <= 0) {
      if (shown == buffEffects_.end()) continue;
      shown->second->removeFromParent();
      buffEffects_.erase(shown);
    } else if (shown == buffEffects_.end()) {
      auto valueAt = [](const std::vector<int>& pair, size_t i) { return i < pair.size() ? float(pair[i]) : 0; };
      const auto& offset = row.cells<int>("warDeviation");
      const auto& scale = ConfigDataManager::find(ConfigData::ArmKindsConfig, model_).cells<int>("multiple");
      float dx = valueAt(scale, 0) / 10000 * valueAt(offset, 0);  // the table's scales are in 1/10000
      float dy = valueAt(scale, 1) / 10000 * valueAt(offset, 1);

      Effect& effect = Effects::play(name, place_.root);
      effect.setPosition((camp() == BattleConst::Left ? dx : -dx) + place_.root.width() / 2, dy);
      effect.setZ(100);
      buffEffects_[name] = &effect;
    }
  }
}

void playBlow(Node& parent, const std::string& name, Vec2 at, float facing) {
  auto& blow = parent.add<Skeleton>("effect/skeleton/" + name);
  blow.setPosition(at);
  blow.setScale(facing, 1);
  blow.setZ(1000);
  blow.play("animation");
  blow.onEvent(handler(&blow, [&blow](const SkeletonEvent& event) {
    if (event.name == "complete") blow.removeFromParent();
  }));
}
