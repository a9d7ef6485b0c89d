// The pages of those who look for a legion.
#pragma once
#include "component/widget/legion/ui_legion_info.h"
#include "component/widget/question.h"
#include "component/widget/ui_radio_group.h"
#include "modules/legion/apply/legion_apply_module.h"
#include "platform/scene/edit_box.h"

// What both lists have in common: a tap on a legion tells about it.
class LegionChoicePanel : public BasicPanel {
 protected:
  using BasicPanel::BasicPanel;
  struct Choice {
    Node& root;
    Text& applied = root.find("appliedTxt");
    Button& look = root.find("lookBtn");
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
  void onRecommended();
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
  void onClear();
  void onSearch();
  void draw();
  void showClear();  // the button that clears the search, dark if there is none

  // What the last search has found. None: all legions are shown.
  std::optional<std::vector<Id>> found_;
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
  int whatIsMissing() const;
  std::optional<Offer> foundingOffer();
  void foundLegion();

  EditBox& nameBox_ = find("nameBox");
  CheckBox& free_ = find("join/box1");
  CheckBox& approved_ = find("join/box2");
  CheckBox& gold_ = find("pay/box1");
  CheckBox& goods_ = find("pay/box2");
  UIRadioGroup joinWay_{{&free_, &approved_}, UIRadioGroup::FIRST};
  UIRadioGroup payWay_{{&gold_, &goods_}, UIRadioGroup::FIRST};
};
