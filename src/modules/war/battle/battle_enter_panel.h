// Both sides of a fight before it begins, drawn up against each other. The panel closes by itself. No battle shows it
// yet.
//
//   module().show<BattleEnterPanel>(BattleLineup{report.battle, handler(this, &X::onSeen)});
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/war/battle_report.h"

struct BattleLineup {
  BattleRecord battle;
  Handler<void()> onSeen;
};

class BattleEnterPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "BattleEnterPanel";
  explicit BattleEnterPanel(const PanelPlace& place) : BasicPanel(place) {}
  void setSubject(const BattleLineup& lineup);

 private:
  using Fighter = BattlePuppet::Attr;
  void onShowHandler() override;
  void renderHeroIcon(Node& place, const Fighter* fighter);
  void renderCounsellorIcon(Sprite& place, const Fighter* adviser);
  void onPlayed();
  Handler<void()> onSeen_;
};
