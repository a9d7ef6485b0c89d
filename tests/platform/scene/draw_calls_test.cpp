#include <random>

#include "platform/scene/renderer.h"
#include "platform/scene/sprite.h"
#include "support/plain_image.h"
#include "support/scene_test.h"

namespace {

class DrawCallsTest : public SceneTest {
 protected:
  static std::shared_ptr<Texture> white() { return Texture::from(plainImage(8, 8, ~0u)); }
  // Adds a sprite that fills the box.
  Sprite& addSprite(size_t texture, const Rect& box, uint32_t tint = 0xffffff) {
    auto& sprite = scene_->add<Sprite>(Frame::whole(textures_[texture], {box.width, box.height}));
    sprite.setAnchor(0, 0);
    sprite.setPosition(box.x, box.y);
    sprite.setTint(color(tint));
    return sprite;
  }
  static int drawCallsOfFrame() {
    Director::frame(0.025);
    return Director::renderer().drawCalls();
  }

  std::vector<std::shared_ptr<Texture>> textures_{white(), white(), white()};
};

TEST_F(DrawCallsTest, joinWhatLiesApartAndLeaveOutWhatIsNotSeen) {
  constexpr size_t iconTexture = 0, titleTexture = 1, otherTexture = 2;
  for (int i = 0; i < 5; ++i) {
    addSprite(iconTexture, {100.f * float(i), 100, 80, 80});
    addSprite(titleTexture, {100.f * float(i), 70, 80, 30});
  }
  EXPECT_EQ(drawCallsOfFrame(), 2);

  Sprite& other = addSprite(otherTexture, {700, 100, 80, 80});
  EXPECT_EQ(drawCallsOfFrame(), 2) << "it lies beside the screen";
  other.setX(600);
  EXPECT_EQ(drawCallsOfFrame(), 3);
  other.setOpacity(0);
  EXPECT_EQ(drawCallsOfFrame(), 2);

  addSprite(iconTexture, {0, 60, 80, 30});
  EXPECT_EQ(drawCallsOfFrame(), 3) << "an icon over a title can't be drawn with the others";
}

// Each sprite has a blue of its own, by which its pixels are recognised.
TEST_F(DrawCallsTest, keepWhatLiesAboveAbove) {
  std::mt19937 random(7);
  auto randomBelow = [&](int limit) { return float(int(random() % unsigned(limit))); };
  std::vector<Rect> boxes;
  for (uint32_t i = 0; i < 200; ++i) {
    boxes.push_back({randomBelow(600), randomBelow(900), 10 + randomBelow(90), 10 + randomBelow(90)});
    addSprite(random() % 3, boxes.back(), i + 1);
  }

  const Image shot = Director::shot();
  EXPECT_LT(Director::renderer().drawCalls(), 100);

  int wrongPixels = 0;
  for (int y = 0; y < 960; y += 3) {
    for (int x = 0; x < 640; x += 3) {
      const Vec2 pixel{float(x) + 0.5f, float(y) + 0.5f};
      auto topmost = std::find_if(boxes.rbegin(), boxes.rend(), [&](const Rect& box) { return box.contains(pixel); });
      const auto wanted = uint32_t(boxes.rend() - topmost);
      const uint32_t blue = colourAt(shot, x, y) >> 16 & 255;
      wrongPixels += blue != wanted;
    }
  }
  EXPECT_EQ(wrongPixels, 0);
}

}  // namespace
