// The pages of those who look for a legion.
#pragma once
#include "component/widget/legion/ui_legion_info.h"
#include "component/widget/question.h"
#include "component/widget/ui_radio_group.h"
#include "modules/legion/apply/legion_apply_module.h"
#include "platform/scene/edit_box.h"

// What both lists have in common: a tap on a legion opens its card.
class LegionChoicePanel : public BasicPanel {
 protected:
  using BasicPanel::BasicPanel;
  struct Choice {
    Node& root;
    Text& applied = root.find("appliedTxt");
    Button& look = root.find("lookBtn");  // opens the legion's card
  };
  void showLegions(const std::optional<std::vector<LegionShortInfo>>& legions);

  ListView& list_ = find("list");

 private:
  void drawLegion(Choice& row, const LegionShortInfo& legion);
  void onLegion(const LegionShortInfo& legion);
};

class LegionRecommendPanel : public LegionChoicePanel {
 public:
  static constexpr auto NAME = "LegionRecommendPanel";
  explicit LegionRecommendPanel(const PanelPlace& place);
  void onShowHandler() override;

 private:
  void refresh();
  void onChangeTap();
};

class LegionListPanel : public LegionChoicePanel {
 public:
  static constexpr auto NAME = "LegionListPanel";
  explicit LegionListPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void onHideHandler() override;
  void onFound(const std::vector<LegionShortInfo>& legions);
  void clearSearch();
  void onSearch();
  void refresh();
  void updateClearButton();  // it is dark if there is no search to clear

  // The legions that the last search has found. None: all legions are shown.
  std::optional<std::vector<Id>> foundIds_;
  EditBox& nameBox_ = find("search/nameBox");
  CheckBox& openBox_ = find("search/openBox");
};

class LegionCreatePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionCreatePanel";
  explicit LegionCreatePanel(const PanelPlace& place);

 private:
  void onShowHandler() override { showPrices(); }
  void onHideHandler() override;
  void showPrices();
  int missingEntryText() const;
  std::optional<Offer> foundLegionOffer();
  void foundLegion();

  EditBox& nameBox_ = find("nameBox");
  CheckBox& freeBox_ = find("join/box1");
  CheckBox& approvedBox_ = find("join/box2");
  CheckBox& goldBox_ = find("pay/box1");
  CheckBox& resourcesBox_ = find("pay/box2");
  UIRadioGroup joinWay_{{&freeBox_, &approvedBox_}, UIRadioGroup::FIRST};
  UIRadioGroup payWay_{{&goldBox_, &resourcesBox_}, UIRadioGroup::FIRST};  // in the order of LegionProxy::Price
};
