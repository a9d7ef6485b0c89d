// Earlier results of purifying, of which the player takes one back: with 还原, or by marking one and closing the list
// with its own button. Closing the list in any other way changes nothing.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "platform/scene/sprite.h"

struct TreasureSelect {
  std::vector<TreasureChoice> choices;
  Handler<bool(int)> onSelect;  // called with the number of the chosen result; yields false if nothing was sent
};

class UITreasureSelect final : public BasicPanel {
 public:
  static constexpr auto NAME = "UITreasureSelect";
  explicit UITreasureSelect(const PanelPlace& place);
  void setSubject(const TreasureSelect& select);
  void onClosePanelHandler() override;

 private:
  struct Line {
    Node& root;
    Sprite& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& property = root.find("propertyTxt");
    Node& mark = root.find("mark");
    Node& confirm = root.find("confirmBtn");
  };
  void cancel() { hide(); }
  void drawChoice(Line& line, const TreasureChoice& choice);
  void onRow(int number);
  void onConfirm(int number);

  TreasureSelect select_;
  std::optional<int> chosenNumber_ = {};  // of the marked result
  ListView& list_ = find("list");
};
