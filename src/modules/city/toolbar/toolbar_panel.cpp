#include "modules/city/toolbar/toolbar_panel.h"

#include "component/widget/social/ui_chat_barrage.h"
#include "framework/app_event.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/global_config.h"
#include "game/module_jump_manager.h"
#include "game/modules/army.h"
#include "game/modules/city.h"
#include "game/modules/events.h"
#include "game/modules/heroes.h"
#include "game/modules/legion.h"
#include "game/modules/player.h"
#include "game/modules/social.h"
#include "game/modules/start.h"
#include "game/modules/trade.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/events/charge_card_proxy.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/events/open_server_gift_proxy.h"
#include "game/proxy/legion/legion_help_proxy.h"
#include "game/proxy/player/real_name_proxy.h"
#include "game/proxy/trade/gift_bag_proxy.h"
#include "game/proxy/trade/vip_supply_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/world/seasons_proxy.h"
#include "game/say.h"
#include "game/sdk_manager.h"
#include "game/text_words.h"
#include "game/version_manager.h"
#include "modules/city/main_scene/main_scene_module.h"
#include "platform/scene/action.h"
#include "platform/scene/panel.h"
#include "platform/scene/pictures.h"

namespace {

void fade(Node& group, bool isOut) {
  group.stopActions();
  if (!isOut) group.setVisible(true);
  group.run(isOut ? act::sequence(act::delay(0.2f), act::fadeOut(0.3f), act::hide()) : act::fadeIn(0.3f));
}

}  // namespace

// A button that opens a screen. Its name is what the guide calls it.
struct ToolbarPanel::Function {
  std::string_view group, name;
  std::string_view module;
  RedPointType badge = {};
  FunctionId needs = FunctionId::NONE;
};
const ToolbarPanel::Function ToolbarPanel::functions[] = {
    {"down/mainPanel/btns/", "btnItem1", Modules::RegionModule.name, RedPointType::DUNGEON},
    {"down/mainPanel/btns/", "btnItem2", Modules::TeamModule.name, RedPointType::TEAM},
    {"down/mainPanel/btns/", "btnItem3", Modules::TaskModule.name, RedPointType::TASK},
    {"down/mainPanel/btns/", "btnItem5", Modules::BagModule.name, RedPointType::BAG},
    {"down/mainPanel/btns/", "btnItem8", Modules::HeroModule.name, RedPointType::HERO},
    {"down/mainPanel/btns/", "btnItem9", Modules::RankModule.name, {}, FunctionId::RANKS},
    {"down/funcPanel2/", "btnItem4", Modules::MailModule.name, RedPointType::MAIL},
    {"down/funcPanel2/", "btnItem6", Modules::FriendModule.name, RedPointType::FRIEND},
    {"down/funcPanel2/", "btnItem7", Modules::GainModule.name},
    {"down/funcPanel2/", "btnItem12", Modules::MapMilitaryModule.name, RedPointType::MAP_MILITARY,
     FunctionId::MAP_MILITARY},
    {"up/funcPanel3/", "activBtn", Modules::GameActivityModule.name, RedPointType::ACTIVITY, FunctionId::ACTIVITIES},
    {"up/funcPanel3/", "treasureBtn", Modules::PubModule.name, RedPointType::PUB, FunctionId::TAVERN},
    {"up/funcPanel3/", "shopBtn", Modules::ShopModule.name},
    {"up/funcPanel3/", "activityCenter", Modules::ActivityCenterModule.name, RedPointType::LIMIT_ACTIVITY},
    {"up/funcPanel3/", "vipSupplyBtn", Modules::VipSupplyModule.name},
    {"up/funcPanel3/", "giftBagBtn", Modules::GiftBagModule.name},
    {"up/funcPanel3/", "legionGiftBtn", Modules::LegionGiftModule.name, RedPointType::LEGION_REWARD},
    {"up/funcPanel3/", "openGiftBtn", Modules::OpenServerGiftModule.name, RedPointType::OPEN_GIFT},
    {"up/funcPanel3/", "weekCardBtn", Modules::GameActivityModule.name, {}, FunctionId::WEEK_CARD},
};

