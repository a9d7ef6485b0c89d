#include "component/widget/gear/adviser_card.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/number_text.h"
#include "game/global_config.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/text_words.h"
#include "platform/scene/layout.h"

namespace {

constexpr int kMostSkills = 5;
constexpr int kCommandId = 106;  // the one attribute that is no percentage
constexpr const char* kShadow = "images/consigliere/adviser_dufout.png";
constexpr Color kGreyedTint{110, 110, 110};

std::string talentOf(const Row& adviser) {
  constexpr std::string_view none = " ";  // what the table has for those without a talent
  std::string_view talent = adviser.text("addInfo", "");
  return talent == none ? "" : std::string(talent);
}

Vec2 shiftOf(const Row& adviser, std::string_view column) {
  const auto& shift = adviser.cells<int>(column);
  return shift.size() == 2 ? Vec2{float(shift[0]), float(shift[1])} : Vec2{};
}

}  // namespace

AdviserCard::AdviserCard(Node& holder)
    : root_(holder.addChild(Layout::make("adviserCard"))), bodyPlace_(root_.find("body")->position()) {
  NodeUtils::fitIntoParent(root_);
}

void AdviserCard::show(const AdviserCardLook& look) {
  if (isDrawn_ && look == look_) return;
  isDrawn_ = true;
  look_ = look;

  Row adviser = ConsigliereProxy::getDataById(look.typeId);
  int quality = adviser.num("quality");
  Color colour = adviser ? ColorUtils::getColorByQuality(quality) : ColorUtils::wordColorDark01;
  bool hasStars = adviser && look.stars > 0;

  root_.find("ground")->setVisible(adviser && look.showGround);
  showFigure(adviser, look);

  Sprite& plate = root_.find("plate");
  plate.setVisible(bool(adviser));
  if (adviser) TextureManager::updateImageView(plate, fmt::format("images/newGui1/adviser_bg1{}.png", quality));
  plate.setTint(look.greyed ? kGreyedTint : Color{});

  root_.find("stars")->setVisible(hasStars);
  root_.find<Text>("stars/num").setText(std::to_string(look.stars));

  Text& name = root_.find("nameTxt");
  Text& info = root_.find("infoTxt");
  name.setText(adviser ? adviser.text("name") : TextWords::get(390));  // 暂无军师
  name.setColor(colour);
  name.setX(root_.width() / 2 + (hasStars ? 14.f : 0));
  info.setVisible(!look.description.empty());
  info.setText(look.description);
  info.setColor(adviser ? colour : Color{});

  showTitle(look.title);
  showLight(look.showLight && !look.greyed ? quality : 0);
  if (look.showSkills) showSkills(adviser, look.greyed);
}

void AdviserCard::showFigure(const Row& adviser, const AdviserCardLook& look) {
  Sprite& body = root_.find("body");
  Sprite& head = root_.find("head");
  constexpr Vec2 neck{0, 68};  // above the figure's place
  int headIcon = look.isKnown ? adviser.num("headIcon") : 0;
  body.setPosition(bodyPlace_ + shiftOf(adviser, "bodyXY"));
  head.setPosition(body.position() + neck + shiftOf(adviser, "headXY"));

  bool isSeen = adviser && look.isKnown;
  std::string figure = isSeen ? fmt::format("images/consigliereImg/body{}.png", adviser.num("bodyImg")) : kShadow;
  TextureManager::updateImageView(body, figure, kShadow);
  head.setVisible(headIcon > 0);
  if (headIcon > 0) TextureManager::updateImageView(head, fmt::format("images/consigliereImg/head{}.png", headIcon));

  for (Sprite* part : {&body, &head}) part->setTint(look.greyed ? kGreyedTint : Color{});
}

