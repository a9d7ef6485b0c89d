#include "modules/heroes/hero/hero_treasure_panel.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/image_paths.h"
#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/modules.h"
#include "game/text_words.h"

HeroTreasurePanel::HeroTreasurePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3803));
  onTap(find("trainBtn"), &HeroTreasurePanel::onTrain);
  onTap(find("changeBtn"), &HeroTreasurePanel::onChange);
}

void HeroTreasurePanel::onShow(int64_t id) {
  id_ = id;
  updateView();
}

void HeroTreasurePanel::Fact::show(const std::string& picture, std::string_view what, const std::string& much) {
  root.setVisible(true);
  TextureManager::updateImageView(icon, picture);
  name.setText(std::string(what));
  value.setText(much);
}

void HeroTreasurePanel::updateView() {
  constexpr int top = 10;  // of a high attribute
  const auto& treasures = proxy<HeroTreasureProxy>();
  const TreasureInfo* treasure = treasures.getTreasureInfoByDbId(id_);
  if (!treasure || treasure->postId == 0) return hide();
  drawPicture(*treasure, HeroTreasureProxy::getDataFromTreasureBaseConfig(treasure->typeid_));
  for (Fact& fact : basal) fact.root.setVisible(false);
  for (Fact& fact : high) fact.root.setVisible(false);
  auto given = treasures.getBasalAttInfo(*treasure);
  for (size_t i = 0; i < std::min(given.size(), basal.size()); ++i)
    basal[i].show(fmt::format("images/littleIcon/{}.png", HeroTreasureProxy::getBasalAttIcon(given[i].id)),
                  ConfigDataManager::find(ConfigData::ResourceConfig, given[i].id).text("name"),
                  "+" + HeroTreasureProxy::handleBasalAttNum(given[i]));
  for (size_t i = 0; i < std::min(treasure->baseInfo.size(), high.size()); ++i) {
    auto [kind, level] = treasure->baseInfo[i];
    high[i].show(ImagePaths::getTreasureHighAttImgUrl(kind),
                 ConfigDataManager::find(ConfigData::TreasureEnchantConfig, kind).text("name"),
                 level == top ? "满级" : fmt::format("{}级", level));
  }
}

void HeroTreasurePanel::drawPicture(const TreasureInfo& treasure, const Row& kind) {
  constexpr const char* lights[] = {"lv", "lan", "zi", "huang"};
  int icon = kind.num("icon"), color = kind.num("color"), part = kind.num("part");
  TextureManager::updateImageView(find("treasureNameImg"), fmt::format("images/heroTreasureIcon/name_{}.png", icon));
  TextureManager::updateImageView(find("treasureColorImg"), fmt::format("images/heroTreasureIcon/color_{}.png", color));
  setText("stageLab", fmt::format("{}阶", proxy<HeroTreasureProxy>().getSlot(treasure.postId, part).level));
  Sprite& picture = find("picture/img");
  TextureManager::updateImageView(
      picture, fmt::format("images/heroTreasureBigIcon{}/{}.png", icon > 9 ? "Two" : "", icon));
  picture.setScale(part == 0 ? 0.7f : 0.9f);
  for (auto [place, side] : {std::pair{"picture/back", "hou"}, std::pair{"picture/front", "qian"}}) {
    Node& node = find(place);
    node.removeChildren();
    if (color >= 2 && color <= 5)
      Effects::play(fmt::format("rgb-{}{}-{}", part == 0 ? "jian" : "ma", lights[color - 2], side), node);
  }
}

void HeroTreasurePanel::onTrain() { GameUi::current().openModule(Modules::HeroTreaTrainModule, {id_}); }
void HeroTreasurePanel::onChange() {
  if (const TreasureInfo* treasure = proxy<HeroTreasureProxy>().getTreasureInfoByDbId(id_))
    GameUi::current().openModule(Modules::HeroTreaPutModule,
                                 {treasure->postId, HeroTreasureProxy::getPartByTypeid(treasure->typeid_)});
}
