#include "component/widget/gear/treasure_view.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/image_paths.h"
#include "framework/config_data_manager.h"
#include "platform/scene/action.h"

void TreasureHead::show(const TreasureInfo& treasure) {
  Row kind = HeroTreasureProxy::getDataFromTreasureBaseConfig(treasure.typeid_);
  int icon = kind.num("icon");
  int part = kind.num("part");

  TextureManager::updateImageView(name_, fmt::format("images/heroTreasureIcon/name_{}.png", icon));
  TextureManager::updateImageView(color_, fmt::format("images/heroTreasureIcon/color_{}.png", kind.num("color")));

  stage_.setVisible(treasure.postId != 0);
  int level = proxy<HeroTreasureProxy>().getSlot(treasure.postId, part).level;
  TextureManager::updateImageView(stage_, fmt::format("images/heroTreasureIcon/stage_{}.png", level));

  std::pair now{treasure.id, treasure.typeid_};
  if (now == shown_) return;  // the treasure's lights and its floating go on
  shown_ = now;

  TextureManager::updateImageView(img_, ImagePaths::getTreasureImgUrl(treasure.typeid_));
  const bool isWeapon = part == 0;
  showPlace(isWeapon);

  constexpr float usualHeight = 300, largestScale = 1.5f;
  constexpr int floating = 1;  // the action's tag
  picture_.stopActions(floating);
  picture_.setPosition(getPanelRoot().middle());
  picture_.setScale(std::min(getPanelRoot().height() / usualHeight, largestScale) * (isWeapon ? 0.9f : 1));
  if (isWeapon) {
    auto up = act::ease(act::Curve::SineInOut, act::moveBy(1.2f, {0, 10}));
    auto down = act::ease(act::Curve::SineInOut, act::moveBy(1.2f, {0, -10}));
    picture_.run(act::forever(act::sequence(std::move(up), std::move(down))), floating);
  }

  showLights(isWeapon, kind.num("color"));
}

// A horse stands on the ground, below the horizon.
void TreasureHead::showPlace(bool isWeapon) {
  find("window/stand")->setVisible(isWeapon);
  Sprite& scene = find("window/scene");
  TextureManager::updateImageViewFile(scene, isWeapon ? "bg/rest/armoury.png" : "bg/barrack/ground.png");

  Size window = scene.parent()->size();
  scene.cover(window);
  scene.setAnchor(0.5f, isWeapon ? 0.5f : 1);
  scene.setPosition(window.width / 2, window.height * scene.anchor().y);
}

void TreasureHead::showLights(bool isWeapon, int quality) {
  constexpr const char* colors[] = {"lv", "lan", "zi", "huang"};  // from the second quality on
  back_.removeChildren();
  front_.removeChildren();
  if (quality < 2 || quality > 5) return;

  auto play = [&](Node& place, const char* layer, Vec2 at) {
    const char* kind = isWeapon ? "jian" : "ma";
    auto effect = fmt::format("rgb-{}{}-{}", kind, colors[quality - 2], layer);
    Effects::play(effect, place).setPosition(at);
  };

  Size size = img_.size();
  play(back_, "hou", isWeapon ? Vec2{0, size.height / 2} : Vec2{size.width * 0.1f, size.height * 0.2f});
  play(front_, "qian", {0, size.height * (isWeapon ? 0.5f : 0.2f)});
}

TreasureFacts::TreasureFacts(Node& place)
    : basal_(lines(place, "basal")), high_(lines(place, "high")), besideX_(basal_.empty() ? 0 : basal_[0].root.x()) {}

std::vector<FactLine> TreasureFacts::lines(Node& place, const std::string& name) {
  std::vector<FactLine> all;
  while (Node* line = place.lookUp(name + std::to_string(all.size() + 1))) all.push_back(FactLine{*line});
  return all;
}

void TreasureFacts::show(const TreasureInfo& treasure, Names names) {
  constexpr size_t shortName = 6;  // bytes: two characters
  for (auto* lines : {&basal_, &high_})
    for (FactLine& fact : *lines) fact.root.setVisible(false);

  auto attributes = proxy<HeroTreasureProxy>().getBasalAttInfo(treasure);
  // Without purified attributes beside them, the others stand in the middle.
  const bool isAlone = names == FULL && !high_.empty() && treasure.baseInfo.empty();
  for (size_t i = 0; i < std::min(attributes.size(), basal_.size()); ++i) {
    Node& line = basal_[i].root;
    line.setX(isAlone ? (line.parent()->width() - line.width()) / 2 : besideX_);
    std::string_view name = ConfigDataManager::find(ConfigData::ResourceConfig, attributes[i].id).text("name");
    basal_[i].show(fmt::format("images/littleIcon/{}.png", HeroTreasureProxy::getBasalAttIcon(attributes[i].id)),
                   names == SHORT ? name.substr(0, shortName) : name,
                   "+" + HeroTreasureProxy::handleBasalAttNum(attributes[i]));
  }

  for (size_t i = 0; i < std::min(treasure.baseInfo.size(), high_.size()); ++i) {
    auto [kind, level] = treasure.baseInfo[i];
    high_[i].show(ImagePaths::getTreasureHighAttImgUrl(kind),
                  ConfigDataManager::find(ConfigData::TreasureEnchantConfig, kind).text("name"), levelText(level));
  }
}

std::string TreasureFacts::levelText(int level) {
  return level == HeroTreasureProxy::TOP_LEVEL ? "满级" : fmt::format("{}级", level);
}

// Three attributes leave room for a fourth, which is still locked.
void TreasureFacts::renderStars(Node& stars, const TreasureInfo& treasure) {
  int count = int(treasure.baseInfo.size());
  auto lit =
      std::ranges::count_if(treasure.baseInfo, [](const TreasureAttribute& attribute) { return attribute.level > 0; });
  ComponentUtils::renderStar(stars, int(lit), count == 3 ? 4 : count);
}
