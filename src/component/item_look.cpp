#include "component/item_look.h"

#include <fmt/format.h>

#include "framework/config_data_manager.h"
#include "game/reward_manager.h"
#include "game/text_words.h"

namespace {

using Kind = GamePowerConfig;

RichLabelLines plain(std::string_view text) { return {{{std::string(text)}}}; }

// Kinds that no table describes.
const char* ownFolder(int power) {
  switch (power) {
    case Kind::Other: return "otherIcon";
    case Kind::Product: return "productIcon";
    case Kind::Reward: return "rewardIcon";
    case Kind::CitySkill: return "citySkillIcon";
    default: return nullptr;
  }
}

std::string_view descriptionColumn(int power) {
  switch (power) {
    case Kind::OrdnanceFragment:
    case Kind::HeroTreasure:
    case Kind::HeroTreasureFragment:
    case Kind::HeroFragment: return "desc";
    case Kind::Counsellor: return "getinfo";
    default: return "info";
  }
}

constexpr int universalPiece = 301;
// Pieces say that they are pieces, but for those that serve for everything.
bool saysPiece(const RewardItem& item, Row row) { return item.typeid_ != universalPiece && row.num("type", 0) != 2; }

}  // namespace

ItemLook ItemLook::of(const RewardItem& item, const IconOptions& options) {
  if (const char* folder = ownFolder(item.power)) {
    int picture = item.power == Kind::Reward ? options.icon : item.typeid_;
    return {options.name, fmt::format("images/{}/{}.png", folder, picture), std::max(1, options.color),
            plain(options.dec), "", ""};
  }
  KindIconInfo info = RewardManager::getConfigByPowerAndID(item.power, item.typeid_);
  ItemLook look{info.name, info.url, std::max(1, info.color), {}, "", ""};
  switch (item.power) {
    case Kind::Command: look.name = TextWords::get(812); return look;
    case Kind::Building:
    case Kind::Collection: look.name.clear(); return look;
    case Kind::Soldier:
    case Kind::SoldierBarrack: {
      int model = ConfigDataManager::find(ConfigData::ModelGroConfig, info.row.num("model")).num("modelID");
      look.url = fmt::format("images/{}/{}.png", info.iconFolder, model);
      break;
    }
    case Kind::Hero: {
      Row shown = ConfigDataManager::find(ConfigData::HeroShowConfig, item.typeid_);
      look.dec = shown.cells<RichLine>("getinfo");
      look.effect = shown.text("effectframe", "");
      return look;
    }
    default: break;
  }
  if (item.power != Kind::Skill) look.dec = plain(info.row.text(descriptionColumn(item.power), ""));
  if (item.power != Kind::SoldierBarrack) look.effect = info.row.text("effectframe", "");
  look.word = item.power != Kind::OrdnanceFragment ? info.row.text("text", "")
              : saysPiece(item, info.row)          ? "碎"
                                                   : "";
  return look;
}
