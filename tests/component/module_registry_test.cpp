#include "component/screen/module_registry.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "game/recording_ui.h"
#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// The registry knows the city by its name, and treats it differently. The other names don't matter.
const std::string kCity = "MainSceneModule";
const std::string kFullScreen = "BagModule", kOtherFullScreen = "HeroModule";
const std::string kSlidingScreen = "ArenaModule", kOtherSlidingScreen = "ArenaShopModule";
const std::string kPopup = "GainModule";
const std::string kWindow = "StationModule", kOtherWindow = "BroadSealModule";

// Stands in for a screen, and notes what would be seen of it.
struct FakeScreen : ScreenModule {
  static inline std::map<std::string, FakeScreen*> alive;

  ~FakeScreen() override {
    if (alive[name] == this) alive.erase(name);
  }
  void showModule(const ExtraMsg& extraMsg, bool) override {
    alive[name] = this;
    isShown = isVisible = true;
    panel = extraMsg.panelName;
  }
  void hideModule() override { isShown = isVisible = false; }
  bool isOpen() const override { return isShown; }
  void setHidden(Hidden why, bool on) override { (why == Hidden::COVERED ? isVisible : isDrawn) = !on; }
  void setLocalZOrder(int) override {}

  bool isShown = false, isVisible = false, isDrawn = true;
  std::string panel;  // the one that it was opened with
};

struct CityScreen : FakeScreen {
  CityScreen() {
    moduleLevel = ModuleLevel::FREE_LEVEL;
    uiLayerName = ModuleLayer::UI_1_LAYER;
    isFullScreen = false;
  }
};
struct FullScreen : FakeScreen {
  FullScreen() {
    moduleLevel = ModuleLevel::FREE_LEVEL;
    uiLayerName = ModuleLayer::UI_3_LAYER;
    isFullScreen = true;
  }
};
struct SlidingScreen : FullScreen {
  SlidingScreen() { showActionType = ModuleShowType::LEFT; }
};
struct Popup : FakeScreen {
  Popup() {
    moduleLevel = ModuleLevel::FREE_LEVEL;
    uiLayerName = ModuleLayer::UI_TOP_LAYER;
    isFullScreen = false;
  }
};
// Only one window is open at a time.
struct Window : FakeScreen {
  Window() {
    moduleLevel = ModuleLevel::NORMAL_LEVEL;
    uiLayerName = ModuleLayer::UI_3_LAYER;
    isFullScreen = false;
  }
};