ToolbarPanel::ToolbarPanel(const PanelPlace& place) : BasicPanel(place) {
  for (const Function& function : functions) {
    std::string name(function.name);
    Node& item = find(std::string(function.group) + name);
    Node& btn = item.find("btn");
    Node& dot = item.find("dot");
    onTap(btn, &ToolbarPanel::onBtnItemTouch, &function);
    exposeToGuide(name, btn);
    if (function.badge != RedPointType{}) badges_.emplace(function.badge, Badge{dot});
  }

  Node& notice = find("up/funcPanel3/noticeBtn/btn");
  onTap(notice, &ToolbarPanel::onNoticeTouch);
  onTap(seasonBtn_, &ToolbarPanel::onjijieTouch);
  onTap(find("down/mainPanel/chatPanel"), &ToolbarPanel::onChatBtnTouch);
  UIChatBarrage::on(find("down/barrage"));
  // The tasks lie close above these two.
  find("down/mainPanel/chatPanel")->setTouchMargin(0, 0);
  find("down/barrage/btn")->setTouchMargin(24, 0);
  onTap(find("down/mainPanel/queueBtnBg/queueBtn"), &ToolbarPanel::onShowQueuePanel);
  onTap(help_.find("btn"), &ToolbarPanel::onHelpTouch);

  exposeToGuide("noticeBtn", notice);
  exposeToGuide("sceneBtn", sceneBtn_);
  exposeToGuide("taskTips", tasks_.mainTask());

  onTap(realName_.find("img"), &ToolbarPanel::onRealNameTouch);
  queues_.onFan = handler(this, &ToolbarPanel::onFan);

  Panel& list = find("down/mainPanel/btns");
  Node& ranks = list.find("btnItem9");
  ranks.setVisible(VersionManager::isShowRank());
  list.arrange();
  updateView();

  listen(AppEvent::PROXY_BUILDING_UPDATE, &ToolbarPanel::updateBuildingInfo);
  listen(AppEvent::BUILDING_SUCCESS_UPDATE, &ToolbarPanel::updateBuildingInfo);  // a queue was bought
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &ToolbarPanel::onRoleInfoUpdateResp);
  listen(AppEvent::PROXY_REDPOINT_UPDATE, &ToolbarPanel::onUpdateTipsResp);
  listen(AppEvent::PROXY_SEASONS_UPDATE, &ToolbarPanel::updateSeason);
  listen(AppEvent::PROXY_SEASONS_UPDATE_WORLDLEVEL, &ToolbarPanel::updateWorldLevel);

  listen(AppEvent::PROXY_TEAM_BEATTACTION, &ToolbarPanel::playWarning);
  listen(AppEvent::SCENE_ENTER_EVENT, &ToolbarPanel::playWarning);
  listen(AppEvent::PROXY_TEAM_BEATTACTION, &ToolbarPanel::setQueueWorkCount);
  listen(AppEvent::TASK_TEAM_INFO_UPDATE, &ToolbarPanel::setQueueWorkCount);
  listen(AppEvent::PROXY_TASK_INFO_UPDATE, &ToolbarPanel::updateTaskTips);

  listen(AppEvent::PROXY_BATTLE_ACTIVITY_UPDATE, &ToolbarPanel::updateOffers);
  listen(AppEvent::PROXY_ACTIVITY_WEEKCARD_UPDATE, &ToolbarPanel::updateOffers);
  listen(AppEvent::PROXY_ACTIVITY_INFO, &ToolbarPanel::updateOffers);
  listen(AppEvent::PROXY_OPENSERVERGIFT_INFO_UPDATE, &ToolbarPanel::updateOffers);
  listen(AppEvent::PROXY_UPDATE_LIMIT, &ToolbarPanel::updateOffers);
  listen(AppEvent::PROXY_GIFTBAGINFOS_UPDATE, &ToolbarPanel::updateOffers);
  listen(AppEvent::PROXY_UPDATE_VIPSUPPLY_POINT, &ToolbarPanel::updateOffers);

  listen(AppEvent::PROXY_REALNAME_UPDATE, &ToolbarPanel::onRealNameBtnVisible);
  listen(AppEvent::CHAT_NOSEE_UPDATE, &ToolbarPanel::onUpdateNoSeeChatNum);
  listen(AppEvent::HIDE_MAIN_BTN, &ToolbarPanel::isShowToolBtn);
}

