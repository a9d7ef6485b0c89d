#include "modules/gear/parts_strengthen/parts_panel.h"

#include "component/screen/effects.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "modules/gear/parts_strengthen/parts_strengthen_module.h"

const OrdnanceInfo& PartsPanel::part() const {
  static const OrdnanceInfo none;
  const OrdnanceInfo* part = module<PartsStrengthenModule>().part();
  return part ? *part : none;
}

void PartsPanel::showPart(PartsLines::Order order, const OrdnanceInfo* next, const RichLabelLines& more) {
  UIIcon::on(partIcon_).updateWithName({GamePowerConfig::Ordnance, part().typeid_, 1}, find("head/nameTxt"),
                                       lookOf(part()));

  RichLabelLines lines = PartsLines::of(part(), order, next);
  lines.insert(lines.end(), more.begin(), more.end());
  RichLabel::on(find("head/infoTxt")).setString(lines);

  info_.setVisible(next);
  find("highest")->setVisible(!next);
}

void PartsPanel::play(const char* effect) { Effects::playInMiddle(effect, partIcon_, {.once = true}); }
