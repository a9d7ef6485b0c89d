#include "modules/city/toolbar/toolbar_module.h"

#include "framework/app_event.h"
#include "framework/timer_manager.h"
#include "game/answering.h"
#include "game/game_ui.h"
#include "game/global_config.h"
#include "game/modules/city.h"
#include "game/modules/legion.h"
#include "game/modules/world.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/proxy/war/lord_city_affairs_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "modules/city/toolbar/queue_buttons.h"
#include "modules/city/toolbar/queue_panel.h"
#include "modules/city/toolbar/toolbar_panel.h"

namespace {

// The offer to be the vice legion of a lord city.
std::optional<Offer> viceLegionOffer(int cityId) {
  const LordCityInvitation* invitation = proxy<LordCityAffairsProxy>().getInvitation(cityId);
  if (!invitation) return {};

  auto answer = [cityId](bool accepts) {
    return handler([cityId, accepts] { proxy<LordCityAffairsProxy>().answerInvitation(cityId, accepts); });
  };
  return Offer{.key = {cityId, invitation->legionName},
               .content = TextWords::get(392, invitation->legionName),  // {}邀请贵盟成为郡城副盟，是否接受？
               .onYes = answer(true),
               .onNo = answer(false),
               .okText = TextWords::get(395),       // 接受
               .cancelText = TextWords::get(396)};  // 拒绝
}

}  // namespace

ToolbarModule::ToolbarModule() {
  uiLayerName = ModuleLayer::UI_2_LAYER;
  isFullScreen = false;
  blocksTouches_ = false;
  addPanels<ToolbarPanel, QueuePanel>();

  listen(AppEvent::MODULE_OPEN_EVENT, &ToolbarModule::onShowAllModule);
  listen(AppEvent::PROXY_BUILDING_BUY_FIELD, &ToolbarModule::offerFurtherQueue);
  listen(AppEvent::PROXY_GET_ROLE_INFO, &ToolbarModule::onLogin);
  listen(AppEvent::PROXY_LEGION_EXIT_INFO, &ToolbarModule::onLegionLeft);
  listen(AppEvent::PROXY_LEGION_MAINSCENE_BUILDING_UPDATE, &ToolbarModule::onMembershipChanged);
  listen(AppEvent::PROXY_LORDCITY_INVITED, &ToolbarModule::onInvited);
}

void ToolbarModule::onOpenModule(const ExtraMsg&) {
  setLocalZOrder(UI_Z_ORDER_5);  // its popups cover the city's upper bar, whichever was opened last
  if (!isFirstOpen_) return;
  isFirstOpen_ = false;
  proxy<MailProxy>().askNewMail();
  proxy<LordCityAffairsProxy>().repeatInvitations();  // those that came with the login couldn't be shown yet
}

// Whoever opens the city or the world map, the toolbar changes to the buttons of that scene.
void ToolbarModule::onShowAllModule(const std::string& opened) {
  constexpr std::string_view city = Modules::MainSceneModule.name;
  constexpr std::string_view world = Modules::MapModule.name;
  if (opened != city && opened != world) return;

  if (opened == city) {
    for (std::string_view other : {world, Modules::LegionSceneModule.name, Modules::LegionModule.name})
      if (GameUi::current().isModuleShow(other)) GameUi::current().closeModule({std::string(other)});
  }

  // On the way to the map the player sees the city until clouds have covered it.
  const bool isInSight = getModule(opened)->isInSight();
  if (isInSight) return showScene(opened);
  TimerManager::addOnce(GlobalConfig::moduleJumpAnimationDelay, handler(this, &ToolbarModule::showScene, opened));
}

void ToolbarModule::showScene(const std::string& scene) {
  if (GameUi::current().isModuleShow(scene)) callIfShown(&ToolbarPanel::setCurSceneState, scene);
}

// A player who has left his legion comes from its camp to his city, whatever he has tapped in the camp since he asked
// to leave. If he has gone to another screen meanwhile, he stays there.
void ToolbarModule::onLegionLeft() {
  if (GameUi::current().hasPlayerChangedScreen()) return;
  showAnyway([] { GameUi::current().openModule(Modules::MainSceneModule); });
}

void ToolbarModule::onMembershipChanged(const LegionMembership& change) {
  using Change = LegionMembership::Change;
  if (change.how == Change::LEFT) say(280175);     // 您已退出同盟
  if (change.how == Change::REMOVED) say(280176);  // 您已不在同盟中
}

void ToolbarModule::onLogin() { callIfShown(&ToolbarPanel::updateView); }

// An invitation reaches the player on whichever screen he is.
void ToolbarModule::onInvited(int cityId) {
  Question::ask(handler([cityId] { return viceLegionOffer(cityId); }));
}

// If the player wants to build while all his queues are at work, he is offered another queue.
void ToolbarModule::offerFurtherQueue() {
  const int refusalText = QueueButtons::buyQueueOffer()->whyNot;
  if (refusalText != 0) {
    GameUi::current().showSysMessage(TextWords::get(8306) + TextWords::get(refusalText));  // 建造队列都在使用中。
  } else {
    Question::ask(handler(&QueueButtons::buyQueueOffer));
  }
}
