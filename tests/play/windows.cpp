#include "play/windows.h"

#include "component/screen/basic_module.h"
#include "game/game_ui.h"
#include "game/module_config.h"
#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/scene/touch.h"
#include "play/client.h"
#include "play/widgets.h"
#include "support/text_check.h"

namespace {

constexpr double kOpening = 1;  // s until a window's pictures have come, and what covers the change is gone

// Whether a node belongs to the guide, or to what welcomes a new player: these lie over all screens.
bool isGuide(const Node* node) {
  while (node && (node->z() < UI_Z_ORDER_SEC_TOP || node->z() >= UI_Z_ORDER_TOP)) node = node->parent();
  return node != nullptr;
}

}  // namespace

WindowJudge::Windows::const_iterator WindowJudge::find(const Node* node) const {
  return std::ranges::find(windows_, node, [](const Window& window) { return window.node.lock().get(); });
}

void WindowJudge::judgeFrame() {
  const double now = Clock::seconds();
  if (now - lastFrame_ > kOpening) awakeSince_ = now;
  lastFrame_ = now;

  // A window that was on its way when the phone fell asleep may come behind the offer of a new link.
  const bool hasPlayerActed = Cause::playerActions() != playerActions_;
  const bool isPlayersDoing = hasPlayerActed && now - awakeSince_ > kOpening;
  playerActions_ = Cause::playerActions();

  // An open screen counts as newly opened when it comes in front of another one, but not when that one has closed.
  const GameUi& ui = GameUi::current();
  const std::string frontBefore = std::exchange(frontScreen_, ui.getCurShowModuleName());
  const bool hasComeForward = frontScreen_ != frontBefore && ui.isModuleShow(frontBefore);

  const std::vector<Node*> shown = Client::windows();
  std::erase_if(windows_, [&](const Window& window) {
    const auto node = window.node.lock();
    const bool isOpen = std::ranges::count(shown, node.get()) > 0;
    if (!isOpen) return true;
    const BasicModule* module = BasicModule::of(*node);
    return hasComeForward && module && module->name == frontScreen_;
  });
  for (Node* node : shown)
    if (find(node) == windows_.end()) windows_.push_back({node->weak_from_this(), now, !isPlayersDoing});

  for (Window& window : windows_) {
    if (window.isJudged || now - window.since < kOpening) continue;
    window.isJudged = true;
    judge(window);
  }
}

// A window lies behind what takes a touch on its close button. Only the guide may lie over what it leads to.
void WindowJudge::judge(const Window& window) const {
  const auto node = window.node.lock();
  const Node* closeButton = node->lookUp("top/closeBtn");
  if (!closeButton || !closeButton->isVisible()) return;

  // Looks for the window of what takes the touch, up to the layer that holds both.
  const Node* taker = Touch::taker(middleOf(*closeButton));
  for (const Node* part = taker; part && !node->isWithin(*part); part = part->parent()) {
    const auto front = find(part);
    const bool endsSoon = part->name() == "room";  // GameLayer::getScaledLayer(), for effects and notices
    if (front == windows_.end() || endsSoon) continue;
    if (front->since < window.since && !isGuide(part))
      reportFault(pathOf(*node) + " has opened behind " + pathOf(*part));
    return;
  }
}
