#include <random>

#include "platform/scene/renderer.h"
#include "platform/scene/sprite.h"
#include "support/scene_test.h"

namespace {

class DrawCallsTest : public SceneTest {
 protected:
  Sprite& put(size_t texture, const Rect& box, uint32_t tint = 0xffffff) {
    auto& sprite = scene_->add<Sprite>(Frame{textures_[texture], {0, 0, 8, 8}, {box.width, box.height}, 0, {}});
    sprite.setAnchor(0, 0);
    sprite.setPosition(box.x, box.y);
    sprite.setTint(color(tint));
    return sprite;
  }
  static std::shared_ptr<Texture> white() {
    Image image(8, 8);
    std::fill_n(image.pixels.get(), 64, ~0u);
    return Texture::from(image);
  }
  static int calls() {
    Director::frame(0.025);
    return Director::renderer().drawCalls();
  }
  std::vector<std::shared_ptr<Texture>> textures_{white(), white(), white()};
};

TEST_F(DrawCallsTest, joinWhatLiesApartAndLeaveOutWhatIsNotSeen) {
  for (int i = 0; i < 5; ++i) {  // icons with their titles
    put(0, {100.f * float(i), 100, 80, 80});
    put(1, {100.f * float(i), 70, 80, 30});
  }
  EXPECT_EQ(calls(), 2);
  Sprite& aside = put(2, {700, 100, 80, 80});
  EXPECT_EQ(calls(), 2);
  aside.setX(600);
  EXPECT_EQ(calls(), 3);
  aside.setOpacity(0);
  EXPECT_EQ(calls(), 2);
  put(0, {0, 60, 80, 30});  // over a title
  EXPECT_EQ(calls(), 3);
}

TEST_F(DrawCallsTest, keepWhatLiesAboveAbove) {
  std::mt19937 chance(7);
  auto upTo = [&](int most) { return float(int(chance() % unsigned(most))); };
  std::vector<Rect> boxes;
  for (uint32_t i = 0; i < 200; ++i) {
    boxes.push_back({upTo(600), upTo(900), 10 + upTo(90), 10 + upTo(90)});
    put(chance() % 3, boxes.back(), i + 1);
  }
  Image seen = Director::shot();
  EXPECT_LT(Director::renderer().drawCalls(), 100);
  int wrong = 0;
  for (int y = 0; y < 960; y += 3) {
    for (int x = 0; x < 640; x += 3) {
      auto top = std::find_if(boxes.rbegin(), boxes.rend(),
                              [&](const Rect& box) { return box.contains({float(x) + 0.5f, float(y) + 0.5f}); });
      uint32_t blue = seen.row(959 - y)[x] >> 16 & 255;
      wrong += blue != uint32_t(boxes.rend() - top);
    }
  }
  EXPECT_EQ(wrong, 0);
}

}  // namespace
