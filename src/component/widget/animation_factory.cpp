#include "component/widget/animation_factory.h"

#include "component/screen/basic_module.h"
#include "component/screen/effects.h"
#include "component/screen/game_layer.h"
#include "component/widget/player/power_roll.h"
#include "component/widget/player/ui_get_prop.h"
#include "component/widget/player/ui_guide_reward.h"
#include "component/widget/reward_flight.h"
#include "component/widget/ui_icon.h"
#include "game/audio_manager.h"
#include "game/effect_queue_manager.h"
#include "game/modules/city.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/winnings.h"
#include "platform/scene/action.h"
#include "platform/scene/text.h"

namespace {

// Rewards that rise.
constexpr float kIconSize = 84, kRisePause = 0.15f, kRiseHeight = 80, kRiseTime = 1.5f, kFadeTime = 0.3f;
constexpr float kStartX[] = {210, 320, 430};

// Above the screen's middle, and below the messages that come with them.
constexpr float kRewardsAt = 38, kLevelUpAt = 65;

// Where things fly to while there is no toolbar.
constexpr Vec2 kUsualBag{543, 44};

// Seconds until the guide's gifts fly, and from one to the next.
constexpr float kGiftShown = 1.5f, kGiftStep = 0.1f;

Node& scaledLayer() { return GameLayer::current().getScaledLayer(ModuleLayer::UI_POP_LAYER); }

// The HUD's button to the bag; none before the toolbar stands.
Node* bagButton() {
  BasicModule* toolbar = BasicModule::getModule(Modules::ToolbarModule.name);
  for (BasicPanel* panel : toolbar ? toolbar->builtPanels() : std::vector<BasicPanel*>())
    if (Node* bag = panel->exposed("btnItem5")) return bag;
  return nullptr;
}

Vec2 bagPosition() {
  Node* bag = bagButton();
  if (!bag) return scaledLayer().toWorld(kUsualBag);
  return bag->worldBox().middle();
}

// Rewards of other kinds are booked without this show.
bool rises(const RewardItem& reward) {
  using Kind = GamePowerConfig;
  constexpr int kinds[] = {Kind::Soldier,
                           Kind::General,
                           Kind::Hero,
                           Kind::Item,
                           Kind::Ordnance,
                           Kind::Resource,
                           Kind::HeroFragment,
                           Kind::HeroTreasure,
                           Kind::LimitActivityItem,
                           Kind::OrdnanceFragment,
                           Kind::HeroTreasureFragment};
  return reward.num > 0 && std::ranges::find(kinds, reward.power) != std::end(kinds);
}

}  // namespace

// Shows that wait for their turn keep their rewards in a Reveal (game/winnings.h): if the player leaves the game before
// he has seen them, he is told at the next login.
void AnimationFactory::play(const GainAnimation& gain) {
  using Queue = EffectQueueManager;
  switch (gain.type) {
    case GainAnimation::BagFreshFly:
      for (size_t column = 0; const RewardItem& reward : gain.rewards) {
        if (!rises(reward)) continue;
        auto reveal = Reveal::of({reward});
        auto show = [this, column, reveal](const EffectTurn& turn) { rise(reveal, column, turn); };
        Queue::addEffect(EffectQueueType::GET_REWARD, handler(this, show));
        column = (column + 1) % std::size(kStartX);
      }
      break;
    case GainAnimation::CapactityAnimation: {
      constexpr bool replacesWaiting = true;
      auto roll = [from = gain.fightingOldVar, to = gain.fightingVar](const EffectTurn& turn) {
        rollPower(scaledLayer(), from, to, handler([turn] { turn.end(); }));
      };
      Queue::addEffect(EffectQueueType::CAPACTITY, handler(this, roll), replacesWaiting);
      break;
    }
    case GainAnimation::GetGoodsEffect:
      flyRewards(gain.rewards);
      break;
    case GainAnimation::GetPropAnimation:
      UIGetProp::show(gain.rewards);
      break;
    case GainAnimation::LevelUpAnimation:
      Queue::addEffect(EffectQueueType::LEVEL_UP, handler(this, &AnimationFactory::showLevelUp));
      break;
    case GainAnimation::GuideRewardEffect:
      showGuideReward();
      break;
  }
}

