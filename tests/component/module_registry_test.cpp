#include "component/screen/module_registry.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "game/modules/army.h"
#include "game/modules/city.h"
#include "game/modules/events.h"
#include "game/modules/heroes.h"
#include "game/modules/player.h"
#include "game/modules/war.h"
#include "game/recording_ui.h"
#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

using testing::ElementsAre;
using testing::Pair;

// Stands in for a screen, and notes what would be seen of it.
struct Fake : ScreenModule {
  static inline std::map<std::string, Fake*> alive;

  ~Fake() override {
    if (alive[name] == this) alive.erase(name);
  }
  void showModule(const ExtraMsg& extraMsg, bool) override {
    alive[name] = this;
    shown = visible = true;
    panel = extraMsg.panelName;
  }
  void hideModule() override { shown = visible = false; }
  void setHidden(Hidden why, bool on) override { (why == Hidden::COVERED ? visible : drawn) = !on; }
  void setLocalZOrder(int to) override { z = to; }

  bool shown = false, visible = false, drawn = true;
  int z = 0;
  std::string panel;
};

template <ModuleLevel Level, bool FullScreen, ModuleLayer Layer = ModuleLayer::UI_3_LAYER,
          ModuleShowType Entrance = ModuleShowType::NONE>
struct Kind : Fake {
  Kind() {
    moduleLevel = Level;
    isFullScreen = FullScreen;
    uiLayerName = Layer;
    showActionType = Entrance;
  }
};
using City = Kind<ModuleLevel::FREE_LEVEL, false, ModuleLayer::UI_1_LAYER>;
using Screen = Kind<ModuleLevel::FREE_LEVEL, true>;
using Sliding = Kind<ModuleLevel::FREE_LEVEL, true, ModuleLayer::UI_3_LAYER, ModuleShowType::LEFT>;
using Popup = Kind<ModuleLevel::FREE_LEVEL, false, ModuleLayer::UI_TOP_LAYER>;
using Normal = Kind<ModuleLevel::NORMAL_LEVEL, false>;

