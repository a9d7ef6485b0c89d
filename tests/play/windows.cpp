#include "play/windows.h"

#include "component/screen/basic_module.h"
#include "game/game_ui.h"
#include "game/module_config.h"
#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/scene/touch.h"
#include "play/client.h"
#include "support/text_check.h"

// Whether a node belongs to the guide, or to what welcomes a new player: these lie over all screens.
static bool isGuide(const Node* node) {
  while (node && (node->z() < UI_Z_ORDER_SEC_TOP || node->z() >= UI_Z_ORDER_TOP)) node = node->parent();
  return node != nullptr;
}

WindowJudge::Windows::const_iterator WindowJudge::find(const Node* node) const {
  return std::ranges::find(windows_, node, [](const Window& one) { return one.node.lock().get(); });
}

// A window lies behind what takes a touch on its close button. Only the guide may lie over what it leads to.
void WindowJudge::judge(const Window& window) const {
  const auto node = window.node.lock();
  const Node* button = node->lookUp("top/closeBtn");
  if (!button || !button->isVisible()) return;
  const Rect box = button->worldBox();
  const Node* taker = Touch::taker({box.x + box.width / 2, box.y + box.height / 2});
  // Looks for the taker's own window, up to the layer that holds both.
  for (const Node* at = taker; at && !isWithin(node.get(), *at); at = at->parent()) {
    const auto front = find(at);
    const bool endsSoon = at->name() == "room";  // GameLayer::getScaledLayer(), for effects and notices
    if (front == windows_.end() || endsSoon) continue;
    if (front->since < window.since && !isGuide(at)) reportFault(pathOf(*node) + " has opened behind " + pathOf(*at));
    return;
  }
}

void WindowJudge::look() {
  constexpr double opening = 1;  // s, until its pictures have come and what covers the change is gone
  const double now = Clock::seconds();
  if (now - looked_ > opening) woke_ = now;
  looked_ = now;
  // A window that was on its way when the phone fell asleep may come behind the offer of a new link.
  const bool isPlayersDoing = Cause::playerActions() != playerActions_ && now - woke_ > opening;
  playerActions_ = Cause::playerActions();
  const std::vector<Node*> shown = Client::windows();
  const GameUi& ui = GameUi::current();
  const std::string before = std::exchange(front_, ui.getCurShowModuleName());
  // An open screen counts as newly opened when it comes in front of another one, but not when that one has closed.
  const bool hasComeForward = front_ != before && ui.isModuleShow(before);
  std::erase_if(windows_, [&](const Window& one) {
    const auto node = one.node.lock();
    if (std::ranges::count(shown, node.get()) == 0) return true;
    const BasicModule* module = BasicModule::of(*node);
    return hasComeForward && module && module->name == front_;
  });
  for (Node* node : shown)
    if (find(node) == windows_.end()) windows_.push_back({node->weak_from_this(), now, !isPlayersDoing});
  for (Window& one : windows_) {
    if (one.isJudged || now - one.since < opening) continue;
    one.isJudged = true;
    judge(one);
  }
}
