#pragma once
#include "component/basic_panel.h"
#include "game/proxy/red_point_proxy.h"
#include "game/proxy/role_proxy.h"
#include "modules/toolbar/offer_buttons.h"
#include "modules/toolbar/queue_buttons.h"

class ToolbarPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ToolbarPanel";
  explicit ToolbarPanel(const PanelPlace& place);

  void setCurSceneState(const std::string& sceneModule);
  void isShowToolBtn(bool hide);  // makes room while the player looks around in the city
  void updateBuildingInfo() { queues.updateBuildingInfo(); }
  void onRoleInfoUpdateResp(const RoleInfoChange& change);
  void onUpdateTipsResp();  // the badges
  void updateSeason();
  void updateWorldLevel();

 private:
  // A group that leaves the screen to the left.
  struct Side {
    Node& root;
    const Vec2 home = root.position();
    void slide(bool out, float delay = 0);
  };
  struct Function;
  static const Function functions[];

  void update() override { queues.update(); }
  void onBtnItemTouch(const Function& function);
  void onSceneBtn();
  void onjijieTouch();
  void onOpen(const ModuleName<>& module);
  void onQueueBtn();
  void onFan(bool open);

  std::string scene;  // the module that shows it
  std::map<RedPointType, Badge> badges;
  Button& sceneBtn = find("down/mainPanel/sceneBtn");
  Button& seasonBtn = find("down/mainPanel/btns/jieqi_btn/btn");
  Text& worldLevelTxt = find("down/mainPanel/bg_worldrank/worldrank");
  Node& chat = find("down/mainPanel/chatPanel");
  Side march{find("down/mainPanel/queueBtnBg")};
  Side left{find("down/funcPanel2")};
  Side tasks{find("down/funcPanel4")};
  QueueButtons queues{find("down/funcPanel1")};
  OfferButtons offers{find("up/funcPanel3")};
};
