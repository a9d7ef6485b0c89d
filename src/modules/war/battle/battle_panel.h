// The battlefield with its places, the camps' health above it and the buttons below. Battle tells it what happens.
#pragma once
#include <map>

#include "game/proxy/war/battle_report.h"
#include "modules/war/battle/battle_const.h"
#include "modules/war/battle/battle_module.h"
#include "platform/scene/button.h"

class Battle;

// A place on the field, with what is said of the troop that stands there.
struct BattleSlot {
  Node& root;
  Node& info = root.find("infoPanel");
  Node& plate = root.find("infoPanel/bgImg");
  Text& soldiers = root.find("infoPanel/hpTxt");  // how many are left
  Text& name = root.find("infoPanel/nameTxt");
  Sprite& hero = root.find("infoPanel/heroImg");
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
  void reset();                       // clears the field for the next battle
  BattleSlot* slot(int index) const;  // null if the field has no such place
  Node& map() const { return mapPanel_; }

  void onUpdateRound(int round) { roundTxt_.setText(std::to_string(round)); }
  // Whether the camp's bar includes this troop. A boss's bar shows him alone.
  bool countsForHealth(int slot) const;
  void cutHpByCamp(int64_t damage, BattleConst::BattleCamp camp);  // a damage below 0 heals

 private:
  using Camp = BattleConst::BattleCamp;
  struct Header {
    Text& name;
    Text& first;  // first-attack value
    Text& hp;
    ProgressBar& bar;
    ProgressBar& trail;  // follows the bar slowly
    Node& head;
    Node& warBook;
    int64_t fullHealth = 0, health = 0;
  };
  Header header(int camp);
  void prepare(BattleSlot& slot, int index);
  void showHeader(Header& header, const std::string& name, int first, int64_t health);
  static void showHead(Node& place, int icon, Id playerId);
  void drawHealth(Header& header);
  void setWarBook(const BattleRecord& battle);

  void onSkip();
  void onAccelerate();
  void onWatchName();
  void labelSpeed();

  Node& headPanel_ = find("headPanel");
  Node& downPanel_ = find("downPanel");
  Node& mapPanel_ = find("field/mapPanel");
  Sprite& ground_ = find("bgPanel/bgImg");
  Text& roundTxt_ = find("headPanel/roundTxt");
  Button& skipBtn_ = find("downPanel/skipBtn");
  Button& accelerateBtn_ = find("downPanel/accelerateBtn");
  Button& watchNameBtn_ = find("downPanel/watchNameBtn");
  Header headers_[2] = {header(1), header(2)};
  std::map<int, BattleSlot*> slots_;
  Battle* battle_ = nullptr;
  bool showsNames_ = false, isAgainstBoss_ = false;
};
