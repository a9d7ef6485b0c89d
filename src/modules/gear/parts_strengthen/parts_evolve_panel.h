// A violet part becomes one of the next quality. The materials that its remoulding has cost come back.
#pragma once
#include "component/widget/cost_icons.h"
#include "component/widget/question.h"
#include "modules/gear/parts_strengthen/parts_panel.h"

class PartsEvolvePanel final : public PartsPanel {
 public:
  static constexpr auto NAME = PartsStrengthenOpen::EVOLVE;
  explicit PartsEvolvePanel(const PanelPlace& place);
  void draw() override;

 private:
  std::vector<RewardItem> price() const;
  std::optional<Offer> evolveOffer() const;
  void onTipBtnClicked();

  Node& rewards_ = info_.find("rewards");
  Node& tipsTxt_ = info_.find("tipsTxt");
  CostIcons costs_{info_, 2, StringUtils::formatNumberByK3};
};
