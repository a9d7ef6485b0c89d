// A keypad for a number up to `most`. Each digit calls `onNumber` with the number so far, "C" calls it with none. If
// the keypad is closed while the number is cleared, `onNumber` is called with the last one again.
//
//   UINumKeyBoard::show(99, handler(this, &X::onLevel));      // void onLevel(const std::optional<int>& level)
#pragma once
#include <optional>

#include "component/widget/tip_popup.h"

class UINumKeyBoard : public TipPopup {
 public:
  using Call = Handler<void(std::optional<int>)>;
  static void show(int most, const Call& onNumber);
  explicit UINumKeyBoard(Node& layout);

 private:
  void onKey(char key);
  void onKeyboard(const std::string& key);
  void showTyped();
  void onClose() override;

  int largestNumber_ = 0;
  Call onNumber_;
  std::optional<int> typed_, last_;
};
