#include "component/widget/army/report_team.h"

#include "component/screen/texture_manager.h"
#include "component/widget/army/soldier_slot.h"
#include "component/widget/army/ui_war_book_fight.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/proxy/army/team.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

void ReportTeam::showFacts(Node& facts, const ReportLeader& leader) {
  auto write = [&facts](std::string_view path, const std::string& text) {
    Text& place = facts.find(path);
    place.setText(text);
  };
  write("name", leader.name);
  write("legionTxt", leader.legion.empty() ? "" : "[" + leader.legion + "]");
  write("powerTxt",
        leader.power > 0 ? StringUtils::formatNumberByK3(double(leader.power)) : TextWords::get(Words::none));
  facts.find("imgFirst")->setVisible(leader.struckFirst);
}

void ReportTeam::show(const ReportArmy& army, Count count) {
  Node& book = root_.find("panelWarBook");
  book.setVisible(army.warBook.has_value());
  if (const auto& warBook = army.warBook) {
    UIWarBookFight::on(book).updateUI(
        {.warBookFightId = warBook->warBookFightId, .skillLevel = {warBook->skillLevel1, warBook->skillLevel2}});
  }

  bool isNobody = std::ranges::all_of(army.posts, [](const ReportPost& p) { return p.allNum == 0; });
  root_.find("nobody")->setVisible(isNobody);
  posts_.setVisible(!isNobody);

  for (int post = 1; post <= Team::POSTS; ++post) {
    const ReportPost* found = lookUp(army.posts, post, &ReportPost::post);
    showPost(found ? *found : ReportPost{.post = post}, count);
  }

  Node& place = root_.find("posImg7");  // after the six posts
  AdviserSlot::on(place).showAdviser(army.adviser.typeid_, army.adviser.level);
}

void ReportTeam::scaleMen(float foot) {
  constexpr float head = 116;  // where the adviser and the war book are
  float room = root_.height() - head - foot;
  float scale = std::min(room / posts_.height(), root_.width() / posts_.width());
  posts_.setScale(scale);
  posts_.setY(foot + (room - posts_.height() * scale) / 2);
  root_.find("nobody")->setY(foot + room / 2);
}

void ReportTeam::showPost(const ReportPost& post, Count count) {
  constexpr int firstMonster = 1000;
  Node& place = posts_.find("posImg" + std::to_string(post.post));

  bool isEmpty = post.allNum == 0;
  place.find("showEmpty")->setVisible(isEmpty);
  TextureManager::updateImageView(place.find("showEmpty"), "images/fontsIcon/" + std::to_string(post.post) + ".png");
  place.find("icon")->setVisible(!isEmpty);
  place.find("hero")->setVisible(!isEmpty && post.heroTypeId != 0);
  if (isEmpty) return;

  // A monster looks like the soldiers whose kind is its model.
  int kind = post.typeId < firstMonster ? post.typeId
                                        : ConfigDataManager::find(ConfigData::MonsterConfig, post.typeId).num("model");
  constexpr float room = 74, largestFont = 14;  // in the icon
  std::string lost = "-" + std::to_string(post.lostNum);
  std::string all = "/" + std::to_string(post.allNum);
  const float width = Text::measure(lost + all, largestFont).width;
  int size = int(std::min(largestFont, largestFont * room / width));
  RichLine losses{{lost, size, ColorUtils::wordColorDark04}, {all, size, ColorUtils::wordWhiteColor}};
  UIIcon::on(place.find("icon"))
      .updateData({GamePowerConfig::Soldier, kind, post.allNum},
                  {.num = count == Count::LOSSES ? losses : RichLine(), .isTouchable = false});

  auto [name, color] = proxy<HeroProxy>().getHeroName(post.heroTypeId);
  Text& hero = place.find("hero/nameTxt");
  hero.setText(name);
  hero.setColor(color);
}
