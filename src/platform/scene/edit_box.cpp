#include "platform/scene/edit_box.h"

#include <ranges>

#include "platform/core/characters.h"
#include "platform/core/phone_bridge.h"
#include "platform/scene/action.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/panel.h"
#include "platform/scene/touch_area.h"

namespace {

// The longest part of a text that fits. part(n) yields one of at most n bytes.
template <class F>
std::string_view longestPart(std::string_view text, float fontSize, float room, const F& part) {
  auto fits = [&](size_t bytes) { return Text::measure(part(bytes), fontSize).width <= room; };
  if (fits(text.size())) return text;
  const auto tooLong = std::ranges::partition_point(std::views::iota(size_t{1}, text.size() + 1), fits);
  return part(*tooLong - 1);
}

std::string_view beginningThatFits(std::string_view text, float fontSize, float room) {
  return longestPart(text, fontSize, room, [text](size_t bytes) {
    while (bytes > 0 && bytes < text.size() && continuesCharacter(text[bytes])) --bytes;  // whole characters
    return text.substr(0, bytes);
  });
}

std::string_view endThatFits(std::string_view text, float fontSize, float room) {
  return longestPart(text, fontSize, room, [text](size_t bytes) {
    size_t first = text.size() - bytes;
    while (first < text.size() && continuesCharacter(text[first])) ++first;
    return text.substr(first);
  });
}

// The place of a character. Where a line has no more room, that is the beginning of the next one.
const Text::CaretPlace& placeOf(const std::vector<Text::CaretPlace>& places, size_t character) {
  return *std::prev(std::ranges::upper_bound(places, character, {}, &Text::CaretPlace::at));
}

// The place that is closest to a point: on the closest line, and there the closest one. Null when none may be taken.
template <class F>
const Text::CaretPlace* closest(const std::vector<Text::CaretPlace>& places, Vec2 to, F mayBeTaken) {
  auto way = [to](const Text::CaretPlace& place) {
    return std::pair(std::abs(place.middle.y - to.y), std::abs(place.middle.x - to.x));
  };
  const Text::CaretPlace* found = nullptr;
  for (const Text::CaretPlace& place : places)
    if (mayBeTaken(place) && (!found || way(place) < way(*found))) found = &place;
  return found;
}

}  // namespace

EditBox::EditBox() {
  shown_ = &add<Text>();
  shown_->setName("text");
  shown_->setAnchor(0, 0.5f);
  caret_ = &add<Panel>(Size{2, 26}, color_);
  caret_->setName("caret");
  caret_->setAnchor(0, 0.5f);
  caret_->setVisible(false);
  setTouchEnabled(true);
  showText();
}

std::shared_ptr<Node> EditBox::copy() const { return std::shared_ptr<Node>(new EditBox(*this)); }

void EditBox::cloned(const Node&) {
  shown_ = static_cast<Text*>(child("text"));
  caret_ = child("caret");
  caret_->setVisible(false);
}

void EditBox::setText(std::string_view text) {
  if (content_ != text) {
    content_ = text;
    caretAt_ = content_.size();
  }
  showText();
}

void EditBox::setPlaceholder(std::string text) {
  placeholder_ = std::move(text);
  showText();
}

void EditBox::setMaxLength(int characters) { maxLength_ = characters; }

void EditBox::setFontSize(float size) {
  shown_->setFontSize(size);
  showText();
}

void EditBox::setColor(Color color) {
  color_ = color;
  showText();
}

void EditBox::setSize(Size size) {
  Sprite::setSize(size);
  showText();
}

size_t EditBox::endOfCharacter(size_t from) const {
  if (from < content_.size()) ++from;
  while (from < content_.size() && continuesCharacter(content_[from])) ++from;
  return from;
}

size_t EditBox::startOfCharacter(size_t from) const {
  if (from > 0) --from;
  while (from > 0 && continuesCharacter(content_[from])) --from;
  return from;
}

void EditBox::type(std::string_view text) {
  std::string taken;
  for (int room = maxLength_ - int(charactersOf(content_).size()); room > 0 && !text.empty();) {
    const std::string_view before = text;
    const char32_t character = takeCharacter(text);
    if (character < ' ') continue;
    taken += before.substr(0, before.size() - text.size());
    --room;
  }

  // Android's keyboards write a word's letters, and take all of them back for the characters that the player chooses.
  // So letters that found no room, which are left in `text`, are counted: erase() must not take back others in their
  // place.
  if (PhoneBridge::current().phone() == Phone::ANDROID) {
    const bool areLetters = std::ranges::none_of(text, continuesCharacter);  // one byte each
    unfit_ = areLetters ? unfit_ + int(text.size()) : 0;
  }
  replace(caretAt_, caretAt_, taken);
}

