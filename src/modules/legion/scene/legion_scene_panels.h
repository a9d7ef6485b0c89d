// The legion's camp, and the list of all legions.
#pragma once
#include "component/widget/legion/ui_legion_info.h"
#include "modules/legion/scene/legion_scene_module.h"
#include "platform/scene/edit_box.h"

class LegionSceneHallPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionSceneHallPanel";
  explicit LegionSceneHallPanel(const PanelPlace& place);
  void ask() { proxy<LegionProxy>().askHub(); }

 private:
  void onShowHandler() override;
  void showLegion();
  void showHall();
  void showBadges();
  void onHouse(int index);
  void onNotice();
  void onChat();
};

class LegionSceneAllListPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionSceneAllListPanel";
  explicit LegionSceneAllListPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Node& own = root.find("own");
    Sprite& activity = root.find("activity");
  };
  void onShowHandler() override;
  void onHideHandler() override { onReset(); }
  void onLegions();
  void onFound(const std::vector<LegionShortInfo>& infos);
  void showLegions(std::optional<std::vector<LegionShortInfo>> legions);
  void drawLegion(Line& line, const LegionShortInfo& info);
  void onLegion(const LegionShortInfo& info);
  void onSearch();
  void onReset();
  void showReset();  // dark when there is nothing to clear

  bool isSearch_ = false;
  ListView& list_ = find("list");
  EditBox& nameBox_ = find("search/nameBox");
};
