// The heads-up display with the stand-in server's player, but without a link.
#include "component/screen/game_layer.h"
#include "component/screen/tap.h"
#include "component/widget/ui_head_img.h"
#include "framework/app_event.h"
#include "game/custom_head_manager.h"
#include "game/game_config.h"
#include "game/modules/city.h"
#include "game/modules/events.h"
#include "game/modules/legion.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/phone_event.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/player/real_name_proxy.h"
#include "game/proxy/player/skill_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/recording_phone.h"
#include "modules/city/main_scene/main_scene_module.h"
#include "modules/city/role_info/role_info_module.h"
#include "modules/city/toolbar/offer_buttons.h"
#include "modules/city/toolbar/toolbar_module.h"
#include "modules/module_test.h"
#include "platform/scene/image_file.h"
#include "platform/scene/layout.h"
#include "platform/scene/pictures.h"
#include "platform/scene/screen.h"
#include "platform/scene/sprite.h"
#include "platform/scene/touch.h"
#include "support/data_folder.h"
#include "support/plain_image.h"

namespace {

struct EmptyScreen : BasicModule {
  EmptyScreen() { isFullScreen = false; }
  void onOpenedAgain(const ExtraMsg&) override {}
};

void addModules(ModuleRegistry& modules) {
  modules.add<RoleInfoModule>(Modules::RoleInfoModule);
  modules.add<ToolbarModule>(Modules::ToolbarModule);
  modules.add<EmptyScreen>(Modules::MainSceneModule);
  modules.add<EmptyScreen>(Modules::MapModule);
  modules.add<EmptyScreen>(Modules::LegionModule);
  modules.add<EmptyScreen>(Modules::PalaceExamModule);
  modules.add<EmptyScreen>(Modules::BattleModule);
}

class HudTest : public ModuleTest {
 protected:
  HudTest() : ModuleTest(addModules) {}
  // Nothing is under way in the player's city.
  void SetUp() override {
    ModuleTest::SetUp();
    for (CityBuilding& building : world_.player.buildings) {
      building.end = 0;
      building.orders.clear();
    }
  }
  void openHud(int width = 640, int height = 960) {
    open({Modules::RoleInfoModule, Modules::ToolbarModule, Modules::MainSceneModule}, width, height);
  }

