// The player's four presets: keeps the team that he has arranged, and brings one back.
//
//   module().show<UISetTeamPanel>(PresetChoice{team.slots(), handler(this, &X::onPreset)});
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/army/team_slot.h"
#include "platform/scene/edit_box.h"

struct PresetChoice {
  TeamSlots team;                          // what a preset would keep
  Handler<void(const TeamSlots&)> onRead;  // gets the preset that the player brings back
};

class UISetTeamPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "UISetTeamPanel";
  explicit UISetTeamPanel(const PanelPlace& place);
  void setSubject(const PresetChoice& subject);

 private:
  struct Preset {
    Node& root;
    EditBox& name = root.find("nameBox");
    Text& info = root.find("infoTxt");
    Node& addBtn = root.find("addBtn");
    Node& readBtn = root.find("readBtn");
    Node& coverBtn = root.find("coverBtn");
    // The name that the model has. `name` may hold another one that the player is typing.
    std::string knownName = {};
  };
  void draw(int number);
  bool isNameAllowedOrSay(int number) const;
  bool keepsName(int number) const;
  void onName(int number);
  void onSave(int number);
  std::optional<Offer> overwriteTeamOffer(int number);
  void save(int number);
  void onRead(int number);
  void onSaved(int number);

  PresetChoice subject_;
  std::vector<Preset> presets_ = findNumbered<Preset>("preset", TeamProxy::presets);
};