// The next reward follows while this one still rises: its turn ends early, and ending it again does nothing. Another
// show follows when this one is gone.
void AnimationFactory::rise(const std::shared_ptr<Reveal>& reveal, size_t column, const EffectTurn& turn) {
  AudioManager::playEffect("yx_item");
  Node& holder = scaledLayer().add<Node>();
  holder.setSize(kIconSize, kIconSize);
  holder.setAnchor(0.5f, 0.5f);
  holder.setPosition(kStartX[column], scaledLayer().height() / 2 + kRewardsAt);
  holder.setVisible(false);
  UIIcon::on(holder).updateData(reveal->rewards().front(), {.isTouchable = false});

  auto start = handler(&holder, [&holder, turn] {
    holder.setVisible(true);
    holder.setScale(0.1f);
    Effects::playInMiddle("rpg-wphq", holder, {.once = true});
    const bool isGuided = GameUi::current().isStartGuide();  // a guide goes on at once
    if (isGuided || EffectQueueManager::isNext(EffectQueueType::GET_REWARD)) turn.end();
  });

  auto endReveal = handler([reveal] { reveal->end(); });
  auto endTurn = handler([turn] { turn.end(); });
  auto rising = act::ease(act::Curve::SineOut, act::moveBy(kRiseTime, {0, kRiseHeight}));
  auto fading = act::sequence(act::delay(kRiseTime - kFadeTime), act::fadeOut(kFadeTime));
  holder.run(act::sequence(act::delay(kRisePause), act::call(start), act::scaleTo(0.1f, 1.2f), act::scaleTo(0.2f, 1),
                           act::call(endReveal), act::together(std::move(rising), std::move(fading)),
                           act::call(endTurn), act::removeSelf()));
}

void AnimationFactory::flyRewards(const std::vector<RewardItem>& rewards, const std::vector<int>& multiples) {
  if (!bagButton()) return;
  auto fly = [reveal = Reveal::of(rewards), multiples](const EffectTurn& turn) {
    UIRewardWithAct::show(scaledLayer(), reveal->rewards(), bagPosition(), handler([reveal] { reveal->end(); }),
                          handler([turn] { turn.end(); }), multiples);
  };
  EffectQueueManager::addEffect(EffectQueueType::GET_REWARD_LIST, handler(fly));
}

void AnimationFactory::showLevelUp(const EffectTurn& turn) {
  auto endTurn = handler([turn] { turn.end(); });
  Effect& light = Effects::play("rgb-zgsj", scaledLayer(), {.once = true, .onComplete = endTurn});
  light.setPosition(scaledLayer().width() / 2, scaledLayer().height() / 2 + kLevelUpAt);
  // The text names the player, or it could be the level of a building that is seen behind it.
  if (auto* level = dynamic_cast<Text*>(light.lookUp("levelTxt"))) {
    // 主公{}级
    level->setText(TextWords::get(3109, proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level)));
  }
}

void AnimationFactory::showGuideReward() {
  Node& layer = GameLayer::current().getLayer(ModuleLayer::UI_POP_LAYER);
  Node& stage = layer.addChild(BasicComponent::makePopup(BasicComponent::load("UIGuideReward")));
  Node& panel = *stage.child("UIGuideReward");
  Vec2 bag = bagPosition();
  for (const char* light : {"rgb-xslb", "rgb-xslb-chuxian"})
    Effects::playInMiddle(light, panel, {.once = true}).setZ(-1);

  const std::vector<Node*> icons = panel.getOrAttach<UIGuideReward>().icons();
  auto leave = handler(&stage, [&stage, &panel, icons, bag] {
    stage.child("dim")->setVisible(false);  // the player may go on while the gifts fly
    for (auto& part : panel.children())
      if (std::ranges::find(icons, part.get()) == icons.end()) part->setVisible(false);

    for (size_t i = 0; i < icons.size(); ++i) {
      bool isLast = i + 1 == icons.size();
      auto end = handler(&stage, [&stage] {
        constexpr float lightTime = 0.45f;  // of the last one
        stage.run(act::sequence(act::delay(lightTime), act::removeSelf()));
      });
      flyToBag(*icons[i], bag, kGiftStep * float(i), isLast ? end : Handler<void()>());
    }
  });

  panel.setScale(0);
  panel.run(
      act::sequence(act::ease(act::Curve::BackOut, act::scaleTo(0.2f, 1)), act::delay(kGiftShown), act::call(leave)));
}
