// The heads or the pendants that the player may choose from, sorted by kind, with a preview of how he would look.
#pragma once
#include "component/screen/page_of.h"
#include "component/widget/question.h"
#include "component/widget/ui_head_img.h"
#include "framework/table.h"
#include "game/proxy/player/role_proxy.h"

class FacePanel : public BasicPanel {
 public:
  enum Page { HEADS, PENDANTS };
  void update() override;

 protected:
  FacePanel(const PanelPlace& place, Page page);

 private:
  struct Cell {
    Node& root;
    Node& holder = root.find("head");
    Node& chosen = root.find("chosenImg");
  };
  enum Kind { USUAL = 1, VIP = 2, EVENT = 3, OWN_PICTURE = 4 };  // the column "type" of both tables
  static Kind kindOf(Row row);

  void onShowHandler() override;
  void onHideHandler() override { chosenId_ = 0; }
  void buildList();
  void addKind(Kind kind, const std::vector<Row>& rows);
  void drawFace(Cell& cell, Row row);
  void refresh();
  void onHeadAnswer(const HeadAnswer& answer);
  bool isOwned(Row row) const;
  void chooseFace(int id);
  void saveFace(int id);
  std::optional<Offer> uploadOffer() const;
  void showUploadHelp();

  Page page_;
  TableName table_ = page_ == HEADS ? ConfigData::HeadPortraitConfig : ConfigData::PendantConfig;
  int chosenId_ = 0, wornId_ = 0;  // ids of heads or pendants; 0: none
  std::map<int, Node*> cells_;     // by the id of the head or pendant
  UIHeadImg& preview_ = UIHeadImg::on(find("stage/head"));
  ListView& list_ = find("list");
  Text& waitTxt_ = find("foot/waitTxt");
};

using HeadSettingPanel = PageOf<FacePanel, "HeadSettingPanel", FacePanel::HEADS>;
using PendantSettingPanel = PageOf<FacePanel, "PendantSettingPanel", FacePanel::PENDANTS>;
