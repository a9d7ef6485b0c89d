// A city on the map: which player owns it, and what can be done about him and his city. A player who is the lord of a
// lord city can use its skills on others here.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/ui_tab_for_tan_chuang.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/war/lord_city_battle_proxy.h"
#include "game/proxy/world/world_proxy.h"

class MapPlayerInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MapPlayerInfoPanel";
  explicit MapPlayerInfoPanel(const PanelPlace& place);
  void setSubject(const WorldTileInfo& tile, const PlayerBriefInfo& owner);

 private:
  struct SkillRow {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& info = root.find("infoTxt");
    Button& use = root.find("useBtn");
  };
  void updateOrClose();
  void onSkillInfoUpdate(const AppEvent::CitySkillUsed& used);
  bool isOwn() const;
  bool isLegionMate() const;  // the owner belongs to the player's legion
  void showRelation();        // draws what depends on whether the owner is a legion mate or a friend
  void showSkills();
  void drawSkill(SkillRow& row, const LordCitySkillInfo& skill);
  void onAttack();
  void onHelp();
  void onSpy();
  void onMark();  // leads on to marking the city
  void onFriend();
  void onWrite();
  void onPrivateChat();
  void onShare();
  void onHome();
  void onLegion();
  void onUse(const LordCitySkillInfo& skill);

  WorldTileInfo tile_;
  PlayerBriefInfo owner_;
  UITabForTanChuang& tabs_ = UITabForTanChuang::on(find("tabs"));
  Node& attackBtn_ = find("actions/others/attackBtn");
  Node& helpBtn_ = find("actions/others/helpBtn");
  Button& friendBtn_ = find("actions/others/friendBtn");
};

// Asks before a lord's skill is used on another player.
class MapUseCitySkillPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MapUseCitySkillPanel";
  explicit MapUseCitySkillPanel(const PanelPlace& place);
  void setSubject(const LordCitySkillInfo& skill, Id target);

 private:
  void redrawOrClose();
  void onYes();
  void onNo() { hide(); }
  int typeId_ = 0;  // of the skill
  Id target_;       // the player on whom it is used
};
