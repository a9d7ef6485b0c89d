// Tabs that switch between panels of a module. Its main panel holds them:
//
//   HeroTrainPanel::HeroTrainPanel(const PanelPlace& place) : BasicPanel(place) {
//     tabs_.add<HeroLvUpPanel>("升级");
//     tabs_.add<HeroStarUpPanel>("升星");
//     tabs_.condition = handler(this, &HeroTrainPanel::openMethod);
//   }
//   ...
//   UITabControl tabs_{*this};                   // on the layout's "tabStrip tabs"
//
// When the module opens, the tab that was asked for is selected, or else the first one.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/tab_strip.h"

class UITabControl : public Owner {
 public:
  explicit UITabControl(BasicPanel& owner);

  template <class P>
  void add(const std::string& title) {
    owner_.module().addPanel<P>();
    add(P::NAME, title);
  }
  template <class P>
  void setDefault() {
    default_ = indexOf(P::NAME);
  }
  template <class P>
  void setBadge(int count) {
    strip_.setItemCount(indexOf(P::NAME), count);
  }
  Handler<bool(std::string_view)> condition;  // refuses a panel if it answers false
  bool keepsTab = false;                      // true: the module opens with the tab that was left

  std::string_view getCurPanelName() const;   // empty before the first choice
  int indexOf(std::string_view panel) const;  // -1 for a panel that is no tab
  TabStrip& strip() { return strip_; }

 private:
  void add(std::string_view panel, const std::string& title);
  BasicPanel& panel(int index) const;
  bool open(std::string_view panelName);
  bool onSelect(const TabChoice& choice);

  BasicPanel& owner_;
  TabStrip& strip_;
  std::vector<std::string_view> panels_;
  int default_ = 0;
};
