// Help and information: a title and lines of text.
//
//   UITip::show({{{"排名规则", 24}}, {{"每日结算一次"}}});
//   UITip::show(handler(this, &X::yields, resource));      // UITip::Told yields(int resource) const;
#pragma once
#include "component/widget/tip_popup.h"
#include "platform/core/rich_text.h"

class UITip : public TipPopup {
 public:
  struct Told {
    RichLabelLines lines;
    std::string title = {};  // if not the usual one
  };
  // Asks `told` again every second: what it tells may change while the player reads it.
  static void show(const Handler<Told()>& told);
  static void show(const RichLabelLines& lines, const std::string& title = {});
  // Rules: the texts of TextWords from the first number to the last. Some are headings.
  static constexpr int aboutActivity = 7500;  // 活动说明
  static void showTexts(int first, int last, int title = aboutActivity, std::initializer_list<int> headings = {});
  static bool isShown() { return isOpen("UITip"); }
  static void hide() { close("UITip"); }

  explicit UITip(Node& layout) : TipPopup(layout) {}

 private:
  void update() override;
  void setTip(const RichLabelLines& lines);

  Handler<Told()> told_;
};
