#include "component/widget/ui_radio_group.h"

#include "platform/scene/button.h"

UIRadioGroup::UIRadioGroup(std::vector<CheckBox*> boxes, int selected) : boxes_(std::move(boxes)), selected_(selected) {
  for (int i = 1; i <= int(boxes_.size()); ++i) {
    boxes_[size_t(i) - 1]->onChange(handler(this, [this, i](bool on) {
      setSelectIndex(on ? i : NONE);
      onChange();
    }));
  }
  setSelectIndex(selected);
}

void UIRadioGroup::setSelectIndex(int index) {
  selected_ = index;
  for (int i = 1; i <= int(boxes_.size()); ++i) boxes_[size_t(i) - 1]->setSelected(i == index);
}
