#include "modules/war/lord_city/lord_city_defence.h"

#include "component/screen/node_utils.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_head_img.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/battle_type.h"
#include "game/game_config.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/say.h"
#include "game/words.h"

namespace {

Row config(int cityId) { return ConfigDataManager::find(ConfigData::CityBattleConfig, cityId); }

struct Guard {  // who stands for a boss or a wall
  int icon = 0, level = 0;
  std::string name;
};

Guard guardOf(const LordCityDefender& who) {
  Row row = ConfigDataManager::find(
      who.type == LordCityDefender::BOSS ? ConfigData::CityBossConfig : ConfigData::CityWallConfig, int(who.id));
  Row monster = ConfigDataManager::find(ConfigData::MonsterGroupConfig, row.num("mongroup"));
  return {row.num("icon"), monster.num("lv"), std::string(monster.text("name"))};
}

// The text that says why the player can only watch, or 0.
int whyExcluded(int cityId) {
  return proxy<LordCityBattleProxy>().takesPart(cityId) ? 0 : 370063;  // 不在参战同盟之列，只能观战
}

}  // namespace

LordCityDefeatPanel::LordCityDefeatPanel(const PanelPlace& place) : BasicPanel(place) {
  listen(AppEvent::PROXY_LORDCITY_DEFMAP, &LordCityDefeatPanel::draw);
  listen(AppEvent::PROXY_LORDCITY_DEFTEAM, &LordCityDefeatPanel::draw);
  listen(AppEvent::PROXY_LORDCITY_PLAYERINFOMap, &LordCityDefeatPanel::showInfo);
  listen(AppEvent::PROXY_LORDCITY_INFO, &LordCityDefeatPanel::onCity);
}

void LordCityDefeatPanel::onShowHandler() {
  cityId_ = module<LordCityModule>().cityId();
  draw();
}

void LordCityDefeatPanel::onCity() {
  if (isOwn_ == proxy<LordCityProxy>().isHeldByOwnLegion(cityId_)) {
    showWall();
  } else {
    draw();
  }
}

void LordCityDefeatPanel::draw() {
  isOwn_ = proxy<LordCityProxy>().isHeldByOwnLegion(cityId_);
  setTitle(TextWords::get(isOwn_ ? 370036 : 370035));  // 防守郡城 / 进攻郡城
  find("info/teamBtn")->setVisible(isOwn_);
  fillRows(list_, proxy<LordCityBattleProxy>().getDefenderInfoMap(cityId_), &LordCityDefeatPanel::drawDefender);
  showInfo();
}

void LordCityDefeatPanel::drawDefender(Defender& row, const LordCityDefender& who) {
  bool isPlayer = who.type == LordCityDefender::PLAYER;
  Guard guard = isPlayer ? Guard{who.icon, who.level, who.name} : guardOf(who);
  UIHeadImg::on(row.head).updateData({.icon = guard.icon,
                                      .playerId = isPlayer ? Id{uint64_t(who.id)} : Id{},
                                      .kind = isPlayer ? HeadData::PLAYER : HeadData::MONSTER});

  row.name.setText(guard.name);
  row.level.setText("Lv." + std::to_string(guard.level));
  row.power.setText(StringUtils::formatNumberByK3(double(who.capacity)));
  row.fight.setVisible(!isOwn_);
  offerOn(row.fight, this, &LordCityDefeatPanel::attackOffer, who);
}

// ---- what the player has there

void LordCityDefeatPanel::showInfo() {
  const LordCityPlayerInfo* own = proxy<LordCityBattleProxy>().getPlayerInfo(cityId_);
  setText("info/scoreTxt", std::to_string(own ? own->score : 0));
  // 撤回部队 / 设置部队
  setText("info/teamBtn", TextWords::get(proxy<LordCityBattleProxy>().getIsHaveTeam(cityId_) ? 370049 : 370053));
  offerOn(find("info/teamBtn"), this, &LordCityDefeatPanel::defenceOffer);
  showWall();
  update();
}

void LordCityDefeatPanel::showWall() {
  const LordCityHost* host = proxy<LordCityProxy>().getCityHostById(cityId_);
  bool isReached = host && host->bossNowHp <= 0;
  Node& info = find("info");
  Node& wall = info.find("wallTxt");

  wall.setVisible(isReached);
  for (const char* name : {"scoreCaption", "scoreTxt"})  // above the wall, or in the middle
    info.find(name)->setY(isReached ? info.height() - wall.y() : info.height() / 2);

  if (!isReached) return;
  const int whole = ConfigDataManager::find(ConfigData::CityWallConfig, config(cityId_).num("wallID")).num("wallHp");
  const int most = host->wallNowHp > 0 ? whole : 0;  // a fallen wall reads 0/0
  setText("info/wallTxt", fmt::format("{}{}/{}", TextWords::get(370075), host->wallNowHp, most));  // 城墙耐久
}

