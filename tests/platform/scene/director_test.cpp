// When a picture is drawn: drawing is what empties a phone's battery.
#include "platform/scene/director.h"

#include <SDL2/SDL.h>
#include <gmock/gmock.h>

#include <atomic>
#include <chrono>
#include <thread>

#include "platform/scene/edit_box.h"
#include "platform/scene/effect.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/page_view.h"
#include "platform/scene/panel.h"
#include "platform/scene/renderer.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"
#include "platform/scene/texture.h"
#include "platform/scene/touch.h"
#include "platform/scene/worker.h"
#include "support/scene_test.h"
#include "support/window_events.h"

namespace {

constexpr Color kGreen = color(0x00ff00), kRed = color(0xff0000), kBlue = color(0x0000ff);

void pressMouseAt(int x, int y) {
  SDL_Event event{};
  event.type = SDL_MOUSEBUTTONDOWN;
  event.button.button = SDL_BUTTON_LEFT;
  event.button.x = x;
  event.button.y = y;
  SDL_PushEvent(&event);
}

class DirectorTest : public SceneTest {
 protected:
  static void playFrames(int frames) {
    for (int i = 0; i < frames; ++i) Director::frame(0.025);
  }
  static int picturesDrawnIn(int frames) {
    const int before = Director::renderer().pictures();
    playFrames(frames);
    return Director::renderer().pictures() - before;
  }
};

TEST_F(DirectorTest, drawsOnlyWhenThePictureHasChanged) {
  Text& text = scene_->add<Text>();
  text.setText("12:00");
  Node& hidden = scene_->add<Node>();
  Text& textInHidden = hidden.add<Text>();
  textInHidden.setText("12:00");
  hidden.setVisible(false);
  Panel& window = scene_->add<Panel>(Size{200, 100}, kGreen);
  window.setClipsChildren(true);
  window.add<Panel>(Size{400, 400}, kRed);
  Node& row = scene_->add<Node>();
  row.add<Text>("7");
  Panel& faded = scene_->add<Panel>(Size{200, 100}, kBlue);
  faded.setOpacity(0);
  playFrames(4);

  const struct {
    const char* what;
    std::function<void()> change;
    int pictures;
  } cases[] = {
      {"nothing", [] {}, 0},
      {"a text", [&] { text.setText("12:01"); }, 1},
      {"a place", [&] { text.setX(40); }, 1},
      {"the place that it has", [&] { text.setX(40); }, 0},
      {"a row that is made anew",
       [&] {
         row.removeChildren();
         row.add<Text>("7");
       },
       0},
      {"a window before what stands still", [&] { window.setSize(100, 100); }, 1},
      {"a hidden text", [&] { textInHidden.setText("12:01"); }, 0},
      {"a hidden node's child", [&] { textInHidden.setVisible(false); }, 0},
      {"one that has faded", [&] { faded.setRotation(90); }, 0},
      {"one that goes", [&] { text.setVisible(false); }, 1},
      {"one that comes", [&] { text.setVisible(true); }, 1},
      {"a picture just painted", [&] { text.texture()->write(0, 0, Image(1, 1)); }, 1},
      {"a window that was covered",
       [] {
         SDL_Event event{};
         event.type = SDL_WINDOWEVENT;
         event.window.event = SDL_WINDOWEVENT_EXPOSED;
         SDL_PushEvent(&event);
       },
       1},
  };
  for (const auto& [what, change, pictures] : cases) {
    change();
    EXPECT_EQ(picturesDrawnIn(4), pictures) << what;
  }
}

// An iPhone ends an app that draws while something else is on the screen.
TEST_F(DirectorTest, drawsNothingThatNobodySees) {
  Panel& panel = scene_->add<Panel>(Size{200, 100}, kGreen);
  SDL_Window* window = SDL_GL_GetCurrentWindow();
  const struct {
    const char* what;
    std::function<void()> goes, comes;
  } cases[] = {
      {"a minimised window", [&] { SDL_HideWindow(window); }, [&] { SDL_ShowWindow(window); }},
      {"a phone that shows something else",
       [] {
         sendEvent(SDL_APP_WILLENTERBACKGROUND);
         sendEvent(SDL_APP_DIDENTERBACKGROUND);
       },
       [] {
         sendEvent(SDL_APP_WILLENTERFOREGROUND);
         sendEvent(SDL_APP_DIDENTERFOREGROUND);
       }},
  };
  for (const auto& [what, goes, comes] : cases) {
    playFrames(2);
    goes();
    panel.setX(panel.x() + 10);
    EXPECT_EQ(picturesDrawnIn(4), 0) << what;
    comes();
    EXPECT_EQ(picturesDrawnIn(4), 1) << what;
  }
}

// Such as the sheet with which a phone asks for a permission.
TEST_F(DirectorTest, thePhonesOwnSheetStopsThePictureAlone) {
  Panel& panel = scene_->add<Panel>(Size{200, 100}, kGreen);
  Owner owner;
  int steps = 0;
  Scheduler::add(handler(&owner, [&](float) { ++steps; }));
  playFrames(2);

  steps = 0;
  sendEvent(SDL_APP_WILLENTERBACKGROUND);
  panel.setX(panel.x() + 10);
  EXPECT_EQ(picturesDrawnIn(4), 0);
  EXPECT_GE(steps, 4) << "the server is listened to";

  sendEvent(SDL_APP_DIDENTERFOREGROUND);
  EXPECT_EQ(picturesDrawnIn(4), 1);
}

// Android keeps the process of a client that was left, and runs the next one in it.
TEST_F(DirectorTest, aWindowOpensAwakeThoughTheLastOneWasClosedAsleep) {
  sendEvent(SDL_APP_WILLENTERBACKGROUND);
  sendEvent(SDL_APP_DIDENTERBACKGROUND);

  openNewWindow();
  Director::runScene(std::make_shared<Node>());
  EXPECT_EQ(picturesDrawnIn(1), 1);
}

TEST_F(DirectorTest, theWheelTurnsWholePages) {
  auto& pages = scene_->add<PageView>();
  pages.setSize(640, 960);
  for (int i = 0; i < 4; ++i) pages.append(std::make_shared<Node>());
  auto turnWheel = [](float notches) {
    SDL_Event event{};
    event.type = SDL_MOUSEWHEEL;
    event.wheel.mouseX = event.wheel.mouseY = 300;
    event.wheel.preciseY = notches;
    event.wheel.y = int(notches);  // all that SDL 2 as a layer over SDL 3 passes on
    SDL_PushEvent(&event);
    playFrames(1);
  };

  for (float notches : {-1.f, -3.f, -0.2f}) turnWheel(notches);  // one fling, told in three parts
  playFrames(20);
  EXPECT_EQ(pages.current(), 1);
  EXPECT_NEAR(pages.inner().x(), -640, 0.1);

  turnWheel(1);
  EXPECT_EQ(pages.current(), 0);
}

TEST_F(DirectorTest, aWindowThatVanishesLetsGoOfTheMouse) {
  std::string heard;
  Owner owner;
  Node& map = scene_->add<Node>();
  map.setSize(640, 960);
  map.onTouch(handler(&owner, [&](const TouchEvent& event) {
    constexpr const char* names[] = {"press ", "move ", "release ", "cancel "};
    heard += names[event.kind];
  }));
  playFrames(20);
  pressMouseAt(300, 300);
  playFrames(1);

  SDL_HideWindow(SDL_GL_GetCurrentWindow());
  playFrames(1);
  SDL_ShowWindow(SDL_GL_GetCurrentWindow());
  SDL_Event move{};
  move.type = SDL_MOUSEMOTION;
  move.motion.state = SDL_BUTTON_LMASK;
  move.motion.x = move.motion.y = 100;
  SDL_PushEvent(&move);
  playFrames(1);

  EXPECT_EQ(heard, "press cancel ");
}

// Otherwise the lock that keeps a button from the second half of a double tap would be over as soon as it begins.
TEST_F(DirectorTest, aTimerThatAFingerStartsDoesNotCountTheStallBeforeIt) {
  int calls = 0;
  Node& button = scene_->add<Node>();
  button.setSize(640, 960);
  auto startTimer = [&] { Scheduler::add(handler(&button, [&] { ++calls; }), 0.1); };
  button.onTouch(handler(&button, startTimer));
  playFrames(20);

  pressMouseAt(300, 300);
  Director::frame(2);  // counts for 0.1 s
  EXPECT_EQ(calls, 0);
  playFrames(4);
  EXPECT_EQ(calls, 1);
}

TEST_F(DirectorTest, theWindowKeepsTheSizeThatThePlayerHasChosen) {
  using testing::AllOf, testing::HasSubstr, testing::Not;
  auto windowSize = [] {
    int width = 0, height = 0;
    SDL_GetWindowSize(SDL_GL_GetCurrentWindow(), &width, &height);
    return std::pair(width, height);
  };
  Director::close();
  ASSERT_EQ(Director::open("first"), "");
  const auto [width, height] = windowSize();
  EXPECT_NEAR(width * 3, height * 2, 3);
  auto settings = [] { return Files::readFile(Files::writablePath() + "settings.store"); };
  Director::close();
  EXPECT_THAT(settings(), AllOf(HasSubstr("windowIsMaximised"), Not(HasSubstr("windowWidth"))));

  ASSERT_EQ(Director::open("still first"), "");
  SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 500, 600);
  resetServices();  // the client ends before its window
  Director::close();
  EXPECT_THAT(settings(), HasSubstr("windowWidth\t500"));
  ASSERT_EQ(Director::open("second"), "");
  EXPECT_EQ(windowSize(), std::pair(500, 600));

  SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 1000, 2000);  // on a display that is gone the next time
  Director::close();
  ASSERT_EQ(Director::open("third"), "");
  EXPECT_NEAR(windowSize().first * 2, windowSize().second, 2);

  openNewWindow();
}

TEST_F(DirectorTest, textIsPastedWithKeyboardsOfAnyLanguage) {
  constexpr SDL_Keycode russianM = 0x43c, dvoraksK = SDLK_k;  // on the key that has a v elsewhere
  const struct {
    SDL_Keycode letter;
    const char* written;  // though Ctrl is held
    const char* result;
  } keyboards[] = {{SDLK_v, "", "pay30"}, {russianM, "м", "pay30"}, {dvoraksK, "", ""}};
  auto& box = scene_->add<EditBox>();
  box.setMaxLength(10);
  SDL_SetClipboardText("pay30");

  for (const auto& [letter, written, result] : keyboards) {
    box.setText("");
    box.open();
    SDL_Event press{};
    press.type = SDL_KEYDOWN;
    press.key.keysym = {SDL_SCANCODE_V, letter, KMOD_LCTRL, 0};
    SDL_PushEvent(&press);
    sendText(written);
    playFrames(1);
    EXPECT_EQ(box.text(), result) << letter;
  }
  Keyboard::confirm();
}

