#include "modules/heroes/hero_train/hero_star_up_panel.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/heroes/hero_facts.h"
#include "component/widget/heroes/ui_hero_card.h"
#include "component/widget/offer_button.h"
#include "component/widget/player/buying_missing.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/timer_manager.h"
#include "game/game_ui.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "modules/heroes/hero_train/hero_gains.h"
#include "modules/heroes/hero_train/hero_train_module.h"

HeroStarUpPanel::HeroStarUpPanel(const PanelPlace& place) : BasicPanel(place) {
  setText("price/insteadTxt", TextWords::get(290081));  // 用升星魂代替
  insteadBox_.onChange(handler(this, &HeroStarUpPanel::onInstead));
  // What stars cost may be bought, or come by itself.
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroStarUpPanel::starUpSuccess);
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &HeroStarUpPanel::starUpSuccess);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &HeroStarUpPanel::starUpSuccess);
}

void HeroStarUpPanel::onShowHandler() { draw(); }
void HeroStarUpPanel::onHideHandler() { shownHero_ = 0; }

// The last star is celebrated before the page tells that there is no further one.
void HeroStarUpPanel::starUpSuccess() {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero || celebrates_) return;
  bool hasRisen = hero->heroDbId == shownHero_ && hero->heroStar > shownStar_;
  if (hasRisen) Effects::play("rgb-xing", find("light"), {.once = true});

  celebrates_ = hasRisen && !HeroProxy::getStarConfig(*hero, hero->heroStar + 1);
  if (celebrates_) {
    constexpr double celebration = 1500;  // ms
    TimerManager::addOnce(celebration, handler(this, &HeroStarUpPanel::draw));
  } else {
    draw();
  }
}

void HeroStarUpPanel::draw() {
  celebrates_ = false;
  const HeroInfo* found = module<HeroTrainModule>().hero();
  if (!found) return;
  const HeroInfo& hero = *found;

  Row now = HeroProxy::getStarConfig(hero, hero.heroStar);
  Row next = HeroProxy::getStarConfig(hero, hero.heroStar + 1);
  bool isSame = shownHero_ == hero.heroDbId && shownStar_ == hero.heroStar;
  shownHero_ = hero.heroDbId;
  shownStar_ = hero.heroStar;

  UIHeroCard::on(find("card")).updateData({hero.heroId, hero.heroStar, HeroProxy::calculateHeroFight(hero)});
  ComponentUtils::renderStar(find("stars"), hero.heroStar, HeroProxy::getHeroConfigInfo(hero.heroId).num("starmax"));
  constexpr int digits = 2;
  HeroGains& gains = HeroGains::on(find("gains"));
  gains.show(hero, HeroProxy::getHeroStarUpAttr(hero), digits);

  topImg_.setVisible(!next);
  price_.setVisible(bool(next));
  if (!next) return;

  // `command` is what this star adds, `firstValueShow` what all stars up to it give together.
  gains.showStar(next.num("command"), next.num("firstValueShow") - now.num("firstValueShow"));
  RichLabel::on(find("price/lvTxt")).setString({ComponentUtils::ownedOfNeeded(hero.heroLv, next.num("lvneed"))});
  drawCosts(hero, next);

  bool isInstead = isSame && insteadBox_.isSelected() && missingPieces_ > 0;
  insteadBox_.setSelected(isInstead);
  onInstead(isInstead);
}

