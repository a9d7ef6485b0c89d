// The warehouse: what the player has of each resource, how fast it grows, and whether robbers could take it.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tip.h"
#include "game/proxy/player/item_buff_proxy.h"
#include "platform/scene/button.h"

class WarehouseModule : public BasicModule {
 public:
  WarehouseModule();
};

class WarehousePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "WarehousePanel";
  explicit WarehousePanel(const PanelPlace& place);

 private:
  struct Resource;
  void refresh();
  static const Resource resources[];

  struct Line {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& yield = root.find("yieldTxt");
    Text& unit = root.find("unitTxt");
    Sprite& marker = root.find("stateImg");
    Button& tip = root.find("tipBtn");
    Text& num = root.find("numTxt");
    Text& state = root.find("stateTxt");
    ProgressBar& bar = root.find("barBg/bar");
    Button& get = root.find("getBtn");
  };

  void onShowHandler() override { refresh(); }
  void drawLine(Line& line, const Resource& resource);
  static double yieldOf(const Resource& resource);
  void onTip(const Resource* resource);
  UITip::Content yieldTip(const Resource* resource) const;  // what raises and lowers the yield
  void onRefill(int fillListId);

  std::vector<Line> lines_ = findNumbered<Line>("lines/item", 5);
};
