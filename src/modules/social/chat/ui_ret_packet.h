// What the player finds when he reaches into a red packet, and who else has got something. It bursts open if there is
// something in it for him. UIRetPacket is for those that the server announces, UIRetPacketNew for those that players
// hand out.
//
//   module().show<UIRetPacketNew>(view);
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/events/red_bag_proxy.h"

class BurstingPacket : public BasicPanel {
 protected:
  using BasicPanel::BasicPanel;
  void showContent(bool isBursting);
  void onHideHandler() override;

 private:
  void fadeContentIn();

  Node& content_ = find("content");
  Node& burst_ = find("burst");
};

class UIRetPacket : public BurstingPacket {
 public:
  static constexpr auto NAME = "UIRetPacket";
  explicit UIRetPacket(const PanelPlace& place);
  void setSubject(const RedPackageView& view);

 private:
  struct Line {
    Node& root;
    Text& name = root.find("lab_name");
    Text& info = root.find("lab_info");
  };
  void drawGrab(Line& row, const RedPackageView::Grab& grab);
};

class UIRetPacketNew : public BurstingPacket {
 public:
  static constexpr auto NAME = "UIRetPacketNew";
  explicit UIRetPacketNew(const PanelPlace& place);
  void setSubject(const PersonRedPacketView& view);

 private:
  struct Line {
    Node& root;
    Node& head = root.find("playerIcon");
    Node& best = root.find("bestHandPanel");
    Text& name = root.find("playerNameLab");
    Text& time = root.find("timeLab");
    Text& num = root.find("numLab");
  };
  void drawGrab(Line& row, const RedPacketGrabInfo& grab);

  Id bestHand_;  // the player who got the largest share
};
