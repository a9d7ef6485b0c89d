#include "modules/city/toolbar/red_bag_buttons.h"

#include "component/screen/game_layer.h"
#include "component/widget/component_utils.h"
#include "game/say.h"
#include "platform/scene/action.h"
#include "platform/scene/sight.h"

RedBagButtons::RedBagButtons(Node& layout) : BasicComponent(layout) {
  for (Slot& slot : slots_) {
    slot.ready.setPlaying(false);
    slot.waiting.setPlaying(false);
  }
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_REDBAGINFOS, handler(this, &RedBagButtons::update));
  MsgCenter::addEventListener(AppEvent::PROXY_REDBAGI_OPEN, handler(&RedBagShow::play));
  update();
}

void RedBagButtons::update() {
  const auto& redBags = proxy<RedBagProxy>();
  auto next = redBags.getNewRedBagInfos().begin();
  auto end = redBags.getNewRedBagInfos().end();

  for (Slot& slot : slots_) {
    bool isUsed = next != end;
    const int redBagId = isUsed ? next->first : 0;
    slot.root.setVisible(isUsed);
    onTap(slot.btn, &RedBagButtons::onTouchRedBag, redBagId);
    if (isUsed) {
      slot.sharesLeft.setText(std::to_string(next->second.num));
      ++next;
    }

    bool isReady = isUsed && redBags.getCoolingTime(redBagId) == 0;
    if (slot.ready.isVisible() != isReady) slot.ready.setPlaying(isReady);
    bool isWaiting = isUsed && !isReady;
    if (slot.waiting.isVisible() != isWaiting) slot.waiting.setPlaying(isWaiting);
  }
}

void RedBagButtons::onTouchRedBag(int id) {
  const int secondsLeft = proxy<RedBagProxy>().getCoolingTime(id);
  if (secondsLeft > 0) {
    say(391000, secondsLeft);  // 请在{}秒后再打开红包
  } else {
    proxy<RedBagProxy>().open(id);
  }
}

// ---- the show

void RedBagShow::play(const std::vector<RewardItem>& rewards) {
  Node& layer = GameLayer::current().getScaledLayer(ModuleLayer::UI_TOP_LAYER);
  Node& layout = layer.addChild(load("RedBagShow"));
  layout.setPosition(layer.middle());
  layout.getOrAttach<RedBagShow>().reveal_.begin(rewards);
}

// Takes every touch, so that the player can't tap on before he has seen what was in the red bag.
RedBagShow::RedBagShow(Node& layout) : BasicComponent(layout) {
  rewards_.setVisible(false);
  packet_.onMark("pause", handler(this, &RedBagShow::showRewards));
  packet_.onMark("complete", handler(this, &RedBagShow::close));
  layout.setTouchEnabled(true);
}

void RedBagShow::showRewards() {
  rewards_.setVisible(true);
  onTap(getPanelRoot(), &RedBagShow::close, {}, {.mute = true});
  ComponentUtils::renderRewards(rewards_, reveal_.rewards());
  getPanelRoot().run(act::after(float(Sight::glance), handler(&reveal_, &Reveal::end)));
}
