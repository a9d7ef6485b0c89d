#include "platform/scene/layout_value.h"

#include "platform/core/characters.h"
#include "platform/core/read_number.h"
#include "platform/scene/node.h"
#include "platform/scene/pictures.h"
#include "platform/scene/screen.h"

namespace layout {

std::string_view takePart(std::string_view& list) { return takeUntil(list, ','); }

template <class T>
static T read(std::string_view text, const char* problem) {
  T value{};
  const char* textEnd = text.data() + text.size();
  auto [end, error] = readNumber(text.data(), textEnd, value);
  if (error != std::errc() || end != textEnd || !std::isfinite(float(value)))
    throw BadValue{problem + std::string(text)};
  return value;
}

float number(std::string_view text) { return read<float>(text, "not a number: "); }
int wholeNumber(std::string_view text) { return read<int>(text, "not a whole number: "); }

bool flag(std::string_view text) {
  return text.empty() || choice(text, {std::pair<std::string_view, bool>{"yes", true}, {"no", false}});
}

Color colour(std::string_view text) {
  if (auto c = colorFromText(text)) return *c;
  throw BadValue{"not a colour: " + std::string(text)};
}

// A place along a side of this length: 12, 50%, center, right-20, top-8
static float placeAlong(float length, std::string_view text) {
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
  constexpr float tall = 1.3f;  // Screen::tallness() from which on a phone is tall: nearly twice as high as wide
  size_t bar = text.find('|');
  if (bar == text.npos) return text;
  return Screen::tallness() < tall ? text.substr(0, bar) : text.substr(bar + 1);
}

Size size(std::string_view text, Size outer) {
  text = forThisShape(text);
  size_t x = text.find('x');
  if (x == text.npos) throw BadValue{"not a size: " + std::string(text)};
  const float width = placeAlong(outer.width, text.substr(0, x));
  const float height = placeAlong(outer.height, text.substr(x + 1));
  return {std::max(0.f, width), std::max(0.f, height)};  // "top-160" may leave less than nothing
}

static std::pair<std::string_view, std::string_view> splitAtComma(std::string_view text) {
  size_t comma = text.find(',');
  if (comma == text.npos) throw BadValue{"two values are needed"};
  return {text.substr(0, comma), text.substr(comma + 1)};
}

Vec2 point(std::string_view text) {
  auto [x, y] = splitAtComma(text);
  return {number(x), number(y)};
}

// Directly inside a full-size layout a plain height such as 300 is one on the canvas of 960 units: on a taller screen it
// is stretched. A distance from an edge or the middle isn't.
Vec2 place(std::string_view text, const Node& node) {
  auto [x, y] = splitAtComma(forThisShape(text));
  const Size outer = outerSize(node);
  const bool isInFullSizeLayout = node.parent() && node.parent()->fillsScreen();
  const bool isPlainNumber = y.find_first_not_of("0123456789.-") == y.npos;
  const float stretch = isInFullSizeLayout && isPlainNumber ? Screen::tallness() : 1;
  return {placeAlong(outer.width, x), placeAlong(outer.height, y) * stretch};
}

Size outerSize(const Node& node) { return node.parent() ? node.parent()->size() : Screen::layoutSize(); }

Insets insets(std::string_view text) {
  float numbers[4];
  int count = 0;
  for (; !text.empty() && count < 4; ++count) numbers[count] = number(takePart(text));
  if (text.empty() && count == 1) return {numbers[0], numbers[0], numbers[0], numbers[0]};
  if (text.empty() && count == 2) return {numbers[0], numbers[1], numbers[0], numbers[1]};
  if (text.empty() && count == 4) return {numbers[0], numbers[1], numbers[2], numbers[3]};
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
