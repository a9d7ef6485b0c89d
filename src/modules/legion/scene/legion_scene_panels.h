// The legion's camp, and the list of all legions.
#pragma once
#include "component/widget/legion/ui_legion_info.h"
#include "modules/legion/scene/legion_scene_module.h"
#include "platform/scene/edit_box.h"

class LegionSceneHallPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionSceneHallPanel";
  explicit LegionSceneHallPanel(const PanelPlace& place);
  void askServer() { proxy<LegionProxy>().askHub(); }  // for all that the camp shows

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
  void onHideHandler() override { clearSearch(); }
  void showAllLegions();
  void onFound(const std::vector<LegionShortInfo>& legions);
  void showLegions(std::optional<std::vector<LegionShortInfo>> legions);
  void drawLegion(Line& line, const LegionShortInfo& legion);
  void onLegion(const LegionShortInfo& legion);
  void onSearch();
  void clearSearch();
  void updateResetButton();  // it is dark if there is no search to clear

  bool showsSearch_ = false;  // the list shows what a search has found
  ListView& list_ = find("list");
  EditBox& nameBox_ = find("search/nameBox");
};