// The title of a post stands on a plate. The picture of the first post's title has its own.
void AdviserCard::showTitle(const std::string& picture) {
  Sprite& title = root_.find("title");
  title.setVisible(!picture.empty());
  root_.find("titleBg")->setVisible(picture.find("/tit2_") != picture.npos && !picture.ends_with("/tit2_1.png"));
  if (!picture.empty()) TextureManager::updateImageView(title, picture);
}

void AdviserCard::showLight(int quality) {
  constexpr const char* lights[] = {
      "", "", "rgb-jsf-pinzilv", "rgb-jsf-pinzilan", "rgb-jsf-pinzizi", "rgb-jsf-pinzihuang"};
  std::string light = quality >= 0 && size_t(quality) < std::size(lights) ? lights[quality] : "";
  if (light == lightEffect_) return;
  lightEffect_ = light;

  Node& place = root_.find("light");
  place.removeChildren();
  if (!light.empty()) Effects::play(light, place);
}

void AdviserCard::showSkills(const Row& adviser, bool greyed) {
  size_t count = ConsigliereProxy::getLvDataOrBase(look_.typeId, look_.stars).cells<int>("skillID").size();
  bool hasTalent = !talentOf(adviser).empty();
  for (size_t i = 0; i < kMostSkills; ++i) {
    Sprite& icon = root_.find("skill" + std::to_string(i + 1));
    icon.setVisible(i < count || (i == count && hasTalent));
    if (!icon.isVisible()) continue;
    const bool isTalent = i == count;
    TextureManager::updateImageView(icon, isTalent
                                              ? "images/consigliere/tian_fu.png"
                                              : fmt::format("images/consigliere/skill{}.png", adviser.num("quality")));
    icon.setTint(greyed ? kGreyedTint : Color{});
  }
}

// ---- what he is good for

void AdviserFacts::show(const Row& level) {
  std::vector<std::pair<int, int>> facts;
  if (int command = level.num("command"); command > 0) facts.emplace_back(kCommandId, command);
  for (const auto& pair : level.cells<std::vector<int>>("property"))
    if (pair.size() == 2) facts.emplace_back(pair[0], pair[1]);

  constexpr size_t usualFacts = 5;  // more of them stand closer
  float pitch = getPanelRoot().height() / float(std::clamp(facts.size(), usualFacts, lines_.size()));
  for (size_t i = 0; i < lines_.size(); ++i) {
    FactLine& line = lines_[i];
    line.root.setVisible(i < facts.size());
    if (i >= facts.size()) continue;
    auto [attribute, value] = facts[i];
    bool isCommand = attribute == kCommandId;
    Row row = ConfigDataManager::find(ConfigData::ResourceConfig, attribute);
    const std::string picture =
        isCommand ? "images/littleIcon/command.png"
                  : fmt::format("images/newGui1/{}.png", GlobalConfig::SmallIconRefPath(row.num("icon")));
    const std::string amount = isCommand ? std::to_string(value) : numberText(value / 100.0) + "%";
    line.show(picture, row.text("name"), "+" + amount);
    line.root.setY(getPanelRoot().height() - pitch * (float(i) + 0.5f));
  }
}

std::vector<AdviserSkill> AdviserSkill::of(const Row& level) {
  std::vector<AdviserSkill> all;
  for (int id : level.cells<int>("skillID")) {
    Row skill = ConfigDataManager::find(ConfigData::CounsellorSkillConfig, id);
    int skillLevel = skill.num("skillLevel");
    all.push_back({std::string(skill.text("name")) + (skillLevel > 0 ? fmt::format("Lv{}", skillLevel) : ""),
                   std::string(skill.text("info"))});
  }
  return all;
}

std::vector<AdviserSkill> AdviserSkill::withTalent(int typeId, int stars) {
  auto all = of(ConsigliereProxy::getLvDataOrBase(typeId, stars));
  if (std::string talent = talentOf(ConsigliereProxy::getDataById(typeId)); !talent.empty())
    all.push_back({"天赋", talent});
  return all;
}
