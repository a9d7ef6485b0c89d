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

class RenderTargetTest : public SceneTest {};

TEST_F(RenderTargetTest, holdsWhatIsDrawnInOrderUntilItIsScratchedOff) {
  EXPECT_FALSE(RenderTarget::create({1e9f, 10}));
  auto target = RenderTarget::create({200, 100});
  ASSERT_TRUE(target);
  auto below = std::make_shared<Panel>(Size{200, 100}, color(0xff0000));
  auto above = std::make_shared<Panel>(Size{50, 20}, color(0x00ff00));
  target->draw(*below);
  target->draw(*above);

  // The brush's picture is clear, so it takes away what lies beneath.
  auto brush = std::make_shared<Sprite>(Frame::whole(Texture::empty(8, 8), {40, 40}));
  brush->setPosition(150, 50);
  brush->setBlend(Blend::Erase);
  target->draw(*brush);

  scene_->add<Panel>(Size{640, 960}, color(0x0000ff));
  scene_->add<Sprite>(target->frame()).setAnchor(0, 0);
  const Image shot = Director::shot();
  constexpr uint32_t green = 0xff00ff00, red = 0xff0000ff, blue = 0xffff0000;  // blue is the high byte
  EXPECT_EQ(colourAt(shot, 10, 10), green);
  EXPECT_EQ(colourAt(shot, 10, 90), red);
  EXPECT_EQ(colourAt(shot, 150, 50), blue);
}

TEST_F(RenderTargetTest, leavesTheWindowsOwnFramebufferInPlace) {
  GLuint ofWindow = 0;
  glGenFramebuffers(1, &ofWindow);
  glBindFramebuffer(GL_FRAMEBUFFER, ofWindow);

  EXPECT_TRUE(RenderTarget::create({20, 20}));

  GLint inPlace = 0;
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &inPlace);
  EXPECT_EQ(GLuint(inPlace), ofWindow);
  glDeleteFramebuffers(1, &ofWindow);
}

TEST_F(RenderTargetTest, theBlurIsSoftAndKeepsTheLight) {
  auto& layer = scene_->add<Node>();
  layer.add<Panel>(Size{640, 960}, color(0x000000));
  layer.add<Panel>(Size{320, 960}, color(0xffffff));

  const Frame blurred = blurredPicture({&layer});

  ASSERT_TRUE(blurred);
  scene_->add<Sprite>(blurred).setAnchor(0, 0);
  const Image shot = Director::shot();
  auto lightAt = [&](int x) { return int(colourAt(shot, x, 480) & 255); };
  EXPECT_GT(lightAt(100), 250);
  EXPECT_LT(lightAt(540), 5);
  EXPECT_NEAR(lightAt(320), 128, 12);
  for (int x = 290; x < 350; ++x) EXPECT_LE(lightAt(x) - lightAt(x + 1), 16) << "a step at " << x;
}

}  // namespace
