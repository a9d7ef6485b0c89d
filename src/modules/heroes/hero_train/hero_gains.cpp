#include "modules/heroes/hero_train/hero_gains.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/heroes/hero_facts.h"
#include "framework/timer_manager.h"

namespace {
constexpr size_t kAttributes = 6;
enum Line { COMMAND = kAttributes, FIRST_ATTACK };
}  // namespace

void HeroGains::Line::write(const std::string& current, const std::string& gain) {
  value.setText(current);
  add.setText(gain);
}

void HeroGains::show(const HeroInfo& hero, const HeroProxy::Attrs& attrs, int digits) {
  for (size_t i = 0; i < attrs.size(); ++i) {
    const auto& [text, base, add] = attrs[i];
    TextureManager::updateImageView(lines_[i].icon, HeroProxy::getIconPath(int(i)));
    lines_[i].name.setText(text);
    lines_[i].write(HeroFacts::attribute(int(i), base), add != 0 ? HeroFacts::gain(int(i), add, digits) : "");
  }
  lines_[COMMAND].write(std::to_string(HeroProxy::getHeroCommandNumWithData(hero)), "");
  lines_[FIRST_ATTACK].write(std::to_string(HeroProxy::getFirstnumFromData(hero)), "");
}

void HeroGains::showStar(int command, int firstAttack) {
  lines_[COMMAND].add.setText(command != 0 ? "+" + std::to_string(command) : "");
  lines_[FIRST_ATTACK].add.setText(firstAttack != 0 ? "+" + std::to_string(firstAttack) : "");
}

void HeroGains::celebrate() {
  constexpr double heroTime = 500;  // ms: the hero's own light goes first
  TimerManager::addOnce(heroTime, handler(this, &HeroGains::beginGleaming));
}

void HeroGains::beginGleaming() {
  constexpr double stagger = 70;  // ms
  gleaming_ = 0;
  TimerManager::add(stagger, handler(this, &HeroGains::gleam), int(kAttributes));
}

void HeroGains::gleam() {
  Effects::play("rgb-wjsj-zi", lines_[gleaming_ % kAttributes].light, {.once = true});
  ++gleaming_;
}
