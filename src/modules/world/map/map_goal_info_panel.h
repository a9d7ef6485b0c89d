// A resource point: what it holds, how rich it is, how strong its guards are, and the way there. From here the player
// attacks or spies on it, shows it to others, or marks it. A player's city is marked here, too.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/social/friend_proxy.h"
#include "game/proxy/world/world_proxy.h"

class MapGoalInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MapGoalInfoPanel";
  enum class Page { GOAL, MARK };  // the point itself, or the tags to mark it with
  explicit MapGoalInfoPanel(const PanelPlace& place);
  void setSubject(const WorldTileInfo& tile, Page page);
  void setSubject(const WorldTileInfo& tile, const PlayerBriefInfo& owner);  // marks the owner's city

 private:
  void onTilesChanged();
  void refreshGoal();
  void showPage(Page page);
  void showGoal();
  void showRiches(int loyalty);  // tables and messages call a point's riches its loyalty
  void showNameColor();
  void showMarkedTags();
  void onTag(int tag);
  void showTag(int tag);
  WorldCollectionInfo currentMark() const;  // the place, with the tags that are chosen now
  void onAttack();
  void onSpy();
  void onShare();
  void onSave();
  void onRichTip();

  WorldTileInfo tile_;
  std::optional<PlayerBriefInfo> owner_;  // whose city is marked; none for a resource point
  bool tags_[WorldCollectionInfo::TAGS] = {};
  Button& shareBtn_ = find("goal/shareBtn");
};
