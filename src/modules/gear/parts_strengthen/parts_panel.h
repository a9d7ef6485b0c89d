// What the tabs have in common: the part, and what it is worth.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/gear/parts_lines.h"

class PartsPanel : public BasicPanel {
 public:
  explicit PartsPanel(const PanelPlace& place) : BasicPanel(place) {}
  virtual void draw() = 0;  // called at each show, and when the part or what the player can pay with has changed

 protected:
  const OrdnanceInfo& part() const;  // an empty one if the player has no part, or no longer this one
  // Shows the part, and what would change if it became `next`. Null: it can't be improved any further here.
  void showPart(PartsLines::Order order, const OrdnanceInfo* next = nullptr, const RichLabelLines& more = {});
  void play(const char* effect);  // plays an effect on the part
  Node& partIcon_ = find("head/icon");
  Node& info_ = find("info");

 private:
  void onShowHandler() override { draw(); }
};
