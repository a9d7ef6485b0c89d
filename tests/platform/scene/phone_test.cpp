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

namespace {
std::string composed;  // by an iPhone's keyboard, which writes it when it goes
int shown = 0;         // how often the keyboard was asked for

template <class F>
F* real(const char* name) {
  return reinterpret_cast<F*>(dlsym(RTLD_NEXT, name));
}

void send(uint32_t type) {
  SDL_Event event{};
  event.type = type;
  SDL_PushEvent(&event);
}
}  // namespace

extern "C" void SDL_StartTextInput() {
  ++shown;
  real<void()>("SDL_StartTextInput")();
}

extern "C" void SDL_StopTextInput() {
  SDL_Event text{};
  text.type = SDL_TEXTINPUT;
  std::exchange(composed, "").copy(text.text.text, sizeof text.text.text - 1);
  if (*text.text.text) SDL_PushEvent(&text);
  real<void()>("SDL_StopTextInput")();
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
  Phone phone() const override { return kind_; }
  static void look(double seconds = 1) {
    for (; seconds > 0.001; seconds -= 0.05) {
      Clock::step(0.05);
      Director::frame(0.05);
    }
  }
  static void finger(uint32_t type, Vec2 at, int number = 0, uint32_t when = 0) {  // ms
    SDL_Event event{};
    event.type = type;
    event.common.timestamp = when;
    event.tfinger.fingerId = 7'000'000'001 + number;  // an iPhone's are addresses
    event.tfinger.x = at.x / 640;
    event.tfinger.y = 1 - at.y / 960;
    SDL_PeepEvents(&event, 1, SDL_ADDEVENT, 0, 0);  // keeps the time
  }
  Node& button(Rect box) {
    Node& button = scene_->add<Node>();
    button.setSize(box.width, box.height);
    button.setPosition(box.x, box.y);
    button.onTouch(handler(&owner_, [this](const TouchEvent& e) { presses_ += e.kind == TouchEvent::Release; }));
    look();
    return button;
  }

  Phone kind_ = Phone::IOS;
  Owner owner_;
  int presses_ = 0;
};

TEST_F(PhoneTest, thePhonesOwnSwipesPressNothing) {
  button({0, 0, 640, 100});
  const struct {
    const char* what;
    Vec2 from, to;
    int presses;
    double held = 0;
    Size screen = {640, 960};
  } cases[] = {{"a tap", {300, 10}, {300, 10}, 1},
               {"a sloppy tap", {300, 10}, {310, 20}, 1},
               {"a swipe that leaves the game", {300, 10}, {300, 28}, 0},
               {"a swipe to another app", {300, 10}, {318, 10}, 0},
               {"a swipe that lowers the picture for one hand", {300, 30}, {300, 4}, 0},
               {"a swipe that goes back", {10, 60}, {90, 60}, 0},
               {"a finger that slips above the edge", {300, 50}, {300, 74}, 1},
               {"a finger that slips while it speaks", {300, 10}, {300, 34}, 1, 3},
               {"a slip of 2 mm on a small phone", {300, 10}, {300, 28}, 1, 0, {750, 1334}}};
  for (auto& one : cases) {
    Screen::setWindowAndShape(one.screen);
    presses_ = 0;
    Touch::began(0, one.from);
    look(one.held);
    Touch::ended(0, one.to);
    look();
    EXPECT_EQ(presses_, one.presses) << one.what;
  }
  Screen::setWindowAndShape({640, 960});
}

// Phones tell of a finger that they cancel as of one that is lifted.
TEST_F(PhoneTest, aPressThatThePhoneInterruptsCountsForNothing) {
  button({0, 0, 640, 960});
  finger(SDL_FINGERDOWN, {300, 500});
  look(0.1);
  finger(SDL_FINGERUP, {300, 500});
  SDL_HideWindow(SDL_GL_GetCurrentWindow());
  look(0.1);
  SDL_ShowWindow(SDL_GL_GetCurrentWindow());
  EXPECT_EQ(presses_, 0);
  look();
  finger(SDL_FINGERDOWN, {300, 500});
  finger(SDL_FINGERUP, {300, 500});
  look(0.1);
  EXPECT_EQ(presses_, 1);
}

// Many Androids take a picture of the screen when three fingers come down, and keep the third one to themselves. With
// four or five a player leaves the game on an iPad.
TEST_F(PhoneTest, aGestureOfSeveralFingersPressesNothing) {
  button({0, 0, 640, 960});
  const struct {
    const char* what;
    Phone phone;
    int fingers;
    uint32_t apart;  // ms
    int presses;
  } cases[] = {{"an Android's picture", Phone::ANDROID, 2, 1, 0},
               {"two thumbs", Phone::ANDROID, 2, 4, 2},
               {"leaving an iPad's game", Phone::IOS, 4, 0, 0},
               {"two thumbs that an iPhone tells at once", Phone::IOS, 2, 0, 2}};
  for (auto& one : cases) {
    kind_ = one.phone;
    presses_ = 0;
    for (uint32_t type : {SDL_FINGERDOWN, SDL_FINGERUP}) {
      for (int i = 0; i < one.fingers; ++i) finger(type, {100.f + 100 * i, 500}, i, i * one.apart);
      look(0.05);
    }
    EXPECT_EQ(presses_, one.presses) << one.what;
    look();
  }
}

