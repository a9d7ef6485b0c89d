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
    slot.id = isUsed ? next->first : 0;
    slot.root.setVisible(isUsed);
    onHarmlessTap(slot.btn, &RedBagButtons::onTouchRedBag, slot.id);
    if (isUsed) {
      slot.sharesLeft.setText(std::to_string(next->second.num));
      ++next;
    }

    bool isReady = isUsed && redBags.getCoolingTime(slot.id) == 0;
    if (slot.ready.isVisible() != isReady) slot.ready.setPlaying(isReady);
    if (slot.waiting.isVisible() != (isUsed && !isReady)) slot.waiting.setPlaying(isUsed && !isReady);
  }
}

void RedBagButtons::onTouchRedBag(int id) {
  if (int left = proxy<RedBagProxy>().getCoolingTime(id); left > 0) {
    say(391000, left);  // 请在{}秒后再打开红包
  } else {
    proxy<RedBagProxy>().open(id);
  }
}

// ---- the show

void RedBagShow::play(const std::vector<RewardItem>& rewards) {
  Node& room = GameLayer::current().getScaledLayer(ModuleLayer::UI_TOP_LAYER);
  Node& layout = room.addChild(load("RedBagShow"));
  layout.setPosition(room.width() / 2, room.height() / 2);
  layout.getOrAttach<RedBagShow>().reveal_.begin(rewards);
}

// Takes every touch, so that the player can't tap on before he has seen what was in the red bag.
RedBagShow::RedBagShow(Node& layout) : BasicComponent(layout) {
  found_.setVisible(false);
  packet_.onMark("pause", handler(this, &RedBagShow::showRewards));
  packet_.onMark("complete", handler(this, &RedBagShow::end));
  layout.setTouchEnabled(true);
}

void RedBagShow::showRewards() {
  found_.setVisible(true);
  onHarmlessTap(getPanelRoot(), &RedBagShow::end, {}, {.mute = true});
  ComponentUtils::renderRewards(found_, reveal_.rewards());
  getPanelRoot().run(act::after(float(Sight::glance), handler(&reveal_, &Reveal::end)));
}
