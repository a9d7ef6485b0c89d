#include "platform/scene/edit_box.h"

#include <ranges>
#include <set>

#include <SDL2/SDL.h>

#include "platform/core/cause.h"
#include "platform/core/characters.h"
#include "platform/core/clock.h"
#include "platform/core/phone_bridge.h"
#include "platform/core/until_restart.h"
#include "platform/scene/action.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/panel.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch_area.h"

// ---- the keyboard

namespace {
struct State {
  std::weak_ptr<Node> box;
  std::vector<Handler<void(const std::string&)>> released;
  Handler<void(const std::string&)> taker;
  std::set<std::string> typed;  // keys that went down while something was written: their release is no command either
  double typedAt = -1e9;
  SDL_Rect line{};   // that the player writes, in the window
  std::string half;  // of an emoji, whose other half is still to come
};
UntilRestart<State> state;

std::shared_ptr<EditBox> openBox() { return std::static_pointer_cast<EditBox>(state->box.lock()); }

constexpr float kEdge = 12;

// The longest part of a text that fits, from its end or from its beginning.
std::string_view fitting(std::string_view text, float fontSize, float room, bool fromEnd) {
  auto part = [&](size_t bytes) {
    size_t cut = fromEnd ? text.size() - bytes : bytes;
    while (cut > 0 && cut < text.size() && continuesCharacter(text[cut])) fromEnd ? ++cut : --cut;
    return fromEnd ? text.substr(cut) : text.substr(0, cut);
  };
  auto fits = [&](size_t bytes) { return Text::measure(part(bytes), fontSize).width <= room; };
  if (fits(text.size())) return text;
  const auto tooLong = std::ranges::partition_point(std::views::iota(size_t{1}, text.size() + 1), fits);
  return part(*tooLong - 1);
}

// Android writes an emoji as two halves of three bytes each, which nobody else can read. A long text comes in pieces,
// perhaps with the halves apart.
std::string joinHalves(std::string text) {
  auto isHalf = [&text](size_t at, int kind) {
    return at + 3 <= text.size() && text[at] == '\xed' && (text[at + 1] & 0xf0) == kind;
  };
  for (size_t i = 0; i < text.size(); ++i) {
    if (!isHalf(i, 0xa0)) continue;
    if (i + 3 == text.size()) {
      state->half = text.substr(i);
      text.resize(i);
    } else if (isHalf(i + 3, 0xb0)) {
      auto bits = [&text, i](size_t at, int mask) { return unsigned(text[i + at] & mask); };
      const unsigned c = 0x10000 + (bits(1, 15) << 16 | bits(2, 63) << 10 | bits(4, 15) << 6 | bits(5, 63));
      const char whole[] = {char(0xf0 | c >> 18), char(0x80 | (c >> 12 & 63)), char(0x80 | (c >> 6 & 63)), text[i + 5]};
      text.replace(i, 6, whole, sizeof whole);
    }
  }
  return text;
}

// The place of a character. Where a line has no more room, that is the beginning of the next one.
const Text::Place& placeOf(const std::vector<Text::Place>& places, size_t character) {
  return *std::prev(std::ranges::upper_bound(places, character, {}, &Text::Place::at));
}

// On the closest line, and there the closest one.
template <class F>
const Text::Place* closest(const std::vector<Text::Place>& places, Vec2 to, F mayBe) {
  auto way = [to](const Text::Place& place) {
    return std::pair(std::abs(place.middle.y - to.y), std::abs(place.middle.x - to.x));
  };
  const Text::Place* found = nullptr;
  for (const Text::Place& place : places)
    if (mayBe(place) && (!found || way(place) < way(*found))) found = &place;
  return found;
}

// When an iPhone's keyboard closes, it still writes the word that was being composed. SDL drops text that comes so
// late, unless it is taken at once.
void stopWriting() {
  auto write = [](void*, SDL_Event* e) {
    if (e->type == SDL_TEXTINPUT) Keyboard::type(e->text.text);
    return 0;
  };
  const bool isTold = PhoneBridge::current().phone() == Phone::IOS;  // on Android another thread writes
  if (isTold) SDL_AddEventWatch(write, nullptr);
  SDL_StopTextInput();
  if (isTold) SDL_DelEventWatch(write, nullptr);
}

// The system lists characters to choose from beside this line, and a phone's keyboard leaves the line free.
void showPlace(const Rect& line) {
  const SDL_Rect place{int(line.x), int(line.y), int(line.width), int(line.height)};
  const SDL_Rect before = state->line;
  state->line = place;
  SDL_SetTextInputRect(&place);
  // Android looks at the line only when its keyboard is asked for. The next lines of a letter would lie below that.
  const bool hasMoved = SDL_IsTextInputActive() && !SDL_RectEquals(&place, &before);
  if (hasMoved && PhoneBridge::current().phone() == Phone::ANDROID) SDL_StartTextInput();
}
}  // namespace

