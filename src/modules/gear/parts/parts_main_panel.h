// A page for each arm with its eight places, in an endless row. A part that is put on here flies to its place.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/gear/parts_proxy.h"
#include "platform/scene/page_view.h"

class PartsMainPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "PartsMainPanel";
  explicit PartsMainPanel(const PanelPlace& place);
  void endFlight();  // puts a part that flies, or is about to, into its place at once

 private:
  struct Slot {
    Node& root;
    Node& icon = root.find("icon");
    Node& lock = root.find("lockImg");
    Node& canWear = root.find("Panel_enableTag");
    Text& level = root.find("Label_limitLv");
  };
  struct Page {
    Node& root;
    Node& tag;     // names the arm above the pages
    int type = 0;  // the arm
    std::vector<Slot> slots = {};
  };
  struct Place {
    int type = 0, part = 0;  // the arm, and which of its eight places
    bool operator==(const Place&) const = default;
  };
  struct Label {
    Node& root;
  };
  void onInitAllPage();
  void onShowHandler() override { onInitAllPage(); }
  void onHideHandler() override { endFlight(); }
  void drawPage(Page& page);
  void updateSlot(Slot& slot, const Place& place);  // draws it, and lets a part that has been put on fly to it
  void drawArmInView(int page);
  void onTurned(int page) { drawArmInView(page); }

  void onPartClicked(const Place& place);
  bool onEquip(const OrdnanceInfo& part);  // false: nothing was sent, and the part stays in view
  void fly(Slot& slot, const OrdnanceInfo& part);
  void onLanded();
  void onPageMove(int direction) { pages_.turnTo(pages_.current() + direction); }
  void onPartsWarehouse();
  void onPartsExplore();

  int64_t flyingId_ = 0;  // the part that is about to get to its place
  bool hasFlightBegun_ = false;
  Vec2 watchOrdnancePos_;  // where the part was shown, on the screen
  PageView& pages_ = find("pagePanel");
  Node& cover_ = find("cover");  // over the whole page, so that nothing can be pressed while a part flies
  Node& warehouseBtn_ = find("bottom/Button_warehouse");
  std::vector<Page> pageList_;
  std::vector<Label> tags_ = findNumbered<Label>("pageTags/Image_page_", 4);
  // What all parts of the arm in view add, by PartsBonus::kind.
  std::vector<Label> sums_ = findNumbered<Label>("bottom/sum", 4);
};