  Node& toolbar(std::string_view path) {
    return screen(Modules::ToolbarModule).getPanel("ToolbarPanel")->getPanelRoot().find(path);
  }
  std::string toolbarText(std::string_view path) { return textOf(toolbar(path)); }
};

TEST_F(HudTest, theGuideFindsItsWidgets) {
  openHud();
  const struct {
    ModuleName<> module;
    const char *panel, *widget;
  } places[] = {
      {Modules::ToolbarModule, "ToolbarPanel", "sceneBtn"},    {Modules::ToolbarModule, "ToolbarPanel", "taskTips"},
      {Modules::ToolbarModule, "ToolbarPanel", "btnItem1"},    {Modules::ToolbarModule, "ToolbarPanel", "btnItem8"},
      {Modules::ToolbarModule, "ToolbarPanel", "treasureBtn"}, {Modules::RoleInfoModule, "RoleInfoPanel", "headBtn"}};
  for (const auto& [module, panel, widget] : places) EXPECT_TRUE(screen(module).getWidget(panel, widget)) << widget;
}

TEST_F(HudTest, everyButtonIsEasyToHit) {
  openHud(1080, 2400);
  int buttons = 0;
  for (auto module : {Modules::RoleInfoModule, Modules::ToolbarModule}) {
    forEachNode(screen(module).getRoot(), [&](Node& node) {
      if (!node.isTouchEnabled() || !Taps::isWired(node)) return;
      // The chat's long line and the button that stops its flying lines lie close below the tasks, so they are lower.
      if (node.name() == "chatPanel" || node.parent()->name() == "barrage") return;

      ++buttons;
      const Size margin = node.touchArea()->margin;
      EXPECT_GE(node.width() * node.scaleX() + margin.width, 64) << node.name();
      EXPECT_GE(node.height() * node.scaleY() + margin.height, 64) << node.name();
    });
  }
  EXPECT_GT(buttons, 30);
}

TEST_F(HudTest, nothingMovesWhileNothingHappens) {
  constexpr int kind = GamePowerConfig::Item, book = SkillProxy::BOOK;
  world_.player.add({kind, book, -world_.player.held(kind, book)});  // with books there would be a skill to learn
  openHud();
  passTime(3);

  // Two lights may go on playing, since the ground below them moves anyway.
  const std::pair<ModuleName<>, const char*> lights[] = {{Modules::RoleInfoModule, "top/gold/gleam"},
                                                         {Modules::ToolbarModule, "down/mainPanel/sceneBtn/light"}};
  for (const auto& [module, light] : lights) {
    screen(module).getMainPanel()->getPanelRoot().find<Effect>(light).setPlaying(false);
    forEachNode(screen(module).getRoot(), [](Node& node) {
      const bool isMoving = node.hasActions() && !node.isPaused();
      EXPECT_FALSE(isMoving) << node.name();
    });
  }
}

TEST_F(HudTest, aQueueThatIsFullTellsWhenItsFirstJobIsDone) {
  constexpr int infantry = 101;
  auto keepBarracksBusy = [this](int index, int seconds) {
    CityBuilding* barracks = world_.player.find(BuildingTypeConfig::BARRACK, index);
    if (!barracks) barracks = &world_.player.buildings.emplace_back(CityBuilding{BuildingTypeConfig::BARRACK, index});
    barracks->level = 5;
    barracks->orders = {{.typeId = infantry, .num = 10, .number = 1, .end = Clock::now() + seconds}};
  };

  keepBarracksBusy(2, 7325);
  keepBarracksBusy(3, 125);
  keepBarracksBusy(4, 500);
  openHud();
  EXPECT_EQ(toolbarText("down/funcPanel1/queuePanel/barrackBtn/stateTxt"), "2m4s");

  passTime(70);
  EXPECT_EQ(toolbarText("down/funcPanel1/queuePanel/barrackBtn/stateTxt"), "54s");
  EXPECT_EQ(toolbarText("down/funcPanel1/queuePanel/scienceBtn/stateTxt"), "0/1");
}

TEST_F(HudTest, offersAndQueuesAreShownInTheCityAlone) {
  openHud();
  Node& offers = toolbar("up/funcPanel3");
  Node& queues = toolbar("down/funcPanel1/ldBtnBg");

  Taps::press(toolbar("down/mainPanel/sceneBtn"));
  EXPECT_TRUE(state_.isModuleShow(Modules::MapModule));
  EXPECT_FALSE(offers.isVisible() || queues.isVisible());

  state_.openModule(Modules::LegionModule);
  passTime(1);
  Taps::press(toolbar("down/mainPanel/sceneBtn"));
  EXPECT_FALSE(state_.isModuleShow(Modules::MapModule) || state_.isModuleShow(Modules::LegionModule));
  EXPECT_TRUE(offers.isVisible() && queues.isVisible());
}

TEST_F(HudTest, theButtonsFadeWhileTheCityIsHeldAndComeBackAsTheyWere) {
  openHud();
  Node& offers = toolbar("up/funcPanel3");
  Node& leftButtons = toolbar("down/funcPanel2");
  const Vec2 home = leftButtons.position();

  MsgCenter::sendNotification(AppEvent::HIDE_MAIN_BTN, true);
  passTime(0.1);
  MsgCenter::sendNotification(AppEvent::HIDE_MAIN_BTN, false);
  EXPECT_EQ(offers.opacity(), 255) << "the finger has only tapped";

  MsgCenter::sendNotification(AppEvent::HIDE_MAIN_BTN, true);
  passTime(1);
  EXPECT_FALSE(offers.isVisible() || leftButtons.isVisible());

  MsgCenter::sendNotification(AppEvent::HIDE_MAIN_BTN, false);
  passTime(1);
  EXPECT_TRUE(offers.isVisible() && leftButtons.isVisible());
  EXPECT_EQ(offers.opacity(), 255);
  EXPECT_EQ(leftButtons.position(), home);
}

TEST_F(HudTest, giftsStandWithoutGaps) {
  openHud();
  OfferButtons& offers = toolbar("up/funcPanel3").getOrAttach<OfferButtons>();
  auto placeOf = [&](HudOffer offer) { return offers.button(offer).parent()->position(); };
  offers.setOffered(HudOffer::OPEN_GIFT, false);
  const Vec2 first = placeOf(HudOffer::VIP_SUPPLY);

  offers.setOffered(HudOffer::WEEK_CARD, true);
  EXPECT_EQ(placeOf(HudOffer::WEEK_CARD), first);

  offers.setOffered(HudOffer::GIFT_BAG, true);
  EXPECT_EQ(placeOf(HudOffer::GIFT_BAG), first);
  EXPECT_LT(placeOf(HudOffer::WEEK_CARD).y, first.y);

  offers.setFolded(true);
  offers.setOffered(HudOffer::VIP_SUPPLY, true);
  offers.setOffered(HudOffer::LEGION_GIFT, true);
  passTime(1);
  EXPECT_FALSE(offers.button(HudOffer::VIP_SUPPLY).parent()->isVisible());

  offers.setFolded(false);
  passTime(1);
  EXPECT_EQ(placeOf(HudOffer::VIP_SUPPLY), first);
  EXPECT_LT(placeOf(HudOffer::WEEK_CARD).x, first.x) << "the column has no room for a fourth";
}

TEST_F(HudTest, theCurrentTasksStandSideBySideAndAnswerTaps) {
  openHud();
  Node& storyTip = toolbar("down/funcPanel4/taskBtn");
  Node& branchTip = toolbar("down/funcPanel4/taskBtn2");
  EXPECT_FALSE(storyTip.isVisible() || branchTip.isVisible());

  auto receiveTask = [](int task, int count, TaskInfo::State state) {
    const Json info{{"tableType", TaskInfo::MAIN}, {"typeId", task}, {"num", count}, {"state", int(state)}};
    receive(TaskProxy::ASK_TASKS, Json{{"rs", 0}, {"taskInfos", Json::array({info})}});
  };
  constexpr int story = 1, branch = 347;  // rows of MainMissionConfig
  receiveTask(branch, 3, TaskInfo::FINISHED);
  EXPECT_FALSE(storyTip.isVisible());
  const float firstPlace = branchTip.x();

  receiveTask(story, 0, TaskInfo::RUNNING);
  EXPECT_EQ(storyTip.x(), firstPlace);
  EXPECT_GT(branchTip.x(), firstPlace);
  EXPECT_FALSE(storyTip.find("done")->isVisible());
  EXPECT_TRUE(branchTip.find("done")->isVisible()) << "its reward waits";

  Taps::press(storyTip);
  EXPECT_EQ(proxy<TaskProxy>().getMainTaskGuide()->typeId, story);

  passTime(0.5);
  const size_t partsWithoutLight = branchTip.children().size();
  Taps::press(branchTip);
  EXPECT_GT(branchTip.children().size(), partsWithoutLight);
  passTime(1);
  EXPECT_EQ(branchTip.children().size(), partsWithoutLight) << "the light of the taken reward goes out";
}

TEST_F(HudTest, newPlayersWhoRestAreShownWhereToGoOn) {
  auto setLevel = [](int level) { changeAttributes({{PlayerPowerDefine::POWER_level, level}}); };
  auto putFingerDown = [] { MsgCenter::sendNotification(AppEvent::UNLOCK_BEGIN_EVENT); };
  auto liftFinger = [] { MsgCenter::sendNotification(AppEvent::UNLOCK_EVENT); };
  auto enterCity = [] { MsgCenter::sendNotification(AppEvent::SCENE_ENTER_EVENT); };
  openHud();
  Node& hint = toolbar("down/funcPanel4/taskBtn/hint");
  EXPECT_FALSE(hint.isVisible());

  setLevel(20);
  putFingerDown();
  liftFinger();
  passTime(4.5);
  EXPECT_FALSE(hint.isVisible());
  passTime(1);
  EXPECT_TRUE(hint.isVisible());

  enterCity();
  EXPECT_FALSE(hint.isVisible()) << "a guide may go on now, with a hand of its own";
  passTime(0.1);
  EXPECT_TRUE(hint.isVisible());

  GameConfig::run().isConnected = false;
  passTime(1);
  EXPECT_FALSE(hint.isVisible()) << "the player can't follow it without a link";

  GameConfig::run().isConnected = true;
  enterCity();
  passTime(0.1);
  EXPECT_TRUE(hint.isVisible());

  putFingerDown();
  EXPECT_FALSE(hint.isVisible());

  liftFinger();
  setLevel(21);
  passTime(6);
  EXPECT_FALSE(hint.isVisible()) << "the player is no beginner any more";
}

TEST_F(HudTest, fourOfTheOpenBattlesAreShown) {
  openHud();
  // Each battle is called by its number.
  auto setState = [](int battle, ServerActivityInfo::State state) {
    const Json info{{"activityId", battle},
                    {"type", 200 + battle},  // a ServerAction
                    {"state", int(state)},
                    {"realState", int(state)},
                    {"name", std::to_string(battle)}};
    receive(BattleActivityProxy::ACTIVITIES_CHANGED, Json{{"rs", 0}, {"infos", Json::array({info})}});
  };
  auto shownBattles = [this] {
    std::string names;
    for (const char* icon : {"actIcon1", "actIcon2", "actIcon3", "actIcon4"}) {
      const std::string path = std::string("up/battles/") + icon;
      if (toolbar(path).isVisible()) names += toolbarText(path + "/nameTxt");
    }
    return names;
  };
  // The button for the real name closes the row.
  auto isNameButtonBehind = [this](const char* lastIcon) {
    const Rect last = toolbar("up/battles/" + std::string(lastIcon)).worldBox();
    const Rect button = toolbar("up/realNameBtn").worldBox();
    const bool isInRow = button.x >= last.right() - 1 && std::fabs(button.y - last.y) < 1;
    return isInRow && !button.overlaps(toolbar("up/funcPanel3/shopBtn/btn").worldBox());
  };
  EXPECT_EQ(shownBattles(), "");

  setState(2, ServerActivityInfo::OPEN);
  EXPECT_TRUE(isNameButtonBehind("actIcon1"));

  for (int battle : {1, 3, 4, 6}) setState(battle, ServerActivityInfo::OPEN);
  EXPECT_EQ(shownBattles(), "2346");
  EXPECT_TRUE(isNameButtonBehind("actIcon4"));

  setState(3, ServerActivityInfo::CLOSED);
  EXPECT_EQ(shownBattles(), "2461");
  Taps::press(toolbar("up/battles/actIcon2/img"));  // the third battle had this place before
  EXPECT_TRUE(state_.isModuleShow(Modules::PalaceExamModule));
}

TEST_F(HudTest, aNoticeOfTheChatGrowsOldAndWhatIsUnreadIsCounted) {
  openHud();
  auto chatLine = [this] {
    std::string words;
    forEachNode(toolbar("down/mainPanel/chatPanel"), [&](Node& node) {
      if (auto* text = dynamic_cast<Text*>(&node); text && text->isVisible() && node.name() != "dotNum")
        words += text->text();
    });
    return words;
  };
  auto say = [](int playerId, const char* words) {
    const Json line{{"playerId", playerId}, {"name", "某"}, {"type", 1}, {"time", 1}, {"context", words}};
    receive(ChatProxy::SAY, Json{{"rs", 0}, {"chats", Json::array({line})}});
  };

  constexpr int server = 0, somebody = 5;
  constexpr double noticeLife = 1002;  // s
  const std::string idle = chatLine();

  MsgCenter::sendNotification(AppEvent::CHAT_NOSEE_UPDATE, 7);
  EXPECT_TRUE(toolbar("down/mainPanel/chatPanel/redDot").isVisible());
  EXPECT_EQ(toolbarText("down/mainPanel/chatPanel/redDot/dotNum"), "7");

  say(server, "{{txt='维护'}}");
  EXPECT_EQ(toolbarText("down/mainPanel/chatPanel/redDot/dotNum"), "1") << "from now on the model counts";
  EXPECT_EQ(chatLine(), "某:维护");
  passTime(noticeLife);
  EXPECT_EQ(chatLine(), idle);

  say(somebody, "有人吗");
  passTime(noticeLife);
  EXPECT_EQ(chatLine(), "某:有人吗") << "what a player said stays";
}

TEST_F(HudTest, theRealNameButtonStaysUntilAnAdultHasRegistered) {
  openHud();
  Node& button = toolbar("up/realNameBtn");
  auto isShownFor = [&](int state) {
    receive(RealNameProxy::ASK_STATE, Json{{"rs", 0}, {"info", {{"state", state}}}});
    return button.isVisible();
  };

  EXPECT_FALSE(button.isVisible());
  EXPECT_TRUE(isShownFor(RealNameInfo::NOT_REGISTERED));
  EXPECT_TRUE(isShownFor(RealNameInfo::MINOR));
  EXPECT_FALSE(isShownFor(RealNameInfo::ADULT));
  EXPECT_FALSE(isShownFor(RealNameInfo::NOT_ASKED_FOR));
}

TEST_F(HudTest, anAttackReddensTheScreenOnce) {
  openHud();
  auto isRed = [] { return GameLayer::current().getLayer(ModuleLayer::WARN_LAYER).child("warningLayer") != nullptr; };
  auto announceAttack = [](int key) {
    receive(MarchProxy::ATTACKS_CHANGED, Json{{"infos", {{{"key", key}, {"time", 300}}}}});
  };
  Node& marchDot = toolbar("down/mainPanel/queueBtnBg/redDot");
  EXPECT_FALSE(marchDot.isVisible());
  EXPECT_FALSE(isRed());

  announceAttack(5);
  EXPECT_TRUE(isRed());
  EXPECT_TRUE(marchDot.isVisible());

  passTime(6.2);
  announceAttack(5);
  EXPECT_FALSE(isRed());

  state_.openModule(Modules::BattleModule);
  announceAttack(6);
  EXPECT_FALSE(isRed()) << "nobody would see it";
  state_.closeModule(Modules::BattleModule);
  passTime(1.1);
  EXPECT_TRUE(isRed());
}

struct OwnPictureTest : HudTest {
  DataFolder folder;
  RecordingPhone phone{Phone::ANDROID};
};

TEST_F(OwnPictureTest, thePlayersOwnPictureFollowsEachUploadAndReview) {
  GameConfig::run().localVersion = 28;  // the first package that knows such pictures
  world_.player.info["iconId"] = CustomHeadManager::CUSTOM_HEAD_ID;
  world_.player.info["customHeadStatus"] = int(CustomHeadStatus::OWN);
  openHud();
  auto download = std::ranges::find_if(phone.calls, [](auto& call) { return call.starts_with("downloadHeadPic "); });
  ASSERT_NE(download, phone.calls.end());
  const std::string file = download->substr(download->find(' ') + 1);

  Node& top = screen(Modules::RoleInfoModule).getPanel("RoleInfoPanel")->getPanelRoot();
  auto& picture = static_cast<Sprite&>(UIHeadImg::on(top.find("top/headBtn/head")).getButton());
  auto textureAfterDownloadOf = [&](uint32_t color) {
    writePng(folder / "customHead/" + file, plainImage(200, 200, color));
    onPhoneCall("downloadPicSuccess", file);
    passTime(0.2);
    return picture.frame().texture;
  };
  auto review = [](CustomHeadStatus status) { receive(CustomHeadManager::REVIEWED, Json{{"status", int(status)}}); };

  const auto none = picture.frame().texture;
  const auto first = textureAfterDownloadOf(0xff3366cc);
  EXPECT_NE(first, none);

  review(CustomHeadStatus::ONCE_OWN);
  EXPECT_NE(textureAfterDownloadOf(0xffcc6633), first) << "a new picture under the old name";

  review(CustomHeadStatus::NORMAL);
  passTime(0.2);
  EXPECT_EQ(picture.frame().texture, none);
}

}  // namespace