// ---- what it shows

void ToolbarPanel::updateView() {
  updateBuildingInfo();
  onUpdateTipsResp();
  updateSeason();
  updateWorldLevel();
  updateTaskTips();
  updateOffers();
  onRealNameBtnVisible();
  setQueueWorkCount();
  const int unread = proxy<ChatProxy>().getAllReadChatNum();
  onUpdateNoSeeChatNum(unread);
}

void ToolbarPanel::setQueueWorkCount() { marchDot_.show(proxy<MarchProxy>().getQueueWorkCount()); }

void ToolbarPanel::onUpdateTipsResp() {
  for (const auto& [type, num] : proxy<RedPointProxy>().getRedPointInfos())
    if (Badge* badge = lookUp(badges_, type)) badge->show(num);
  for (const Function& function : functions) {  // what isn't open yet has no badge
    if (function.badge != RedPointType{} && !proxy<RoleProxy>().isOpen(function.needs))
      badges_.at(function.badge).show(0);
  }
}

void ToolbarPanel::updateOffers() {
  const auto& cards = proxy<ChargeCardProxy>();
  const auto& supply = proxy<VipSupplyProxy>();
  const bool isCardForSale = cards.getWeekCardOpenInfo() != 0;
  const bool hasCard = cards.getWeekCardInfo() != nullptr;
  bool hasActivities = !proxy<LimitedActivityProxy>().getLimitActivityInfo().empty() ||
                       !proxy<BattleActivityProxy>().getActivityInfo().empty();

  offers_.setOffered(HudOffer::NOTICE, SDKManager::hasWebPages());
  offers_.setOffered(HudOffer::CENTRE, hasActivities);
  offers_.setOffered(HudOffer::VIP_SUPPLY, supply.isOnOffer());
  offers_.badge(HudOffer::VIP_SUPPLY).show(supply.getReadyDays());
  offers_.setOffered(HudOffer::OPEN_GIFT, proxy<OpenServerGiftProxy>().getOpenServerData().has_value());
  offers_.setOffered(HudOffer::GIFT_BAG, !proxy<GiftBagProxy>().getGiftBagAllInfos().empty());
  offers_.setOffered(HudOffer::LEGION_GIFT,
                     proxy<ActivityProxy>().getDataByCondition(ActivityDefine::LEGION_JOIN_CONDITION));
  offers_.setOffered(HudOffer::WEEK_CARD,
                     isCardForSale && !hasCard && proxy<RoleProxy>().isOpen(FunctionId::WEEK_CARD));

  battles_.update();
  placeRealName();
}

// If the server asks for real names: one mark for a player who has not registered, another for a minor.
void ToolbarPanel::onRealNameBtnVisible() {
  const auto& info = proxy<RealNameProxy>().getRealNameInfo();
  int state = info && GameConfig::run().isOpenRealNameVerify.value_or(false) ? info->state : RealNameInfo::ADULT;
  realName_.setVisible(state == RealNameInfo::NOT_REGISTERED || state == RealNameInfo::MINOR);
  if (!realName_.isVisible()) return;

  Sprite& mark = realName_.find("stateImg");
  mark.setFrame(Pictures::find(fmt::format("images/toolbar/Img_realName_{}.png", state)));
}

void ToolbarPanel::onRoleInfoUpdateResp(const RoleInfoChange& change) {
  constexpr int queueAttributes[] = {PlayerPowerDefine::POWER_buildingOnce, PlayerPowerDefine::POWER_buildsize,
                                     PlayerPowerDefine::POWER_buildingBuff, PlayerPowerDefine::POWER_level,
                                     PlayerPowerDefine::POWER_vipLevel};
  if (std::ranges::find_first_of(change.ids, queueAttributes) == change.ids.end()) return;
  updateBuildingInfo();
  onUpdateTipsResp();  // some badges need a level
}

