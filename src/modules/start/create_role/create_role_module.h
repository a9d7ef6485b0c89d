// A new player chooses who to be and under which name.
#pragma once
#include <array>

#include "component/screen/basic_module.h"
#include "platform/scene/edit_box.h"

class CreateRolePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "CreateRolePanel";
  explicit CreateRolePanel(const PanelPlace& place);

 private:
  struct Card {
    Node& root;
    Node& selected = root.find("selectImg");
    Node& other = root.find("noSelectImg");
  };
  void onSelectSex(int sex);
  void suggestName();
  void reSetRandomName();
  void setRandomName();
  void onCreateBtnTouch();

  std::vector<Card> cards = each<Card>("iconPanel", 2);
  EditBox& name = find("nameBox");
  Button& dice = find("randomBtn");
  int sex = 1, throws = 0;
  std::string suggested;
};

class CreateRoleModule : public BasicModule {
 public:
  CreateRoleModule();
  void onCreateRoleReq(int sex, const std::string& name);

 private:
  struct Answer {
    int rs = 0;
    std::string name;
    int64_t roleCreateTime = 0;
    FIELDS(rs, name, roleCreateTime)
  };
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onCreateRoleResp(const Answer& answer);
  void onLogin();
  void begin();
  bool isAsked_ = false;
};