TEST_F(DirectorTest, aSceneMayLieInMemoryWhereTheLastOneLay) {
  alignas(Node) std::byte room[sizeof(Node)];
  for (int panels : {1, 300}) {
    std::shared_ptr<Node> next(new (room) Node, std::destroy_at<Node>);
    for (int i = 0; i < panels; ++i) next->add<Panel>(Size{200, 100}, kGreen);
    Director::runScene(std::move(next));
    EXPECT_EQ(picturesDrawnIn(1), 1);
    Director::runScene(nullptr);
  }
}

TEST_F(DirectorTest, ornamentsMoveTogetherAndLeaveFramesOut) {
  writeFile("particle/dust.plist", "picture images/effect/dot\nrate 20\nlife 2\nspeed 50\n");
  writeFile("effect/air.effect",
            "Sprite light picture=images/effect/dot\nParticles dust particles=dust\n"
            "timeline loop\n  light 0 rotation=0\n  light 1 rotation=90\n");
  scene_->add<Effect>("air");
  playFrames(40);
  EXPECT_EQ(picturesDrawnIn(40), 20);
}

TEST_F(DirectorTest, aShotHasAllOfAWindowThatHasGrown) {
  scene_->add<Panel>(Size{640, 960}, kGreen);
  SDL_Window* window = SDL_GL_GetCurrentWindow();
  SDL_SetWindowSize(window, 1280, 1920);
  playFrames(1);

  const Image shot = Director::shot();
  ASSERT_EQ(shot.width, 1280);
  EXPECT_EQ(shot.row(10)[1270], 0xff00ff00);

  SDL_SetWindowSize(window, 640, 960);
  playFrames(1);
}

