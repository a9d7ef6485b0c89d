#include "component/widget/adviser_card.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/number_text.h"
#include "game/text_words.h"
#include "platform/scene/layout.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

namespace {

constexpr int mostSkills = 5;
constexpr int command = 106;  // the one attribute that is no percentage
constexpr const char* shadow = "images/consigliere/adviser_dufout.png";
constexpr Color dark{110, 110, 110};

std::string talentOf(const Row& adviser) {
  std::string_view talent = adviser.text("addInfo", "");
  return talent == " " ? "" : std::string(talent);
}
std::vector<int> skillsOf(const Row& adviser) {
  return adviser.text("skillID", "").empty() ? std::vector<int>() : adviser.cells<int>("skillID");
}

}  // namespace

AdviserCard::AdviserCard(Node& holder) : root_(holder.addChild(Layout::make("adviserCard"))) {
  Size room = holder.size();
  root_.setPosition(room.width / 2, room.height / 2);
  if (room.width > 0 && room.height > 0)
    root_.setScale(std::min(room.width / root_.width(), room.height / root_.height()));
}

void AdviserCard::show(const AdviserCardLook& look) {
  if (drawn_ && look == look_) return;
  drawn_ = true, look_ = look;
  Row adviser = look.typeId > 0 ? ConfigDataManager::find(ConfigData::CounsellorConfig, look.typeId) : Row();
  int quality = adviser.num("quality");
  Color colour = adviser ? ColorUtils::getColorByQuality(quality) : ColorUtils::wordGrayColor;
  bool hasStars = adviser && look.stars > 0;

  root_.find("ground")->setVisible(adviser && look.showGround);
  showFigure(adviser, look);
  Sprite& plate = root_.find("plate");
  plate.setVisible(bool(adviser));
  if (adviser) TextureManager::updateImageView(plate, fmt::format("images/newGui1/adviser_bg1{}.png", quality));
  plate.setTint(look.greyed ? dark : Color{});
  root_.find("stars")->setVisible(hasStars);
  static_cast<Text&>(root_.find("stars/num")).setText(std::to_string(look.stars));
  Text &name = root_.find("nameTxt"), &info = root_.find("infoTxt");
  name.setText(adviser ? std::string(adviser.text("name")) : TextWords::get(390));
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
  Sprite &body = root_.find("body"), &head = root_.find("head");
  int headIcon = look.isKnown ? adviser.num("headIcon", 0) : 0;
  bool isSeen = adviser && look.isKnown;
  TextureManager::updateImageView(
      body, isSeen ? fmt::format("images/consigliereImg/body{}.png", adviser.num("bodyImg", look.typeId)) : shadow, shadow);
  head.setVisible(headIcon > 0);
  if (headIcon > 0) TextureManager::updateImageView(head, fmt::format("images/consigliereImg/head{}.png", headIcon));
  for (Sprite* part : {&body, &head}) part->setTint(look.greyed ? dark : Color{});
}

// The title of a post stands on a plate; the first one's picture has its own.
void AdviserCard::showTitle(const std::string& picture) {
  Sprite& title = root_.find("title");
  title.setVisible(!picture.empty());
  root_.find("titleBg")->setVisible(picture.find("/tit2_") != picture.npos && !picture.ends_with("/tit2_1.png"));
  if (!picture.empty()) TextureManager::updateImageView(title, picture);
}

void AdviserCard::showLight(int quality) {
  constexpr const char* lights[] = {"",
                                    "",
                                    "rgb-jsf-pinzilv",
                                    "rgb-jsf-pinzilan",
                                    "rgb-jsf-pinzizi",
                                    "rgb-jsf-pinzihuang"};
  std::string light = quality >= 0 && size_t(quality) < std::size(lights) ? lights[quality] : "";
  if (std::exchange(effect_, light) == light) return;
  Node& place = root_.find("light");
  place.removeChildren();
  if (!light.empty()) Effects::play(light, place);
}

void AdviserCard::showSkills(const Row& adviser, bool greyed) {
  size_t count = skillsOf(adviser).size();
  bool hasTalent = !talentOf(adviser).empty();
  for (size_t i = 0; i < mostSkills; ++i) {
    Sprite& icon = root_.find("skill" + std::to_string(i + 1));
    icon.setVisible(i < count || (i == count && hasTalent));
    if (!icon.isVisible()) continue;
    TextureManager::updateImageView(icon, i < count ? fmt::format("images/consigliere/skill{}.png", adviser.num("quality"))
                                                    : "images/consigliere/tian_fu.png");
    icon.setTint(greyed ? dark : Color{});
  }
}

// texts --------------------------------------------------------------------------------------------------------

RichLabelLines AdviserTexts::attributes(const Row& row) {
  RichLabelLines lines;
  auto add = [&](int attribute, int value) {
    Row named = ConfigDataManager::find(ConfigData::ResourceConfig, attribute);
    std::string text = attribute == command ? std::to_string(value) : numberText(value / 100.0) + "%";
    lines.push_back({{std::string(named.text("name")) + ": ", 20}, {"+" + text, 20, ColorUtils::wordGreenColor}});
  };
  if (row.num("command") > 0) add(command, row.num("command"));
  for (const auto& pair : row.cells<std::vector<int>>("property"))
    if (pair.size() == 2) add(pair[0], pair[1]);
  return lines;
}

std::vector<AdviserTexts::Skill> AdviserTexts::skills(const Row& adviser) {
  std::vector<Skill> all;
  for (int id : skillsOf(adviser)) {
    Row skill = ConfigDataManager::find(ConfigData::CounsellorSkillConfig, id);
    int level = skill.num("skillLevel");
    all.push_back({std::string(skill.text("name")) + (level > 0 ? fmt::format("Lv{}", level) : ""),
                   std::string(skill.text("info"))});
  }
  if (std::string talent = talentOf(adviser); !talent.empty()) all.push_back({"天赋", talent});
  return all;
}
