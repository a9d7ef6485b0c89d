#include "component/widget/tip_popup.h"

#include "component/screen/basic_module.h"
#include "component/screen/game_layer.h"
#include "framework/timer_manager.h"
#include "platform/scene/action.h"

namespace {

constexpr int kTipZ = 2000;
constexpr float kCheckInterval = 0.02f;  // s

// What a tip was opened from, and what closes it.
struct TipLinks {
  Node& stage;
  std::weak_ptr<Node> opener = {};
  bool hasOpener = false;  // stays true when the opener is gone
  Handler<void()> close = {};
};

Node& messageLayer() { return GameLayer::current().getMessageLayer(); }

// What a tip is opened from: the page on which the player has tapped or, for a tap in a popup, which may be closed by
// now, the whole module. A tip that was opened from another tip shares its opener.
std::weak_ptr<Node> findOpener() {
  Node* tapped = Taps::tappedWidget();
  BasicModule* opener = tapped ? BasicModule::of(*tapped) : nullptr;
  for (Node* at = tapped; at; at = at->parent()) {
    const bool isTip = at->parent() == &messageLayer();
    if (isTip)
      if (auto shared = at->getOrAttach<TipLinks>().opener.lock()) return shared;
    bool isPage = opener && at->parent() == &opener->getRoot() && at->isVisible() && !at->child("dim");
    if (isPage) return at->weak_from_this();
  }
  if (opener && opener->isOpen()) return opener->getRoot().weak_from_this();

  std::vector<std::string> shown = GameUi::current().getShowModuleNameList();
  for (auto name = shown.rbegin(); name != shown.rend(); ++name) {
    if (BasicModule* module = BasicModule::getModule(*name); module && module->getRoot().isShown())
      return module->getRoot().weak_from_this();
  }
  return {};
}

}  // namespace

Node& TipPopup::open(std::string_view layout, BelongsTo owner) {
  // A tip that belongs to no screen, as the news of what the player has won, lies on a layer that battles hide.
  Node& layer =
      owner == BelongsTo::NoScreen ? GameLayer::current().getLayer(ModuleLayer::UI_POP_LAYER) : messageLayer();

  Node* stage = layer.child(layout);
  if (!stage) {
    stage = &layer.addChild(makePopup(load(layout)), kTipZ);
    auto closeWithOpener = [stage] {
      const TipLinks& links = stage->getOrAttach<TipLinks>();
      const auto opener = links.opener.lock();
      const bool isOpenerShown = opener && opener->isShown();
      if (links.hasOpener && !isOpenerShown) stage->removeFromParent();
    };
    stage->run(act::forever(act::after(kCheckInterval, handler(stage, closeWithOpener))));
  }

  if (owner == BelongsTo::OpeningScreen) {
    TipLinks& links = stage->getOrAttach<TipLinks>();
    links.opener = findOpener();
    links.hasOpener = !links.opener.expired();
  }
  return *stage->child(layout);
}

bool TipPopup::isOpen(std::string_view layout) { return messageLayer().child(layout); }

void TipPopup::close(std::string_view layout) {
  if (Node* stage = messageLayer().child(layout)) stage->removeFromParent();
}

void TipPopup::closeAll() {
  std::vector<Handler<void()>> all;
  for (const auto& stage : messageLayer().children()) all.push_back(stage->getOrAttach<TipLinks>().close);
  for (const auto& closing : all) closing();
}

TipPopup::TipPopup(Node& layout, ClosedBy closedBy) : BasicComponent(layout) {
  auto closing = static_cast<void (TipPopup::*)()>(&TipPopup::close);  // not the one that takes a layout's name
  layout.parent()->getOrAttach<TipLinks>().close = handler(this, closing);

  onTapBeside(closing, {}, {.isHarmless = true});
  if (closedBy == ClosedBy::AnyTap) onTap(layout, closing);
  if (Node* closeBtn = layout.lookUp("top/closeBtn")) onTap(*closeBtn, closing);

  TimerManager::add(1000, handler(this, &TipPopup::update));
}

void TipPopup::close() {
  onClose();
  getPanelRoot().parent()->removeFromParent();
}
