#include "platform/scene/edit_box.h"

#include <ranges>

#include "platform/core/characters.h"
#include "platform/core/phone_bridge.h"
#include "platform/scene/action.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/panel.h"
#include "platform/scene/touch_area.h"

namespace {

// The longest part of a text that fits into the width. partOf(n) yields one of at most n bytes.
template <class PartOf>
std::string_view longestPart(std::string_view text, float fontSize, float width, const PartOf& partOf) {
  auto fits = [&](size_t bytes) { return Text::measure(partOf(bytes), fontSize).width <= width; };
  if (fits(text.size())) return text;
  const auto tooLong = std::ranges::partition_point(std::views::iota(size_t{1}, text.size() + 1), fits);
  return partOf(*tooLong - 1);
}

std::string_view beginningThatFits(std::string_view text, float fontSize, float width) {
  return longestPart(text, fontSize, width, [text](size_t bytes) {
    while (bytes > 0 && bytes < text.size() && continuesCharacter(text[bytes])) --bytes;  // whole characters
    return text.substr(0, bytes);
  });
}

std::string_view endThatFits(std::string_view text, float fontSize, float width) {
  return longestPart(text, fontSize, width, [text](size_t bytes) {
    size_t first = text.size() - bytes;
    while (first < text.size() && continuesCharacter(text[first])) ++first;
    return text.substr(first);
  });
}

// Where the caret stands after this many bytes of the text. At the end of a wrapped line that is the beginning of the
// next one.
const Text::CaretPlace& placeAfter(size_t bytes, const std::vector<Text::CaretPlace>& places) {
  return *std::prev(std::ranges::upper_bound(places, bytes, {}, &Text::CaretPlace::bytesBefore));
}

// The place that is closest to a point: on the closest line, and there the closest one. Null when none is allowed.
template <class Allowed>
const Text::CaretPlace* closestPlace(const std::vector<Text::CaretPlace>& places, Vec2 point, Allowed isAllowed) {
  auto distance = [point](const Text::CaretPlace& place) {  // lines count first
    return std::pair(std::abs(place.middle.y - point.y), std::abs(place.middle.x - point.x));
  };
  const Text::CaretPlace* closest = nullptr;
  for (const Text::CaretPlace& place : places)
    if (isAllowed(place) && (!closest || distance(place) < distance(*closest))) closest = &place;
  return closest;
}

}  // namespace

EditBox::EditBox() {
  shownText_ = &add<Text>();
  shownText_->setName("text");
  shownText_->setAnchor(0, 0.5f);
  caret_ = &add<Panel>(Size{2, 26}, color_);
  caret_->setName("caret");
  caret_->setAnchor(0, 0.5f);
  caret_->setVisible(false);
  setTouchEnabled(true);
  showText();
}

std::shared_ptr<Node> EditBox::copyWithoutChildren() const { return std::shared_ptr<Node>(new EditBox(*this)); }

