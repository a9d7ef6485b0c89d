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
  superPiecesBox_.onChange(handler(this, &HeroStarUpPanel::onSuperPieces));
  // What stars cost may be bought, or come by itself.
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroStarUpPanel::starUpSuccess);
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &HeroStarUpPanel::starUpSuccess);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &HeroStarUpPanel::starUpSuccess);
}

void HeroStarUpPanel::onShowHandler() { draw(); }
void HeroStarUpPanel::onHideHandler() { shownHeroDbId_ = 0; }

// The last star is celebrated before the page tells that there is no further one.
void HeroStarUpPanel::starUpSuccess() {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero || isCelebrating_) return;
  bool hasRisen = hero->heroDbId == shownHeroDbId_ && hero->heroStar > shownStar_;
  if (hasRisen) Effects::play("rgb-xing", find("light"), {.once = true});

  isCelebrating_ = hasRisen && !HeroProxy::getStarConfig(*hero, hero->heroStar + 1);
  if (isCelebrating_) {
    constexpr double celebration = 1500;  // ms
    TimerManager::addOnce(celebration, handler(this, &HeroStarUpPanel::draw));
  } else {
    draw();
  }
}

void HeroStarUpPanel::draw() {
  isCelebrating_ = false;
  const HeroInfo* found = module<HeroTrainModule>().hero();
  if (!found) return;
  const HeroInfo& hero = *found;

  Row star = HeroProxy::getStarConfig(hero, hero.heroStar);
  Row nextStar = HeroProxy::getStarConfig(hero, hero.heroStar + 1);
  bool isSame = shownHeroDbId_ == hero.heroDbId && shownStar_ == hero.heroStar;
  shownHeroDbId_ = hero.heroDbId;
  shownStar_ = hero.heroStar;

  UIHeroCard::on(find("card")).updateData({hero.heroId, hero.heroStar, HeroProxy::calculateHeroFight(hero)});
  ComponentUtils::renderStar(find("stars"), hero.heroStar, HeroProxy::getHeroConfigInfo(hero.heroId).num("starmax"));
  constexpr int digits = 2;
  HeroGains& gains = HeroGains::on(find("gains"));
  gains.show(hero, HeroProxy::getHeroStarUpAttr(hero), digits);

  topImg_.setVisible(!nextStar);
  price_.setVisible(bool(nextStar));
  if (!nextStar) return;

  // `command` is what this star adds, `firstValueShow` what all stars up to it give together.
  gains.showStar(nextStar.num("command"), nextStar.num("firstValueShow") - star.num("firstValueShow"));
  RichLabel::on(find("price/lvTxt")).setString({ComponentUtils::ownedOfNeeded(hero.heroLv, nextStar.num("lvneed"))});
  drawCosts(hero, nextStar);

  bool usesSuperPieces = isSame && superPiecesBox_.isSelected() && missingPieces_ > 0;
  superPiecesBox_.setSelected(usesSuperPieces);
  onSuperPieces(usesSuperPieces);
}

