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
constexpr float kFrame = float(GameConfig::frequency);
constexpr int kUsualFrames = 30;  // how long a number stays if the table gives no time for it

bool hasFiles(int model) { return !Files::find("model/" + std::to_string(model) + "/skeleton.json").empty(); }

Row buffRow(int id) { return ConfigDataManager::find(ConfigData::BuffConfig, id); }

ActionPtr flash(Color color) { return act::sequence(act::tintTo(0.2f, color), act::tintTo(0.2f, {})); }

}  // namespace

Puppet::Puppet(const BattlePuppet::Attr& attr, BattleSlot& slot, Battle& battle)
    : battle_(battle),
      place_(slot),
      index_(attr.index),
      fullHealth_(attr.hp),
      health_(attr.hp),
      birthBuffs_(attr.buffs) {
  choose(isAdviser() ? kAdviserModel : attr.modelList);
  addModels();
  label(attr);
}

Puppet::~Puppet() {
  place_.root.stopActions();
  for (Model& m : models_) m.figure->removeFromParent();
  for (auto& [name, effect] : buffEffects_) effect->removeFromParent();
}

// ---- look

// Where only the fifth grade of a model has been delivered, it stands in for the others.
void Puppet::choose(int model) {
  int fifthGrade = model / 100 * 100 + 5;
  standsIn_ = !hasFiles(model) && fifthGrade != model && hasFiles(fifthGrade);
  model_ = standsIn_ ? fifthGrade : model;
}

Vec2 Puppet::placeOf(int formation, int eye) const {
  Row row =
      ConfigDataManager::find(ConfigData::ZhenfaConfig, {{"type", formation}, {"eye", eye}, {"camp", int(camp())}});
  if (!row && formation != defaultZhenfa_) return placeOf(defaultZhenfa_, eye);
  return {float(row.num("x")), float(row.num("y"))};
}

void Puppet::addModels() {
  Row group = ConfigDataManager::find(ConfigData::ModelGroConfig, {{"modelID", model_}});
  defaultZhenfa_ = zhenfa_ = group.num("formationID");
  facing_ = BattleConst::facingOf(camp()) * float(group ? group.num("dir") : 1);

  auto data = SkeletonData::load("model/" + std::to_string(model_), camp() == BattleConst::Left ? "blue" : "red");
  // A model without files is drawn by painted figures, which have an outline already.
  std::shared_ptr<const ShaderEffect> rim;
  if (hasFiles(model_)) rim = std::make_shared<ShaderEffect>(ShaderEffect{ShaderEffect::Outline, {0, 0, 0, 2}});

  for (int eye = 1; eye <= std::clamp(group.num("num"), 1, BattleConst::mostFigures); ++eye) {
    auto& figure = place_.root.add<Skeleton>(data);
    Vec2 at = placeOf(zhenfa_, eye);
    figure.setPosition(at);
    figure.setZ(100 - int(at.y));  // those further down the screen stand in front
    figure.setScale(facing_, 1);
    figure.setShaderEffect(rim);
    figure.play("wait", true);
    models_.push_back({&figure});
  }
}

