// Help and information: a title and lines of text.
//
//   UITip::show({{{"排名规则", 24}}, {{"每日结算一次"}}});
//   UITip::show(handler(this, &X::yields, resource));      // UITip::Content yields(int resource) const;
#pragma once
#include "component/widget/tip_popup.h"
#include "game/words.h"
#include "platform/core/rich_text.h"

class UITip : public TipPopup {
 public:
  struct Content {
    RichLabelLines lines;
    std::string title = {};  // if not the usual one
  };
  // Calls `content` again every second: it may change while the player reads it.
  static void show(const Handler<Content()>& content);
  static void show(const RichLabelLines& lines, const std::string& title = {});
  // Rules: the texts of TextWords from the first number to the last. Some are headings.
  static void showTexts(int first, int last, int title = Words::activityRules,
                        std::initializer_list<int> headings = {});
  static bool isShown() { return isOpen("UITip"); }
  static void hide() { close("UITip"); }

  explicit UITip(Node& layout) : TipPopup(layout) {}

 private:
  void update() override;
  void setTip(const RichLabelLines& lines);

  Handler<Content()> content_;
};