// If it were a fraction of a pixel too narrow, the screen would have a black edge, and letters would be soft.
TEST_F(DirectorTest, aPictureReachesTheEdgeOnEveryPhone) {
  constexpr uint32_t black = 0xff000000;
  for (auto [width, height] : {std::pair(1260, 2720), std::pair(1536, 2048)}) {
    openNewWindow(width, height);
    auto scene = std::make_shared<Node>();
    scene->add<Panel>(Size{640, 960}, kGreen);
    Director::runScene(scene);

    const Image shot = Director::shot();
    EXPECT_EQ(std::count(shot.row(99), shot.row(100), black), 0) << width;
  }
  openNewWindow();
}

// ---- waiting for pictures that are still painted

TEST_F(DirectorTest, showsWhatHasBeenOpenedOnceItsPicturesAreThere) {
  playFrames(4);
  std::atomic<bool> isPainted = false;
  auto texture = Texture::empty(4, 4);
  texture->addPart(0, 0, [&isPainted] {
    isPainted.wait(false);
    return Image(4, 4);
  });
  constexpr auto slowFrame = std::chrono::milliseconds(210);  // longer than the client waits for pictures
  for (int i = 0; i < 2; ++i) {  // after two such frames the clock knows that the phone is slow
    std::this_thread::sleep_for(slowFrame);
    playFrames(1);
  }

  Director::awaitPictures();
  std::this_thread::sleep_for(slowFrame);  // what is opened takes as long to build
  scene_->add<Sprite>(Frame::whole(texture, {40, 40}));
  EXPECT_EQ(picturesDrawnIn(1), 0);

  isPainted = true;
  isPainted.notify_all();
  Worker::finish();
  EXPECT_EQ(picturesDrawnIn(1), 1);
}

TEST_F(DirectorTest, theFirstPictureComesWhole) {
  openNewWindow();
  auto texture = Texture::empty(4, 4);
  texture->addPart(0, 0, [] { return Image(4, 4); });
  auto scene = std::make_shared<Node>();
  scene->add<Sprite>(Frame::whole(texture, {40, 40}));
  Director::runScene(scene);

  Director::awaitPictures();
  EXPECT_EQ(picturesDrawnIn(1), 0);
  Worker::finish();
  EXPECT_EQ(picturesDrawnIn(1), 1);
}

// Such as the button of a screen whose music is still composed.
TEST_F(DirectorTest, aPictureDoesNotWaitForWhatTakesLong) {
  if (std::thread::hardware_concurrency() < 4) GTEST_SKIP() << "one thread does all";

  std::atomic<bool> isComposed = false;
  auto compose = [&isComposed] {
    isComposed.wait(false);
    return int64_t(0);
  };
  Worker::add(compose, [](int64_t&) { return true; });
  auto texture = Texture::empty(4, 4);
  texture->addPart(0, 0, [] { return Image(4, 4); });
  texture->orderParts();
  for (int ms = 0; ms < 5000 && !texture->isFilled(); ++ms) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    Worker::takeUp();
  }
  EXPECT_TRUE(texture->isFilled());

  isComposed = true;
  isComposed.notify_all();
  Worker::finish();
}

}  // namespace