void Puppet::label(const BattlePuppet::Attr& attr) {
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
    if (place_.hero.isVisible())  // an adviser has a star there, and beside it the number of his stars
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

void Puppet::settle() {
  std::exchange(onHit_, {})();
  std::exchange(onDone_, {})();
}

void Puppet::animate(std::string_view animation, bool loops, const Handler<void()>& onDone,
                     const Handler<void()>& onHit) {
  while (onDone_ || onHit_) settle();  // those who waited may have begun another animation
  onDone_ = onDone;
  onHit_ = onHit;
  if (!stands()) return settle();

  for (Model& m : models_)
    if (m.state == Model::Alive) m.figure->play(animation, loops);
  // All figures of a troop move as one, so the first speaks for all.
  models_[0].figure->onEvent(handler(this, [this](const SkeletonEvent& event) {
    if (event.name == "hit") std::exchange(onHit_, {})();
    if (event.name == "complete") settle();
  }));
}

void Puppet::birthMove(const Handler<void()>& onArrived) {
  constexpr float way = 300, seconds = 1;
  setVisible(true);
  loop("run");
  place_.root.setPosition(place_.home + Vec2{way * BattleConst::facingOf(camp()), 0});
  place_.root.run(act::sequence(act::moveTo(seconds, place_.home), act::call(handler(this, [this, onArrived] {
                                  loop("wait");
                                  onArrived();
                                }))));
}

void Puppet::playBirthBuffEffect() {
  constexpr float riseTime = 0.3f, leaveTime = 0.9f;
  bool hasShown = false;
  for (const BattleBuff& buff : birthBuffs_) {
    int picture = buffRow(buff.id).num("showID");
    if (picture <= 0) continue;
    float delay = (hasShown ? 1.f : 0.f) + Chance::between(0, 0.5f);
    hasShown = true;

    auto& icon = place_.root.add<Sprite>("images/buffIcon/" + std::to_string(picture));
    icon.setPosition(BattleConst::effectPlace);
    icon.setZ(1000);
    icon.setScale(0.1f);
    icon.setVisible(false);
    icon.run(act::sequence(act::delay(delay), act::show(),
                           act::together(act::moveBy(riseTime, {0, 28}), act::scaleTo(riseTime, 1)),
                           act::together(act::moveBy(leaveTime, {0, 75}), act::fadeOut(leaveTime)), act::removeSelf()));
  }

  if (hasShown) loop("win");  // the troop cheers until the first round
}

void Puppet::changeZhenfa(int formation, float seconds, const Handler<void()>& onDone) {
  if (zhenfa_ == formation) return onDone();
  zhenfa_ = formation;
  for (size_t i = 0; i < models_.size(); ++i)
    models_[i].figure->run(act::moveTo(seconds, placeOf(formation, int(i) + 1)));
  battle_.after(seconds, handler(this, [this, onDone] {
                  for (Model& m : models_) m.figure->setZ(100 - int(m.figure->y()));
                  onDone();
                }));
}

void Puppet::characterColor(Color color) {
  for (Model& m : models_) m.figure->run(flash(color));
}

void Puppet::playEffect(const std::string& name, float dx, float dy) {
  playBlow(place_.root, name, BattleConst::effectPlace + Vec2{dx * facing_, dy}, facing_);
}

// ---- blows

void Puppet::beHurt(const std::vector<BattleBlood>& bloods, int soldiersLeft, const HurtTiming& timing,
                    const Handler<void()>& onDone) {
  if (!stands()) return onDone();
  for (const BattleBlood& blood : bloods) lose(blood.state, blood.delta, timing);
  place_.soldiers.setText(std::to_string(soldiersLeft));
  if (health_ <= 0) return battle_.after(timing.deathDelay, handler(this, [this, onDone] { fall(0, onDone); }));

  const double share = double(health_) / double(fullHealth_);
  fall(toWhole(std::ceil(share * double(models_.size())), size_t(1), models_.size()), {});
  place_.info.setVisible(false);

  battle_.after(timing.hurtDelay, handler(this, [this, onDone] {
                  characterColor({255, 0, 0});
                  play("hurt", handler(this, [this, onDone] {
                         loop("wait");
                         place_.info.setVisible(health_ > 0);
                         onDone();
                       }));
                }));
}

void Puppet::addHealth(int64_t gain, int soldiersLeft) {
  if (!stands()) return;
  HurtTiming timing;
  lose(gain > 0 ? HurtType::AddHpHurt : HurtType::NormalHurt, -gain, timing);
  place_.soldiers.setText(std::to_string(soldiersLeft));
  if (health_ <= 0) battle_.after(timing.deathDelay, handler(this, [this] { fall(0, {}); }));
}

void Puppet::lose(HurtType type, int64_t damage, const HurtTiming& timing) {
  if (damage > 0 && health_ == 0) return;  // the troop is falling already
  damage = std::min(damage, health_);
  const int64_t before = health_;
  health_ = std::min(health_ - damage, fullHealth_);
  if (type == HurtType::CritHurt) battle_.shake();
  battle_.cutCampHealth(index_, before - health_);
  countUp(type, damage, timing);
}

void Puppet::countUp(HurtType type, int64_t damage, const HurtTiming& timing) {
  std::vector<int> frames = timing.frames;  // when each number shows, and when the last one goes
  while (int(frames.size()) <= timing.steps) frames.push_back((frames.empty() ? 0 : frames.back()) + kUsualFrames);
  for (int step = 0; step < timing.steps; ++step) {
    int from = frames[size_t(step)];
    int until = frames[size_t(step) + 1];
    HurtNumber::Showing showing{.value = damage * (step + 1) / timing.steps,
                                .seconds = kFrame * float(until - from),
                                .isFirst = step == 0,
                                .count = timing.steps};
    battle_.after(kFrame * float(from), handler(this, [this, type, showing] { showNumber(type, showing); }));
  }
}

void Puppet::showNumber(HurtType type, const HurtNumber::Showing& showing) {
  Node& layer = place_.numbers ? *place_.numbers : place_.root;
  auto [number, isNew] = numbers_.try_emplace(type, layer, type);
  number->second.show(showing);
}

// All figures from the given one on fall. A place where nobody is left is empty for the rest of the battle.
void Puppet::fall(size_t from, const Handler<void()>& onAllGone) {
  if (from == 0) {
    settle();
    place_.info.setVisible(false);
  }

  for (size_t i = from; i < models_.size(); ++i) {
    if (models_[i].state != Model::Alive) continue;
    models_[i].state = Model::Doomed;
    models_[i].figure->play("die");
    models_[i].figure->onEvent(handler(this, [this, i](const SkeletonEvent& event) {
      if (event.name != "complete") return;
      models_[i].state = Model::Gone;
      models_[i].figure->setVisible(false);
      if (std::ranges::all_of(models_, [](const Model& m) { return m.state == Model::Gone; })) hide();
    }));
  }

  if (from > 0) return;
  std::exchange(onAllGone_, {})();  // another blow has felled them before: its round needn't wait any longer
  onAllGone_ = onAllGone;
  if (!place_.root.isVisible()) hide();  // nobody is left to fall
}

void Puppet::hide() {
  setVisible(false);
  std::exchange(onAllGone_, {})();
}

// ---- buffs

void Puppet::updateBuffs(const std::vector<BattleBuff>& buffs) {
  for (const BattleBuff& buff : buffs) {
    Row row = buffRow(buff.id);
    std::string name(row.text("ccb"));
    if (name.empty() || name == " ") continue;  // the table has a blank for none

    auto shown = buffEffects_.find(name);
    if (buff.lastRound <= 0) {
      if (shown == buffEffects_.end()) continue;
      shown->second->removeFromParent();
      buffEffects_.erase(shown);
    } else if (shown == buffEffects_.end()) {
      auto part = [](const std::vector<int>& pair, size_t i) { return i < pair.size() ? float(pair[i]) : 0; };
      const auto& offset = row.cells<int>("warDeviation");
      const auto& scale = ConfigDataManager::find(ConfigData::ArmKindsConfig, model_).cells<int>("multiple");
      float dx = part(scale, 0) / 10000 * part(offset, 0);
      float dy = part(scale, 1) / 10000 * part(offset, 1);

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
