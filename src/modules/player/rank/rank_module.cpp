#include "modules/player/rank/rank_module.h"

#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/image_paths.h"
#include "component/widget/social/ui_watch_player_info.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/function_shield_config.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

// Rankings as the server numbers them. POINTS is none of them: it stands for who holds the resource points.
enum RankType { POWER = 1, STARS = 3, HONOUR = 4, KILLS = 8, WAR_BOOKS = 12, POPULARITY = 13, POINTS = -1 };

struct Ranking {
  int type, title, valueText;
};

constexpr Ranking kRankings[] = {{POWER, 1951, 1916},       // 战力榜, 战力
                                 {STARS, 1953, 1919},       // 关卡榜, 星数
                                 {HONOUR, 1954, 1920},      // 荣誉榜, 荣誉
                                 {KILLS, 1958, 1925},       // 杀敌榜, 杀敌
                                 {POPULARITY, 1963, 1939},  // 人气榜, 人气
                                 {WAR_BOOKS, 1962, 1937}};  // 兵书榜, 兵书
constexpr int kPointsTitle = 1949;                          // 资源榜

// Every type but POINTS has one.
const Ranking& rankingOf(int type) { return *std::ranges::find(kRankings, type, &Ranking::type); }

// THIRD stands for the ranking of war books.
bool isHidden(int type) { return type == WAR_BOOKS && FunctionShieldConfig::isShield(FunctionShield::THIRD); }

std::vector<int> shownTypes() {
  std::vector<int> types;
  for (const Ranking& ranking : kRankings)
    if (!isHidden(ranking.type)) types.push_back(ranking.type);
  types.push_back(POINTS);
  return types;
}

// Knows the player by his id, since a ranking may still have his old name, or by his name, since a server may leave out
// the ids.
bool isPlayer(Id id, const std::string& name) {
  const auto& role = proxy<RoleProxy>();
  return id == role.getPlayerId() || name == role.getRoleName();
}

}  // namespace

RankPanel::RankPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("rank");
  for (int type : shownTypes()) {
    Button& tab = tabs_.add(TextWords::get(type == POINTS ? kPointsTitle : rankingOf(type).title));
    exposeToGuide("tabBtn" + std::to_string(tabs_.count()), tab);
  }
  tabs_.select(0);
  tabs_.onSelected = handler(this, &RankPanel::refresh);

  listen(AppEvent::PROXY_RANK_INFO_UPDATE, &RankPanel::refresh);
  listen(AppEvent::PROXY_RESRANK_INFO_UPDATE, &RankPanel::refresh);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &RankPanel::refresh);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &RankPanel::refresh);
}

int RankPanel::type() const { return shownTypes()[size_t(std::max(0, tabs_.selected()))]; }

void RankPanel::onShowHandler() {
  seconds_ = 0;
  proxy<RankProxy>().askForRanks();
  proxy<RankProxy>().askForResRanks();
  refresh();
}

void RankPanel::update() {
  constexpr int interval = 300;  // s; the other rankings are asked for only when the screen opens
  if (++seconds_ % interval == 0) proxy<RankProxy>().askForResRanks();
}

void RankPanel::refresh() {
  int shown = type();
  bool isPoints = shown == POINTS;
  for (const char* path : {"own", "heads", "list"}) find(path)->setVisible(!isPoints);
  for (const char* path : {"pointHeads", "points"}) find(path)->setVisible(isPoints);
  if (isPoints) return fillRows(points_, proxy<RankProxy>().getResRankInfo(), &RankPanel::drawPoint);

  setText("heads/thirdTxt", TextWords::get(shown == POPULARITY ? Words::legion : 1915));  // 等级
  setText("heads/valueTxt", TextWords::get(rankingOf(shown).valueText));
  const RankListInfo* ranks = proxy<RankProxy>().getRankList(shown);
  showOwn(ranks);

  if (module().isModuleRunAction()) return;
  if (ranks) {
    fillRows(list_, ranks->powerRankInfo, &RankPanel::drawPlayer);
  } else {
    list_.showWaiting();
  }
}