void EditBox::erase() {
  if (unfit_ > 0) {
    --unfit_;
  } else {
    replace(startOfCharacter(caretAt_), caretAt_);
  }
}

void EditBox::eraseNext() { replace(caretAt_, endOfCharacter(caretAt_)); }

void EditBox::moveCaret(int characters) {
  size_t to = caretAt_;
  for (; characters < 0 && to > 0; ++characters) to = startOfCharacter(to);
  for (; characters > 0 && to < content_.size(); --characters) to = endOfCharacter(to);
  putCaret(to);
}

void EditBox::moveCaretDown(int lines) {
  const std::vector<Text::CaretPlace> places = shown_->caretPlaces();
  const Vec2 caret = placeOf(places, caretAt_ - first_).middle;
  const Text::CaretPlace* to = closest(places, caret, [&](const Text::CaretPlace& place) {
    const bool isThatWay = (caret.y - place.middle.y) * float(lines) > 0;
    // At the end of a wrapped line the caret would show at the beginning of the next one.
    const bool isShownThere = &placeOf(places, place.at) == &place;
    return isThatWay && isShownThere;
  });
  const size_t textsEnd = lines > 0 ? content_.size() : 0;
  putCaret(to ? first_ + to->at : textsEnd);
}

void EditBox::replace(size_t from, size_t to, std::string_view by) {
  content_.replace(from, to - from, by);
  caretAt_ = from + by.size();
  showText();
  onTyped_();
}

void EditBox::open(std::optional<size_t> caret) {
  Keyboard::open(*this);
  unfit_ = 0;
  caretAt_ = std::min(caret.value_or(content_.size()), content_.size());
  showText();
  caret_->stopActions();
  caret_->run(act::forever(act::sequence(act::show(), act::delay(0.5f), act::hide(), act::delay(0.4f))));
  onTyped_();
}

bool EditBox::isOpen() const { return Keyboard::isOpenFor(*this); }

void EditBox::closed(bool isConfirmed) {
  caret_->stopActions();
  caret_->setVisible(false);
  showText();
  if (isConfirmed) onConfirmed_();
}

void EditBox::onExit() {
  if (isOpen()) Keyboard::close();
}

void EditBox::touched(const TouchEvent& event) {
  if (event.kind == TouchEvent::Release && event.aim != TouchEvent::Missed) {
    const std::vector<Text::CaretPlace> places = shown_->caretPlaces();  // never empty: an empty text has one, too
    open(first_ + closest(places, shown_->toLocal(event.at), [](auto&) { return true; })->at);
  }
  Sprite::touched(event);
}

float EditBox::wholeHeight() const {
  Text whole(content_, shown_->fontSize());
  whole.setArea({width() - 2 * edge, 0});
  return whole.height() + edge + 1;
}

Rect EditBox::caretLine() const {
  return {0, caret_->y() - caret_->height() / 2 - edge, width(), caret_->height() + 2 * edge};
}

// A high box shows all lines. In a low one the player sees the beginning of a text that is too long, and while he writes
// the part in which the caret stands.
void EditBox::showText() {
  const std::string_view all = content_;
  const float room = width() - 2 * edge;
  const float size = shown_->fontSize();
  const float lineHeight = Text::measure("", size).height;
  const int lines = room > 0 ? std::max(1, int((height() - edge) / lineHeight)) : 1;
  const bool isLow = lines == 1 && room > 0;
  const bool isWritten = isOpen();

  if (isLow && isWritten) {
    const size_t beforeCaret = endThatFits(all.substr(0, caretAt_), size, room).size();
    const size_t least = caretAt_ - beforeCaret;                           // or else the caret would be out of sight
    const size_t most = all.size() - endThatFits(all, size, room).size();  // or else some room would stay free
    first_ = std::max(std::min({first_, caretAt_, most}), least);
  } else {
    first_ = 0;
  }

  std::string_view part = all.empty() && !isWritten ? std::string_view(placeholder_) : all.substr(first_);
  if (isLow) part = beginningThatFits(part, size, room);
  shown_->setArea(lines > 1 ? Size{room, float(lines) * lineHeight} : Size{});
  shown_->setText(part);
  shown_->setOwnColor(color_);
  shown_->setOpacity(all.empty() ? 140 : 255);
  shown_->setPosition(edge, height() / 2);

  const Vec2 caret = placeOf(shown_->caretPlaces(), caretAt_ - first_).middle;
  caret_->setPosition(edge + caret.x + 2, (height() - shown_->height()) / 2 + std::max(0.f, caret.y));
  if (isWritten) Keyboard::noteCaret(*this);

  if (isFilled() == wasFilled_) return;
  wasFilled_ = isFilled();
  onFilledOrEmptied_();
}
