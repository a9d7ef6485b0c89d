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
  void setSubject(int talentId) { talentId_ = talentId; }

 private:
  void onShowHandler() override;
  void refresh();
  void showText(const Talent& talent);
  void showNeeds(const Talent& talent);
  void onLevelRaised(int talentId);
  std::optional<Offer> nextLevelOffer() const;
  void close() { hide(); }
  void putToUse();
  void onPutToUse() {
    if (isOwnAnswer()) {
      hide();
    } else {
      refresh();
    }
  }

  int talentId_ = 0;
  Sprite& icon_ = find("icon");
  Sprite& iconFrame_ = find("frame");
  Text& levelTxt_ = find("lvTxt");
  Text& captionTxt_ = find("captionTxt");
  Text& infoTxt_ = find("infoTxt");
  Text& needsTxt_ = find("needsTxt");
  Node& costPanel_ = find("costs");
  Node& stamp_ = find("maxImg");
  CostIcons costs_{costPanel_, 4, StringUtils::formatNumberByK};
  Button& levelUpBtn_ = find("upBtn");
  Button& useBtn_ = find("useBtn");
};
