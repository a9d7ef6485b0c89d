// What the world's season and its level do for everybody.
#pragma once
#include "component/screen/screen_of.h"
#include "component/widget/ui_tab_for_tan_chuang.h"

class SeasonsFourSeasonPanel : public BasicComponent {
 public:
  explicit SeasonsFourSeasonPanel(Node& page) : BasicComponent(page) {}
  void updateView();
  void update();

 private:
  struct Buff {
    std::string name, value;
    FIELDS(name, value)
  };
  struct BuffRow {
    Node& root;
    Text& name = root.find("labKey1");
    Text& value = root.find("labVal1");
  };
  void drawBuff(BuffRow& line, const Buff& buff);
};

class SeasonsWorldLevel : public BasicComponent {
 public:
  explicit SeasonsWorldLevel(Node& page);
  void updateView();
  void update();

 private:
  struct EffectRow {
    Node& root;
    Text& name = root.find("labKey1");
    Text& current = root.find("labVal11");
    Text& next = root.find("labVal12");  // at the world's next level
  };
  void showBonus(int playerLevel);
  void showEffects();
  void showEffect(EffectRow& line, const std::string& current, const std::string& next);

  std::vector<EffectRow> effects_ = findNumbered<EffectRow>("effects/line", 3);
};

class SeasonsPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "SeasonsPanel";
  explicit SeasonsPanel(const PanelPlace& place);
  void update() override;

 private:
  void onShowHandler() override;
  void onHideHandler() override;
  void updateSeason() { season_.updateView(); }
  void updateWorldLevel() { worldLevel_.updateView(); }

  SeasonsFourSeasonPanel& season_ = find("seasonPage").getOrAttach<SeasonsFourSeasonPanel>();
  SeasonsWorldLevel& worldLevel_ = find("levelPage").getOrAttach<SeasonsWorldLevel>();
  UITabForTanChuang& tabs_ = UITabForTanChuang::on(find("tabs"));
};

using SeasonsModule = PopupOf<SeasonsPanel>;
