// The one widget for anything that can be given, paid, owned or won: its picture in the frame of its quality, with the
// count. It fills the widget of a layout that it is put on, and a tap opens the item's tip.
//
//   UIIcon::on(row.icon).updateData({GamePowerConfig::Item, 4045, 3});
//   UIIcon::on(row.icon).updateData(reward, {.showName = true});
#pragma once
#include "component/widget/item_look.h"
#include "platform/scene/node.h"

class Sprite;
class Text;

class UIIcon : public Owner {
 public:
  static UIIcon& on(Node& holder) { return holder.getOrAttach<UIIcon>(); }

  void updateData(const RewardItem& item, const IconOptions& options = {});
  // Also writes the item's name on a text beside the icon, in the colour of its quality.
  void updateWithName(const RewardItem& item, Text& name, const IconOptions& options = {});
  const RewardItem& item() const { return item_; }
  const IconOptions& options() const { return options_; }
  const ItemLook& look() const { return look_; }
  Node& root() const { return *root_; }

  // A tap on things of this kind calls `open`. Only if that answers false, the item's tip opens.
  static void setDetails(int kind, const Handler<bool(const UIIcon&)>& open);

  explicit UIIcon(Node& holder);  // made by on()

 private:
  void showCount();
  void showBadge(const char* name, const RichLine& text, std::string_view picture);
  void startEffect();
  void onIconTouch();

  Node* root_;
  RewardItem item_;
  IconOptions options_;
  ItemLook look_;
  std::string effect_;  // the gleam that plays
};
