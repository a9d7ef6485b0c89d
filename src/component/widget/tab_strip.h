// A row of tabs on a widget of a layout ("tabStrip tabs"). They share its width; one is selected.
//
//   TabStrip& tabs = TabStrip::on(find("tabs"));
//   for (auto title : {"一区", "二区"}) tabs.add(title);
//   tabs.onSelect = handler(this, &X::onTab);        // answers whether the tab may be changed
//
// Tabs that stand for panels: UITabControl.
#pragma once
#include <string>
#include <vector>

#include "component/screen/tap.h"
#include "platform/scene/node.h"

class Button;

struct TabChoice {
  int index;  // from 0
  // The number that the guide's step hands over if it selects the tab, such as how many soldiers to recruit.
  std::optional<int> guide;
};

class TabStrip : public Owner {
 public:
  static TabStrip& on(Node& place) { return place.getOrAttach<TabStrip>(); }

  Button& add(const std::string& title);
  int count() const { return int(tabs_.size()); }
  Button& tab(int index) const { return *tabs_[size_t(index)]; }
  int selected() const { return selected_; }              // -1: none yet
  bool select(int index, std::optional<int> guide = {});  // false if the old tab stays, as when the player has moved on
  Handler<bool(const TabChoice&)> onSelect;               // refuses the tab if it answers false
  Handler<void()> onSelected;                             // called when the new tab is selected

  void setVisible(int index, bool visible);  // the others close up
  void setItemCount(int index, int count);   // its badge shows how much waits behind the tab; 0: no badge
  void setLevelUp(int index, bool on);       // an arrow shows that something behind the tab can be raised

  explicit TabStrip(Node& holder) : holder_(holder) {}  // made by on()

 private:
  void onTap(int index, const Tap& tap) { select(index, tap.guide); }
  void draw(int index);
  void arrange();

  Node& holder_;
  std::vector<Button*> tabs_;
  int selected_ = -1;
};
