// The battlefield with its places, the camps' health above it and the buttons below. Battle tells it what happens.
#pragma once
#include <map>

#include "game/proxy/war/battle_report.h"
#include "modules/war/battle/battle_const.h"
#include "modules/war/battle/battle_module.h"
#include "platform/scene/button.h"

class Battle;

// A place on the field, with the labels of the troop that stands there.
struct BattlePlace {
  Node& root;
  Node& info = root.find("infoPanel");
  Node& plate = root.find("infoPanel/bgImg");
  Text& soldiers = root.find("infoPanel/hpTxt");  // how many are left
  Text& name = root.find("infoPanel/nameTxt");
  Sprite& hero = root.find("infoPanel/heroImg");  // an adviser's label has a star there
  Text& star = root.find("infoPanel/starNum");
  Vec2 home = root.position();
  Node* numbers = nullptr;  // where damage shows, above all troops
};

class BattlePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "BattlePanel";
  explicit BattlePanel(const PanelPlace& place);

  // Reads the ground's picture ahead, so that begin() needn't wait for it.
  static void loadGround(const BattleReport& report);
  // Header and buttons stay hidden until showControls().
  void begin(Battle& battle, const BattleReport& report);
  void showControls();
  void hideButtons() { downPanel_.setVisible(false); }
  void reset();                        // clears the field for the next battle
  BattlePlace* place(int slot) const;  // null if the field has no such place
  Node& map() const { return mapPanel_; }

  void onUpdateRound(int round) { roundTxt_.setText(std::to_string(round)); }
  // Whether the bar of the slot's camp includes the troop there. A boss's bar shows him alone.
  bool countsForHealth(int slot) const;
  void cutHpByCamp(int64_t damage, BattleConst::BattleCamp camp);  // a damage below 0 heals

 private:
  using Camp = BattleConst::BattleCamp;
  struct Header {
    Text& name;
    Text& firstAttack;
    Text& hp;
    ProgressBar& bar;
    ProgressBar& trail;  // follows the bar slowly
    Node& portrait;
    Node& warBook;
    int64_t fullHealth = 0, health = 0;
  };
  Header findHeader(Camp camp);
  void preparePlace(BattlePlace& place, int slot);
  void showHeader(Header& header, const std::string& name, int firstAttack, int64_t health);
  static void showPortrait(Node& portrait, int icon, Id playerId);
  void drawHealth(Header& header);
  void setWarBook(const BattleRecord& battle);

  void onSkip();
  void onAccelerate();
  void onSwitchNames();  // between the heroes' names and the number of soldiers
  void labelSpeedButton();

  Node& headPanel_ = find("headPanel");
  Node& downPanel_ = find("downPanel");
  Node& mapPanel_ = find("field/mapPanel");
  Sprite& ground_ = find("bgPanel/bgImg");
  Text& roundTxt_ = find("headPanel/roundTxt");
  Button& skipBtn_ = find("downPanel/skipBtn");
  Button& accelerateBtn_ = find("downPanel/accelerateBtn");
  Button& watchNameBtn_ = find("downPanel/watchNameBtn");
  Header headers_[2] = {findHeader(BattleConst::Left), findHeader(BattleConst::Right)};
  std::map<int, BattlePlace*> places_;  // by slot
  Battle* battle_ = nullptr;
  bool showsNames_ = false, isAgainstBoss_ = false;
};
