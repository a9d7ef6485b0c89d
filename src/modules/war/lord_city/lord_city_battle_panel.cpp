#include "modules/war/lord_city/lord_city_battle_panel.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/modules/war.h"
#include "game/proxy/war/lord_city_battle_proxy.h"
#include "game/say.h"
#include "modules/war/lord_city/lord_city_defence.h"
#include "modules/war/lord_city/lord_city_main_panel.h"
#include "platform/scene/director.h"

namespace {

Row monsterOf(const Row& guard) {
  return ConfigDataManager::find(ConfigData::MonsterGroupConfig, guard.num("mongroup"));
}

}  // namespace

LordCityBattlePanel::LordCityBattlePanel(const PanelPlace& place) : LordCityScreen(place) {
  onTap(find("city"), &LordCityBattlePanel::openDefenders, {}, {.tint = true});
  onTap(find("down/actBtn"), &LordCityBattlePanel::openDefenders);
  onTap(find("down/buffBtn"), &LordCityBattlePanel::onBuff);
  onTap(find("down/recordBtn"), &LordCityBattlePanel::onRecord);
  onTap(find("down/rankBtn"), &LordCityBattlePanel::onRank);

  listen(AppEvent::PROXY_LORDCITY_INFO, &LordCityBattlePanel::onCityInfoUpdate);
  listen(AppEvent::PROXY_LORDCITY_TEAMDIE, &LordCityBattlePanel::onDefTeamDie);
}

void LordCityBattlePanel::onShowHandler() {
  returnTo(module().getPanel<LordCityMainPanel>());
  cityId_ = module<LordCityModule>().cityId();
  shownNews_.clear();
  if (cityId_ != 0 && !proxy<LordCityProxy>().getCityHostById(cityId_)) {  // unknown, as after the link was lost
    proxy<LordCityProxy>().askCity(cityId_);
    proxy<LordCityBattleProxy>().askPlayerInfo(cityId_);
  }
  showCity(find("city"), cityId_);
  drawState();
}

void LordCityBattlePanel::onHideHandler() { newsPanel_.setVisible(false); }

// In a large war, the city changes many times a second. The screen is drawn only once a frame.
void LordCityBattlePanel::onCityInfoUpdate(int cityId) {
  if (cityId != cityId_ || isRedrawPlanned_) return;
  isRedrawPlanned_ = true;
  Director::beforeDraw(handler(this, &LordCityBattlePanel::drawState));
}

void LordCityBattlePanel::update() {
  updateSituation();
  updateNews();
}

void LordCityBattlePanel::drawState() {
  isRedrawPlanned_ = false;
  showHealth();
  updateSituation();
  updateNews();
}

// ---- what is worn down

void LordCityBattlePanel::showHealth() {
  const LordCityHost* host = proxy<LordCityProxy>().getCityHostById(cityId_);
  if (!host) return;

  Row config = ConfigDataManager::find(ConfigData::CityBattleConfig, cityId_);
  std::string_view name = config.text("name");
  int64_t health = 0, fullHealth = 0;
  if (host->bossNowHp > 0) {
    // The boss has a row for each strength, all with the same name.
    Row boss = ConfigDataManager::find(ConfigData::CityBossConfig, {{"bossID", config.num("bossID")}});
    name = monsterOf(boss).text("name");
    health = host->bossNowHp;
    fullHealth = host->bossMaxHp;
  } else if (host->wallNowHp > 0) {
    Row wall = ConfigDataManager::find(ConfigData::CityWallConfig, config.num("wallID"));
    name = monsterOf(wall).text("name");
    health = host->wallNowHp;
    fullHealth = wall.num("wallHp");
  }

  nameTxt_.setText(name);
  hpTxt_.setText(fmt::format("{}/{}", health, fullHealth));
  if (fullHealth > 0) {
    bar_.setProgress(health, fullHealth);
  } else {
    bar_.setPercent(0);  // neither the boss nor the wall is left
  }

  const auto [entry, isFirst] = shownHealth_.try_emplace(cityId_, host->bossNowHp, host->wallNowHp);
  Health& lastHealth = entry->second;
  bool isHit = !isFirst && (host->bossNowHp < lastHealth.boss || host->wallNowHp < lastHealth.wall);
  lastHealth = {host->bossNowHp, host->wallNowHp};
  if (isHit && hitEffect_.expired()) {
    Effect& effect = Effects::play("rgb-zcz-diaoxue", bar_, {.once = true});
    effect.setPosition(bar_.width() * bar_.percent() / 100, bar_.height() / 2);
    hitEffect_ = effect.weak_from_this();
  }
}

// ---- how far the war is, and on which side the player stands

LordCityBattlePanel::Phase LordCityBattlePanel::phase() const {
  const LordCityHost* host = proxy<LordCityProxy>().getCityHostById(cityId_);
  if (!host || host->isAtTruce()) return Phase::TRUCE;
  return proxy<LordCityProxy>().getBattleReadyRemainTime(cityId_) > 0 ? Phase::READY : Phase::BATTLE;
}

