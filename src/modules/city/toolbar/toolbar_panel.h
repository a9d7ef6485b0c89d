// The buttons, badges and tasks over the city and the world map, and how they make room for each other.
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
  void updateBuildingInfo() { queues_.updateBuildingInfo(); }
  void showOffers() { offers_.setFolded(false); }

 private:
  // A group that leaves the screen to the left.
  struct SlidingGroup {
    Node& root;
    const Vec2 home = root.position();
    void leave(float delay = 0);
    void comeBack();
  };
  struct Function;

  void onRoleInfoUpdateResp(const RoleInfoChange& change);
  void onUpdateTipsResp();  // draws the badges
  void updateSeason();
  void updateWorldLevel();
  void playWarning();        // flashes if the city is under attack, or was while the player was away
  void setQueueWorkCount();  // counts marches, guests and attacks
  void updateTaskTips() { tasks_.update(); }
  void updateOffers();          // draws what the server has on offer, and its battles
  void onRealNameBtnVisible();  // shows or hides the button
  void placeRealName();
  void updateHelp();
  void onUpdateNoSeeChatNum(int unread) { chatDot_.show(unread); }
  // Hides the buttons while the player moves the city, and shows them again.
  void isShowToolBtn(bool hide);
  void showToolBtn() { isShowToolBtn(false); }
  static const Function functions[];

  void update() override;
  void onBtnItemTouch(const Function* function, const Tap& tap);
  void onjijieTouch();  // opens the seasons
  void onNoticeTouch();
  void onSceneBtnTouch(bool toCity);
  void onChatBtnTouch();
  void onRealNameTouch();
  void onShowQueuePanel();
  void onHelpTouch();
  void onFan(bool isOpen);  // the work queues' fan has opened or closed
  void backInitPos();       // ends making room for the fan

  std::map<RedPointType, Badge> badges_;
  Button& seasonBtn_ = find("down/mainPanel/btns/jieqi_btn/btn");
  Button& sceneBtn_ = find("down/mainPanel/sceneBtn");
  ChatPreview& chat_ = ChatPreview::on(find("down/mainPanel/chatPanel/talkNameTxt"));
  Badge chatDot_{find("down/mainPanel/chatPanel/redDot")};
  Node& worldLevel_ = find("down/mainPanel/bg_worldrank");
  Node& march_ = find("down/mainPanel/queueBtnBg");
  SlidingGroup leftButtons_{find("down/funcPanel2")};
  SlidingGroup taskGroup_{find("down/funcPanel4")};
  TaskTips& tasks_ = find("down/funcPanel4").getOrAttach<TaskTips>();
  BattleIcons& battles_ = find("up/battles").getOrAttach<BattleIcons>();
  RedBagButtons& redBags_ = find("up/redBagPanel").getOrAttach<RedBagButtons>();
  Node& realName_ = find("up/realNameBtn");
  const Vec2 battlesHome_ = battles_.getPanelRoot().position();
  QueueButtons& queues_ = find("down/funcPanel1").getOrAttach<QueueButtons>();
  OfferButtons& offers_ = find("up/funcPanel3").getOrAttach<OfferButtons>();
  const Vec2 marchHome_ = march_.position();
  Badge marchDot_{march_.find("redDot")};
  Node& help_ = find("down/helpBtn");
  Badge helpDot_{help_.find("dot")};
  bool isWorld_ = false;           // the world map lies beneath, not the city
  bool mustUnfoldOffers_ = false;  // offers_ was folded for the fan of queues, and unfolds when the fan closes
  bool isWarningDue_ = false;      // playWarning waits for the end of a battle
};