void ToolbarPanel::updateSeason() {
  constexpr const char* pictures[] = {"jj_j", "jj_c", "jj_x", "jj_q", "jj_d"};  // none, spring, summer ...
  const SeasonsProxy& world = proxy<SeasonsProxy>();
  int season = world.isWorldSeasonOpen() ? std::clamp(world.getCurSeason(), 0, 4) : 0;
  seasonBtn_.setPictures(Pictures::find(fmt::format("images/toolbar/{}.png", pictures[season])));
}

void ToolbarPanel::updateWorldLevel() {
  const SeasonsProxy& world = proxy<SeasonsProxy>();
  worldLevel_.setVisible(world.isWorldLevelOpen());
  Text& text = worldLevel_.find("worldrank");
  text.setText(TextWords::get(500013, world.getWorldLevel()));  // 世界等级{}
}

// The warning shows over whatever screen the player is on: each attack is announced once.
void ToolbarPanel::playWarning() {
  constexpr Node* wholeScreen = nullptr;
  constexpr int moreAfterAbsence = 2;  // flashes, for attacks while the player was away

  if (GameUi::current().isModuleShow(Modules::LoaderModule)) return;      // the player sees his city first
  isWarningDue_ = GameUi::current().isModuleShow(Modules::BattleModule);  // a battle would hide it
  if (isWarningDue_) return;

  MarchProxy& marches = proxy<MarchProxy>();
  const bool isNewAttack = marches.hadBeingAttacked();
  if (isNewAttack) {
    playWarningAction(wholeScreen, GlobalConfig::WarningTimes);
  } else if (marches.getQuitAttackTimes() != 0) {
    marches.setQuitAttackTimes(0);
    playWarningAction(wholeScreen, GlobalConfig::WarningTimes + moreAfterAbsence);
  }
}

void ToolbarPanel::update() {
  queues_.update();
  redBags_.update();
  tasks_.checkHint();
  updateHelp();
  if (isWarningDue_) playWarning();
}

void ToolbarPanel::updateHelp() {
  int calls = proxy<LegionHelpProxy>().isCanHelp();
  help_.setVisible(calls > 0 && !isWorld_ && !queues_.isFanOpen());  // it lies where the fan opens
  helpDot_.show(calls);
}

// ---- where its buttons lead

// The campaign's button shows its chapters to the player, but takes a guide straight to the newest one.
void ToolbarPanel::onBtnItemTouch(const Function* function, const Tap& tap) {
  if (!proxy<RoleProxy>().isOpenOrSay(function->needs)) return;
  if (function->name == "btnItem1" && tap.guide) {
    constexpr int newestChapter = 0;
    proxy<DungeonProxy>().onExterInstanceSender(newestChapter);
  } else if (function->name == "weekCardBtn") {
    GameUi::current().openModule(Modules::GameActivityModule, {GameActivityOpen::WEEK_CARD});
  } else if (function->name == "openGiftBtn") {
    ModuleJumpManager::jump(std::string(function->module));  // leads to the slot machine if that is the next gift
  } else {
    GameUi::current().openModule({std::string(function->module)});
  }
}

void ToolbarPanel::onjijieTouch() {
  if (!proxy<RoleProxy>().isOpenOrSay(FunctionId::SEASONS)) return;
  if (proxy<SeasonsProxy>().isWorldSeasonOpen()) return GameUi::current().openModule(Modules::SeasonsModule);
  int day = ConfigDataManager::find(ConfigData::WorldSeasonOpen, 1).num("serverOpenDay");
  say(500003, day);  // 开服第{}天开启四季
}

void ToolbarPanel::onNoticeTouch() {
  const BuildSettings& build = GameConfig::build();
  const RunState& run = GameConfig::run();
  SDKManager::showWebHtmlView(fmt::format("{}?game_id={}&os={}&plat_id={}&server_id={}&service=Notice.GetNotice",
                                          build.admincenter_api_url, build.gameId, run.osName, run.platformChanleId,
                                          run.serverId));
}