void Keyboard::type(std::string_view text) {
  const std::string whole = joinHalves(std::exchange(state->half, "") + std::string(text));
  if (auto box = openBox()) box->type(whole);
}

void Keyboard::erase() {
  if (auto box = openBox()) box->erase();
}

void Keyboard::eraseNext() {
  if (auto box = openBox()) box->eraseNext();
}

void Keyboard::moveCaret(int characters) {
  if (auto box = openBox()) box->moveCaret(characters);
}

void Keyboard::moveCaretDown(int lines) {
  if (auto box = openBox()) box->moveCaretDown(lines);
}

void Keyboard::enter() {
  auto box = openBox();
  if (!box || !box->entered_.alive()) return confirm();
  box->return_();
  box->entered_();
}

void Keyboard::close(bool isConfirmed) {
  stopWriting();
  auto box = openBox();
  state->box.reset();
  if (box) box->closed(isConfirmed);
}

void Keyboard::open(EditBox& box) {
  if (isOpen() && !box.isOpen()) close();  // an open box only wants the phone's keyboard back
  state->box = box.weak_from_this();
  showPlace(writtenLine(box));
  SDL_StartTextInput();
}

Rect Keyboard::writtenLine(const EditBox& box) {
  Rect place = box.worldBox();
  Rect caret = box.caret_->worldBox();
  float around = kEdge * box.worldTransform().d;
  Rect line{place.x, caret.y - around, place.width, caret.height + 2 * around};
  return Screen::toWindow(line.intersection(place));
}

bool Keyboard::isOpen() { return openBox() != nullptr; }
bool Keyboard::isShown() { return isOpen() && SDL_IsTextInputActive(); }

void Keyboard::closeIn(const Node& branch) {
  const auto box = openBox();
  for (const Node* node = box.get(); node; node = node->parent())
    if (node == &branch) return close();
}

void Keyboard::tappedAt(Vec2 at) {
  auto box = openBox();
  if (!box || box->hitTest(at)) return;
  CausedByPlayer whatFollows;
  leave();
}

void Keyboard::leave() {
  if (auto box = openBox()) close(!box->byReturnAlone_);
}

void Keyboard::pressed(const std::string& key) {
  constexpr double pause = 1;  // s; a key that follows sooner still belongs to the writing
  const bool isWriting = openBox() || state->taker.alive();
  const bool typesOn = key.size() == 1 && Clock::seconds() - state->typedAt < pause;
  if (isWriting || typesOn) {
    state->typed.insert(key);
    state->typedAt = Clock::seconds();
  }
  if (!openBox()) state->taker(key);
}

void Keyboard::released(const std::string& key) {
  if (state->typed.erase(key) > 0 || openBox()) return;
  std::erase_if(state->released, [](auto& call) { return !call.alive(); });
  for (auto& call : std::vector(state->released)) call(key);
}

void Keyboard::onReleased(const Handler<void(const std::string&)>& call) { state->released.push_back(call); }
void Keyboard::take(const Handler<void(const std::string&)>& call) { state->taker = call; }

// ---- the box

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
    at_ = content_.size();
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

size_t EditBox::next(size_t from) const {
  if (from < content_.size()) ++from;
  while (from < content_.size() && continuesCharacter(content_[from])) ++from;
  return from;
}

size_t EditBox::before(size_t from) const {
  if (from > 0) --from;
  while (from > 0 && continuesCharacter(content_[from])) --from;
  return from;
}

void EditBox::type(std::string_view text) {
  std::string taken;
  for (int room = maxLength_ - int(charactersOf(content_).size()); room > 0 && !text.empty();) {
    std::string_view one = text;
    if (takeCharacter(text) < ' ') continue;
    one.remove_suffix(text.size());
    taken += one;
    --room;
  }
  // Android's keyboards write a word's letters, and take all of them back for the characters that the player chooses.
  if (PhoneBridge::current().phone() == Phone::ANDROID)
    unfit_ = std::ranges::any_of(text, continuesCharacter) ? 0 : unfit_ + int(text.size());
  replace(at_, at_, taken);
}

