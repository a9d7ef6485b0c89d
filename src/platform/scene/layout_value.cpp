#include "platform/scene/layout_value.h"

#include "platform/core/read_number.h"
#include "platform/scene/node.h"
#include "platform/scene/pictures.h"
#include "platform/scene/screen.h"

namespace layout {

std::string_view take(std::string_view& list) {
  std::string_view first = list.substr(0, list.find(','));
  list.remove_prefix(std::min(list.size(), first.size() + 1));
  return first;
}

template <class T>
static T read(std::string_view text, const char* what) {
  T value{};
  auto [end, error] = readNumber(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(float(value)))
    throw BadValue{what + std::string(text)};
  return value;
}

float number(std::string_view text) { return read<float>(text, "not a number: "); }
int whole(std::string_view text) { return read<int>(text, "not a whole number: "); }

bool flag(std::string_view text) {
  return text.empty() || choice(text, {std::pair<std::string_view, bool>{"yes", true}, {"no", false}});
}

Color colour(std::string_view text) {
  if (auto c = colorFromText(text)) return *c;
  throw BadValue{"not a colour: " + std::string(text)};
}

// A place along a side: 12, 50%, center, right-20, top-8
static float along(std::string_view text, float length) {
  static constexpr std::pair<std::string_view, float> names[] = {
      {"left", 0}, {"bottom", 0}, {"center", 0.5f}, {"right", 1}, {"top", 1}};
  if (!text.empty() && text[0] >= 'a') {
    for (auto [name, part] : names) {
      if (text.starts_with(name)) {
        text.remove_prefix(name.size());
        if (text.starts_with('+')) text.remove_prefix(1);
        return length * part + (text.empty() ? 0 : number(text));
      }
    }
  }
  if (text.ends_with('%')) return length * number(text.substr(0, text.size() - 1)) / 100;
  return number(text);
}

std::string_view forThisShape(std::string_view text) {
  constexpr float tall = 1.3f;  // times as high as the canvas: nearly twice as high as wide
  size_t bar = text.find('|');
  if (bar == text.npos) return text;
  return Screen::tallness() < tall ? text.substr(0, bar) : text.substr(bar + 1);
}

Size size(std::string_view text, Size outer) {
  text = forThisShape(text);
  size_t x = text.find('x');
  if (x == text.npos) throw BadValue{"not a size: " + std::string(text)};
  auto side = [](std::string_view part, float room) { return std::max(0.f, along(part, room)); };  // 0: none is left
  return {side(text.substr(0, x), outer.width), side(text.substr(x + 1), outer.height)};
}

static std::pair<std::string_view, std::string_view> two(std::string_view text) {
  size_t comma = text.find(',');
  if (comma == text.npos) throw BadValue{"two values are needed"};
  return {text.substr(0, comma), text.substr(comma + 1)};
}

Vec2 point(std::string_view text) {
  auto [x, y] = two(text);
  return {number(x), number(y)};
}

// Directly inside a full-size layout a plain height such as 300 is one on the canvas of 960 units: on a taller screen it
// is stretched. A distance from an edge or the middle isn't.
Vec2 place(std::string_view text, const Node& of) {
  auto [x, y] = two(forThisShape(text));
  Size outer = room(of);
  bool isOnScreen = of.parent() && of.parent()->fillsScreen();
  bool isPlain = y.find_first_not_of("0123456789.-") == y.npos;
  return {along(x, outer.width), along(y, outer.height) * (isOnScreen && isPlain ? Screen::tallness() : 1)};
}

Size room(const Node& of) { return of.parent() ? of.parent()->size() : Screen::layoutSize(); }

Insets insets(std::string_view text) {
  float given[4];
  int count = 0;
  while (!text.empty() && count < 4) given[count++] = number(take(text));
  if (text.empty() && count == 1) return {given[0], given[0], given[0], given[0]};
  if (text.empty() && count == 2) return {given[0], given[1], given[0], given[1]};
  if (text.empty() && count == 4) return {given[0], given[1], given[2], given[3]};
  throw BadValue{"1, 2 or 4 numbers are needed"};
}

std::string pictureName(std::string_view text) {
  return std::string(text) + (text.find('.') == text.npos ? ".png" : "");
}

Frame picture(std::string_view text) {
  if (Frame frame = Pictures::find(pictureName(text))) return frame;
  throw BadValue{"no picture named " + std::string(text)};
}

}  // namespace layout
