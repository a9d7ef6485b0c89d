#include "component/widget/tab_strip.h"

#include "component/screen/effects.h"
#include "component/widget/badge.h"
#include "game/game_ui.h"
#include "platform/scene/button.h"
#include "platform/scene/layout.h"
#include "platform/scene/list_view.h"
#include "platform/scene/pictures.h"

namespace {
constexpr float kWidestTab = 150, kGap = 6, kTabHeight = 52, kChosenHeight = 60;
constexpr Color kTitleOn = color(0xffeec4);
constexpr Color kTitleOff = color(0xd9c195);
constexpr Color kInnerOff = color(0x5d4630);
constexpr auto kLevelUpEffect = "rgb-jiantou";

// Tabs below tabs ("innerTabs"): they stand on paper, and are lower.
bool isInner(const Node& place) { return !place.lookUp("line"); }

}  // namespace

Button& TabStrip::add(const std::string& title) {
  auto tab = std::static_pointer_cast<Button>(Layout::make(isInner(holder_) ? "innerTab" : "tab"));
  tab->setText(title);
  Taps::wire(*tab, handler(this, &TabStrip::onTap, count()), {.lockMs = 50, .isHarmless = true});
  tabs_.push_back(&holder_.addChild(tab));
  draw(count() - 1);
  arrange();
  return *tab;
}

bool TabStrip::select(int index, std::optional<int> guide) {
  if (index == selected_ || index < 0 || index >= count()) return false;
  if (selected_ >= 0 && GameUi::current().hasPlayerMovedOn()) return false;
  if (onSelect && !onSelect({index, guide})) return false;

  const int before = selected_;
  selected_ = index;
  if (before >= 0) draw(before);
  draw(index);
  ListView::rewindIn(*holder_.parent());
  onSelected();
  return true;
}

void TabStrip::draw(int index) {
  Button& button = tab(index);
  const bool isSelected = index == selected_;
  if (isInner(holder_)) {
    button.setPictures(Pictures::find(isSelected ? "images/ui/innerTabSelected.png" : "images/ui/innerTab.png"));
    button.title().setOwnColor(isSelected ? kTitleOn : kInnerOff);
    return;
  }

  button.setPictures(Pictures::find(isSelected ? "images/ui/tabSelected.png" : "images/ui/tab.png"));
  button.setSize(button.width(), isSelected ? kChosenHeight : kTabHeight);
  button.title().setOwnColor(isSelected ? kTitleOn : kTitleOff);
}

void TabStrip::arrange() {
  int shownCount = int(std::ranges::count_if(tabs_, [](Button* tab) { return tab->isVisible(); }));
  float room = holder_.width() - kGap;
  float width = std::min(kWidestTab, room / float(std::max(1, shownCount)) - kGap);

  float x = kGap;
  for (Button* tab : tabs_) {
    if (!tab->isVisible()) continue;
    tab->setAnchor(0, 0);
    tab->setPosition(x, 0);
    tab->setSize(width, tab->height());

    Node& badge = tab->find("badge");
    Node& arrow = tab->find("levelUp");
    badge.setPosition(width + 1, kTabHeight - 8);  // grows to the left, away from the next tab
    arrow.setPosition(8, kTabHeight - 3);          // in the other corner, off the title
    x += width + kGap;
  }
}

void TabStrip::setVisible(int index, bool visible) {
  tab(index).setVisible(visible);
  arrange();
}

void TabStrip::setItemCount(int index, int count) { Badge{tab(index).find("badge")}.show(count); }

void TabStrip::setLevelUp(int index, bool on) {
  Node& place = tab(index).find("levelUp");
  if (on && place.children().empty()) Effects::play(kLevelUpEffect, place).setScale(0.6f);
  place.setVisible(on);
}
