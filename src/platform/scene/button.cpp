#include "platform/scene/button.h"

#include "platform/scene/action.h"
#include "platform/scene/touch_area.h"

Button::Button() : title_(&add<Text>(std::string(), 26.f, Font::brush)) {
  title_->setName("title");
  title_->setAnchor(0.5f, 0.5f);
  setTouchEnabled(true);
}

std::shared_ptr<Node> Button::copyWithoutChildren() const { return std::shared_ptr<Node>(new Button(*this)); }
std::shared_ptr<Node> CheckBox::copyWithoutChildren() const { return std::shared_ptr<Node>(new CheckBox(*this)); }
std::shared_ptr<Node> ProgressBar::copyWithoutChildren() const { return std::shared_ptr<Node>(new ProgressBar(*this)); }
std::shared_ptr<Node> Dial::copyWithoutChildren() const { return std::shared_ptr<Node>(new Dial(*this)); }
void Button::onCloned(const Node&) { title_ = static_cast<Text*>(child("title")); }

void Button::setPictures(const Frame& normal, const Frame& pressed) {
  normalFrame_ = normal;
  pressedFrame_ = pressed;
  setFrame(isPressed_ && pressed ? pressed : normal);
  placeTitle();
}

void Button::setSize(Size size) {
  Sprite::setSize(size);
  placeTitle();
}

void Button::setText(std::string_view text) {
  if (text == title_->text()) return;
  title_->setText(text);
  markChanged();  // the touch layer takes a button with another title for another thing
}

void Button::placeTitle() {
  title_->setPosition(middle());
  title_->setMaxWidth(std::max(0.f, width() - 20));
}

void Button::handleTouch(const TouchEvent& event) {
  if (event.kind == TouchEvent::Press) showPressed(true);
  if (event.kind == TouchEvent::Move) showPressed(hitTest(event.meantPlace()));
  if (event.isOver()) showPressed(false);
  Sprite::handleTouch(event);
}

void Button::showPressed(bool on) {
  if (on == isPressed_) return;
  isPressed_ = on;
  if (pressedFrame_) return setFrame(on ? pressedFrame_ : normalFrame_);
  if (on) tintBefore_ = tint();
  auto darker = [](uint8_t c) { return uint8_t(c * 4 / 5); };
  const Color darkened{darker(tintBefore_.r), darker(tintBefore_.g), darker(tintBefore_.b)};
  if (on) {
    setTint(darkened);
  } else if (tint() == darkened) {  // or else the button was given another tint while it was held down
    setTint(tintBefore_);
  }
}

CheckBox::CheckBox() { setTouchEnabled(true); }

void CheckBox::setPictures(const Frame& off, const Frame& on) {
  off_ = off;
  on_ = on;
  setSelected(isSelected_);
}

void CheckBox::setSelected(bool on) {
  isSelected_ = on;
  setFrame(on && on_ ? on_ : off_);
}

// The words beside a box belong to it, unless something else stands between them.
bool CheckBox::hitTest(Vec2 world) const {
  if (Sprite::hitTest(world)) return true;
  if (!parent()) return false;
  const auto& siblings = parent()->children();
  for (size_t i = index() + 1; i < siblings.size(); ++i) {
    const Node& sibling = *siblings[i];
    const bool isText = dynamic_cast<const Text*>(&sibling);
    const bool isPicture = dynamic_cast<const Sprite*>(&sibling);
    if (sibling.touchArea() || (!isText && !isPicture)) return false;
    if (isText && sibling.isVisible() && sibling.hitTest(world)) return true;
  }
  return false;
}

void CheckBox::handleTouch(const TouchEvent& event) {
  if (event.kind == TouchEvent::Release && event.aim != TouchEvent::Missed) {
    setSelected(!isSelected_);
    onChange_(isSelected_);
  }
  Sprite::handleTouch(event);
}

void ProgressBar::setPercent(float percent) {
  percent_ = std::clamp(percent, 0.f, 100.f);
  layOut();
}