TEST_F(PhoneTest, whatAppearsBeneathThePhonesOwnSheetIsYetToBeSeen) {
  look();
  send(SDL_APP_WILLENTERBACKGROUND);
  button({0, 0, 640, 960});
  send(SDL_APP_DIDENTERFOREGROUND);
  look(0.1);
  Touch::began(0, {300, 500});
  Touch::ended(0, {300, 500});
  EXPECT_EQ(presses_, 0);
  look();
  Touch::began(0, {300, 500});
  Touch::ended(0, {300, 500});
  EXPECT_EQ(presses_, 1);
}

// The picture that the keyboard has lifted drops back when it goes.
TEST_F(PhoneTest, theKeyboardStaysUntilTheFingerIsLifted) {
  auto& box = scene_->add<EditBox>();
  box.setSize(200, 50);
  std::string sent;
  Node& send = scene_->add<Node>();
  send.setSize(100, 100);
  send.setPosition(300, 0);
  send.onTouch(handler(&owner_, [&](const TouchEvent& e) {
    if (e.kind == TouchEvent::Release) sent = box.text();
  }));
  look();
  box.open();
  Keyboard::type("你好");
  composed = "zh";
  Touch::began(0, {350, 20});
  EXPECT_TRUE(SDL_IsTextInputActive());
  Touch::ended(0, {350, 40});  // a thumb slips, far above the phone's lower edge
  EXPECT_FALSE(SDL_IsTextInputActive());
  EXPECT_EQ(sent, "你好zh") << "with the word that was still composed";
  box.open();
  SDL_StopTextInput();  // the player puts the keyboard away, and leaves the game with a swipe
  sent.clear();
  look();
  Touch::began(0, {350, 20});
  Touch::ended(0, {350, 40});
  EXPECT_EQ(sent, "");
}

// Who holds the phone with a thumb on the screen needs that thumb to write.
TEST_F(PhoneTest, aThumbThatHoldsThePhoneClosesNoKeyboard) {
  auto& box = scene_->add<EditBox>();
  auto& letter = scene_->add<EditBox>();
  box.setSize(200, 50);
  letter.setSize(600, 400);
  letter.setPosition(300, 500);
  look();
  Touch::began(0, {600, 500});  // on another text, too
  look(1.2);
  Touch::began(1, {100, 25});
  Touch::ended(1, {100, 25});
  look();
  Touch::ended(0, {600, 500});
  EXPECT_TRUE(box.isOpen());
  Touch::began(0, {600, 500});
  Touch::ended(0, {600, 500});
  EXPECT_FALSE(box.isOpen());
}

TEST_F(PhoneTest, anAndroidsKeyboardLeavesEachLineFree) {
  kind_ = Phone::ANDROID;
  auto& box = scene_->add<EditBox>();
  box.setMaxLength(1000);
  box.setSize(400, 900);
  box.open();
  shown = 0;
  Keyboard::type("天下大势");
  EXPECT_EQ(shown, 0);
  for (int i = 0; i < 10; ++i) Keyboard::type("分久必合");
  EXPECT_GT(shown, 0) << "in the next line";
}

// Java writes each half of an emoji as a character of three bytes.
TEST_F(PhoneTest, anAndroidTypesEmoji) {
  kind_ = Phone::ANDROID;
  auto& box = scene_->add<EditBox>();
  box.setMaxLength(4);
  box.open();
  Keyboard::type("好\xed\xa0\xbd\xed\xb8\x80");
  EXPECT_EQ(box.text(), "好😀");
  Keyboard::erase();
  Keyboard::type("\xed\xa0\xbd");  // a long text comes in pieces
  Keyboard::type("\xed\xb8\x80韩");
  EXPECT_EQ(box.text(), "好😀韩");
}

// The keyboard writes "chang" before the player chooses 长, and then takes five letters back.
TEST_F(PhoneTest, anAndroidsKeyboardChangesOnlyTheWordThatItWrites) {
  kind_ = Phone::ANDROID;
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

// It tells of the line break before the text: the writing ended, and the text was lost.
TEST_F(PhoneTest, anAndroidPastesSeveralLines) {
  kind_ = Phone::ANDROID;
  auto& box = scene_->add<EditBox>();
  box.open();
  SDL_Event key{}, text{};
  key.type = SDL_KEYDOWN;
  key.key.keysym.sym = SDLK_RETURN;
  text.type = SDL_TEXTINPUT;
  std::string_view("YM2026\n").copy(text.text.text, sizeof text.text.text - 1);
  SDL_PushEvent(&key);
  SDL_PushEvent(&text);
  Director::frame(0.025);
  EXPECT_EQ(box.text(), "YM2026");
  SDL_PushEvent(&key);
  Director::frame(0.025);
  EXPECT_FALSE(box.isOpen());
}

}  // namespace