struct ModuleRegistryTest : testing::Test, Owner {
  ModuleRegistryTest() {
    Clock::stepByHand(1'700'000'000);
    registry.removeTextureForKey = handler(this, [this](const std::string& key) { textures.erase(key); });
    registry.setAnimationInterval = handler(this, [this](int rate) { frameRate = rate; });
    add<CityScreen>(kCity);
    add<FullScreen>(kFullScreen);
    add<FullScreen>(kOtherFullScreen);
    add<SlidingScreen>(kSlidingScreen);
    add<SlidingScreen>(kOtherSlidingScreen);
    add<Popup>(kPopup);
    add<Window>(kWindow);
    add<Window>(kOtherWindow);
  }
  ~ModuleRegistryTest() override {
    registry.finalize();
    resetServices();
  }

  template <class Screen>
  void add(const std::string& name) {
    registry.add<Screen>(ModuleName<>{name});
  }
  void passTime(double seconds) {
    for (; seconds > 0; seconds -= 0.05) {
      Clock::step(0.05);
      Scheduler::callDue(0.05);
    }
  }
  void open(const std::string& name) { registry.showModule({.moduleName = name}); }
  void openInPlaceOf(const std::string& replaced, const std::string& name) {
    registry.showModule({.moduleName = name, .srcModule = replaced});
  }
  void close(const std::string& name) { registry.closeModule({name}); }
  void showTexture(const std::string& name, const std::string& key) {
    textures.insert(key);
    registry.addTextureKey(*registry.getModule(name), key);
  }

  static FakeScreen& screen(const std::string& name) { return *FakeScreen::alive.at(name); }
  std::vector<std::string> visibleScreens() {
    std::vector<std::string> names = registry.getShowModuleNameList();
    std::erase_if(names, [](const std::string& name) { return !screen(name).isVisible; });
    return names;
  }

  RecordingUi ui;
  ModuleRegistry registry{GameStates::Scene};
  std::set<std::string> textures;  // those that are loaded
  int frameRate = 0;
};

TEST_F(ModuleRegistryTest, fullScreensHideWhatIsBeneathThem) {
  open(kCity);
  open(kPopup);
  open(kWindow);
  EXPECT_THAT(visibleScreens(), ElementsAre(kCity, kPopup, kWindow));
  EXPECT_EQ(frameRate, 50);

  open(kFullScreen);
  EXPECT_THAT(visibleScreens(), ElementsAre(kPopup, kFullScreen));
  EXPECT_EQ(frameRate, 40);

  close(kFullScreen);
  EXPECT_THAT(visibleScreens(), ElementsAre(kCity, kPopup, kWindow));

  open(kSlidingScreen);
  EXPECT_THAT(visibleScreens(), ElementsAre(kCity, kPopup, kWindow, kSlidingScreen)) << "it is still sliding in";
  passTime(0.5);
  EXPECT_THAT(visibleScreens(), ElementsAre(kPopup, kSlidingScreen));

  ui.isGuiding = true;
  open(kFullScreen);
  EXPECT_THAT(visibleScreens(), ElementsAre(kCity, kPopup, kFullScreen)) << "a guide points at the city";
}

TEST_F(ModuleRegistryTest, aPopupDoesNotCoverTheScreenThatItLeadsTo) {
  open(kPopup);
  open(kOtherFullScreen);
  EXPECT_THAT(visibleScreens(), ElementsAre(kPopup, kOtherFullScreen)) << "that screen has opened by itself";

  const CausedByPlayer tap;
  open(kFullScreen);
  EXPECT_THAT(visibleScreens(), ElementsAre(kFullScreen));
}

TEST_F(ModuleRegistryTest, aScreenStaysBehindTheOneToWhichItLeadsUntilThatHasSlidIn) {
  open(kFullScreen);
  open(kSlidingScreen);
  open(kPopup);  // a guide begins on the new screen
  EXPECT_TRUE(screen(kFullScreen).isDrawn);

  close(kFullScreen);
  EXPECT_TRUE(screen(kFullScreen).isVisible);
  passTime(0.5);
  EXPECT_FALSE(screen(kFullScreen).isVisible);
}

TEST_F(ModuleRegistryTest, whatLiesBehindAFullScreenIsNotDrawn) {
  open(kFullScreen);
  open(kCity);  // on a lower layer
  EXPECT_THAT(visibleScreens(), ElementsAre(kFullScreen));
  close(kFullScreen);
  EXPECT_THAT(visibleScreens(), ElementsAre(kCity));

  ui.isGuiding = true;
  open(kFullScreen);
  EXPECT_THAT(visibleScreens(), ElementsAre(kCity, kFullScreen));
  EXPECT_FALSE(screen(kCity).isDrawn);
  close(kFullScreen);
  EXPECT_TRUE(screen(kCity).isDrawn);
}

TEST_F(ModuleRegistryTest, windowsCloseOnlyEachOther) {
  open(kCity);
  open(kWindow);
  open(kFullScreen);
  EXPECT_TRUE(registry.isModuleShow(kWindow));

  open(kOtherWindow);
  EXPECT_THAT(registry.getShowModuleNameList(), ElementsAre(kCity, kFullScreen, kOtherWindow));
}

TEST_F(ModuleRegistryTest, aReplacedScreenComesBackOnItsMainPage) {
  open(kCity);
  registry.showModule({.moduleName = kSlidingScreen, .extraMsg = {.panelName = "ArenaRankPanel"}});
  openInPlaceOf(kSlidingScreen, kOtherSlidingScreen);
  EXPECT_FALSE(registry.isModuleShow(kSlidingScreen));
  EXPECT_TRUE(screen(kSlidingScreen).isVisible);
  passTime(0.5);
  EXPECT_FALSE(screen(kSlidingScreen).isVisible);

  close(kOtherSlidingScreen);
  EXPECT_THAT(visibleScreens(), ElementsAre(kSlidingScreen));
  EXPECT_EQ(screen(kSlidingScreen).panel, "");
  EXPECT_FALSE(screen(kOtherSlidingScreen).isVisible);

  openInPlaceOf(kSlidingScreen, kOtherSlidingScreen);
  registry.closeModule({.moduleName = kOtherSlidingScreen, .unlink = true});
  passTime(0.5);
  EXPECT_THAT(visibleScreens(), ElementsAre(kCity)) << "the replaced screen stays away";

  open(kSlidingScreen);
  openInPlaceOf(kSlidingScreen, kOtherSlidingScreen);
  close(kOtherSlidingScreen);
  openInPlaceOf(kSlidingScreen, kFullScreen);
  close(kOtherSlidingScreen);
  passTime(0.5);
  EXPECT_THAT(visibleScreens(), ElementsAre(kFullScreen)) << "what was closed long ago brings nothing back";
}

TEST_F(ModuleRegistryTest, twoScreensThatReplacedEachOtherCanBothBeClosed) {
  open(kFullScreen);
  openInPlaceOf(kFullScreen, kOtherFullScreen);
  openInPlaceOf(kOtherFullScreen, kFullScreen);

  close(kFullScreen);
  EXPECT_THAT(visibleScreens(), ElementsAre(kOtherFullScreen));
  close(kOtherFullScreen);
  EXPECT_THAT(visibleScreens(), IsEmpty());
}

// When a screen closes, the one that was closed longest ago is released, if that was more than 30 seconds ago.
TEST_F(ModuleRegistryTest, theScreenClosedLongestAgoIsReleased) {
  auto openAndClose = [this](const std::string& name) {
    open(name);
    close(name);
  };
  open(kCity);
  openAndClose(kFullScreen);
  passTime(5);
  openAndClose(kOtherFullScreen);

  passTime(25);
  openAndClose(kSlidingScreen);
  EXPECT_TRUE(registry.getModule(kFullScreen)) << "it was closed exactly 30 seconds ago";

  passTime(1);
  ui.isGuiding = true;
  openAndClose(kSlidingScreen);
  EXPECT_TRUE(registry.getModule(kFullScreen)) << "a guide may need it";

  ui.isGuiding = false;
  openAndClose(kSlidingScreen);
  EXPECT_FALSE(registry.getModule(kFullScreen));
  EXPECT_TRUE(registry.getModule(kOtherFullScreen));
}

TEST_F(ModuleRegistryTest, aScreenClosedLongAgoOpensInPlaceOfAnother) {
  open(kWindow);
  close(kWindow);
  passTime(40);
  open(kOtherWindow);
  open(kWindow);
  EXPECT_THAT(visibleScreens(), ElementsAre(kWindow));
}

TEST_F(ModuleRegistryTest, aPhoneShortOfMemoryKeepsWhatThePlayerComesBackTo) {
  open(kCity);
  for (const std::string& name : {kFullScreen, kOtherFullScreen}) {
    open(name);
    close(name);
  }
  open(kSlidingScreen);
  openInPlaceOf(kSlidingScreen, kOtherSlidingScreen);
  passTime(0.5);

  registry.releaseClosed();
  EXPECT_FALSE(registry.getModule(kFullScreen) || registry.getModule(kOtherFullScreen));

  close(kOtherSlidingScreen);
  EXPECT_THAT(visibleScreens(), ElementsAre(kSlidingScreen));
}

TEST_F(ModuleRegistryTest, texturesGoWithTheLastScreenThatShowsThem) {
  open(kFullScreen);
  open(kOtherFullScreen);
  showTexture(kFullScreen, "shared");
  showTexture(kFullScreen, "shared");
  showTexture(kFullScreen, "own");
  showTexture(kOtherFullScreen, "shared");
  textures.insert("ui/bag_ui_resouce_big_0.pvr.ccz");  // belongs to the BagModule by its name

  registry.finalizeModule({kFullScreen});
  EXPECT_THAT(textures, ElementsAre("shared"));
  registry.finalizeModule({kOtherFullScreen});
  EXPECT_THAT(textures, IsEmpty());
}

TEST_F(ModuleRegistryTest, aScreenMayReleaseItselfWhileItIsShown) {
  struct HastyScreen : FakeScreen {
    void showModule(const ExtraMsg& extraMsg, bool atOnce) override {
      FakeScreen::showModule(extraMsg, atOnce);
      const auto& release = *extraMsg.get(ModuleName<std::function<void()>>{});  // what it is opened with
      release();
      panel = "still there";
    }
  };
  const std::string hasty = "PubModule";
  add<HastyScreen>(hasty);
  const std::function<void()> release = [&] { registry.finalizeModule({hasty}); };

  registry.showModule({hasty, {.data = release}});
  EXPECT_FALSE(registry.getModule(hasty));
  EXPECT_TRUE(FakeScreen::alive.contains(hasty));

  passTime(0.1);
  EXPECT_FALSE(FakeScreen::alive.contains(hasty));
}

// Whatever is opened and closed, and how fast: once things have settled, the screen is as the registry says.
TEST_F(ModuleRegistryTest, theRegistryHoldsTogetherUnderThousandsOfRandomSteps) {
  const std::vector<std::string> names = {kCity,  kFullScreen, kOtherFullScreen, kSlidingScreen, kOtherSlidingScreen,
                                          kPopup, kWindow,     kOtherWindow};
  std::mt19937 random(1);
  auto anyName = [&] { return names[random() % names.size()]; };
  std::map<std::string, std::set<std::string>> texturesOf;  // by the screens that are built

  auto doAnythingWith = [&](const std::string& name) {
    switch (random() % 8) {
      case 0:
      case 1:
      case 2:
        open(name);
        break;
      case 3:
        openInPlaceOf(anyName(), name);
        break;
      case 4:
      case 5:
        registry.closeModule({.moduleName = name, .unlink = random() % 4 == 0});
        break;
      case 6:
        if (random() % 4 == 0) registry.finalizeModule({name});
        break;
      case 7:
        if (registry.getModule(name)) {
          const std::string key = "texture" + std::to_string(random() % 5);
          showTexture(name, key);
          texturesOf[name].insert(key);
        }
        break;
    }
  };

  for (int step = 0; step < 20'000; ++step) {
    doAnythingWith(anyName());
    if (random() % 50 == 0) passTime(40);
    if (random() % 3 == 0) passTime(0.1 * double(random() % 3));

    std::set<std::string> needed;
    for (const std::string& name : names) {
      if (!registry.getModule(name)) texturesOf.erase(name);
      needed.insert(texturesOf[name].begin(), texturesOf[name].end());
    }
    ASSERT_EQ(textures, needed) << step;
    if (step % 10) continue;

    passTime(1);
    const std::vector<std::string> shown = registry.getShowModuleNameList();
    ASSERT_EQ(std::set(shown.begin(), shown.end()).size(), shown.size());

    const auto top = std::find_if(shown.rbegin(), shown.rend(), [](auto& name) { return screen(name).isFullScreen; });
    const bool isAnythingCovered = top != shown.rend();
    const size_t topIndex = isAnythingCovered ? size_t(shown.rend() - top) - 1 : 0;
    for (size_t i = 0; i < shown.size(); ++i) {
      const FakeScreen& module = screen(shown[i]);
      const bool isOnLowerLayer = isAnythingCovered && module.uiLayerName < screen(*top).uiLayerName;
      const bool isCovered = i < topIndex || isOnLowerLayer;
      ASSERT_TRUE(module.isShown) << step << shown[i];
      ASSERT_EQ(module.isVisible, !isCovered || module.uiLayerName == ModuleLayer::UI_TOP_LAYER) << step << shown[i];
    }

    for (const auto& [name, module] : FakeScreen::alive)
      ASSERT_TRUE(registry.isModuleShow(name) || !(module->isShown || module->isVisible)) << step << name;

    const bool isCitySeen = registry.isModuleShow(kCity) && screen(kCity).isVisible;
    ASSERT_EQ(frameRate, isCitySeen ? 50 : 40);
  }
}

}  // namespace
