#include "modules/war/lord_city/lord_city_battle_panel.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/social/chat_preview.h"
#include "component/widget/social/ui_chat_barrage.h"
#include "component/widget/world/ui_lord_city.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/modules/social.h"
#include "game/modules/war.h"
#include "game/proxy/war/lord_city_battle_proxy.h"
#include "game/say.h"
#include "game/words.h"
#include "modules/war/lord_city/lord_city_defence.h"
#include "modules/war/lord_city/lord_city_main_panel.h"
#include "platform/scene/director.h"

namespace {

Row monsterOf(const Row& guard) {
  return ConfigDataManager::find(ConfigData::MonsterGroupConfig, guard.num("mongroup"));
}

}  // namespace

LordCityBattlePanel::LordCityBattlePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(Words::lordCityWar));
  frame().setBgType(ModulePanelBgType::LORDCITY);
  frame().setHtmlStr("html/help_cityFight.html");
  ChatPreview::on(find("chat/chatTxt"));
  UIChatBarrage::on(find("barrage"));

  onHarmlessTap(find("chat"), &LordCityBattlePanel::onChat);
  onHarmlessTap(find("city"), &LordCityBattlePanel::onAct, {}, {.tint = true});
  onHarmlessTap(find("down/actBtn"), &LordCityBattlePanel::onAct);
  onHarmlessTap(find("down/buffBtn"), &LordCityBattlePanel::onBuff);
  onHarmlessTap(find("down/recordBtn"), &LordCityBattlePanel::onRecord);
  onHarmlessTap(find("down/rankBtn"), &LordCityBattlePanel::onRank);

  listen(AppEvent::PROXY_LORDCITY_INFO, &LordCityBattlePanel::onCityInfoUpdate);
  listen(AppEvent::PROXY_LORDCITY_TEAMDIE, &LordCityBattlePanel::onDefTeamDie);
}

void LordCityBattlePanel::onShowHandler() {
  returnTo(module().getPanel<LordCityMainPanel>());
  cityId_ = module<LordCityModule>().cityId();
  news_.clear();
  if (cityId_ != 0 && !proxy<LordCityProxy>().getCityHostById(cityId_)) {  // unknown, as after the link was lost
    proxy<LordCityProxy>().askCity(cityId_);
    proxy<LordCityBattleProxy>().askPlayerInfo(cityId_);
  }
  drawCity();
  draw();
}

void LordCityBattlePanel::onHideHandler() { newsPanel_.setVisible(false); }

// In a large war there is news many times a second: the screen is drawn once a frame.
void LordCityBattlePanel::onCityInfoUpdate(int cityId) {
  if (cityId != cityId_ || std::exchange(isStale_, true)) return;
  Director::beforeDraw(handler(this, &LordCityBattlePanel::draw));
}

void LordCityBattlePanel::update() {
  showTime();
  showNews();
}

void LordCityBattlePanel::drawCity() {
  Row config = ConfigDataManager::find(ConfigData::CityBattleConfig, cityId_);
  if (!config || drawnCityId_ == cityId_) return;
  drawnCityId_ = cityId_;
  showLordCity(cityImg_, config);
  TextureManager::updateImageView(nameImg_, fmt::format("images/lordCity/Txt_name{}.png", cityId_));
  TextureManager::updateImageView(numImg_, fmt::format("images/lordCity/Txt_num{}.png", cityId_));
}

void LordCityBattlePanel::draw() {
  isStale_ = false;
  showHealth();
  showTime();
  showNews();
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
    name =
        monsterOf(ConfigDataManager::find(ConfigData::CityBossConfig, {{"bossID", config.num("bossID")}})).text("name");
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
    bar_.setPercent(0);  // nothing of its guards is left
  }

  auto [before, isNew] = shownHealth_.try_emplace(cityId_, host->bossNowHp, host->wallNowHp);
  bool isHit = !isNew && (host->bossNowHp < before->second.boss || host->wallNowHp < before->second.wall);
  before->second = {host->bossNowHp, host->wallNowHp};
  if (isHit && blow_.expired()) {
    Effect& blow = Effects::play("rgb-zcz-diaoxue", bar_, {.once = true});
    blow.setPosition(bar_.width() * bar_.percent() / 100, bar_.height() / 2);
    blow_ = blow.weak_from_this();
  }
}

// ---- how far it is, and on which side the player stands