void ProgressBar::runTo(float percent, float seconds) {
  run(act::change(seconds, percent_, percent, handler(this, &ProgressBar::setPercent)));
}

void ProgressBar::setFirstEdge(Edge edge) {
  firstEdge_ = edge;
  layOut();
}

namespace {

constexpr float kFar = 1e6f;  // beyond any picture's edge

// Leaves of a quad what lies between `from` and `to`, along one axis. The quad begins at `start`; `textureStart` and
// `textureEnd` are the places of its edges in the texture.
void cut(float& start, float& length, uint16_t& textureStart, uint16_t& textureEnd, float from, float to) {
  float newStart = std::clamp(from, start, start + length);
  float newEnd = std::clamp(to, newStart, start + length);
  if (length <= 0) return;

  float startPart = (newStart - start) / length;
  float endPart = (newEnd - start) / length;
  float oldTextureStart = textureStart;
  float textureLength = float(textureEnd) - float(textureStart);
  textureStart = uint16_t(std::lround(oldTextureStart + textureLength * startPart));
  textureEnd = uint16_t(std::lround(oldTextureStart + textureLength * endPart));
  start = newStart;
  length = newEnd - newStart;
}

}  // namespace

void ProgressBar::showQuads(Quad* quads, size_t count) {
  float part = percent_ / 100;
  for (Quad* q = quads; q != quads + count; ++q) {
    if (firstEdge_ == Left) cut(q->x, q->width, q->u0, q->u1, -kFar, width() * part);
    if (firstEdge_ == Right) cut(q->x, q->width, q->u0, q->u1, width() * (1 - part), kFar);
    if (firstEdge_ == Bottom) cut(q->y, q->height, q->v1, q->v0, -kFar, height() * part);
  }
  setQuads(quads, count);
}

constexpr int kDialPieces = 5;  // from the top to the first corner, from each corner to the next, and to the top again

void Dial::setPercent(float percent) {
  percent_ = std::clamp(percent, 0.f, 100.f);
  markChanged();
}

void Dial::setClockwise(bool on) {
  isClockwise_ = on;
  markChanged();
}

void Dial::showQuads(Quad* quads, size_t count) {
  wholePicture_ = count ? quads[0] : Quad{};
  willWriteQuads(count ? kDialPieces : 0);
}

// A fan around the middle, with a piece for each corner that the sweep has passed.
void Dial::writeQuads(Vertex* out, const Transform& world, uint32_t color) {
  const Quad& whole = wholePicture_;
  auto vertex = [&](Vec2 p) {  // p counts from -1 to 1 on both axes
    float x = (p.x + 1) / 2;
    float y = (p.y + 1) / 2;
    Vec2 at = world * Vec2{whole.x + whole.width * x, whole.y + whole.height * y};
    auto mix = [](uint16_t a, uint16_t b, float f) { return uint16_t(std::lround(std::lerp(float(a), float(b), f))); };
    return Vertex{at.x, at.y, mix(whole.u0, whole.u1, x), mix(whole.v1, whole.v0, y), color};
  };
  auto edgeAfter = [&](float turn) {  // where the hand meets the edge, after this part of a round
    float angle = turn * 6.2831853f;
    float x = std::sin(angle);
    float y = std::cos(angle);
    float reach = 1 / std::max(std::fabs(x), std::fabs(y));
    return Vec2{isClockwise_ ? x * reach : -x * reach, y * reach};
  };

  float end = percent_ / 100;
  // The pieces' ends, as parts of a round: the top, the four corners, and the top again.
  const float corners[kDialPieces + 1] = {0, 0.125f, 0.375f, 0.625f, 0.875f, 1};
  for (int i = 0; i < kDialPieces && corners[i] < end; ++i, out += 4) {
    out[0] = vertex({0, 0});
    out[1] = vertex(edgeAfter(corners[i]));
    out[2] = vertex(edgeAfter(std::min(end, corners[i + 1])));
    out[3] = out[2];  // a triangle
  }
}