void HeroStarUpPanel::drawCosts(const HeroInfo& hero, const Row& nextStar) {
  const auto& heroes = proxy<HeroProxy>();
  auto needed = nextStar.cells<RewardItem>("itemneed");
  auto missing = costs_.show(needed);
  needsPieces_ = std::ranges::count(needed, int(GamePowerConfig::HeroFragment), &RewardItem::power) > 0;
  const RewardItem* pieces = lookUp(missing, int(GamePowerConfig::HeroFragment), &RewardItem::power);
  missingPieces_ = pieces ? int(pieces->num) : 0;

  for (size_t i = 0; i < costs_.count(); ++i) costs_.icon(i).find("star")->setVisible(false);
  size_t iconsUsed = std::min(needed.size(), costs_.count() - 1);  // the last one is for heroes that the star may cost
  for (const auto& neededHeroes : nextStar.cells<std::vector<int>>("heroneed")) {
    if (neededHeroes.size() < 4 || iconsUsed >= costs_.count()) continue;  // a damaged row, or no place is left
    const int power = neededHeroes[0], heroId = neededHeroes[1], star = neededHeroes[2], num = neededHeroes[3];
    Node& icon = costs_.icon(iconsUsed);
    ++iconsUsed;
    icon.setVisible(true);
    CostIcons::show(icon, {power, heroId, num}, heroes.getHeroNumByType(heroId, star, hero.heroDbId));
    Sprite& badge = icon.find("star");
    TextureManager::updateImageView(badge, fmt::format("images/heroTrain/0{}.png", star));
    badge.setVisible(true);
  }

  int superCount = heroes.getHeroPieceNumByID(HeroProxy::INSTEAD_HERO_PEICE_ID);
  UIIcon::on(superPieces_.find("icon"))
      .updateData({GamePowerConfig::HeroFragment, HeroProxy::INSTEAD_HERO_PEICE_ID, 1},
                  {.showNum = false, .showName = true});
  // How many super pieces it takes, of all that the player has.
  const Color color = superCount >= missingPieces_ ? ColorUtils::wordGreenColor : ColorUtils::wordRedColor;
  const RichLine count = {{std::to_string(missingPieces_), color},
                          {fmt::format("/{}", superCount), ColorUtils::wordWhiteColor}};
  RichLabel::on(superPieces_.find("numTxt")).setString({count});
}

void HeroStarUpPanel::onSuperPieces(bool isTicked) {
  if (isTicked && missingPieces_ == 0) {
    superPiecesBox_.setSelected(false);
    return say(needsPieces_ ? 290078 : 290079);  // 将魂充足，无需代替 / 本次升星不需要将魂
  }
  for (Node* part : {&superPieces_, &arrow_}) part->setVisible(isTicked);
  offerOn(find("price/starUpBtn"), this, &HeroStarUpPanel::nextStarOffer);
}

void HeroStarUpPanel::tellWherePiecesAre() const {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  std::string sources = HeroFacts::piecesFrom(hero ? hero->heroId : 0);
  GameUi::current().showSysMessage(TextWords::get(290080) + (sources.empty() ? "" : "，" + sources));  // 将魂不足
}

std::optional<Offer> HeroStarUpPanel::nextStarOffer() const {
  const HeroInfo* hero = module<HeroTrainModule>().hero();
  if (!hero) return {};
  Row nextStar = HeroProxy::getStarConfig(*hero, hero->heroStar + 1);
  // The button stays while the last star is celebrated.
  if (!nextStar) return Offer{.key = {hero->heroDbId}, .whyNot = 420010};  // 已满星

  bool usesSuperPieces = superPiecesBox_.isSelected();
  // The next star also takes other goods. With the stars in `key`, a tap that was meant for one doesn't pay the next.
  Offer offer{
      .key = {hero->heroDbId, usesSuperPieces, hero->heroStar},
      .onYes = handler([id = hero->heroDbId, usesSuperPieces] { proxy<HeroProxy>().starUp(id, usesSuperPieces); })};

  int superCount = proxy<HeroProxy>().getHeroPieceNumByID(HeroProxy::INSTEAD_HERO_PEICE_ID);
  // Other missing goods are bought with gold; for missing pieces only the super ones can stand in.
  if (missingPieces_ == 0 || (usesSuperPieces && superCount >= missingPieces_)) {
    const auto& items = nextStar.cells<RewardItem>("itemneed");
    offer = offerForMissing(offer, items, 290017);  // {}不足，是否花费{}元宝购买{}并升星？
    offer.costs.push_back({GamePowerConfig::HeroFragment, HeroProxy::INSTEAD_HERO_PEICE_ID, missingPieces_});
    return offer;
  }
  offer.onYes = handler(this, &HeroStarUpPanel::tellWherePiecesAre);
  return offer;
}
