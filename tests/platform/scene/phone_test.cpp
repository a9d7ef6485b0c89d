// What phones do through SDL: they take fingers for themselves, cover the game, and have keyboards of their own.
#include <SDL2/SDL.h>
#include <dlfcn.h>

#include "platform/core/clock.h"
#include "platform/core/phone_bridge.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch.h"
#include "support/scene_test.h"
#include "support/window_events.h"

namespace {
std::string composedWord;  // an iPhone's keyboard writes it when it goes
int keyboardRequests = 0;

// SDL's own function, which the one of the same name below calls.
template <class F>
F* original(const char* name) {
  return reinterpret_cast<F*>(dlsym(RTLD_NEXT, name));
}

}  // namespace

extern "C" void SDL_StartTextInput() {
  ++keyboardRequests;
  original<void()>("SDL_StartTextInput")();
}

extern "C" void SDL_StopTextInput() {
  const std::string word = std::exchange(composedWord, "");
  if (!word.empty()) sendText(word);
  original<void()>("SDL_StopTextInput")();
}

namespace {

class PhoneTest : public SceneTest, protected PhoneBridge {
 protected:
  void SetUp() override {
    SceneTest::SetUp();
    Clock::stepByHand(1'000'000);
    setCurrent(this);
  }
  void TearDown() override {
    setCurrent(nullptr);
    SceneTest::TearDown();
  }
  Phone phone() const override { return phone_; }

  // Draws, too: a press counts only on what the player has seen for a moment.
  static void passTime(double seconds) {
    for (; seconds > 0.001; seconds -= 0.05) {
      Clock::step(0.05);
      Director::frame(0.05);
    }
  }
  Node& addButton(Rect box) {
    Node& button = scene_->add<Node>();
    button.setSize(box.width, box.height);
    button.setPosition(box.x, box.y);
    button.onTouch(handler(&owner_, [this](const TouchEvent& event) {
      if (event.kind == TouchEvent::Release) ++presses_;
    }));
    passTime(1);
    return button;
  }
  EditBox& addEditBox(Size size) {
    auto& box = scene_->add<EditBox>();
    box.setSize(size);
    return box;
  }

  static void slide(Vec2 from, Vec2 to) {
    Touch::began(0, from);
    Touch::ended(0, to);
  }
  static void tap(Vec2 at) { slide(at, at); }
  // What the phone tells of a finger: which it is, counted from 0, and when it did this, in ms.
  static void sendFinger(uint32_t type, Vec2 at, int number = 0, uint32_t when = 0) {
    SDL_Event event{};
    event.type = type;
    event.common.timestamp = when;
    event.tfinger.fingerId = 7'000'000'001 + number;  // an iPhone's are addresses
    event.tfinger.x = at.x / 640;
    event.tfinger.y = 1 - at.y / 960;
    SDL_PeepEvents(&event, 1, SDL_ADDEVENT, 0, 0);  // keeps the time, unlike SDL_PushEvent
  }

