#include "component/widget/gear/equip_piece.h"

#include <fmt/format.h>

#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/text_words.h"
#include "game/words.h"

void showGeneral(const GeneralInfo* general, Text& name, Text& level) {
  Row row = ConfigDataManager::find(ConfigData::GeneralsConfig, general ? general->generalId : 0);
  name.setText(general ? row.text("name") : TextWords::get(Words::noHeroes));
  name.setColor(ColorUtils::getColorByQuality(row.num("color")));
  level.setText(fmt::format("Lv.{}", general ? general->generalLevel : 0));
}

void EquipPiece::showIcon(Node& icon, const EquipInfo& equip) {
  UIIcon::on(icon).updateData({GamePowerConfig::General, equip.typeid_, 1}, {.showNum = false, .isTouchable = false});
}

// A voucher is only fed to other pieces, to raise them. It has no level or bonus of its own.
void EquipPiece::show(const EquipInfo& equip) {
  showIcon(icon, equip);
  name.setText(nameOf(equip));
  name.setColor(ColorUtils::getColorByQuality(equip.quality));
  bonus.setText(equip.isVoucher() ? "" : attributeOf(equip.upproperty) + plus(EquipProxy::getBonus(equip)));
}

std::string EquipPiece::nameOf(const EquipInfo& equip) {
  std::string name(ConfigDataManager::find(ConfigData::WarriorsConfig, equip.typeid_).text("name"));
  return equip.isVoucher() ? name : fmt::format("{} Lv.{}", name, equip.level);
}

std::string EquipPiece::attributeOf(int attribute) {
  constexpr int names = 720;  // 命中, 闪避, ..., each at the number of its attribute
  return TextWords::get(names + attribute);
}

std::string EquipPiece::signOf(int attribute) {
  return fmt::format("images/littleIcon/{}.png",
                     ConfigDataManager::find(ConfigData::ResourceConfig, attribute).num("icon"));
}

std::string EquipPiece::percent(double bonus) { return fmt::format("{:.6g}%", bonus * 100); }
