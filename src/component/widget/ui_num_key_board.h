// A keypad for a number up to `most`. After every key it tells the number so far, after "C" none. If it is closed
// without a new number then, it tells the last one again.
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

  int most_ = 0;
  Call onNumber_;
  std::optional<int> typed_, last_;
};
