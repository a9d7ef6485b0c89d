// One formation: what its next level gives and costs; or, at its highest level, what it does.
#pragma once
#include "component/widget/heroes/level_popups.h"

class HeroFormationLvUpPanel final : public LevelUpPopup {
 public:
  static constexpr auto NAME = "HeroFormationLvUpPanel";
  explicit HeroFormationLvUpPanel(const PanelPlace& place);
  void setSubject(int id);
  static bool isAtTop(int id);  // then HeroFormationCheckPanel shows the formation instead

 private:
  void refresh();
  void onUpdateView();
  int formationId_ = 0;
};

class HeroFormationCheckPanel final : public TopLevelPopup {
 public:
  static constexpr auto NAME = "HeroFormationCheckPanel";
  explicit HeroFormationCheckPanel(const PanelPlace& place);
  void setSubject(int id);
};
