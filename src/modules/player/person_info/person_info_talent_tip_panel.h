// One talent: what it does, and what the next level takes.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/cost_icons.h"
#include "component/widget/question.h"
#include "modules/player/person_info/talent.h"

class PersonInfoTalentTipPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "PersonInfoTalentTipPanel";
  explicit PersonInfoTalentTipPanel(const PanelPlace& place);
  void onShow(int talent) { id_ = talent; }

 private:
  void onShowHandler() override;
  void refresh();
  void showText(const Talent& talent);
  void showNeeds(const Talent& talent);
  void onRisen(int talent);
  std::optional<Offer> nextLevel() const;
  void onClose() { hide(); }
  void onUse();
  void onUsed() {
    if (isOwnAnswer())
      hide();
    else
      refresh();
  }

  int id_ = 0;
  Sprite& icon = find("icon");
  Sprite& iconFrame = find("frame");
  Text& levelTxt = find("lvTxt");
  Text& captionTxt = find("captionTxt");
  Text& infoTxt = find("infoTxt");
  Text& needsTxt = find("needsTxt");
  Node& costPanel = find("costs");
  Node& stamp = find("maxImg");
  CostIcons costs{costPanel, 4, StringUtils::formatNumberByK};
  Button& levelUpBtn = find("upBtn");
  Button& useBtn = find("useBtn");
};
