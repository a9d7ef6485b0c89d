#include "platform/scene/button.h"

#include "platform/scene/action.h"
#include "platform/scene/touch_area.h"

Button::Button() : title_(&add<Text>(std::string(), 26.f, Font::brush)) {
  title_->setName("title");
  title_->setAnchor(0.5f, 0.5f);
  setTouchEnabled(true);
}

std::shared_ptr<Node> Button::copy() const { return std::shared_ptr<Node>(new Button(*this)); }
std::shared_ptr<Node> CheckBox::copy() const { return std::shared_ptr<Node>(new CheckBox(*this)); }
std::shared_ptr<Node> ProgressBar::copy() const { return std::shared_ptr<Node>(new ProgressBar(*this)); }
std::shared_ptr<Node> Dial::copy() const { return std::shared_ptr<Node>(new Dial(*this)); }
void Button::cloned(const Node&) { title_ = static_cast<Text*>(child("title")); }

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
  title_->setPosition(width() / 2, height() / 2);
  title_->setMaxWidth(std::max(0.f, width() - 20));
}

void Button::touched(const TouchEvent& event) {
  if (event.kind == TouchEvent::Press) showPressed(true);
  if (event.kind == TouchEvent::Move) showPressed(hitTest(event.meant()));  // a small slip of the thumb doesn't count
  if (event.kind == TouchEvent::Release || event.kind == TouchEvent::Cancel) showPressed(false);
  Sprite::touched(event);
}

void Button::showPressed(bool on) {
  if (on == isPressed_) return;
  isPressed_ = on;
  if (pressedFrame_) return setFrame(on ? pressedFrame_ : normalFrame_);
  if (on) tintBefore_ = tint();
  auto darker = [](uint8_t c) { return uint8_t(c * 4 / 5); };
  Color held{darker(tintBefore_.r), darker(tintBefore_.g), darker(tintBefore_.b)};
  if (on) {
    setTint(held);
  } else if (tint() == held) {  // else the button was given another tint while it was held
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
  const auto& row = parent()->children();
  for (size_t next = index() + 1; next < row.size(); ++next) {
    const Node& beside = *row[next];
    bool isText = dynamic_cast<const Text*>(&beside);
    if (beside.touchArea() || (!isText && !dynamic_cast<const Sprite*>(&beside))) return false;
    if (isText && beside.isVisible() && beside.hitTest(world)) return true;
  }
  return false;
}

void CheckBox::touched(const TouchEvent& event) {
  if (event.kind == TouchEvent::Release && event.aim != TouchEvent::Missed) {
    setSelected(!isSelected_);
    onChange_(isSelected_);
  }
  Sprite::touched(event);
}

void ProgressBar::setPercent(float percent) {
  percent_ = std::clamp(percent, 0.f, 100.f);
  layOut();
}

void ProgressBar::runTo(float percent, float seconds) {
  run(act::change(seconds, percent_, percent, handler(this, &ProgressBar::setPercent)));
}

void ProgressBar::setFrom(From side) {
  from_ = side;
  layOut();
}

namespace {

constexpr float kFar = 1e6f;

// Leaves of a quad what lies between `from` and `to`, along one axis. `first` and `last` are its places in the texture.
void cut(float& start, float& length, uint16_t& first, uint16_t& last, float from, float to) {
  float begin = std::clamp(from, start, start + length);
  float end = std::clamp(to, begin, start + length);
  if (length <= 0) return;

  float beginPart = (begin - start) / length;
  float endPart = (end - start) / length;
  float firstBefore = first;
  float reach = float(last) - float(first);
  first = uint16_t(std::lround(firstBefore + reach * beginPart));
  last = uint16_t(std::lround(firstBefore + reach * endPart));
  start = begin;
  length = end - begin;
}

}  // namespace

void ProgressBar::show(Quad* quads, size_t count) {
  float part = percent_ / 100;
  for (Quad* q = quads; q != quads + count; ++q) {
    if (from_ == Left) cut(q->x, q->width, q->u0, q->u1, -kFar, width() * part);
    if (from_ == Right) cut(q->x, q->width, q->u0, q->u1, width() * (1 - part), kFar);
    if (from_ == Bottom) cut(q->y, q->height, q->v1, q->v0, -kFar, height() * part);
  }
  setQuads(quads, count);
}

void Dial::setPercent(float percent) {
  percent_ = std::clamp(percent, 0.f, 100.f);
  markChanged();
}

void Dial::setClockwise(bool on) {
  isClockwise_ = on;
  markChanged();
}

void Dial::show(Quad* quads, size_t count) {
  whole_ = count ? quads[0] : Quad{};
  willWriteQuads(count ? 5 : 0);
}

// A fan around the middle, with a piece for each corner that the sweep has passed.
void Dial::writeQuads(Vertex* out, const Transform& world, uint32_t color) {
  auto vertex = [&](Vec2 p) {  // p counts from -1 to 1 on both axes
    float x = (p.x + 1) / 2;
    float y = (p.y + 1) / 2;
    Vec2 at = world * Vec2{whole_.x + whole_.width * x, whole_.y + whole_.height * y};
    auto mix = [](uint16_t a, uint16_t b, float f) { return uint16_t(std::lround(std::lerp(float(a), float(b), f))); };
    return Vertex{at.x, at.y, mix(whole_.u0, whole_.u1, x), mix(whole_.v1, whole_.v0, y), color};
  };
  auto edgeAfter = [&](float turn) {  // where the hand meets the edge, after this part of a round
    float angle = turn * 6.2831853f;
    float x = std::sin(angle);
    float y = std::cos(angle);
    float reach = 1 / std::max(std::fabs(x), std::fabs(y));
    return Vec2{isClockwise_ ? x * reach : -x * reach, y * reach};
  };

  float end = percent_ / 100;
  const float corners[] = {0, 0.125f, 0.375f, 0.625f, 0.875f, 1};  // where the hand passes them, as parts of a round
  for (int i = 0; i < 5 && corners[i] < end; ++i, out += 4) {
    out[0] = vertex({0, 0});
    out[1] = vertex(edgeAfter(corners[i]));
    out[2] = vertex(edgeAfter(std::min(end, corners[i + 1])));
    out[3] = out[2];  // a triangle
  }
}
