// Grants of prestige, of which the player may take one a day.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "framework/table.h"

class PersonInfoMRRewardPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "PersonInfoMRRewardPanel";
  explicit PersonInfoMRRewardPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& price = root.find("price/numTxt");
    Sprite& coin = root.find("price/icon");
    Button& take = root.find("takeBtn");
  };
  void onShowHandler() override;
  void drawGrant(Line& line, const Row& grant, int index);
  std::optional<Offer> takeGrantOffer(int id) const;

  ListView& list_ = find("list");
};
