// A new player chooses who to be and under which name.
#pragma once
#include <array>

#include "component/screen/basic_module.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/scene/edit_box.h"

class CreateRolePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "CreateRolePanel";
  explicit CreateRolePanel(const PanelPlace& place);

 private:
  struct Card {
    Node& root;
    Node& selected = root.find("selectImg");
    Node& unselected = root.find("noSelectImg");
  };
  bool isCreating() const;  // the server has yet to answer
  void onSelectSex(int sex);
  void suggestName();
  void reSetRandomName();  // starts the die, which rolls through several names
  void setRandomName();    // shows the next of them
  void endRoll();
  void onCreateBtnTouch();

  std::vector<Card> cards_ = findNumbered<Card>("iconPanel", 2);
  EditBox& name_ = find("nameBox");
  Button& dice_ = find("randomBtn");
  int sex_ = RoleProxy::MAN;  // also the number of the chosen card
  int rollsLeft_ = 0;
  std::string suggestedName_;
};

class CreateRoleModule : public BasicModule {
 public:
  CreateRoleModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void prepareStory();
  void beginStoryIfNamed();
};
