#include "component/widget/heroes/ui_hero_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/texture_manager.h"
#include "component/widget/heroes/ui_hero_info_panel.h"
#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/game_config.h"
#include "game/modules/heroes.h"
#include "game/say.h"
#include "game/text_words.h"

UIHeroPanel::UIHeroPanel(BasicPanel& owner, Node& place, bool canResolve)
    : BasicComponent(place), owner_(owner), canResolve_(canResolve) {
  onTap(downPanel_.find("heroNumBtn"), &UIHeroPanel::onHeroNum);
  owner.listen(AppEvent::PROXY_HERO_UPDATE_INFO, handler(this, &UIHeroPanel::onHeroUpdate));
}

void UIHeroPanel::onHeroUpdate() {
  if (getPanelRoot().isVisible()) updateView(mode_, position_);
}

void UIHeroPanel::updateView(Mode mode, int position) {
  // If the list is opened now, answers to earlier requests don't close it (isOwnAnswer).
  if (!getPanelRoot().isVisible() || position != position_) openedAt_ = Clock::seconds();

  mode_ = mode;
  position_ = position;
  getPanelRoot().setVisible(true);

  bool trains = mode == Mode::Train;
  float bottom = trains ? downPanel_.height() + 12 : 0;
  downPanel_.setVisible(trains);
  list_.setPosition(list_.x(), bottom);
  list_.setSize(list_.width(), getPanelRoot().height() - bottom);

  setText("downPanel/numTxt", fmt::format("{}/{}", proxy<HeroProxy>().getAllHeroNum(), GameConfig::heroMaxNum));
  std::vector<HeroInfo> all = heroes();
  fillRows(list_, all, &UIHeroPanel::drawRow);
}

// The lineup first, then the best; experience cards come last, the cheapest of them first.
std::vector<HeroInfo> UIHeroPanel::heroes() const {
  enum Group { LINEUP, IN_HALL, CARDS };
  struct Entry {
    std::array<int, 4> order;  // the group comes first
    const HeroInfo* hero;
  };
  std::vector<Entry> entries;
  for (const auto& [id, hero] : proxy<HeroProxy>().getAllHeroData()) {
    int color = HeroProxy::getHeroConfigInfo(hero.heroId).num("color");
    if (HeroProxy::isExpCar(hero)) {
      if (mode_ == Mode::Train) entries.push_back({{CARDS, color, 0, hero.heroId}, &hero});
    } else if (hero.heroPosition > 0) {
      entries.push_back({{LINEUP, hero.heroPosition, 0, 0}, &hero});
    } else {
      entries.push_back({{IN_HALL, -color, -hero.heroLv, hero.heroId}, &hero});
    }
  }

  std::ranges::stable_sort(entries, {}, &Entry::order);
  std::vector<HeroInfo> all;
  all.reserve(entries.size());
  for (const Entry& entry : entries) all.push_back(*entry.hero);
  return all;
}

void UIHeroPanel::drawRow(HeroRow& row, const HeroInfo& hero, int index) {
  // The list uses the row again at another place. Another row may bear its old name by now.
  if (!row.guideName.empty() && owner_.exposed(row.guideName) == &row.train) owner_.hideFromGuide(row.guideName);
  row.guideName = "trainBtn" + std::to_string(index + 1);
  owner_.exposeToGuide(row.guideName, row.train);

  bool isCard = HeroProxy::isExpCar(hero);
  row.head.show(hero);
  for (Node* part : std::initializer_list<Node*>{&row.head.level, &row.head.stars, &row.traits, &row.state, &row.train})
    part->setVisible(!isCard);

  row.num.setVisible(isCard);
  row.info.setVisible(isCard);
  if (isCard) {
    drawCard(row, hero);
  } else {
    drawHero(row, hero);
  }

  onTap(row.root, &UIHeroPanel::onHero, hero);
}

void UIHeroPanel::drawCard(HeroRow& row, const HeroInfo& card) {
  row.num.setText("×" + std::to_string(card.num));
  RichLabel::on(row.info).setString(
      ConfigDataManager::find(ConfigData::HeroShowConfig, card.heroId).cells<RichLine>("getinfo"));
}

void UIHeroPanel::drawHero(HeroRow& row, const HeroInfo& hero) {
  Row kind = HeroProxy::getHeroConfigInfo(hero.heroId);
  constexpr const char* traits[][3] = {
      {"leadTxt", "统御", "lead"}, {"braveTxt", "武勇", "brave"}, {"staTxt", "智谋", "sta"}};
  for (auto [widget, name, column] : traits) {
    Text& trait = row.traits.find(widget);
    trait.setText(name + std::to_string(kind.num(column)));
  }

  bool isPlaced = hero.heroPosition > 0;
  TextureManager::updateImageView(row.state, isPlaced ? fmt::format("images/component/hero_{}.png", hero.heroPosition)
                                                      : "images/component/notBattle.png");

  if (mode_ == Mode::Train) {
    row.train.setText(TextWords::get(290003));  // 培养
    return onTap(row.train, &UIHeroPanel::onTrain, hero.heroDbId);
  }

  row.train.setText(TextWords::get(isPlaced ? 290005 : 290004));  // 下阵 / 上阵
  Text& title = row.train.title();
  title.setColor(isPlaced ? ColorUtils::wordColorDark04 : title.ownColor());
  onGuardedTap(row.train, &UIHeroPanel::onPlace, HeroPlace{hero.heroDbId, isPlaced ? 0 : position_});
}

void UIHeroPanel::onHero(const HeroInfo& hero) {
  if (HeroProxy::isExpCar(hero)) return onExpCard(hero);
  owner_.module().show<UIHeroInfoPanel>(HeroInfoOpen{.hero = hero, .canShare = true, .canResolve = canResolve_});
}

void UIHeroPanel::onTrain(int64_t heroDbId) { GameUi::current().openModule(Modules::HeroTrainModule, {heroDbId}); }

void UIHeroPanel::onPlace(const HeroPlace& place) {
  auto& heroes = proxy<HeroProxy>();
  // Heroes in the lineup take no room in the hall. One who leaves it does.
  // 将军府已满，武将无法下阵
  if (place.position == 0 && heroes.getAllHeroNum() >= GameConfig::heroMaxNum) return say(290064);
  heroes.setHeroPosition(place);
}

// The button opens the lineup, which may lie beneath this screen already.
void UIHeroPanel::onHeroNum() {
  if (GameUi::current().isModuleShow(Modules::HeroModule)) return owner_.module().hideSelf();
  GameUi::current().openModule(Modules::HeroModule);
}
