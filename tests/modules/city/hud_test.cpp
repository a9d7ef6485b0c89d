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
#include "game/proxy/player/skill_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/recording_phone.h"
#include "game/text_words.h"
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

namespace {

struct Scene : BasicModule {
  Scene() {
    isFullScreen = false;
    moduleLevel = ModuleLevel::FREE_LEVEL;
  }
  void onOpenedAgain(const ExtraMsg&) override {}
};

void addModules(ModuleRegistry& modules) {
  modules.add<RoleInfoModule>(Modules::RoleInfoModule);
  modules.add<ToolbarModule>(Modules::ToolbarModule);
  modules.add<Scene>(Modules::MainSceneModule);
  modules.add<Scene>(Modules::MapModule);
  modules.add<Scene>(Modules::LegionModule);
  modules.add<Scene>(Modules::PalaceExamModule);
  modules.add<Scene>(Modules::BattleModule);
}

class HudTest : public ModuleTest {
 protected:
  HudTest() : ModuleTest(addModules) {}
  void SetUp() override {
    ModuleTest::SetUp();
    for (CityBuilding& building : world_.player.buildings) {
      building.end = 0;
      building.orders.clear();
    }
  }
  void open(int width = 640, int height = 960) {
    ModuleTest::open({Modules::RoleInfoModule.name, Modules::ToolbarModule.name, Modules::MainSceneModule.name}, width,
                     height);
  }
  Node& root(ModuleName<> module) { return state_.getModule(module.name)->getRoot(); }
  Node& toolbar(std::string_view path) {
    return state_.getModule(Modules::ToolbarModule.name)->getPanel("ToolbarPanel")->getPanelRoot().find(path);
  }
  std::string text(std::string_view path) { return static_cast<Text&>(toolbar(path)).text(); }
  template <class F>
  void forEach(Node& node, const F& call) {
    call(node);
    for (auto& child : node.children()) forEach(*child, call);
  }
};

TEST_F(HudTest, showsTheGuideItsWidgets) {
  open();
  const std::tuple<ModuleName<>, const char*, const char*> widgets[] = {
      {Modules::ToolbarModule, "ToolbarPanel", "sceneBtn"},    {Modules::ToolbarModule, "ToolbarPanel", "taskTips"},
      {Modules::ToolbarModule, "ToolbarPanel", "btnItem1"},    {Modules::ToolbarModule, "ToolbarPanel", "btnItem8"},
      {Modules::ToolbarModule, "ToolbarPanel", "treasureBtn"}, {Modules::RoleInfoModule, "RoleInfoPanel", "headBtn"}};
  for (auto& [module, panel, widget] : widgets)
    EXPECT_TRUE(state_.getModule(module.name)->getWidget(panel, widget)) << widget;
}

TEST_F(HudTest, everyButtonIsEasyToHit) {
  open(1080, 2400);
  int buttons = 0;
  for (auto module : {Modules::RoleInfoModule, Modules::ToolbarModule}) {
    forEach(root(module), [&](Node& node) {
      if (!node.isTouchEnabled() || !Taps::isWired(node)) return;
      // The chat's long line and the button that stops its flying lines lie close below the tasks.
      if (node.name() == "chatPanel" || node.parent()->name() == "barrage") return;
      ++buttons;
      Size reach = node.touchArea()->margin;
      EXPECT_GE(node.width() * node.scaleX() + reach.width, 64) << node.name();
      EXPECT_GE(node.height() * node.scaleY() + reach.height, 64) << node.name();
    });
  }
  EXPECT_GT(buttons, 30);
}

TEST_F(HudTest, standsStillWhileNothingHappens) {
  constexpr int kind = GamePowerConfig::Item, book = SkillProxy::BOOK;
  world_.player.add({kind, book, -world_.player.held(kind, book)});  // with books there would be a skill to learn
  open();
  passTime(3);
  for (auto [module, light] : {std::pair(Modules::RoleInfoModule, "top/gold/gleam"),
                               std::pair(Modules::ToolbarModule, "down/mainPanel/sceneBtn/light")}) {
    Effect& always = state_.getModule(module.name)->getMainPanel()->getPanelRoot().find(light);
    always.setPlaying(false);  // it plays on, but so does the ground below
    forEach(root(module), [](Node& node) { EXPECT_FALSE(node.hasActions() && !node.isPaused()) << node.name(); });
  }
}

TEST_F(HudTest, aQueueThatIsFullTellsWhenItsFirstJobIsDone) {
  auto busy = [this](int index, int seconds) {
    CityBuilding* barracks = world_.player.find(BuildingTypeConfig::BARRACK, index);
    if (!barracks) barracks = &world_.player.buildings.emplace_back(CityBuilding{BuildingTypeConfig::BARRACK, index});
    barracks->level = 5;
    barracks->orders = {{101, 10, 1, Clock::now() + seconds}};
  };
  busy(2, 7325);
  busy(3, 125);
  open();
  EXPECT_EQ(text("down/funcPanel1/queuePanel/barrackBtn/stateTxt"), "2m4s");
  passTime(70);
  EXPECT_EQ(text("down/funcPanel1/queuePanel/barrackBtn/stateTxt"), "54s");
  EXPECT_EQ(text("down/funcPanel1/queuePanel/scienceBtn/stateTxt"), "0/1");
}

TEST_F(HudTest, followsThePlayerToTheWorldAndBack) {
  open();
  Node& offers = toolbar("up/funcPanel3");
  Node& queues = toolbar("down/funcPanel1/ldBtnBg");
  Taps::press(toolbar("down/mainPanel/sceneBtn"));
  EXPECT_TRUE(state_.isModuleShow(Modules::MapModule.name));
  EXPECT_FALSE(offers.isVisible() || queues.isVisible());
  state_.openModule(Modules::LegionModule);
  passTime(1);
  Taps::press(toolbar("down/mainPanel/sceneBtn"));
  EXPECT_FALSE(state_.isModuleShow(Modules::MapModule.name) || state_.isModuleShow(Modules::LegionModule.name));
  EXPECT_TRUE(offers.isVisible() && queues.isVisible());
}

TEST_F(HudTest, comesBackAsItWasWhenTheCityIsLetGo) {
  open();
  Node& offers = toolbar("up/funcPanel3");
  Node& left = toolbar("down/funcPanel2");
  Vec2 home = left.position();
  MsgCenter::sendNotification(AppEvent::HIDE_MAIN_BTN, true);
  passTime(0.1);
  MsgCenter::sendNotification(AppEvent::HIDE_MAIN_BTN, false);  // the finger has only tapped
  EXPECT_EQ(offers.opacity(), 255);
  MsgCenter::sendNotification(AppEvent::HIDE_MAIN_BTN, true);
  passTime(1);
  EXPECT_FALSE(offers.isVisible() || left.isVisible());
  MsgCenter::sendNotification(AppEvent::HIDE_MAIN_BTN, false);
  passTime(1);
  EXPECT_TRUE(offers.isVisible() && left.isVisible());
  EXPECT_EQ(offers.opacity(), 255);
  EXPECT_EQ(left.position(), home);
}

TEST_F(HudTest, giftsStandWithoutGaps) {
  open();
  OfferButtons& offers = toolbar("up/funcPanel3").getOrAttach<OfferButtons>();
  auto at = [&](HudOffer offer) { return offers.button(offer).parent()->position(); };
  offers.setOffered(HudOffer::OPEN_GIFT, false);
  Vec2 first = at(HudOffer::VIP_SUPPLY);
  offers.setOffered(HudOffer::WEEK_CARD, true);
  EXPECT_EQ(at(HudOffer::WEEK_CARD), first);
  offers.setOffered(HudOffer::GIFT_BAG, true);
  EXPECT_EQ(at(HudOffer::GIFT_BAG), first);
  EXPECT_LT(at(HudOffer::WEEK_CARD).y, first.y);
  offers.setFolded(true);
  offers.setOffered(HudOffer::VIP_SUPPLY, true);
  offers.setOffered(HudOffer::LEGION_GIFT, true);
  passTime(1);
  EXPECT_FALSE(offers.button(HudOffer::VIP_SUPPLY).parent()->isVisible());
  offers.setFolded(false);
  passTime(1);
  EXPECT_EQ(at(HudOffer::VIP_SUPPLY), first);
  EXPECT_LT(at(HudOffer::WEEK_CARD).x, first.x) << "the column has no room for a fourth";
}

TEST_F(HudTest, namesTheCurrentTasks) {
  open();
  Node& first = toolbar("down/funcPanel4/taskBtn");
  Node& second = toolbar("down/funcPanel4/taskBtn2");
  EXPECT_FALSE(first.isVisible() || second.isVisible());
  auto tell = [](const Json& tasks) { receive(190000, Json{{"rs", 0}, {"taskInfos", tasks}}.dump()); };
  Json story{{"tableType", 1}, {"typeId", 1}, {"num", 0}, {"state", 0}};
  Json branch{{"tableType", 1}, {"typeId", 347}, {"num", 3}, {"state", 1}};
  tell({branch});
  EXPECT_FALSE(first.isVisible());
  float place = second.x();
  tell({story});
  EXPECT_EQ(first.x(), place);
  EXPECT_GT(second.x(), place);
  EXPECT_FALSE(first.find("done")->isVisible());
  EXPECT_TRUE(second.find("done")->isVisible()) << "its reward waits";
  Taps::press(first);
  EXPECT_EQ(proxy<TaskProxy>().getMainTaskGuide()->typeId, 1);
  passTime(0.5);
  size_t parts = second.children().size();
  Taps::press(second);
  EXPECT_GT(second.children().size(), parts);
  passTime(1);
  EXPECT_EQ(second.children().size(), parts) << "the light of the taken reward goes out";
}

TEST_F(HudTest, showsNewPlayersWhoRestWhereToGoOn) {
  auto setLevel = [](int level) {
    receive(ATTRIBUTES_CHANGED,
            Json{{"diffs", {{{"typeid", PlayerPowerDefine::POWER_level}, {"value", level}}}}}.dump());
  };
  open();
  Node& hint = toolbar("down/funcPanel4/taskBtn/hint");
  EXPECT_FALSE(hint.isVisible());
  setLevel(20);
  MsgCenter::sendNotification(AppEvent::UNLOCK_BEGIN_EVENT);
  MsgCenter::sendNotification(AppEvent::UNLOCK_EVENT);
  passTime(4.5);
  EXPECT_FALSE(hint.isVisible());
  passTime(1);
  EXPECT_TRUE(hint.isVisible());
  MsgCenter::sendNotification(AppEvent::SCENE_ENTER_EVENT);
  EXPECT_FALSE(hint.isVisible()) << "a guide may go on now, with a hand of its own";
  passTime(0.1);
  EXPECT_TRUE(hint.isVisible());
  GameConfig::run().isConnected = false;
  passTime(1);
  EXPECT_FALSE(hint.isVisible()) << "he can't follow it without a link";
  GameConfig::run().isConnected = true;
  MsgCenter::sendNotification(AppEvent::SCENE_ENTER_EVENT);
  passTime(0.1);
  EXPECT_TRUE(hint.isVisible());
  MsgCenter::sendNotification(AppEvent::UNLOCK_BEGIN_EVENT);
  EXPECT_FALSE(hint.isVisible());
  MsgCenter::sendNotification(AppEvent::UNLOCK_EVENT);
  setLevel(21);
  passTime(6);
  EXPECT_FALSE(hint.isVisible());
}

TEST_F(HudTest, showsFourOfTheBattlesThatAreOpen) {
  open();
  auto change = [](int id, int state) {
    Json info{
        {"activityId", id}, {"type", 200 + id}, {"state", state}, {"realState", state}, {"name", std::to_string(id)}};
    receive(310000, Json{{"rs", 0}, {"infos", Json::array({info})}}.dump());
  };
  auto shown = [this] {
    std::string names;
    for (const char* icon : {"actIcon1", "actIcon2", "actIcon3", "actIcon4"}) {
      if (Node& root = toolbar("up/battles/" + std::string(icon)); root.isVisible())
        names += static_cast<Text&>(toolbar("up/battles/" + std::string(icon) + "/nameTxt")).text();
    }
    return names;
  };
  auto isBehind = [this](const char* last) {  // the button for the real name closes the row
    Rect before = toolbar("up/battles/" + std::string(last)).worldBox();
    Rect box = toolbar("up/realNameBtn").worldBox();
    return box.x >= before.right() - 1 && std::fabs(box.y - before.y) < 1 &&
           !box.overlaps(toolbar("up/funcPanel3/shopBtn/btn").worldBox());
  };
  EXPECT_EQ(shown(), "");
  change(2, 1);
  EXPECT_TRUE(isBehind("actIcon1"));
  for (int id : {1, 3, 4, 6}) change(id, 1);
  EXPECT_EQ(shown(), "2346");
  EXPECT_TRUE(isBehind("actIcon4"));
  change(3, 0);
  EXPECT_EQ(shown(), "2461");
  Taps::press(toolbar("up/battles/actIcon2/img"));  // this place was the third one's before
  EXPECT_TRUE(state_.isModuleShow(Modules::PalaceExamModule.name));
}

TEST_F(HudTest, aNoticeOfTheChatGrowsOldAndWhatIsUnreadIsCounted) {
  open();
  Node& dot = toolbar("down/mainPanel/chatPanel/redDot");
  auto line = [this] {
    std::string all;
    forEach(toolbar("down/mainPanel/chatPanel"), [&](Node& node) {
      if (auto* text = dynamic_cast<Text*>(&node); text && text->isVisible() && node.name() != "dotNum")
        all += text->text();
    });
    return all;
  };
  auto say = [](int playerId, const char* context) {
    receive(140000,
            Json{{"rs", 0},
                 {"chats", {{{"playerId", playerId}, {"name", "某"}, {"type", 1}, {"time", 1}, {"context", context}}}}}
                .dump());
  };
  const std::string idle = line();
  MsgCenter::sendNotification(AppEvent::CHAT_NOSEE_UPDATE, 7);
  EXPECT_TRUE(dot.isVisible());
  EXPECT_EQ(text("down/mainPanel/chatPanel/redDot/dotNum"), "7");
  say(0, "{{txt='维护'}}");
  EXPECT_EQ(text("down/mainPanel/chatPanel/redDot/dotNum"), "1") << "as the model counts";
  EXPECT_EQ(line(), "某:维护");
  passTime(1002);
  EXPECT_EQ(line(), idle);
  say(5, "有人吗");
  passTime(1002);
  EXPECT_EQ(line(), "某:有人吗") << "what a player said stays";
}

TEST_F(HudTest, marksWhoHasNotRegistered) {
  open();
  Node& button = toolbar("up/realNameBtn");
  auto isShownFor = [&](int state) {
    receive(460001, Json{{"rs", 0}, {"info", {{"state", state}}}}.dump());
    return button.isVisible();
  };
  EXPECT_FALSE(button.isVisible());
  EXPECT_TRUE(isShownFor(1));
  EXPECT_TRUE(isShownFor(2));
  EXPECT_FALSE(isShownFor(3));
  EXPECT_FALSE(isShownFor(0));
}

TEST_F(HudTest, anAttackReddensTheScreenOnce) {
  open();
  Node& marches = toolbar("down/mainPanel/queueBtnBg/redDot");
  EXPECT_FALSE(marches.isVisible());
  auto warns = [] { return GameLayer::current().getLayer(ModuleLayer::WARN_LAYER).child("warningLayer") != nullptr; };
  auto push = [](int key) { receive(80108, Json{{"infos", {{{"key", key}, {"time", 300}}}}}.dump()); };
  EXPECT_FALSE(warns());
  push(5);
  EXPECT_TRUE(warns());
  EXPECT_TRUE(marches.isVisible());
  passTime(6.2);
  push(5);
  EXPECT_FALSE(warns());
  state_.openModule({std::string(Modules::BattleModule.name)});
  push(6);
  EXPECT_FALSE(warns()) << "nobody would see it";
  state_.closeModule({std::string(Modules::BattleModule.name)});
  passTime(1.1);
  EXPECT_TRUE(warns());
}

struct OwnPictureTest : HudTest {
  DataFolder folder;
  RecordingPhone phone{Phone::ANDROID};
};

TEST_F(OwnPictureTest, followsEachUploadAndReview) {
  GameConfig::run().localVersion = 28;
  world_.player.info["iconId"] = CustomHeadManager::CUSTOM_HEAD_ID;
  world_.player.info["customHeadStatus"] = int(CustomHeadStatus::OWN);
  open();
  auto asked = std::ranges::find_if(phone.calls, [](auto& call) { return call.starts_with("downloadHeadPic "); });
  ASSERT_NE(asked, phone.calls.end());
  const std::string file = asked->substr(asked->find(' ') + 1);
  Node& top = state_.getModule(Modules::RoleInfoModule.name)->getPanel("RoleInfoPanel")->getPanelRoot();
  auto& picture = static_cast<Sprite&>(UIHeadImg::on(top.find("top/headBtn/head")).getButton());
  auto arrive = [&](uint32_t color) {
    Image photo(200, 200);
    std::fill_n(photo.pixels.get(), 200 * 200, color);
    writePng(folder / "customHead/" + file, photo);
    onPhoneCall("downloadPicSuccess", file);
    passTime(0.2);
    return picture.frame().texture;
  };
  auto none = picture.frame().texture;
  auto first = arrive(0xff3366cc);
  EXPECT_NE(first, none);
  receive(140202, R"({"status": 4})");
  EXPECT_NE(arrive(0xffcc6633), first) << "a new picture under the old name";
  receive(140202, R"({"status": 0})");
  passTime(0.2);
  EXPECT_EQ(picture.frame().texture, none);
}

}  // namespace
