// When a picture is drawn: drawing is what empties a phone's battery.
#include "platform/scene/director.h"

#include <SDL2/SDL.h>
#include <gmock/gmock.h>

#include "platform/scene/effect.h"
#include "platform/scene/renderer.h"
#include "platform/scene/text.h"
#include "platform/scene/texture.h"
#include "support/scene_test.h"

namespace {

class DirectorTest : public SceneTest {
 protected:
  static int pictures(int frames = 1) {
    int before = Director::renderer().pictures();
    for (int i = 0; i < frames; ++i) Director::frame(0.025);
    return Director::renderer().pictures() - before;
  }
};

TEST_F(DirectorTest, drawsOnlyWhatIsAnotherPicture) {
  Text& text = scene->add<Text>();
  text.setText("12:00");
  Node& hidden = scene->add<Node>();
  Text& inside = hidden.add<Text>();
  inside.setText("12:00");
  hidden.setVisible(false);
  pictures(4);

  const struct {
    const char* what;
    std::function<void()> change;
    int pictures;
  } cases[] = {
      {"nothing", [] {}, 0},
      {"a text", [&] { text.setText("12:01"); }, 1},
      {"a place", [&] { text.setX(40); }, 1},
      {"a hidden text", [&] { inside.setText("12:01"); }, 0},
      {"a hidden node's child", [&] { inside.setVisible(false); }, 0},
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
  for (auto& one : cases) {
    one.change();
    EXPECT_EQ(pictures(4), one.pictures) << one.what;
  }
}

TEST_F(DirectorTest, ornamentsMoveTogetherAndLeaveFramesOut) {
  write("particle/dust.plist", "picture images/effect/dot\nrate 20\nlife 2\nspeed 50\ncalm\n");
  write("effect/air.effect",
        "Sprite light picture=images/effect/dot\nParticles dust particles=dust\n"
        "timeline loop\n  light 0 rotation=0\n  light 1 rotation=90\n");
  scene->add<Effect>("air");
  pictures(40);
  EXPECT_EQ(pictures(40), 20);
  write("effect/shaking.effect",
        "Sprite bell picture=images/effect/dot\n"
        "timeline loop quick\n  bell 0 rotation=0\n  bell 1 rotation=90\n");
  scene->add<Effect>("shaking");
  EXPECT_EQ(pictures(40), 40);
}

}  // namespace
