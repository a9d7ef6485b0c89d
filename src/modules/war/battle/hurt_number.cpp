#include "modules/war/battle/hurt_number.h"

#include "platform/scene/action.h"
#include "platform/scene/digit_label.h"
#include "platform/scene/pictures.h"
#include "platform/scene/sprite.h"

namespace {

constexpr Vec2 kPlace{50, 50}, kHealPlace{50, 104};  // a troop may be healed while it burns: both numbers are seen
constexpr int kZ = 4000;
constexpr float kMostWidth = 160;  // so it reaches neither the next troop's number nor the edge of the screen

struct Strip {
  const char* picture;
  Size cell;
};

Strip stripOf(HurtType type) {
  if (type == HurtType::CritHurt) return {"ui/images/fonts/num_attack_1", {34, 46}};
  if (type == HurtType::AddHpHurt) return {"ui/images/fonts/num_attack_3", {38, 39}};
  return {"ui/images/fonts/num_attack_2", {34, 46}};
}

void pop(Node& node, float seconds, float scale) {
  node.setScale(0.5f * scale);
  node.run(act::sequence(act::scaleTo(seconds / 4, 0.9f * scale), act::scaleTo(seconds * 3 / 4, scale)));
}

// The node grows and fades a little, then returns to its size and opacity.
struct Flare {
  float delay = 0, fadeTime = 0, scaleTime = 0;  // seconds
  int opacity = 150;
  float scale = 2;
};
ActionPtr flare(const Flare& f) {
  return act::sequence(act::delay(f.delay),
                       act::together(act::sequence(act::fadeTo(f.fadeTime, f.opacity), act::fadeTo(f.fadeTime, 255)),
                                     act::sequence(act::scaleTo(f.scaleTime, f.scale), act::scaleTo(f.scaleTime, 1))));
}

}  // namespace

HurtNumber::HurtNumber(Node& layer, HurtType type) : type_(type), root_(layer.add<Node>()) {
  root_.setPosition(type == HurtType::AddHpHurt ? kHealPlace : kPlace);
  root_.setZ(kZ);
  if (type == HurtType::DodgeHurt) {
    root_.add<Sprite>("images/battle/image19").setScale(0.5f);  // root_ grows to twice its size
    return;
  }

  if (type == HurtType::CritHurt) {
    words_ = {&addWord("images/battle/bg_eff", {0, 40}), &addWord("images/battle/bao_eff", {-12, 40}),
              &addWord("images/battle/ji_eff", {12, 44})};
  }
  if (type == HurtType::RefrainHurt)  // 克制: by a kind of soldiers that is strong against this one
    words_ = {&addWord("images/battle/bg_eff", {0, 40}), &addWord("images/battle/kz_eff", {0, 40})};

  Strip strip = stripOf(type);
  digits_ = &root_.add<DigitLabel>();
  digits_->setStrip(Pictures::find(strip.picture), strip.cell);
}

Node& HurtNumber::addWord(const char* picture, Vec2 at) {
  auto& word = root_.add<Sprite>(picture);
  word.setPosition(at);
  return word;
}

void HurtNumber::show(const Showing& showing) {
  root_.stopActions();
  root_.setVisible(true);
  if (digits_) {
    digits_->setText(std::to_string(std::abs(showing.value)));
    digits_->stopActions();
    pop(*digits_, showing.seconds, std::min(1.f, kMostWidth / digits_->width()));
  } else {
    if (showing.isFirst) root_.setScale(1);
    root_.run(act::scaleTo(showing.seconds, 2));
  }
  if (showing.isFirst) popWords(showing.seconds * float(showing.count));
  root_.run(act::sequence(act::delay(showing.seconds), act::hide()));
}

void HurtNumber::popWords(float seconds) {
  for (Node* word : words_) {
    word->stopActions();
    word->setScale(1);
    word->setOpacity(255);
  }

  if (type_ == HurtType::CritHurt) {
    words_[0]->run(flare({.fadeTime = seconds / 4, .scaleTime = seconds / 6, .opacity = 100, .scale = 1.2f}));
    words_[1]->run(flare({.delay = seconds / 2, .fadeTime = seconds / 3, .scaleTime = seconds / 4}));
    words_[2]->run(flare({.delay = seconds / 1.5f, .fadeTime = seconds / 3, .scaleTime = seconds / 4}));
  } else if (type_ == HurtType::RefrainHurt) {
    words_[0]->setRotation(-16.15f);
    words_[0]->run(act::sequence(
        act::together(act::rotateTo(seconds / 2, 180), act::fadeTo(seconds / 4, 100), act::scaleTo(seconds / 4, 1.2f)),
        act::together(act::fadeIn(seconds / 2), act::scaleTo(seconds / 4, 1))));
    words_[1]->setRotation(-8.56f);
    words_[1]->run(flare({.delay = seconds / 4, .fadeTime = seconds / 2, .scaleTime = seconds / 4}));
  }
}
