#include "component/widget/heroes/ui_hero_card.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/image_paths.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/social/comment_proxy.h"
#include "platform/core/whole.h"

UIHeroCard::UIHeroCard(Node& holder) : BasicComponent(holder.addChild(load("UIHeroCard"))) {
  NodeUtils::fitIntoParent(getPanelRoot());
  onTap(commentBtn_, &UIHeroCard::onComment);
}

void UIHeroCard::updateData(const HeroCardData& data) {
  constexpr const char* lights[] = {"", "", "rgb-wj-lv", "rgb-wj-lan", "rgb-wj-zi"};  // by colour; 2 is green
  heroId_ = data.heroId;
  Row hero = HeroProxy::getHeroConfigInfo(data.heroId);
  int color = hero.num("color");

  TextureManager::updateImageView(find("frame"), ImagePaths::getHeroColorBgUrl(color));
  TextureManager::updateImageView(find("country"),
                                  fmt::format("images/heroBgIcon/TxtGuo{}.png", hero.num("countryIcon")));
  TextureManager::updateImageViewFile(find("portrait"), ImagePaths::getHeroHalfBodyUrl(data.heroId));

  setText("nameTxt", hero.text("name"));
  ComponentUtils::renderStar(find("stars"), data.starNum, hero.num("starmax"));
  const bool hasLight = !data.isDisableCCB && color > 0 && size_t(color) < std::size(lights);
  showLight(hasLight ? lights[color] : "");

  power_.setVisible(data.fightting != 0);
  if (!power_.isVisible()) return;

  setText("power/fightTxt", std::to_string(toWhole<int64_t>(data.fightting)));
  Node& glow = power_.find("glow");
  if (glow.children().empty()) Effects::play("rgb-wj-zhanli", glow);
}

// Without an effect the light is only hidden, as the next hero may have the same one.
void UIHeroCard::showLight(const std::string& effect) {
  light_.setVisible(!effect.empty());
  if (effect.empty() || effect == lightEffect_) return;
  lightEffect_ = effect;
  light_.removeChildren();
  Effects::play(effect, light_);
}

void UIHeroCard::onComment() {
  if (Row hero = HeroProxy::getHeroConfigInfo(heroId_))
    CommentProxy::toCommentModule(CommentSubject::HERO, heroId_, std::string(hero.text("name")));
}
