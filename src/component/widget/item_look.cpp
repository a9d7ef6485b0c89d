#include "component/widget/item_look.h"

#include <fmt/format.h>

#include "framework/config_data_manager.h"
#include "game/reward_manager.h"
#include "game/text_words.h"

namespace {

using Kind = GamePowerConfig;

RichLabelLines plain(std::string_view text) { return {{{std::string(text)}}}; }

// Kinds that no table describes, with the folders of their pictures.
constexpr std::pair<int, const char*> kOwnFolders[] = {{Kind::Other, "otherIcon"},
                                                       {Kind::Product, "productIcon"},
                                                       {Kind::Reward, "rewardIcon"},
                                                       {Kind::CitySkill, "citySkillIcon"}};

std::string_view descriptionColumn(int kind) {
  if (kind == Kind::Counsellor) return "getinfo";
  bool isDesc = kind == Kind::OrdnanceFragment || kind == Kind::HeroTreasure || kind == Kind::HeroTreasureFragment ||
                kind == Kind::HeroFragment;
  return isDesc ? "desc" : "info";
}

// Pieces of an ordnance part are marked as such. Those that belong to no single part aren't.
std::string_view wordOf(const RewardItem& item, Row row) {
  constexpr int standsForAny = 301;
  constexpr int material = 2;  // with which parts evolve
  if (item.power != Kind::OrdnanceFragment) return row.text("text", "");
  const bool isOfOnePart = item.typeid_ != standsForAny && row.num("type", 0) != material;
  return isOfOnePart ? "碎" : "";
}

}  // namespace

ItemLook ItemLook::of(const RewardItem& item, const IconOptions& options) {
  const int kind = item.power;
  for (auto [own, folder] : kOwnFolders) {
    if (own == kind) {
      const std::string pictures = options.folder.empty() ? folder : options.folder;
      int picture = kind == Kind::Reward ? options.icon : item.typeid_;
      return {.name = options.name,
              .url = fmt::format("images/{}/{}.png", pictures, picture),
              .quality = std::max(1, options.quality),
              .dec = plain(options.dec)};
    }
  }

  KindIconInfo fromTable = RewardManager::getConfigByPowerAndID(kind, item.typeid_);
  ItemLook look{.name = fromTable.name, .url = fromTable.url, .quality = std::max(1, fromTable.color)};
  constexpr int beforeFirst = 200;  // the icons of resources are 201 and so on
  if (options.isRes) look.url = fmt::format("images/newGui1/IconRes{}.png", fromTable.icon % beforeFirst);

  if (kind == Kind::Command) {
    look.name = TextWords::get(812);  // 官邸, the residence: Command is its level
    look.url = "images/building2Icon/1.png";
  } else if (kind == Kind::Skill) {
    look.quality = 1;  // the game shows skills without quality and description
  } else if (kind == Kind::Hero) {
    Row hero = ConfigDataManager::find(ConfigData::HeroShowConfig, item.typeid_);
    look.dec = hero.cells<RichLine>("getinfo");
    look.effect = hero.text("effectframe", "");
  } else if (kind != Kind::Building && kind != Kind::Collection) {  // those two are pictures without words
    look.dec = plain(fromTable.row.text(descriptionColumn(kind), ""));
  }

  if (kind == Kind::Soldier || kind == Kind::SoldierBarrack) {
    int model = ConfigDataManager::find(ConfigData::ModelGroConfig, fromTable.row.num("model")).num("modelID");
    look.url = fmt::format("images/{}/{}.png", fromTable.iconFolder, model);
  }
  // A hero's effect is set above. Soldiers in the barracks have none.
  if (kind != Kind::Hero && kind != Kind::SoldierBarrack) look.effect = fromTable.row.text("effectframe", "");
  look.word = wordOf(item, fromTable.row);
  return look;
}
