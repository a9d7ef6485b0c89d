// The heads, or the pendants, that the player may choose from, by their kind; and how he would look.
#pragma once
#include "component/screen/page_of.h"
#include "component/widget/question.h"
#include "component/widget/ui_head_img.h"
#include "framework/table.h"
#include "game/proxy/player/role_proxy.h"

class FacePanel : public BasicPanel {
 public:
  enum What { HEADS, PENDANTS };
  void update() override;

 protected:
  FacePanel(const PanelPlace& place, What what);

 private:
  struct Cell {
    Node& root;
    Node& holder = root.find("head");
    Node& chosen = root.find("chosenImg");
  };
  enum Kind { USUAL = 1, VIP = 2, EVENT = 3, OWN_PICTURE = 4 };  // the column "type" of both tables
  static Kind kindOf(Row row);

  void onShowHandler() override;
  void onHideHandler() override { chosen_ = 0; }
  void build();
  void addKind(Kind kind, const std::vector<Row>& all);
  void draw(Cell& cell, Row row);
  void refresh();
  void onWorn(const HeadAnswer& worn);
  bool isOwned(Row row) const;
  void onFace(int id);
  void onSave(int face);
  std::optional<Offer> uploadOffer() const;
  void onHelp();

  What what_;
  int chosen_ = 0, worn_ = 0;   // ids of faces; 0: none
  std::map<int, Node*> cells_;  // by the ids of the faces
  UIHeadImg& preview_ = UIHeadImg::on(find("stage/head"));
  ListView& list_ = find("list");
  Text& waitTxt_ = find("foot/waitTxt");
};

using HeadSettingPanel = PageOf<FacePanel, "HeadSettingPanel", FacePanel::HEADS>;
using PendantSettingPanel = PageOf<FacePanel, "PendantSettingPanel", FacePanel::PENDANTS>;