void ToolbarPanel::onSceneBtnTouch(bool toCity) {
  GameUi::current().openModule({std::string(toCity ? Modules::MainSceneModule.name : Modules::MapModule.name)});
}

void ToolbarPanel::onChatBtnTouch() {
  chat_.clearNotice();
  GameUi::current().openModule(Modules::ChatModule);
}

void ToolbarPanel::onRealNameTouch() { GameUi::current().openModule(Modules::RealNameModule); }
void ToolbarPanel::onHelpTouch() { proxy<LegionHelpProxy>().helpOthersBuildings(); }

void ToolbarPanel::onShowQueuePanel() {
  GameUi::current().openModulePanel(Modules::ToolbarModule.name, {"QueuePanel"});
}

// ---- making room

void ToolbarPanel::SlidingGroup::leave(float delay) {
  root.stopActions();
  root.run(act::sequence(act::delay(delay), act::moveTo(0.2f, home - Vec2{root.width(), 0}), act::hide()));
}

void ToolbarPanel::SlidingGroup::comeBack() {
  root.stopActions();
  root.setVisible(true);
  root.run(act::moveTo(0.2f, home));
}

void ToolbarPanel::setCurSceneState(const std::string& sceneModule) {
  const bool toWorld = sceneModule == Modules::MapModule.name;
  const bool isNewScene = isWorld_ != toWorld;
  isWorld_ = toWorld;
  // A new login shows the same scene again, and leaves the fan of queues open. The player's own way there closes it.
  if (isNewScene || !proxy<RoleProxy>().getReConnectState()) showToolBtn();

  sceneBtn_.setPictures(
      Pictures::find(isWorld_ ? "images/toolbar/Icon_camp.png" : "images/toolbar/Icon_camp_world.png"));
  onGuardedTap(sceneBtn_, &ToolbarPanel::onSceneBtnTouch, isWorld_, {.lockMs = GlobalConfig::moduleJumpAnimationDelay});

  queues_.setSummaryVisible(!isWorld_);
  battles_.getPanelRoot().setPosition(isWorld_ ? find("up/battlesOnMap")->position() : battlesHome_);
  placeRealName();
  updateHelp();
}

// The real-name button ends a row: in the city that of the open battles, on the map that of the map's own buttons.
void ToolbarPanel::placeRealName() {
  if (isWorld_) return realName_.setPosition(find("up/realNameOnMap")->position());
  realName_.setWorldPosition(battles_.nextPlace());
}

void ToolbarPanel::isShowToolBtn(bool hide) {
  queues_.closeFan();  // else its neighbours would come back over it
  for (Node* group :
       {&queues_.getPanelRoot(), &offers_.getPanelRoot(), &battles_.getPanelRoot(), &redBags_.getPanelRoot(), &march_})
    fade(*group, hide);

  // The buttons for help and for the real name come and go for reasons of their own.
  for (Node* button : {&help_, &realName_}) {
    button->stopActions();
    button->run(hide ? act::sequence(act::delay(0.2f), act::fadeOut(0.3f)) : act::fadeIn(0.3f));
  }

  if (!hide) {
    for (Node* group : {&offers_.getPanelRoot(), &redBags_.getPanelRoot()}) group->setVisible(!isWorld_);
    return backInitPos();
  }
  leftButtons_.leave(0.3f);
  taskGroup_.leave(0.3f);
}

// The work queues need the place of their neighbours.
void ToolbarPanel::onFan(bool isOpen) {
  find("down/barrage")->setVisible(!isOpen);  // lines of the chat fly by there
  updateHelp();
  if (!isOpen) return backInitPos();

  mustUnfoldOffers_ = !offers_.isFolded();
  offers_.setFolded(true);
  leftButtons_.leave();
  taskGroup_.leave();
  march_.run(act::moveTo(0.3f, marchHome_ + Vec2{100, 0}));
}

void ToolbarPanel::backInitPos() {
  leftButtons_.comeBack();
  taskGroup_.comeBack();
  march_.run(act::moveTo(0.3f, marchHome_));
  if (mustUnfoldOffers_) offers_.setFolded(false);
  mustUnfoldOffers_ = false;
}
