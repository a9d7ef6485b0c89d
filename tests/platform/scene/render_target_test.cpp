#include "platform/scene/render_target.h"

#include <GLES2/gl2.h>

#include "platform/scene/panel.h"
#include "platform/scene/sprite.h"
#include "support/scene_test.h"

namespace {

TEST(RenderTargetAlone, isNotToBeHadWithoutAWindow) {
  EXPECT_FALSE(RenderTarget::create({100, 100}));
  EXPECT_FALSE(blurredPicture({}));
}

class RenderTargetTest : public SceneTest {
 protected:
  static uint32_t at(const Image& image, int x, int y) { return image.row(959 - y)[x]; }
};

TEST_F(RenderTargetTest, holdsWhatIsDrawnInOrderUntilItIsScratchedOff) {
  EXPECT_FALSE(RenderTarget::create({1e9f, 10}));
  auto target = RenderTarget::create({200, 100});
  ASSERT_TRUE(target);
  auto below = std::make_shared<Panel>(Size{200, 100}, color(0xff0000));
  auto above = std::make_shared<Panel>(Size{50, 20}, color(0x00ff00));
  target->draw(*below);
  target->draw(*above);
  // A brush whose picture is clear in the middle takes away what lies beneath.
  auto brush = std::make_shared<Sprite>(Frame{Texture::empty(8, 8), {0, 0, 8, 8}, {40, 40}, 0, {}});
  brush->setPosition(150, 50);
  brush->setBlend(Blend::Erase);
  target->draw(*brush);

  scene_->add<Panel>(Size{640, 960}, color(0x0000ff));
  scene_->add<Sprite>(target->frame()).setAnchor(0, 0);
  Image seen = Director::shot();
  EXPECT_EQ(at(seen, 10, 10), 0xff00ff00);
  EXPECT_EQ(at(seen, 10, 90), 0xff0000ff);
  EXPECT_EQ(at(seen, 150, 50), 0xffff0000);
}

TEST_F(RenderTargetTest, leavesTheWindowsOwnFramebufferInPlace) {
  GLuint window = 0;
  glGenFramebuffers(1, &window);
  glBindFramebuffer(GL_FRAMEBUFFER, window);
  EXPECT_TRUE(RenderTarget::create({20, 20}));
  GLint now = 0;
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &now);
  EXPECT_EQ(GLuint(now), window);
  glDeleteFramebuffers(1, &window);
}

TEST_F(RenderTargetTest, theBlurIsSoftAndKeepsTheLight) {
  auto& layer = scene_->add<Node>();
  layer.add<Panel>(Size{640, 960}, color(0x000000));
  layer.add<Panel>(Size{320, 960}, color(0xffffff));
  Frame blurred = blurredPicture({&layer});
  ASSERT_TRUE(blurred);
  scene_->add<Sprite>(blurred).setAnchor(0, 0);
  Image seen = Director::shot();
  auto light = [&](int x) { return int(at(seen, x, 480) & 255); };
  EXPECT_GT(light(100), 250);
  EXPECT_LT(light(540), 5);
  EXPECT_NEAR(light(320), 128, 12);
  for (int x = 290; x < 350; ++x) EXPECT_LE(light(x) - light(x + 1), 16) << x;  // the light fades without steps
}

}  // namespace