  Phone phone_ = Phone::IOS;
  Owner owner_;
  int presses_ = 0;  // of buttons
};

// ---- fingers

TEST_F(PhoneTest, thePhonesOwnSwipesPressNothing) {
  addButton({0, 0, 640, 100});
  const struct {
    const char* what;
    Vec2 from, to;
    int presses;
    double held = 0;  // s
    Size window = {640, 960};
  } cases[] = {{"a tap", {300, 10}, {300, 10}, 1},
               {"a sloppy tap", {300, 10}, {310, 20}, 1},
               {"a swipe that leaves the game", {300, 10}, {300, 28}, 0},
               {"a swipe to another app", {300, 10}, {318, 10}, 0},
               {"a swipe that lowers the picture for one hand", {300, 30}, {300, 4}, 0},
               {"a swipe that goes back", {10, 60}, {90, 60}, 0},
               {"a finger that slips above the edge", {300, 50}, {300, 74}, 1},
               {"a finger that slips while it holds a button to speak", {300, 10}, {300, 34}, 1, 3},
               {"a slip of 2 mm on a small phone", {300, 10}, {300, 28}, 1, 0, {750, 1334}}};
  for (const auto& [what, from, to, presses, held, window] : cases) {
    Screen::setWindowAndShape(window);
    presses_ = 0;
    Touch::began(0, from);
    passTime(held);
    Touch::ended(0, to);
    passTime(1);
    EXPECT_EQ(presses_, presses) << what;
  }
  Screen::setWindowAndShape({640, 960});
}

// A phone tells of a finger that it cancels as if it had been lifted.
TEST_F(PhoneTest, aPressThatThePhoneInterruptsCountsForNothing) {
  addButton({0, 0, 640, 960});
  sendFinger(SDL_FINGERDOWN, {300, 500});
  passTime(0.1);
  sendFinger(SDL_FINGERUP, {300, 500});
  SDL_HideWindow(SDL_GL_GetCurrentWindow());
  passTime(0.1);
  SDL_ShowWindow(SDL_GL_GetCurrentWindow());
  EXPECT_EQ(presses_, 0);

  passTime(1);
  sendFinger(SDL_FINGERDOWN, {300, 500});
  sendFinger(SDL_FINGERUP, {300, 500});
  passTime(0.1);
  EXPECT_EQ(presses_, 1);
}

// Many Androids take a picture of the screen when three fingers come down, and keep the third one to themselves. With
// four or five a player leaves the game on an iPad.
TEST_F(PhoneTest, aGestureOfSeveralFingersPressesNothing) {
  addButton({0, 0, 640, 960});
  const struct {
    const char* what;
    Phone phone;
    int fingers;
    uint32_t apart;  // ms from one finger to the next
    int presses;
  } cases[] = {{"an Android's picture", Phone::ANDROID, 2, 1, 0},
               {"two thumbs", Phone::ANDROID, 2, 4, 2},
               {"leaving an iPad's game", Phone::IOS, 4, 0, 0},
               {"two thumbs that an iPhone tells at once", Phone::IOS, 2, 0, 2}};
  for (const auto& [what, phone, fingers, apart, presses] : cases) {
    phone_ = phone;
    presses_ = 0;
    for (uint32_t type : {SDL_FINGERDOWN, SDL_FINGERUP}) {
      for (int i = 0; i < fingers; ++i) sendFinger(type, {100.f + 100 * i, 500}, i, i * apart);
      passTime(0.05);
    }
    EXPECT_EQ(presses_, presses) << what;
    passTime(1);
  }
}

TEST_F(PhoneTest, whatAppearsBeneathThePhonesOwnSheetIsYetToBeSeen) {
  passTime(1);
  sendEvent(SDL_APP_WILLENTERBACKGROUND);
  addButton({0, 0, 640, 960});
  sendEvent(SDL_APP_DIDENTERFOREGROUND);
  passTime(0.1);
  tap({300, 500});
  EXPECT_EQ(presses_, 0);

  passTime(1);
  tap({300, 500});
  EXPECT_EQ(presses_, 1);
}

// ---- the keyboard

// While the keyboard is open, the phone has moved the picture up. When the keyboard goes, the picture drops back, and
// the button would no longer lie under the finger.
TEST_F(PhoneTest, theKeyboardStaysUntilTheFingerIsLifted) {
  EditBox& box = addEditBox({200, 50});
  std::string sent;
  Node& sendButton = scene_->add<Node>();
  sendButton.setSize(100, 100);
  sendButton.setPosition(300, 0);
  sendButton.onTouch(handler(&owner_, [&](const TouchEvent& event) {
    if (event.kind == TouchEvent::Release) sent = box.text();
  }));
  passTime(1);

  box.open();
  Keyboard::type("你好");
  composedWord = "zh";
  Touch::began(0, {350, 20});
  EXPECT_TRUE(SDL_IsTextInputActive());
  Touch::ended(0, {350, 40});  // a thumb slips, far above the phone's lower edge
  EXPECT_FALSE(SDL_IsTextInputActive());
  EXPECT_EQ(sent, "你好zh") << "with the word that was still composed";

  box.open();
  SDL_StopTextInput();  // the player puts the keyboard away, and leaves the game with a swipe
  sent.clear();
  passTime(1);
  slide({350, 20}, {350, 40});
  EXPECT_EQ(sent, "");
}

// A player who holds the phone with a thumb on the screen needs that thumb to write.
TEST_F(PhoneTest, aThumbThatHoldsThePhoneClosesNoKeyboard) {
  EditBox& box = addEditBox({200, 50});
  EditBox& letter = addEditBox({600, 400});
  letter.setPosition(300, 500);
  passTime(1);

  const Vec2 thumb{600, 500};  // it may even lie on another text
  Touch::began(0, thumb);
  passTime(1.2);
  Touch::began(1, {100, 25});
  Touch::ended(1, {100, 25});
  passTime(1);
  Touch::ended(0, thumb);
  EXPECT_TRUE(box.isOpen());

  tap(thumb);
  EXPECT_FALSE(box.isOpen());
}

// Android looks where the player writes only when the client asks for the keyboard.
TEST_F(PhoneTest, anAndroidsKeyboardLeavesEachLineFree) {
  phone_ = Phone::ANDROID;
  EditBox& box = addEditBox({400, 900});
  box.setMaxLength(1000);
  box.open();

  keyboardRequests = 0;
  Keyboard::type("天下大势");
  EXPECT_EQ(keyboardRequests, 0);
  for (int i = 0; i < 10; ++i) Keyboard::type("分久必合");
  EXPECT_GT(keyboardRequests, 0) << "in the next line";
}

// Java writes each half of an emoji as a character of three bytes.
TEST_F(PhoneTest, anAndroidTypesEmoji) {
  const std::string firstHalf = "\xed\xa0\xbd", secondHalf = "\xed\xb8\x80";
  phone_ = Phone::ANDROID;
  auto& box = scene_->add<EditBox>();
  box.setMaxLength(4);
  box.open();
  Keyboard::type("好" + firstHalf + secondHalf);
  EXPECT_EQ(box.text(), "好😀");

  Keyboard::erase();
  Keyboard::type(firstHalf);  // a long text comes in pieces
  Keyboard::type(secondHalf + "韩");
  EXPECT_EQ(box.text(), "好😀韩");
}

// The keyboard writes "chang" before the player chooses 长, and then takes five letters back.
TEST_F(PhoneTest, anAndroidsKeyboardChangesOnlyTheWordThatItWrites) {
  phone_ = Phone::ANDROID;
  auto& box = scene_->add<EditBox>();
  box.setMaxLength(4);
  box.open();
  Keyboard::type("关云");
  for (const char* letter : {"c", "h", "a", "n", "g"}) Keyboard::type(letter);
  for (int i = 0; i < 5; ++i) Keyboard::erase();
  Keyboard::type("长");
  EXPECT_EQ(box.text(), "关云长");

  Keyboard::type("之子孙");
  Keyboard::erase();
  EXPECT_EQ(box.text(), "关云长") << "characters that found no room needn't be taken back";
  Keyboard::confirm();
}

// Android tells of the line break as a return key, which comes before the text. If that key ended the writing, the text
// would be lost.
TEST_F(PhoneTest, anAndroidPastesSeveralLines) {
  phone_ = Phone::ANDROID;
  auto& box = scene_->add<EditBox>();
  box.open();
  SDL_Event returnKey{};
  returnKey.type = SDL_KEYDOWN;
  returnKey.key.keysym.sym = SDLK_RETURN;

  SDL_PushEvent(&returnKey);
  sendText("YM2026\n");
  Director::frame(0.025);
  EXPECT_EQ(box.text(), "YM2026");

  SDL_PushEvent(&returnKey);
  Director::frame(0.025);
  EXPECT_FALSE(box.isOpen());
}

}  // namespace
