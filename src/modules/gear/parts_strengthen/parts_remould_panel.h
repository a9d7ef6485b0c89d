// A part is remoulded for four materials. It loses levels of strengthening on the way, unless drawings are spent as well:
// that is advanced remoulding.
#pragma once
#include "component/widget/cost_icons.h"
#include "component/widget/question.h"
#include "modules/gear/parts_strengthen/parts_panel.h"
#include "platform/scene/button.h"

class PartsRemouldPanel final : public PartsPanel {
 public:
  static constexpr auto NAME = PartsStrengthenOpen::REMOULD;
  explicit PartsRemouldPanel(const PanelPlace& place);
  void draw() override;

 private:
  void onHideHandler() override { advanced_.setSelected(false); }
  void partsChange(int64_t partId);  // the part has been remoulded
  std::vector<RewardItem> materials() const;
  int whyNotAdvanced() const;  // the number of a text; 0: the player can pay for it
  void onCheckBoxClicked(bool isOn);
  std::optional<Offer> nextLevelOffer() const;

  Node& remouldBtn_ = find("remouldBtn");
  CheckBox& advanced_ = info_.find("advancedBox");
  CostIcons costs_{info_, 5, StringUtils::formatNumberByK3};
};
