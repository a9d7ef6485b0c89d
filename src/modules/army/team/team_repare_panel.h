// The wounded, kind by kind, and what healing them costs. The layout calls silver `yuanb` and gold `money`.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "game/proxy/army/soldier_proxy.h"

class TeamReparePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TeamReparePanel";
  explicit TeamReparePanel(const PanelPlace& place);

 private:
  struct KindRow {
    Node& root;
    Sprite& person = root.find("person");
    Text& name = root.find("nameTxt");
    Text& count = root.find("countTxt");
    Text& silver = root.find("yuanb");
    Text& gold = root.find("money");
    Node& silverBtn = root.find("yuanBtn");
    Node& goldBtn = root.find("moneyBtn");
  };

  void refresh();
  void onShowHandler() override { refresh(); }
  void drawKind(KindRow& row, const WoundedSoldierInfo& wounded);

  struct Cost {
    int64_t gold = 0, silver = 0;
    int men = 0;
  };
  // `typeId` is the kind of soldiers to heal, or 0 for all of them.
  static Cost costOf(int typeId);
  std::optional<Offer> healForSilverOffer(int typeId) const;
  std::optional<Offer> healForGoldOffer(int typeId) const;

  ListView& list_ = find("listView");
};
