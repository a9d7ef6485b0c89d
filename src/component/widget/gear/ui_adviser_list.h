// Chooses the adviser who is to lead a team, among those who hold no office.
//
//   module().show<UIAdviserList>(handler(this, &X::onAdviser));      // void onAdviser(Id id)
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/gear/consigliere_proxy.h"

class Sprite;

class UIAdviserList : public BasicPanel {
 public:
  static constexpr auto NAME = "UIAdviserList";
  explicit UIAdviserList(const PanelPlace& place);
  void setSubject(const Handler<void(Id)>& onChosen);

 private:
  void draw();
  struct Item {
    Node& root;
    Sprite& head = root.find("headImg");
    Text& name = root.find("nameTxt");
    Node& stars = root.find("stars");
    Text& command = root.find("commandTxt");
    Text& info = root.find("infoTxt");
    Text& skills = root.find("skillTxt");
    Node& choose = root.find("btn_ok");
  };
  void drawItem(Item& item, const AdviserInfo& adviser);
  void onChoose(Id id);
  void onRecruit();

  Handler<void(Id)> onChosen_;
  ListView& list_ = find("listView");
  Node& nobody_ = find("nobody");
};
