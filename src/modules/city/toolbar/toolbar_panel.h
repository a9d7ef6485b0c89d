#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/social/chat_preview.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "modules/city/toolbar/battle_icons.h"
#include "modules/city/toolbar/offer_buttons.h"
#include "modules/city/toolbar/queue_buttons.h"
#include "modules/city/toolbar/red_bag_buttons.h"
#include "modules/city/toolbar/task_tips.h"

class ToolbarPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ToolbarPanel";
  explicit ToolbarPanel(const PanelPlace& place);

  void updateView();
  void setCurSceneState(const std::string& sceneModule);
  void updateBuildingInfo() { queues.updateBuildingInfo(); }
  void showOffers() { offers.fold(false); }

 private:
  // A group that leaves the screen to the left.
  struct Side {
    Node& root;
    const Vec2 home = root.position();
    void leave(float delay = 0);
    void comeBack();
  };
  struct Function;
  void onRoleInfoUpdateResp(const RoleInfoChange& change);
  void onUpdateTipsResp();  // the badges
  void updateSeason();
  void updateWorldLevel();
  void playWarning();        // the city is under attack, or was while the player was away
  void setQueueWorkCount();  // marches, guests and attacks
  void updateTaskTips() { tasks.update(); }
  void updateOffers();  // what the server has on offer, and its battles
  void onRealNameBtnVisible();
  void placeRealName();
  void updateHelp();
  void onUpdateNoSeeChatNum(int unread) { chatDot.show(unread); }
  void isShowToolBtn(bool hide);  // makes room while the player looks around in the city
  static const Function functions[];

  void update() override;
  TapAnswer onBtnItemTouch(const Function* function, const Tap& tap);
  void onjijieTouch();
  void onNoticeTouch();
  void onSceneBtnTouch(bool home);
  void onChatBtnTouch();
  void onRealNameTouch();
  void onShowQueuePanel();
  void onHelpTouch();
  void onFan(bool open);
  void backInitPos();

  std::map<RedPointType, Badge> badges;
  Button& seasonBtn = find("down/mainPanel/btns/jieqi_btn/btn");
  Button& sceneBtn = find("down/mainPanel/sceneBtn");
  ChatPreview& chat = ChatPreview::on(find("down/mainPanel/chatPanel/talkNameTxt"));
  Badge chatDot{find("down/mainPanel/chatPanel/redDot")};
  Node& worldLevel = find("down/mainPanel/bg_worldrank");
  Node& march = find("down/mainPanel/queueBtnBg");
  Side left{find("down/funcPanel2")}, tips{find("down/funcPanel4")};
  TaskTips& tasks = find("down/funcPanel4").as<TaskTips>();
  BattleIcons& battles = find("up/battles").as<BattleIcons>();
  RedBagButtons& redBags = find("up/redBagPanel").as<RedBagButtons>();
  Node& realName = find("up/realNameBtn");
  const Vec2 battlesHome = battles.getPanelRoot().position();
  QueueButtons& queues = find("down/funcPanel1").as<QueueButtons>();
  OfferButtons& offers = find("up/funcPanel3").as<OfferButtons>();
  const Vec2 marchHome = march.position();
  Badge marchDot{march.find("redDot")};
  Node& help = find("down/helpBtn");
  Badge helpDot{help.find("dot")};
  bool isWorld = false;       // the world map lies beneath
  bool unfoldsAgain = false;  // the activities, which made room for the queues
  bool isWarningDue = false;  // when the battle is over
};