struct ModuleRegistryTest : testing::Test, Owner {
  ModuleRegistryTest() {
    Clock::stepByHand(1'700'000'000);
    registry.removeTextureForKey = handler(this, [this](const std::string& key) { textures.erase(key); });
    registry.setAnimationInterval = handler(this, [this](int to) { rate = to; });
    registry.add<City>(Modules::MainSceneModule);
    registry.add<Screen>(Modules::BagModule);
    registry.add<Screen>(Modules::HeroModule);
    registry.add<Sliding>(Modules::ArenaModule);
    registry.add<Sliding>(Modules::ArenaShopModule);
    registry.add<Popup>(Modules::GainModule);
    registry.add<Normal>(Modules::StationModule);
    registry.add<Normal>(Modules::BroadSealModule);
  }
  ~ModuleRegistryTest() override {
    registry.finalize();
    resetServices();
  }

  void passTime(double seconds) {
    for (; seconds > 0; seconds -= 0.05) {
      Clock::step(0.05);
      Scheduler::callDue(0.05);
    }
  }
  void open(const std::string& name, const std::string& source = "") {
    registry.showModule({.moduleName = name, .srcModule = source});
  }
  void close(const std::string& name, bool unlink = false) { registry.closeModule({name, unlink}); }
  void use(const std::string& name, const std::string& key) {
    textures.insert(key);
    registry.addTextureKey(*registry.getModule(name), key);
  }
  std::string visible() {
    std::string names;
    for (const auto& name : registry.getShowModuleNameList())
      if (Fake::alive.at(name)->visible) names += name.substr(0, name.find("Module")) + " ";
    return names;
  }

  RecordingUi ui;
  ModuleRegistry registry{GameStates::Scene};
  std::set<std::string> textures;
  int rate = 0;
};

TEST_F(ModuleRegistryTest, fullScreenModulesHideWhatIsBeneathThem) {
  open("MainSceneModule");
  open("GainModule");
  open("StationModule");
  EXPECT_EQ(visible(), "MainScene Gain Station ");
  EXPECT_EQ(rate, 50);
  open("BagModule");
  EXPECT_EQ(visible(), "Gain Bag ");
  EXPECT_EQ(rate, 40);
  close("BagModule");
  EXPECT_EQ(visible(), "MainScene Gain Station ");
  open("ArenaModule");
  EXPECT_EQ(visible(), "MainScene Gain Station Arena ");  // the city is seen while the arena slides in
  passTime(0.5);
  EXPECT_EQ(visible(), "Gain Arena ");
  ui.isGuiding = true;
  open("BagModule");
  EXPECT_EQ(visible(), "MainScene Gain Bag ");
}

TEST_F(ModuleRegistryTest, aPopupDoesNotCoverTheScreenThatItLeadsTo) {
  open("GainModule");
  open("HeroModule");  // by itself
  EXPECT_EQ(visible(), "Gain Hero ");
  const CausedByPlayer tap;
  open("BagModule");
  EXPECT_EQ(visible(), "Bag ");
}

TEST_F(ModuleRegistryTest, aScreenStaysBehindTheOneToWhichItLeadsUntilThatHasSlidIn) {
  open("BagModule");
  open("ArenaModule");
  open("GainModule");  // as a guide begins that goes on there
  EXPECT_TRUE(Fake::alive.at("BagModule")->drawn);
  close("BagModule");
  EXPECT_TRUE(Fake::alive.at("BagModule")->visible);
  passTime(0.5);
  EXPECT_FALSE(Fake::alive.at("BagModule")->visible);
}

TEST_F(ModuleRegistryTest, whatLiesBehindAFullScreenIsNotDrawn) {
  open("BagModule");
  open("MainSceneModule");  // on a lower layer
  EXPECT_EQ(visible(), "Bag ");
  close("BagModule");
  EXPECT_EQ(visible(), "MainScene ");
  ui.isGuiding = true;
  open("BagModule");
  EXPECT_EQ(visible(), "MainScene Bag ");
  EXPECT_FALSE(Fake::alive["MainSceneModule"]->drawn);
  close("BagModule");
  EXPECT_TRUE(Fake::alive["MainSceneModule"]->drawn);
}

TEST_F(ModuleRegistryTest, normalModulesCloseEachOtherOnly) {
  open("MainSceneModule");
  open("StationModule");
  open("BagModule");
  EXPECT_TRUE(registry.isModuleShow("StationModule"));
  open("BroadSealModule");
  EXPECT_THAT(registry.getShowModuleNameList(), ElementsAre("MainSceneModule", "BagModule", "BroadSealModule"));
}

TEST_F(ModuleRegistryTest, replacedModuleComesBackOnItsMainPage) {
  open("MainSceneModule");
  registry.showModule({.moduleName = "ArenaModule", .extraMsg = {.panelName = "ArenaRankPanel"}});
  open("ArenaShopModule", "ArenaModule");
  EXPECT_FALSE(registry.isModuleShow("ArenaModule"));
  EXPECT_TRUE(Fake::alive["ArenaModule"]->visible);
  passTime(0.5);
  EXPECT_FALSE(Fake::alive["ArenaModule"]->visible);
  close("ArenaShopModule");
  EXPECT_EQ(visible(), "Arena ");
  EXPECT_EQ(Fake::alive["ArenaModule"]->panel, "");
  EXPECT_FALSE(Fake::alive["ArenaShopModule"]->visible);

  open("ArenaShopModule", "ArenaModule");
  close("ArenaShopModule", true);
  passTime(0.5);
  EXPECT_EQ(visible(), "MainScene ");

  open("ArenaModule");
  open("ArenaShopModule", "ArenaModule");
  close("ArenaShopModule");
  open("BagModule", "ArenaModule");
  close("ArenaShopModule");  // closed long ago: brings nothing back
  passTime(0.5);
  EXPECT_EQ(visible(), "Bag ");
}

TEST_F(ModuleRegistryTest, twoModulesThatReplacedEachOtherCanBothBeClosed) {
  open("BagModule");
  open("HeroModule", "BagModule");
  open("BagModule", "HeroModule");
  close("BagModule");
  EXPECT_EQ(visible(), "Hero ");
  close("HeroModule");
  EXPECT_EQ(visible(), "");
}

TEST_F(ModuleRegistryTest, releasesTheOneClosedLongestAgo) {
  open("MainSceneModule");
  open("BagModule");
  close("BagModule");
  passTime(5);
  open("HeroModule");
  close("HeroModule");
  passTime(25);
  open("ArenaModule");
  close("ArenaModule");
  EXPECT_TRUE(registry.getModule("BagModule"));  // exactly 30 seconds
  passTime(1);
  ui.isGuiding = true;
  open("ArenaModule");
  close("ArenaModule");
  EXPECT_TRUE(registry.getModule("BagModule"));
  ui.isGuiding = false;
  open("ArenaModule");
  close("ArenaModule");
  EXPECT_FALSE(registry.getModule("BagModule"));
  EXPECT_TRUE(registry.getModule("HeroModule"));
}

TEST_F(ModuleRegistryTest, aPhoneShortOfMemoryKeepsWhatThePlayerComesBackTo) {
  open("MainSceneModule");
  for (const char* name : {"BagModule", "HeroModule"}) {
    open(name);
    close(name);
  }
  open("ArenaModule");
  open("ArenaShopModule", "ArenaModule");
  passTime(0.5);
  registry.releaseClosed();
  EXPECT_FALSE(registry.getModule("BagModule") || registry.getModule("HeroModule"));
  close("ArenaShopModule");
  EXPECT_EQ(visible(), "Arena ");
}

TEST_F(ModuleRegistryTest, texturesGoWithTheirLastModule) {
  open("BagModule");
  open("HeroModule");
  use("BagModule", "shared");
  use("BagModule", "shared");
  use("BagModule", "own");
  use("HeroModule", "shared");
  textures.insert("ui/bag_ui_resouce_big_0.pvr.ccz");
  registry.finalizeModule({"BagModule"});
  EXPECT_THAT(textures, ElementsAre("shared"));
  registry.finalizeModule({"HeroModule"});
  EXPECT_THAT(textures, ElementsAre());
}

TEST_F(ModuleRegistryTest, aModuleMayReleaseItselfWhileItIsShown) {
  struct Hasty : Fake {
    void showModule(const ExtraMsg& extraMsg, bool isPerLoad) override {
      Fake::showModule(extraMsg, isPerLoad);
      extraMsg.get(ModuleName<std::function<void()>>{})->operator()();
      panel = "still there";
    }
  };
  registry.add<Hasty>(Modules::PubModule);
  std::function<void()> release = [this] { registry.finalizeModule({"PubModule"}); };
  registry.showModule({"PubModule", {.data = release}});
  EXPECT_FALSE(registry.getModule("PubModule"));
  EXPECT_TRUE(Fake::alive.contains("PubModule"));
  passTime(0.1);
  EXPECT_FALSE(Fake::alive.contains("PubModule"));
}

// Whatever is opened and closed, and how fast: once things have settled, the screen is as the registry says.
TEST_F(ModuleRegistryTest, holdsTogetherUnderThousandsOfRandomSteps) {
  const std::vector<std::string> names = {"MainSceneModule", "BagModule",  "HeroModule",    "ArenaModule",
                                          "ArenaShopModule", "GainModule", "StationModule", "BroadSealModule"};
  std::mt19937 random(1);
  auto any = [&] { return names[random() % names.size()]; };
  std::map<std::string, std::set<std::string>> used;  // by the modules that are built
  for (int step = 0; step < 20'000; ++step) {
    std::string name = any();
    switch (random() % 8) {
      case 0:
      case 1:
      case 2:
        open(name);
        break;
      case 3:
        open(name, any());
        break;
      case 4:
      case 5:
        close(name, random() % 4 == 0);
        break;
      case 6:
        if (random() % 4 == 0) registry.finalizeModule({name});
        break;
      case 7:
        if (registry.getModule(name)) {
          std::string key = "texture" + std::to_string(random() % 5);
          use(name, key);
          used[name].insert(key);
        }
        break;
    }
    if (random() % 50 == 0) passTime(40);
    if (random() % 3 == 0) passTime(0.1 * double(random() % 3));
    std::set<std::string> needed;
    for (const auto& each : names) {
      if (!registry.getModule(each)) used.erase(each);
      needed.insert(used[each].begin(), used[each].end());
    }
    ASSERT_EQ(textures, needed) << step;
    if (step % 10) continue;

    passTime(1);
    auto shown = registry.getShowModuleNameList();
    ASSERT_EQ(std::set(shown.begin(), shown.end()).size(), shown.size());
    const Fake* top = nullptr;
    for (const auto& each : shown)
      if (Fake::alive.at(each)->isFullScreen) top = Fake::alive.at(each);
    bool isEarlier = top;
    for (const auto& each : shown) {
      const Fake& module = *Fake::alive.at(each);
      isEarlier = isEarlier && &module != top;
      const bool isCovered = isEarlier || (top && module.uiLayerName < top->uiLayerName);
      ASSERT_TRUE(module.shown) << step << each;
      ASSERT_EQ(module.visible, !isCovered || module.uiLayerName == ModuleLayer::UI_TOP_LAYER) << step << each;
    }
    for (const auto& [each, module] : Fake::alive)
      ASSERT_TRUE(registry.isModuleShow(each) || !(module->shown || module->visible)) << step << each;
    ASSERT_EQ(rate, registry.isModuleShow("MainSceneModule") && Fake::alive["MainSceneModule"]->visible ? 50 : 40);
  }
}

}  // namespace