void LordCityDefeatPanel::update() {
  int64_t rest = proxy<LordCityBattleProxy>().getRestRemainTime(isOwn_ ? Rest::DEFENCE : Rest::ATTACK, cityId_);
  int64_t price = rest * config(cityId_).num("restCost");
  find("info/rest")->setVisible(rest > 0);
  setText("info/rest/timeTxt", std::to_string(rest) + "s");
  setText("info/rest/priceTxt", std::to_string(price));
}

// ---- what he does

int LordCityDefeatPanel::whyNoPart() const {
  return proxy<LordCityProxy>().isAtWar(cityId_) ? whyExcluded(cityId_) : 370083;  // 郡城休战中，开战后才能出战
}

std::optional<Offer> LordCityDefeatPanel::attackOffer(const LordCityDefender& whom) {
  const auto& cities = proxy<LordCityProxy>();
  std::optional<Offer> offer = endOfRestOffer(Rest::ATTACK);
  if (!offer)
    offer =
        Offer{.key = {cityId_, whom.id}, .onYes = handler(this, &LordCityDefeatPanel::setTeam, std::optional(whom))};

  // The attack is the same offer with and without a rest. So a player who reads what it costs to end the rest is told
  // when it is over.
  offer->key = {cityId_, whom.id};
  offer->sayWhenFree = Words::restOver;
  offer->whyNot = whyNoPart();
  if (offer->whyNot != 0) return offer;

  if (cities.getChangeRemainTime(cityId_) > 0) offer->whyNot = 370074;       // 城池刚刚易主，换防休整后才能进攻
  if (cities.getBattleReadyRemainTime(cityId_) > 0) offer->whyNot = 370058;  // 备战期间不能进攻，请稍候
  return offer;
}

std::optional<Offer> LordCityDefeatPanel::defenceOffer() {
  std::optional<Offer> offer = endOfRestOffer(Rest::DEFENCE);
  if (!offer) offer = withdrawalOffer();
  if (!offer) {
    offer = Offer{.key = {cityId_},
                  .onYes = handler(this, &LordCityDefeatPanel::setTeam, std::optional<LordCityDefender>())};
  }
  offer->whyNot = whyNoPart();
  return offer;
}

void LordCityDefeatPanel::setTeam(const std::optional<LordCityDefender>& whom) {
  hide();
  module().show<LordCityTeamSetPanel>(cityId_, whom);
}

std::optional<Offer> LordCityDefeatPanel::withdrawalOffer() const {
  if (!proxy<LordCityBattleProxy>().getIsHaveTeam(cityId_)) return {};
  return Offer{.key = {cityId_, "withdrawal"},
               .content = TextWords::get(370054),  // 确定撤回驻防的部队吗？撤回后需要休整一段时间。
               .onYes = handler([city = cityId_] { proxy<LordCityBattleProxy>().withdrawDefenceTeam(city); })};
}

std::optional<Offer> LordCityDefeatPanel::endOfRestOffer(Rest rest) const {
  const auto& battles = proxy<LordCityBattleProxy>();
  int64_t price = battles.getRestRemainTime(rest, cityId_) * config(cityId_).num("restCost");
  if (price <= 0) return {};

  // With a team there the button says that it withdraws the team: before it takes gold, the player is always asked.
  bool canBeTurnedOff = rest == Rest::ATTACK || !battles.getIsHaveTeam(cityId_);
  return Offer{
      .key = {cityId_, int(rest)},
      .gold = price,
      .content = TextWords::get(370017, price),  // 是否花费{}元宝立即结束休整？
      .onYes = handler([rest, city = cityId_] { proxy<LordCityBattleProxy>().buyOffRest(rest, city); }),
      .gameSettingKey = canBeTurnedOff ? std::string(GameConfig::LORDCITYSPEND) : "",
  };
}

// ---- the team

LordCityTeamSetPanel::LordCityTeamSetPanel(const PanelPlace& place) : BasicPanel(place, "TeamFormPanel") {
  setTitleImg("setTeam");
  frame().setBgType(ModulePanelBgType::TEAM);
  listen(AppEvent::PROXY_LORDCITY_DEFTEAM, &LordCityTeamSetPanel::hideOnAnswer);
  listen(AppEvent::PROXY_LORDCITY_ATTACK, &LordCityTeamSetPanel::hideOnAnswer);
  listen(AppEvent::PROXY_LORDCITY_DEFMAP, &LordCityTeamSetPanel::onDefenders);
}

void LordCityTeamSetPanel::setSubject(int cityId, const std::optional<LordCityDefender>& whom) {
  cityId_ = cityId;
  whom_ = whom;
  TeamTask task{.team = TeamProxy::setCheckExample(proxy<TeamProxy>().getLordCityAttackTeam()),
                .target = std::string(config(cityId).text("name")),
                .offersMaxLoad = false};

  if (!whom) {
    task.saveText = TextWords::get(121);  // 驻防
    task.onSave = handler(this, &LordCityTeamSetPanel::onProtect);
  } else {
    task.target = whom->type == LordCityDefender::PLAYER ? whom->name : guardOf(*whom).name;
    task.lordCity = cityId;
    task.battleType = BattleType::lord_city;
    task.onFight = handler(this, &LordCityTeamSetPanel::onFight);
  }

  form_.show(task);
}