void HeroStarUpPanel::drawCosts(const HeroInfo& hero, const Row& next) {
  const auto& heroes = proxy<HeroProxy>();
  auto needed = next.cells<RewardItem>("itemneed");
  auto missing = costs_.show(needed);
  needsPieces_ = std::ranges::count(needed, int(GamePowerConfig::HeroFragment), &RewardItem::power) > 0;
  auto pieces = std::ranges::find(missing, int(GamePowerConfig::HeroFragment), &RewardItem::power);
  missingPieces_ = pieces == missing.end() ? 0 : int(pieces->num);

  for (size_t i = 0; i < costs_.count(); ++i) costs_.icon(i).find("star")->setVisible(false);
  size_t used = std::min(needed.size(), costs_.count() - 1);  // a place is left for heroes that the star may take
  for (const auto& other : next.cells<std::vector<int>>("heroneed")) {
    if (other.size() < 4 || used >= costs_.count()) continue;  // a damaged row, or no place is left
    const int power = other[0], heroId = other[1], star = other[2], num = other[3];
    Node& icon = costs_.icon(used);
    ++used;
    icon.setVisible(true);
    CostIcons::show(icon, {power, heroId, num}, heroes.getHeroNumByType(heroId, star, hero.heroDbId));
    Sprite& badge = icon.find("star");
    TextureManager::updateImageView(badge, fmt::format("images/heroTrain/0{}.png", star));
    badge.setVisible(true);
  }

  int super = heroes.getHeroPieceNumByID(HeroProxy::INSTEAD_HERO_PEICE_ID);
  UIIcon::on(instead_.find("icon"))
      .updateData({GamePowerConfig::HeroFragment, HeroProxy::INSTEAD_HERO_PEICE_ID, 1},
                  {.showNum = false, .showName = true});
  // How many pieces go, of all that the player has.
  Color enough = super >= missingPieces_ ? ColorUtils::wordGreenColor : ColorUtils::wordRedColor;
  RichLabel::on(instead_.find("numTxt"))
      .setString({{{std::to_string(missingPieces_), enough}, {fmt::format("/{}", super), ColorUtils::wordWhiteColor}}});
}

void HeroStarUpPanel::onInstead(bool isTicked) {
  if (isTicked && missingPieces_ == 0) {
    insteadBox_.setSelected(false);
    return say(needsPieces_ ? 290078 : 290079);  // 将魂充足，无需代替 / 本次升星不需要将魂
  }
  for (Node* part : {&instead_, &arrow_}) part->setVisible(isTicked);
  offerOn(find("price/starUpBtn"), this, &HeroStarUpPanel::nextStarOffer);
}

void HeroStarUpPanel::tellWherePiecesAre() const {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  std::string ways = HeroFacts::piecesFrom(hero ? hero->heroId : 0);
  GameUi::current().showSysMessage(TextWords::get(290080) + (ways.empty() ? "" : "，" + ways));  // 将魂不足
}

std::optional<Offer> HeroStarUpPanel::nextStarOffer() const {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero) return {};
  Row next = HeroProxy::getStarConfig(*hero, hero->heroStar + 1);
  // The button stays while the last star is celebrated.
  if (!next) return Offer{.key = {hero->heroDbId}, .whyNot = 420010};  // 已满星

  bool isInstead = insteadBox_.isSelected();
  // The next star also takes other goods. With the stars in `key`, a tap that was meant for one doesn't pay the next.
  Offer offer{.key = {hero->heroDbId, isInstead, hero->heroStar},
              .onYes = handler([id = hero->heroDbId, isInstead] { proxy<HeroProxy>().starUp(id, isInstead); })};

  int super = proxy<HeroProxy>().getHeroPieceNumByID(HeroProxy::INSTEAD_HERO_PEICE_ID);
  // Other missing goods are bought with gold; for missing pieces only the super ones can stand in.
  if (missingPieces_ == 0 || (isInstead && super >= missingPieces_)) {
    offer = offerForMissing(offer, next.cells<RewardItem>("itemneed"), 290017);  // {}不足，是否花费{}元宝购买{}并升星？
    offer.costs.push_back({GamePowerConfig::HeroFragment, HeroProxy::INSTEAD_HERO_PEICE_ID, missingPieces_});
    return offer;
  }
  offer.onYes = handler(this, &HeroStarUpPanel::tellWherePiecesAre);
  return offer;
}
