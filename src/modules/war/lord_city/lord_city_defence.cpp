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

Row cityRow(int cityId) { return ConfigDataManager::find(ConfigData::CityBattleConfig, cityId); }

struct Guard {  // as the list shows a defender
  int icon = 0, level = 0;
  std::string name;
};

// The monster that stands for a boss or a wall.
Guard guardOf(const LordCityDefender& defender) {
  const bool isBoss = defender.type == LordCityDefender::BOSS;
  Row row = ConfigDataManager::find(isBoss ? ConfigData::CityBossConfig : ConfigData::CityWallConfig, int(defender.id));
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
  listen(AppEvent::PROXY_LORDCITY_INFO, &LordCityDefeatPanel::onCityUpdate);
}

void LordCityDefeatPanel::onShowHandler() {
  cityId_ = module<LordCityModule>().cityId();
  draw();
}

void LordCityDefeatPanel::onCityUpdate() {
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

void LordCityDefeatPanel::drawDefender(DefenderRow& row, const LordCityDefender& defender) {
  bool isPlayer = defender.type == LordCityDefender::PLAYER;
  Guard guard = isPlayer ? Guard{defender.icon, defender.level, defender.name} : guardOf(defender);
  UIHeadImg::on(row.head).updateData({.icon = guard.icon,
                                      .playerId = isPlayer ? Id{uint64_t(defender.id)} : Id{},
                                      .kind = isPlayer ? HeadData::PLAYER : HeadData::MONSTER});

  row.name.setText(guard.name);
  row.level.setText("Lv." + std::to_string(guard.level));
  row.power.setText(StringUtils::formatNumberByK3(double(defender.capacity)));
  row.fight.setVisible(!isOwn_);
  offerOn(row.fight, this, &LordCityDefeatPanel::attackOffer, defender);
}

// ---- what the player has there

void LordCityDefeatPanel::showInfo() {
  const LordCityPlayerInfo* own = proxy<LordCityBattleProxy>().getPlayerInfo(cityId_);
  setText("info/scoreTxt", std::to_string(own ? own->score : 0));
  const bool hasTeam = proxy<LordCityBattleProxy>().getIsHaveTeam(cityId_);
  setText("info/teamBtn", TextWords::get(hasTeam ? 370049 : 370053));  // 撤回部队 / 设置部队
  offerOn(find("info/teamBtn"), this, &LordCityDefeatPanel::defenceOffer);
  showWall();
  update();
}

void LordCityDefeatPanel::showWall() {
  const LordCityHost* host = proxy<LordCityProxy>().getCityHostById(cityId_);
  bool isWallOpen = host && host->bossNowHp <= 0;  // the boss has fallen, so the wall is attacked
  Node& info = find("info");
  Node& wall = info.find("wallTxt");

  wall.setVisible(isWallOpen);
  for (const char* name : {"scoreCaption", "scoreTxt"})  // above the wall, or in the middle
    info.find(name)->setY(isWallOpen ? info.height() - wall.y() : info.height() / 2);

  if (!isWallOpen) return;
  Row wallRow = ConfigDataManager::find(ConfigData::CityWallConfig, cityRow(cityId_).num("wallID"));
  const int most = host->wallNowHp > 0 ? wallRow.num("wallHp") : 0;  // a fallen wall reads 0/0
  setText("info/wallTxt", fmt::format("{}{}/{}", TextWords::get(370075), host->wallNowHp, most));  // 城墙耐久
}

void LordCityDefeatPanel::update() {
  int64_t rest = proxy<LordCityBattleProxy>().getRestRemainTime(isOwn_ ? Rest::DEFENCE : Rest::ATTACK, cityId_);
  int64_t price = rest * cityRow(cityId_).num("restCost");
  find("info/rest")->setVisible(rest > 0);
  setText("info/rest/timeTxt", std::to_string(rest) + "s");
  setText("info/rest/priceTxt", std::to_string(price));
}

// ---- what the player does there

int LordCityDefeatPanel::whyNoPart() const {
  return proxy<LordCityProxy>().isAtWar(cityId_) ? whyExcluded(cityId_) : 370083;  // 郡城休战中，开战后才能出战
}

std::optional<Offer> LordCityDefeatPanel::attackOffer(const LordCityDefender& target) {
  const auto& cities = proxy<LordCityProxy>();
  std::optional<Offer> offer = endRestOffer(Rest::ATTACK);
  if (!offer) {
    offer = Offer{.key = {cityId_, target.id},
                  .onYes = handler(this, &LordCityDefeatPanel::openTeamPanel, std::optional(target))};
  }

  // With and without a rest, the offer has the same key. So a player who is being asked to pay for the end of the rest
  // is told when the rest is over.
  offer->key = {cityId_, target.id};
  offer->sayWhenFree = Words::restOver;
  offer->whyNot = whyNoPart();
  if (offer->whyNot != 0) return offer;

  if (cities.getChangeRemainTime(cityId_) > 0) offer->whyNot = 370074;       // 城池刚刚易主，换防休整后才能进攻
  if (cities.getBattleReadyRemainTime(cityId_) > 0) offer->whyNot = 370058;  // 备战期间不能进攻，请稍候
  return offer;
}

std::optional<Offer> LordCityDefeatPanel::defenceOffer() {
  std::optional<Offer> offer = endRestOffer(Rest::DEFENCE);
  if (!offer) offer = withdrawTeamOffer();
  if (!offer) {
    offer = Offer{.key = {cityId_},
                  .onYes = handler(this, &LordCityDefeatPanel::openTeamPanel, std::optional<LordCityDefender>())};
  }
  offer->whyNot = whyNoPart();
  return offer;
}

void LordCityDefeatPanel::openTeamPanel(const std::optional<LordCityDefender>& target) {
  hide();
  module().show<LordCityTeamSetPanel>(cityId_, target);
}

std::optional<Offer> LordCityDefeatPanel::withdrawTeamOffer() const {
  if (!proxy<LordCityBattleProxy>().getIsHaveTeam(cityId_)) return {};
  return Offer{.key = {cityId_, "withdrawal"},
               .content = TextWords::get(370054),  // 确定撤回驻防的部队吗？撤回后需要休整一段时间。
               .onYes = handler([city = cityId_] { proxy<LordCityBattleProxy>().withdrawDefenceTeam(city); })};
}

std::optional<Offer> LordCityDefeatPanel::endRestOffer(Rest rest) const {
  const auto& battles = proxy<LordCityBattleProxy>();
  int64_t price = battles.getRestRemainTime(rest, cityId_) * cityRow(cityId_).num("restCost");
  if (price <= 0) return {};

  // If the player has a team there, the button says that it withdraws the team. So he can't turn off the question that
  // names the price.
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

void LordCityTeamSetPanel::setSubject(int cityId, const std::optional<LordCityDefender>& target) {
  cityId_ = cityId;
  target_ = target;
  TeamTask task{.team = TeamProxy::setCheckExample(proxy<TeamProxy>().getLordCityAttackTeam()),
                .target = std::string(cityRow(cityId).text("name")),
                .offersMaxLoad = false};

  if (!target) {
    task.saveText = TextWords::get(121);  // 驻防
    task.onSave = handler(this, &LordCityTeamSetPanel::sendDefenceTeam);
  } else {
    task.target = target->type == LordCityDefender::PLAYER ? target->name : guardOf(*target).name;
    task.lordCity = cityId;
    task.battleType = BattleType::lord_city;
    task.onFight = handler(this, &LordCityTeamSetPanel::sendAttackTeam);
  }

  form_.show(task);
}

void LordCityTeamSetPanel::closeIfTargetGone() {
  const auto& battles = proxy<LordCityBattleProxy>();
  const auto& defenders = battles.getDefenderInfoMap(cityId_);
  if (!target_ || !defenders || std::ranges::count(*defenders, *target_) > 0) return;
  if (battles.isRequesting()) return;  // the player's own team may have beaten the defender
  say(Words::changedMeanwhile);        // somebody else has beaten him
  hide();
}

// The panel stays until the server has taken the team.
void LordCityTeamSetPanel::sendDefenceTeam(const TeamSlots& team) {
  if (proxy<LordCityBattleProxy>().setDefenceTeam(cityId_, team)) proxy<TeamProxy>().setLordCityAttackTeam(team);
}

// The form offers an attack only if there is a target_.
void LordCityTeamSetPanel::sendAttackTeam(const TeamSlots& team) {
  if (proxy<LordCityBattleProxy>().attack(cityId_, *target_, team)) proxy<TeamProxy>().setLordCityAttackTeam(team);
}

// ---- skills

LordCityBuffPanel::LordCityBuffPanel(const PanelPlace& place) : BasicPanel(place, "InspirePanel") {
  setTitle(TextWords::get(370033));  // 鼓舞士气
  listen(AppEvent::PROXY_LORDCITY_BUFFMAP, &LordCityBuffPanel::onShowHandler);
}

void LordCityBuffPanel::onShowHandler() {
  cityId_ = module<LordCityModule>().cityId();
  fillRows(find("list"), proxy<LordCityAffairsProxy>().getBuffInfoMap(cityId_), &LordCityBuffPanel::drawBuff);
}

void LordCityBuffPanel::drawBuff(InspireRow& row, const LordCityInspireBuff& buff) {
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
  fillRows(find("list"), proxy<LordCityAffairsProxy>().getPowerInfos(), &LordCityPowerPanel::drawLegion);
}

void LordCityPowerPanel::drawLegion(WarRankRow& row, const LordCityPowerInfo& legion) {
  row.show({.place = legion.rank,
            .name = legion.legionName,
            .of = RankOf::LEGIONS,
            .columns = {"", StringUtils::formatNumberByK3(double(legion.capacity)),
                        fmt::format("{}/{}", legion.curNumber, legion.maxNumber)}});
}