void RankPanel::showOwn(const RankListInfo* ranks) {
  const PowerRankInfo own = asNow(ranks && ranks->myRank ? *ranks->myRank : PowerRankInfo());
  int shown = type();
  bool hasOnlyLeaders = shown == POPULARITY;  // of legions
  bool isLeader = proxy<LegionProxy>().getMineJob() == LegionProxy::LEADER;

  // 盟主方可参与人气排名 / 我的排名
  captionTxt_.setText(TextWords::get(hasOnlyLeaders && !isLeader ? 560204 : 560205));
  std::string unranked = ranks ? TextWords::get(Words::notRanked) : "";
  placeTxt_.setText(own.rank > 0 ? std::to_string(own.rank) : unranked);
  placeTxt_.setColor(own.rank > 0 ? ColorUtils::wordYellowColor01 : ColorUtils::wordBadColor);

  std::string level = TextWords::get(1915) + " " + std::to_string(own.level) + "    ";  // 等级
  std::string value = TextWords::get(rankingOf(shown).valueText) + " " + valueText(own.rankValue);
  factsTxt_.setText(hasOnlyLeaders ? value : level + value);
}

// Rankings may be minutes old. Of the player himself they show what the client knows to be true now.
PowerRankInfo RankPanel::asNow(PowerRankInfo own) const {
  const auto& role = proxy<RoleProxy>();
  own.name = role.getRoleName();
  own.level = role.getRoleAttrInt(PlayerPowerDefine::POWER_level);
  if (type() == POWER) own.rankValue = role.getRoleAttrValue(PlayerPowerDefine::POWER_highestCapacity);
  if (type() == HONOUR) own.rankValue = role.getRoleAttrValue(PlayerPowerDefine::POWER_honour);
  return own;
}

std::string RankPanel::valueText(int64_t value) const {
  return type() == POWER || type() == KILLS ? StringUtils::formatNumberByK3(double(value)) : std::to_string(value);
}

void RankPanel::drawPlayer(Line& line, const PowerRankInfo& ranked) {
  const bool isOwn = isPlayer(ranked.playerId, ranked.name);
  const PowerRankInfo info = isOwn ? asNow(ranked) : ranked;
  ComponentUtils::renderPlace(line.medal, line.rank, info.rank);
  line.name.setText(info.name);
  ComponentUtils::colorByPlace(line.name, info.rank);
  line.third.setText(type() == POPULARITY ? info.legionName : std::to_string(info.level));
  line.value.setText(valueText(info.rankValue));
  line.own.setVisible(isOwn);
  onHarmlessTap(line.root, &RankPanel::onPlayer, info.playerId);
}

void RankPanel::drawPoint(PointLine& line, const WorldResRankInfo& point) {
  Row row = ConfigDataManager::find(ConfigData::ResourcePointConfig, {{"type", point.type}, {"level", point.lv}});
  TextureManager::updateImageView(line.picture, ImagePaths::getWorldResourceUrl(row ? row.num("icon") : point.type));
  line.name.setText(row ? row.text("name") : TextWords::get(Words::level, point.lv));

  size_t next = 0;
  for (Text* holder : {&line.holder1, &line.holder2, &line.holder3}) {
    bool isHeld = next < point.rankPlayerInfos.size();
    holder->setVisible(isHeld);
    if (!isHeld) continue;

    const auto& player = point.rankPlayerInfos[next++];
    const bool isOwn = isPlayer(player.playerId, player.name);
    holder->setText(isOwn ? proxy<RoleProxy>().getRoleName() : player.name);
    holder->setColor(isOwn ? ColorUtils::wordGoodColor : ColorUtils::wordYellowColor03);
    onHarmlessTap(*holder, &RankPanel::onPlayer, player.playerId);
  }
}

// Some places of a ranking have no player behind them.
void RankPanel::onPlayer(Id player) {
  if (!player.isNoPlayer()) module().getPanel<UIWatchPlayerInfo>().ask(player);
}