void LordCityTeamSetPanel::onDefenders() {
  const auto& battles = proxy<LordCityBattleProxy>();
  const auto& defenders = battles.getDefenderInfoMap(cityId_);
  if (!whom_ || !defenders || std::ranges::count(*defenders, *whom_) > 0) return;
  if (battles.isRequesting()) return;  // the player's own team may have beaten the defender
  say(Words::changedMeanwhile);        // somebody else has
  hide();
}

// The panel stays until the server has taken the team.
void LordCityTeamSetPanel::onProtect(const TeamSlots& team) {
  if (proxy<LordCityBattleProxy>().setDefenceTeam(cityId_, team)) proxy<TeamProxy>().setLordCityAttackTeam(team);
}

// Only offered with somebody to attack, so there is a whom_.
void LordCityTeamSetPanel::onFight(const TeamSlots& team) {
  if (proxy<LordCityBattleProxy>().attack(cityId_, *whom_, team)) proxy<TeamProxy>().setLordCityAttackTeam(team);
}

// ---- skills

LordCityBuffPanel::LordCityBuffPanel(const PanelPlace& place) : BasicPanel(place, "InspirePanel") {
  setTitle(TextWords::get(370033));  // 鼓舞士气
  listen(AppEvent::PROXY_LORDCITY_BUFFMAP, &LordCityBuffPanel::onShowHandler);
}

void LordCityBuffPanel::onShowHandler() {
  cityId_ = module<LordCityModule>().cityId();
  fillRows(find("list"), proxy<LordCityAffairsProxy>().getBuffInfoMap(cityId_), &LordCityBuffPanel::draw);
}

void LordCityBuffPanel::draw(InspireRow& row, const LordCityInspireBuff& buff) {
  Row inspire = ConfigDataManager::find(ConfigData::InspireConfig, buff.id);
  bool isHighest = buff.level >= inspire.num("maxlv");
  row.show(inspire, buff.level);
  row.levelUp.setText(TextWords::get(isHighest ? Words::topLevel : Words::raise));
  NodeUtils::setEnable(row.levelUp, !isHighest);
  offerOn(row.levelUp, this, &LordCityBuffPanel::nextLevelOffer, buff.id);
}

std::optional<Offer> LordCityBuffPanel::nextLevelOffer(int inspireId) const {
  const auto* buffs = proxy<LordCityAffairsProxy>().getBuffInfoMap(cityId_);
  const LordCityInspireBuff* buff = buffs ? lookUp(*buffs, inspireId, &LordCityInspireBuff::id) : nullptr;
  Row inspire = ConfigDataManager::find(ConfigData::InspireConfig, inspireId);
  if (!buff || buff->level >= inspire.num("maxlv")) return {};

  int price = InspireRow::priceOf(inspire, buff->level);
  return Offer{
      .key = {cityId_, inspireId},
      .level = buff->level,
      .gold = price,
      .content = TextWords::get(370011, price),  // 是否花费{}元宝提升鼓舞？
      .onYes = handler([inspireId, city = cityId_] { proxy<LordCityAffairsProxy>().buyBuff(city, inspireId); }),
      .whyNot = proxy<LordCityProxy>().isAtWar(cityId_) ? whyExcluded(cityId_) : 370077};  // 休战期间无需鼓舞
}

// ---- who may fight

LordCityPowerPanel::LordCityPowerPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(370085));  // 参战名单
  // 排名 / 同盟 / 战力 / 参战人数
  for (int i = 1; i <= 4; ++i) setText("heading" + std::to_string(i), TextWords::get(370085 + i));
  setText("tipTxt", TextWords::get(370090));  // 战力排名靠前的同盟可以参战，其余同盟可以观战
  listen(AppEvent::PROXY_LORDCITY_QUALIFY, &LordCityPowerPanel::refresh);
}

void LordCityPowerPanel::onShowHandler() {
  proxy<LordCityAffairsProxy>().askQualify();
  refresh();
}

void LordCityPowerPanel::refresh() {
  fillRows(find("list"), proxy<LordCityAffairsProxy>().getPowerInfos(), &LordCityPowerPanel::draw);
}

void LordCityPowerPanel::draw(WarRankRow& row, const LordCityPowerInfo& legion) {
  // This ranking has two figures: the first column stays empty.
  row.show({.place = legion.rank,
            .name = legion.legionName,
            .of = RankOf::LEGIONS,
            .columns = {"", StringUtils::formatNumberByK3(double(legion.capacity)),
                        fmt::format("{}/{}", legion.curNumber, legion.maxNumber)}});
}
