#include "platform/scene/render_target.h"

#include "platform/core/log.h"
#include "platform/scene/director.h"
#include "platform/scene/draw_list.h"
#include "platform/scene/renderer.h"
#include "platform/scene/screen.h"
#include "platform/scene/sprite.h"

namespace {

constexpr float kLongestSide = 4096;  // pixels

DrawList& sharedList() {  // one for all pictures, so that its memory is used again
  static auto& list = *new DrawList;
  return list;
}

}  // namespace

std::unique_ptr<RenderTarget> RenderTarget::create(Size size, float pixelsPerUnit) {
  Size pixels{std::ceil(size.width * pixelsPerUnit), std::ceil(size.height * pixelsPerUnit)};
  const bool isEmpty = pixels.width < 1 || pixels.height < 1;
  const bool isTooLarge = pixels.width > kLongestSide || pixels.height > kLongestSide;
  if (isEmpty || isTooLarge || !Director::isOpen()) return nullptr;

  auto texture = Texture::empty(int(pixels.width), int(pixels.height));
  const bool canBeDrawnInto = texture->drawInto([] {});
  if (!canBeDrawnInto) {
    logger::error("RenderTexture初始化失败");
    return nullptr;
  }
  texture->saveInSleep();
  return std::unique_ptr<RenderTarget>(new RenderTarget(size, std::move(texture)));
}

void RenderTarget::draw(Node& branch) {
  sharedList().collect(branch);
  Director::renderer().drawInto(*texture_, sharedList(), {0, 0, size_.width, size_.height});
}

Frame RenderTarget::frame() const { return Frame::whole(texture_, size_); }

// The picture is halved twice, and blurred at each size: a wide blur then takes few samples of few pixels.
Frame blurredPicture(const std::vector<Node*>& branches) {
  constexpr float radius = 16;  // units
  Size size = Screen::size();
  auto sharp = RenderTarget::create(size, 0.5f);
  auto soft = RenderTarget::create(size, 0.25f);
  auto softer = RenderTarget::create(size, 0.25f);
  if (!sharp || !soft || !softer) return {};
  for (Node* branch : branches) sharp->draw(*branch);

  auto blur = [&](RenderTarget& source, RenderTarget& target, float sourcePixelsPerUnit) {
    auto picture = std::make_shared<Sprite>(source.frame());
    picture->setAnchor(0, 0);
    const ShaderEffect effect{ShaderEffect::Blur, {radius * sourcePixelsPerUnit}};
    picture->setShaderEffect(std::make_shared<ShaderEffect>(effect));
    target.draw(*picture);
  };

  blur(*sharp, *soft, 0.5f);
  blur(*soft, *softer, 0.25f);
  return softer->frame();
}