void LordCityBattlePanel::updateSituation() {
  const auto& cities = proxy<LordCityProxy>();
  const auto& battles = proxy<LordCityBattleProxy>();
  Phase current = phase();
  bool isOwn = cities.isHeldByOwnLegion(cityId_);

  auto showTimeLeft = [this](int text, int64_t seconds) {
    timeTxt_.setText(TextWords::get(text, TimeUtils::getStandardFormatTimeString(seconds)));
  };
  if (current == Phase::TRUCE) timeTxt_.setText(TextWords::get(370067));                        // 休战中
  if (current == Phase::READY) showTimeLeft(370059, cities.getBattleReadyRemainTime(cityId_));  // 距开战 {}
  if (current == Phase::BATTLE) showTimeLeft(370008, cities.getBattleRemainTime(cityId_));      // 距结束 {}

  // The server may have decided only now which legions take part.
  if (current != Phase::TRUCE && !watchedWars_.contains(cityId_)) {
    watchedWars_.insert(cityId_);
    proxy<LordCityBattleProxy>().askPlayerInfo(cityId_);
  }
  setText("down/actBtn", TextWords::get(isOwn ? 370036 : 370035));  // 防守郡城 / 进攻郡城

  enum Side { NONE, ATTACKS, DEFENDS, WATCHES, PREPARES };  // from 1 the numbers of the pictures Img_state_1 to _4
  // Each of these lines outweighs those before it.
  int side = isOwn ? DEFENDS : ATTACKS;
  if (current == Phase::READY) side = PREPARES;
  if (!battles.takesPart(cityId_)) side = WATCHES;
  if (current == Phase::TRUCE || !battles.getPlayerInfo(cityId_)) side = NONE;

  if (shownSide_ != side) {
    shownSide_ = side;
    sideImg_.setVisible(side != NONE);
    if (side != NONE)
      TextureManager::updateImageView(sideImg_, fmt::format("images/newOriginal/Img_state_{}.png", side));
  }

  knife_.setPlaying(current == Phase::BATTLE);
  armies_.setPlaying(current == Phase::BATTLE);

  // After the city has changed hands nobody may attack it for a while.
  bool mayAttack = side == ATTACKS && cities.getChangeRemainTime(cityId_) == 0 &&
                   battles.getRestRemainTime(LordCityBattleProxy::Rest::ATTACK, cityId_) == 0;
  bool mustDefend = isOwn && (side == DEFENDS || side == PREPARES) && !battles.getIsHaveTeam(cityId_);
  hint_.setPlaying(mayAttack || mustDefend);
  if (mayAttack || mustDefend) {
    Text& words = hint_.find("hint/txt");
    words.setText(TextWords::get(mayAttack ? 370095 : 370096));  // 进攻！ / 设防！
  }
}

// ---- who holds the city

std::string LordCityBattlePanel::newsText() const {
  const auto& cities = proxy<LordCityProxy>();
  const LordCityHost* host = cities.getCityHostById(cityId_);
  std::string name(ConfigDataManager::find(ConfigData::CityBattleConfig, cityId_).text("name"));
  if (!host) return {};

  bool isOwn = cities.isHeldByOwnLegion(cityId_);
  if (host->hostLegion.empty() || host->bossNowHp > 0) return name + TextWords::get(370044);  // 尚未攻破，…
  // 捷报！本盟已占领此城 / … 刚刚易主，正在换防
  if (cities.getChangeRemainTime(cityId_) > 0)
    return isOwn ? TextWords::get(370013) + TextWords::get(370010) : name + TextWords::get(370039);
  if (!isOwn) return host->hostLegion + TextWords::get(370043) + name;  // 据守
  if (!host->isAtTruce()) return {};
  // 恭贺 … 镇守 …，四方安定
  return TextWords::get(370040) + host->hostLegion + TextWords::get(370041) + name + TextWords::get(370042);
}

void LordCityBattlePanel::updateNews() {
  const auto& cities = proxy<LordCityProxy>();
  int64_t restLeft = cities.getChangeRemainTime(cityId_);  // after the city has changed hands
  find("news/rest")->setVisible(restLeft > 0);
  setText("news/rest/txt", TextWords::get(370014) + TimeUtils::getStandardFormatTimeString9(restLeft));  // 换防休整

  std::string news = newsText();
  if (news != shownNews_) {
    shownNews_ = news;
    newsPanel_.setVisible(!news.empty());
    newsTxt_.setText(news);
    if (!news.empty()) playAction("unroll");
    if (restLeft > 0 && cities.isHeldByOwnLegion(cityId_)) playVictoryEffect();
  }

  // At the end of a war that the player has watched, his legion cheers if it holds the city.
  if (phase() != Phase::TRUCE || !watchedWars_.contains(cityId_)) return;
  watchedWars_.erase(cityId_);
  if (cities.isHeldByOwnLegion(cityId_)) playVictoryEffect();
}

void LordCityBattlePanel::playVictoryEffect() { Effects::play("rgb-zcz-shengli", find("city/sky"), {.once = true}); }

void LordCityBattlePanel::onDefTeamDie(int cityId) {
  constexpr int times = 3;
  if (cityId == cityId_ && proxy<LordCityProxy>().isHeldByOwnLegion(cityId)) playWarningAction(&getPanelRoot(), times);
}

// ---- the ways from here

void LordCityBattlePanel::openDefenders() {
  proxy<LordCityBattleProxy>().askDefenders(cityId_);
  proxy<LordCityBattleProxy>().askPlayerInfo(cityId_);
  module().show<LordCityDefeatPanel>();  // lists the defenders
}

void LordCityBattlePanel::onBuff() {
  proxy<LordCityAffairsProxy>().askBuffs(cityId_);
  module().show<LordCityBuffPanel>();
}

void LordCityBattlePanel::onRecord() { GameUi::current().openModule(Modules::LordCityRecordModule, {cityId_}); }
void LordCityBattlePanel::onRank() { GameUi::current().openModule(Modules::LordCityRankModule, {cityId_}); }
