// The player's friends, and who might become one; and the blessings that they have sent him.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/social/friend_proxy.h"
#include "platform/scene/edit_box.h"

class FriendListPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "FriendListPanel";
  explicit FriendListPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Node& head = root.find("head");
    Text& name = root.find("nameTxt");
    Text& level = root.find("lvTxt");
    Button& bless = root.find("blessBtn");
    Button& add = root.find("addBtn");
  };
  void onShowHandler() override;
  void onHideHandler() override;
  void showAll();
  void onFriends(const std::optional<FriendInfo>& added);
  void onFound(const FriendInfo& found);
  void refresh();
  void drawPerson(Line& row, const FriendInfo& person);
  void onSearch();
  void updateSearchBtn();  // the button is dark if the box is empty and all friends are listed
  void onPlayer(Id playerId);
  void onAdd(Id playerId);
  void blessFriends(const std::vector<Id>& friendIds);
  void blessAll();

  // The only player in the list: he was searched for, or has just become a friend. None: all friends are listed.
  std::optional<FriendInfo> onlyListed_;
  EditBox& nameBox_ = find("downPanel/inputBox");
  Node& blessAllBtn_ = find("downPanel/autoBlessBtn");
};

class FriendBlessPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "FriendBlessPanel";
  explicit FriendBlessPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Node& head = root.find("head");
    Text& name = root.find("nameTxt");
    Text& level = root.find("lvTxt");
    Button& get = root.find("getBtn");
  };
  void onShowHandler() override { refresh(); }
  void refresh();
  void drawBlessing(Line& row, const BlessInfo& blessing);
  void onPlayer(Id playerId);
  void takeBlessings(const std::vector<Id>& friendIds);
  void takeAllBlessings();
};
