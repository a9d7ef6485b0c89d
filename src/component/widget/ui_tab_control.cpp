#include "component/widget/ui_tab_control.h"

#include "component/screen/basic_module.h"
#include "platform/core/cause.h"

namespace {

// What lies over a page, back to front: a letter that the player writes there, a report that he reads.
std::vector<std::weak_ptr<Node>> visibleNodesOver(const Node& page, const Node& frame) {
  const auto& all = page.parent()->children();
  auto at = std::ranges::find(all, &page, &std::shared_ptr<Node>::get);
  std::vector<std::weak_ptr<Node>> found;
  std::copy_if(at + 1, all.end(), std::back_inserter(found),
               [&frame](const auto& node) { return node->isVisible() && node.get() != &frame; });
  return found;
}

}  // namespace

UITabControl::UITabControl(BasicPanel& owner) : owner_(owner), strip_(TabStrip::on(owner.getPanelRoot().find("tabs"))) {
  strip_.onSelect = handler(this, &UITabControl::onSelect);
  owner.getPanelRoot().setTouchEnabled(false);  // some of its pages lie behind it, and need their touches
  owner.selectTab = handler(this, &UITabControl::open);
}

void UITabControl::add(std::string_view panel, const std::string& title) {
  panels_.push_back(panel);
  owner_.exposeToGuide("tabBtn" + std::to_string(panels_.size()), strip_.add(title));
}

int UITabControl::indexOf(std::string_view panel) const {
  auto found = std::ranges::find(panels_, panel);
  return found == panels_.end() ? -1 : int(found - panels_.begin());
}

std::string_view UITabControl::getCurPanelName() const {
  return strip_.selected() < 0 ? std::string_view() : panels_[size_t(strip_.selected())];
}

BasicPanel& UITabControl::panel(int index) const { return *owner_.module().getPanel(panels_[size_t(index)]); }

// A tab that is already chosen shows its panel anew; one that is refused leaves what is there.
// False: no tab shows that panel.
bool UITabControl::open(std::string_view panelName) {
  int usual = keepsTab && strip_.selected() >= 0 ? strip_.selected() : default_;
  int index = panelName.empty() ? usual : indexOf(panelName);
  if (panels_.empty()) return false;
  if (index < 0) {
    if (strip_.selected() < 0) strip_.select(default_);  // the page beneath a panel that is no tab
    return false;
  }

  if (strip_.select(index)) return true;
  if (strip_.selected() >= 0) {
    panel(strip_.selected()).show();
  } else {
    strip_.select(default_);
  }
  return true;
}

bool UITabControl::onSelect(const TabChoice& choice) {
  bool mayRefuse = strip_.selected() >= 0 || choice.index != default_;  // the page can't stay empty
  if (condition && !condition(panels_[size_t(choice.index)]) && mayRefuse) return false;

  // What the player reads or writes over the page stays in front when the tab changes by itself.
  const bool comesByItself = strip_.selected() >= 0 && !Cause::now().isPlayer;
  std::vector<std::weak_ptr<Node>> inFront;
  if (comesByItself) inFront = visibleNodesOver(panel(strip_.selected()).getPanelRoot(), owner_.getPanelRoot());

  if (strip_.selected() >= 0) panel(strip_.selected()).hide();
  BasicPanel& chosen = panel(choice.index);
  chosen.guideValue = choice.guide;
  chosen.show();

  for (const auto& kept : inFront)
    if (auto node = kept.lock(); node && node->isVisible()) node->raise();
  return true;
}