void EditBox::onCloned(const Node&) {
  shownText_ = static_cast<Text*>(child("text"));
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
  shownText_->setFontSize(size);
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

size_t EditBox::endOfCharacter(size_t start) const {
  size_t place = start;
  if (place < content_.size()) ++place;
  while (place < content_.size() && continuesCharacter(content_[place])) ++place;
  return place;
}

size_t EditBox::startOfCharacter(size_t end) const {
  size_t place = end;
  if (place > 0) --place;
  while (place > 0 && continuesCharacter(content_[place])) --place;
  return place;
}

void EditBox::type(std::string_view text) {
  constexpr char32_t strayByte = 0xfffd;  // SDL 3's layer for SDL 2 cuts off long texts, also within a character
  std::string added;
  int charactersLeft = maxLength_ - int(charactersOf(content_).size());
  while (charactersLeft > 0 && !text.empty()) {
    const std::string_view before = text;
    const char32_t character = takeCharacter(text);
    if (character < ' ' || character == strayByte) continue;
    added += before.substr(0, before.size() - text.size());
    --charactersLeft;
  }

  // Android's keyboards write a word's letters, and take all of them back for the characters that the player chooses.
  // So letters that found no room, which are left in `text`, are counted: erase() must not take back others in their
  // place.
  if (runsOn(Phone::ANDROID)) {
    const bool areLetters = std::ranges::none_of(text, continuesCharacter);  // one byte each
    lettersWithoutRoom_ = areLetters ? lettersWithoutRoom_ + int(text.size()) : 0;
  }
  replace(caretAt_, caretAt_, added);
}

void EditBox::erase() {
  if (lettersWithoutRoom_ > 0) {
    --lettersWithoutRoom_;
  } else {
    replace(startOfCharacter(caretAt_), caretAt_);
  }
}

void EditBox::eraseNext() { replace(caretAt_, endOfCharacter(caretAt_)); }

void EditBox::moveCaret(int characters) {
  size_t place = caretAt_;
  for (; characters < 0 && place > 0; ++characters) place = startOfCharacter(place);
  for (; characters > 0 && place < content_.size(); --characters) place = endOfCharacter(place);
  putCaret(place);
}

void EditBox::moveCaretDown(int lines) {
  const std::vector<Text::CaretPlace> places = shownText_->caretPlaces();
  const Vec2 caret = placeAfter(caretAt_ - shownFrom_, places).middle;
  const Text::CaretPlace* target = closestPlace(places, caret, [&](const Text::CaretPlace& place) {
    const bool isInDirection = (caret.y - place.middle.y) * float(lines) > 0;
    // At the end of a wrapped line the caret would show at the beginning of the next one.
    const bool isShownThere = &placeAfter(place.bytesBefore, places) == &place;
    return isInDirection && isShownThere;
  });
  const size_t textsEnd = lines > 0 ? content_.size() : 0;
  putCaret(target ? shownFrom_ + target->bytesBefore : textsEnd);
}

void EditBox::replace(size_t from, size_t to, std::string_view newPart) {
  content_.replace(from, to - from, newPart);
  caretAt_ = from + newPart.size();
  showText();
  onTyped_();
}

void EditBox::open(std::optional<size_t> caret) {
  Keyboard::open(*this);
  lettersWithoutRoom_ = 0;
  caretAt_ = std::min(caret.value_or(content_.size()), content_.size());
  showText();
  caret_->stopActions();
  caret_->run(act::forever(act::sequence(act::show(), act::delay(0.5f), act::hide(), act::delay(0.4f))));
  onTyped_();
}

bool EditBox::isOpen() const { return Keyboard::isOpenFor(*this); }

void EditBox::onClosed(bool isConfirmed) {
  caret_->stopActions();
  caret_->setVisible(false);
  showText();
  if (isConfirmed) onConfirmed_();
}

void EditBox::onExit() {
  if (isOpen()) Keyboard::close();
}

void EditBox::handleTouch(const TouchEvent& event) {
  if (event.kind == TouchEvent::Release && event.aim != TouchEvent::Missed) {
    const std::vector<Text::CaretPlace> places = shownText_->caretPlaces();  // never empty: an empty text has one, too
    auto isAllowed = [](const Text::CaretPlace&) { return true; };
    const Text::CaretPlace* touchedPlace = closestPlace(places, shownText_->toLocal(event.at), isAllowed);
    open(shownFrom_ + touchedPlace->bytesBefore);
  }
  Sprite::handleTouch(event);
}

float EditBox::wholeHeight() const {
  Text allLines(content_, shownText_->fontSize());
  allLines.setArea({width() - 2 * edge, 0});
  return allLines.height() + edge + 1;
}

Rect EditBox::caretLine() const {
  return {0, caret_->y() - caret_->height() / 2 - edge, width(), caret_->height() + 2 * edge};
}

// A high box shows all lines. In a low one the player sees the beginning of a text that is too long, and while he writes
// the part in which the caret stands.
void EditBox::showText() {
  const std::string_view content = content_;
  const float textWidth = width() - 2 * edge;
  const float fontSize = shownText_->fontSize();
  const float lineHeight = Font::lineHeight(fontSize);
  const int lines = textWidth > 0 ? std::max(1, int((height() - edge) / lineHeight)) : 1;
  const bool isLow = lines == 1 && textWidth > 0;
  const bool isBeingWritten = isOpen();

  if (isLow && isBeingWritten) {
    const size_t beforeCaret = endThatFits(content.substr(0, caretAt_), fontSize, textWidth).size();
    const size_t atEnd = endThatFits(content, fontSize, textWidth).size();
    const size_t least = caretAt_ - beforeCaret;  // with less the caret would be out of sight
    const size_t most = content.size() - atEnd;   // with more a part of the box would stay empty
    shownFrom_ = std::max(std::min({shownFrom_, caretAt_, most}), least);
  } else {
    shownFrom_ = 0;
  }

  const bool showsPlaceholder = content.empty() && !isBeingWritten;
  std::string_view part = showsPlaceholder ? std::string_view(placeholder_) : content.substr(shownFrom_);
  if (isLow) part = beginningThatFits(part, fontSize, textWidth);
  shownText_->setArea(lines > 1 ? Size{textWidth, float(lines) * lineHeight} : Size{});
  shownText_->setText(part);
  shownText_->setOwnColor(color_);
  shownText_->setOpacity(content.empty() ? 140 : 255);
  shownText_->setPosition(edge, height() / 2);

  const Vec2 caret = placeAfter(caretAt_ - shownFrom_, shownText_->caretPlaces()).middle;
  caret_->setPosition(edge + caret.x + 2, (height() - shownText_->height()) / 2 + std::max(0.f, caret.y));
  if (isBeingWritten) Keyboard::noteCaret(*this);

  if (isFilled() == wasFilled_) return;
  wasFilled_ = isFilled();
  onFilledOrEmptied_();
}
