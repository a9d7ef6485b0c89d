#include "component/widget/ui_num_key_board.h"

#include "platform/scene/keyboard.h"

namespace {
constexpr char kClear = 'C', kEnter = 'E';  // as the layout names these keys
}

void UINumKeyBoard::show(int most, const Call& onNumber) {
  UINumKeyBoard& keys = open<UINumKeyBoard>("UINumKeyBoard");
  keys.largestNumber_ = most;
  keys.onNumber_ = onNumber;
  keys.typed_ = keys.last_ = {};
  keys.showTyped();
}

UINumKeyBoard::UINumKeyBoard(Node& layout) : TipPopup(layout, ClosedBy::TapBeside) {
  for (char key : std::string_view("0123456789CE"))
    onGuardedTap(find(std::string("keys/numBtn") + key), &UINumKeyBoard::onKey, key, {.lockMs = 0});
  Keyboard::onPressed(handler(this, &UINumKeyBoard::onKeyboard));
}

// "7", or "Keypad 7". Some keys have no name.
void UINumKeyBoard::onKeyboard(const std::string& key) {
  const bool isNumber = (key.size() == 1 || key.starts_with("Keypad ")) && std::isdigit(uint8_t(key.back()));
  if (isNumber) onKey(key.back());
  if (key == "Backspace" || key == "Delete") onKey(kClear);
  if (key == "Return" || key == "Keypad Enter" || key == "Escape") onKey(kEnter);
}

void UINumKeyBoard::onKey(char key) {
  if (key == kEnter) return close();
  if (key == kClear) {
    typed_.reset();
  } else {
    int64_t next = int64_t(typed_.value_or(0)) * 10 + (key - '0');
    if (next <= largestNumber_) typed_ = last_ = int(next);
  }
  showTyped();
  onNumber_(typed_);
}

// The keypad shows the number, too: it may cover the place that the number is for.
void UINumKeyBoard::showTyped() { setText("number/txt", typed_ ? std::to_string(*typed_) : ""); }

void UINumKeyBoard::onClose() {
  if (!typed_ && last_) onNumber_(last_);
}
