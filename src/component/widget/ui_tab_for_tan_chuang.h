// Tabs within a popup: each shows one part of its layout.
//
//   UITabForTanChuang& tabs = UITabForTanChuang::on(find("tabs"));      // a "tabStrip"
//   tabs.add(find("taskPage"), "战功任务");
//   tabs.strip().setItemCount(0, waiting);
//
// Tabs that switch between panels of a full screen: UITabControl.
#pragma once
#include "component/widget/tab_strip.h"

class UITabForTanChuang : public Owner {
 public:
  static UITabForTanChuang& on(Node& place) { return place.getOrAttach<UITabForTanChuang>(); }
  explicit UITabForTanChuang(Node& place) : strip_(TabStrip::on(place)) {
    strip_.onSelect = handler(this, &UITabForTanChuang::onSelect);
  }
  // The first page is seen until another one is selected.
  void add(Node& page, const std::string& title) {
    pages_.push_back(&page);
    page.setVisible(false);
    strip_.add(title);
    if (pages_.size() == 1) strip_.select(0);
  }
  TabStrip& strip() { return strip_; }
  Handler<bool(int)> condition;  // refuses a tab if it answers false

 private:
  bool onSelect(const TabChoice& choice) {
    if (condition && !condition(choice.index)) return false;
    for (Node* page : pages_) page->setVisible(page == pages_[size_t(choice.index)]);
    return true;
  }

  TabStrip& strip_;
  std::vector<Node*> pages_;
};