LordCityBattlePanel::Phase LordCityBattlePanel::phase() const {
  const LordCityHost* host = proxy<LordCityProxy>().getCityHostById(cityId_);
  if (!host || host->isAtTruce()) return Phase::TRUCE;
  return proxy<LordCityProxy>().getBattleReadyRemainTime(cityId_) > 0 ? Phase::READY : Phase::BATTLE;
}

void LordCityBattlePanel::showTime() {
  const auto& cities = proxy<LordCityProxy>();
  const auto& battles = proxy<LordCityBattleProxy>();
  Phase now = phase();
  bool isOwn = cities.isHeldByOwnLegion(cityId_);

  auto showLeft = [this](int text, int64_t seconds) {
    timeTxt_.setText(TextWords::get(text, TimeUtils::getStandardFormatTimeString(seconds)));
  };
  if (now == Phase::TRUCE) timeTxt_.setText(TextWords::get(370067));                    // 休战中
  if (now == Phase::READY) showLeft(370059, cities.getBattleReadyRemainTime(cityId_));  // 距开战 {}
  if (now == Phase::BATTLE) showLeft(370008, cities.getBattleRemainTime(cityId_));      // 距结束 {}

  // Who takes part may be known only now.
  if (now != Phase::TRUCE && watchedWars_.insert(cityId_).second) proxy<LordCityBattleProxy>().askPlayerInfo(cityId_);
  setText("down/actBtn", TextWords::get(isOwn ? 370036 : 370035));  // 防守郡城 / 进攻郡城

  enum Side { NONE, ATTACKS, DEFENDS, WATCHES, PREPARES };
  int side = isOwn ? DEFENDS : ATTACKS;
  if (now == Phase::READY) side = PREPARES;
  if (!battles.takesPart(cityId_)) side = WATCHES;
  if (now == Phase::TRUCE || !battles.getPlayerInfo(cityId_)) side = NONE;

  if (shownSide_ != side) {
    shownSide_ = side;
    sideImg_.setVisible(side != NONE);
    if (side != NONE)
      TextureManager::updateImageView(sideImg_, fmt::format("images/newOriginal/Img_state_{}.png", side));
  }

  knife_.setPlaying(now == Phase::BATTLE);
  armies_.setPlaying(now == Phase::BATTLE);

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

// ---- who holds it

std::string LordCityBattlePanel::news() const {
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

void LordCityBattlePanel::showNews() {
  const auto& cities = proxy<LordCityProxy>();
  int64_t rest = cities.getChangeRemainTime(cityId_);
  find("news/rest")->setVisible(rest > 0);
  setText("news/rest/txt", TextWords::get(370014) + TimeUtils::getStandardFormatTimeString9(rest));  // 换防休整

  std::string now = news();
  if (now != news_) {
    news_ = now;
    newsPanel_.setVisible(!now.empty());
    newsTxt_.setText(now);
    if (!now.empty()) playAction("unroll");
    if (rest > 0 && cities.isHeldByOwnLegion(cityId_)) cheer();
  }

  if (phase() != Phase::TRUCE || !watchedWars_.contains(cityId_)) return;
  watchedWars_.erase(cityId_);
  if (cities.isHeldByOwnLegion(cityId_)) cheer();
}

void LordCityBattlePanel::cheer() { Effects::play("rgb-zcz-shengli", find("city/sky"), {.once = true}); }

void LordCityBattlePanel::onDefTeamDie(int cityId) {
  constexpr int times = 3;
  if (cityId == cityId_ && proxy<LordCityProxy>().isHeldByOwnLegion(cityId)) playWarningAction(&getPanelRoot(), times);
}

// ---- the ways from here

void LordCityBattlePanel::onAct() {
  proxy<LordCityBattleProxy>().askDefenders(cityId_);
  proxy<LordCityBattleProxy>().askPlayerInfo(cityId_);
  module().show<LordCityDefeatPanel>();  // the defenders
}

void LordCityBattlePanel::onBuff() {
  proxy<LordCityAffairsProxy>().askBuffs(cityId_);
  module().show<LordCityBuffPanel>();
}

void LordCityBattlePanel::onRecord() { GameUi::current().openModule(Modules::LordCityRecordModule, {cityId_}); }
void LordCityBattlePanel::onRank() { GameUi::current().openModule(Modules::LordCityRankModule, {cityId_}); }
void LordCityBattlePanel::onChat() { GameUi::current().openModule(Modules::ChatModule); }