void EditBox::erase() {
  if (unfit_ > 0) return void(--unfit_);  // or else what stands before the word would go
  replace(before(at_), at_);
}

void EditBox::eraseNext() { replace(at_, next(at_)); }

void EditBox::moveCaret(int characters) {
  size_t to = at_;
  for (; characters < 0 && to > 0; ++characters) to = before(to);
  for (; characters > 0 && to < content_.size(); --characters) to = next(to);
  replace(to, to);
}

void EditBox::moveCaretDown(int lines) {
  const std::vector<Text::Place> places = shown_->places();
  const Vec2 caret = placeOf(places, at_ - first_).middle;
  const Text::Place* to = closest(places, caret, [&](const Text::Place& place) {
    return (caret.y - place.middle.y) * float(lines) > 0 && &placeOf(places, place.at) == &place;
  });
  const size_t at = to ? first_ + to->at : lines > 0 ? content_.size() : 0;
  replace(at, at);
}

void EditBox::replace(size_t from, size_t to, std::string_view by) {
  content_.replace(from, to - from, by);
  at_ = from + by.size();
  showText();
  typed_();
}

void EditBox::open(std::optional<size_t> caret) {
  Keyboard::open(*this);
  unfit_ = 0;
  at_ = std::min(caret.value_or(content_.size()), content_.size());
  showText();
  caret_->stopActions();
  caret_->run(act::forever(act::sequence(act::show(), act::delay(0.5f), act::hide(), act::delay(0.4f))));
  typed_();
}

bool EditBox::isOpen() const { return openBox().get() == this; }

void EditBox::closed(bool confirmed) {
  caret_->stopActions();
  caret_->setVisible(false);
  showText();
  if (confirmed) return_();
}

void EditBox::onExit() {
  if (isOpen()) Keyboard::close();
}

void EditBox::touched(const TouchEvent& event) {
  if (event.kind == TouchEvent::Release && event.aim != TouchEvent::Missed)
    open(first_ + closest(shown_->places(), shown_->toLocal(event.at), [](auto&) { return true; })->at);
  Sprite::touched(event);
}

float EditBox::wholeHeight() const {
  Text whole(content_, shown_->fontSize());
  whole.setArea({width() - 2 * kEdge, 0});
  return whole.height() + kEdge + 1;
}

Rect EditBox::caretLine() const {
  return {0, caret_->y() - caret_->height() / 2 - kEdge, width(), caret_->height() + 2 * kEdge};
}

// A high box shows all lines. In a low one the player sees the beginning of a text that is too long, and while he writes
// the part in which the caret stands.
void EditBox::showText() {
  const std::string_view all = content_;
  const float room = width() - 2 * kEdge;
  const float size = shown_->fontSize();
  const float lineHeight = Text::measure("", size).height;
  const int lines = room > 0 ? std::max(1, int((height() - kEdge) / lineHeight)) : 1;
  const bool isLow = lines == 1 && room > 0;
  const bool isWritten = isOpen();
  if (isLow && isWritten) {
    const size_t last = all.size() - fitting(all, size, room, true).size();
    first_ = std::max(std::min({first_, at_, last}), at_ - fitting(all.substr(0, at_), size, room, true).size());
  } else {
    first_ = 0;
  }
  std::string_view part = all.empty() && !isWritten ? std::string_view(placeholder_) : all.substr(first_);
  if (isLow) part = fitting(part, size, room, false);
  shown_->setArea(lines > 1 ? Size{room, float(lines) * lineHeight} : Size{});
  shown_->setText(part);
  shown_->setOwnColor(color_);
  shown_->setOpacity(all.empty() ? 140 : 255);
  shown_->setPosition(kEdge, height() / 2);
  const Vec2 caret = placeOf(shown_->places(), at_ - first_).middle;
  caret_->setPosition(kEdge + caret.x + 2, (height() - shown_->height()) / 2 + std::max(0.f, caret.y));
  if (isWritten) showPlace(Keyboard::writtenLine(*this));
  if (isFilled() == wasFilled_) return;
  wasFilled_ = isFilled();
  filled_();
}
