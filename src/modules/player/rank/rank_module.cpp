#include "modules/player/rank/rank_module.h"

#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/image_paths.h"
#include "component/widget/social/ui_watch_player_info.h"
#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "game/function_shield_config.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "game/world_layout.h"

namespace {

// Rankings as the server numbers them. POINTS is none of them: it stands for who holds the resource points.
enum RankType { POWER = 1, STARS = 3, HONOUR = 4, KILLS = 8, WAR_BOOKS = 12, POPULARITY = 13, POINTS = -1 };

struct Ranking {
  int type, titleText, valueText;
};

constexpr Ranking kRankings[] = {{POWER, 1951, 1916},       // 战力榜, 战力
                                 {STARS, 1953, 1919},       // 关卡榜, 星数
                                 {HONOUR, 1954, 1920},      // 荣誉榜, 荣誉
                                 {KILLS, 1958, 1925},       // 杀敌榜, 杀敌
                                 {POPULARITY, 1963, 1939},  // 人气榜, 人气
                                 {WAR_BOOKS, 1962, 1937}};  // 兵书榜, 兵书
constexpr int kPointsTitleText = 1949;                      // 资源榜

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

// Whether an entry is the player's own. It may still have his old name, or no id.
bool isOwnEntry(Id id, const std::string& name) {
  const auto& role = proxy<RoleProxy>();
  return id == role.getPlayerId() || name == role.getRoleName();
}

}  // namespace

RankPanel::RankPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("rank");
  for (int type : shownTypes()) {
    Button& tab = tabs_.add(TextWords::get(type == POINTS ? kPointsTitleText : rankingOf(type).titleText));
    exposeToGuide("tabBtn" + std::to_string(tabs_.count()), tab);
  }
  tabs_.select(0);
  tabs_.onSelected = handler(this, &RankPanel::refresh);

  listen(AppEvent::PROXY_RANK_INFO_UPDATE, &RankPanel::refresh);
  listen(AppEvent::PROXY_RESRANK_INFO_UPDATE, &RankPanel::refresh);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &RankPanel::refresh);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &RankPanel::refresh);
}

int RankPanel::chosenType() const { return shownTypes()[size_t(std::max(0, tabs_.selected()))]; }

void RankPanel::onShowHandler() {
  openSeconds_ = 0;
  proxy<RankProxy>().askForRanks();
  proxy<RankProxy>().askForResRanks();
  refresh();
}

void RankPanel::update() {
  constexpr int interval = 300;  // s; the other rankings are asked for only when the screen opens
  ++openSeconds_;
  if (openSeconds_ % interval == 0) proxy<RankProxy>().askForResRanks();
}

void RankPanel::refresh() {
  int type = chosenType();
  bool isPoints = type == POINTS;
  for (const char* path : {"own", "heads", "list"}) find(path)->setVisible(!isPoints);
  for (const char* path : {"pointHeads", "points"}) find(path)->setVisible(isPoints);
  if (isPoints) return fillRows(points_, proxy<RankProxy>().getResRankInfo(), &RankPanel::drawPoint);

  setText("heads/thirdTxt", TextWords::get(type == POPULARITY ? Words::legion : 1915));  // 等级
  setText("heads/valueTxt", TextWords::get(rankingOf(type).valueText));
  const RankListInfo* ranks = proxy<RankProxy>().getRankList(type);
  showOwnPlace(ranks);

  if (module().isModuleRunAction()) return;
  fillRows(list_, ranks ? &ranks->powerRankInfo : nullptr, &RankPanel::drawPlayer);
}

void RankPanel::showOwnPlace(const RankListInfo* ranks) {
  const bool hasOwnEntry = ranks && ranks->myRank;
  const PowerRankInfo own = withCurrentValues(hasOwnEntry ? *ranks->myRank : PowerRankInfo());
  int type = chosenType();
  bool hasOnlyLeaders = type == POPULARITY;  // of legions
  bool isLeader = proxy<LegionProxy>().isLeader();

  // 盟主方可参与人气排名 / 我的排名
  captionTxt_.setText(TextWords::get(hasOnlyLeaders && !isLeader ? 560204 : 560205));
  placeTxt_.setText(ranks ? ComponentUtils::placeText(own.rank) : "");
  placeTxt_.setColor(own.rank > 0 ? ColorUtils::wordYellowColor01 : ColorUtils::wordBadColor);

  std::string level = TextWords::get(1915) + " " + std::to_string(own.level) + "    ";  // 等级
  std::string value = TextWords::get(rankingOf(type).valueText) + " " + valueText(own.rankValue);
  factsTxt_.setText(hasOnlyLeaders ? value : level + value);
}

// Rankings may be minutes old, so the player's own entry takes its values from what the client knows by now.
PowerRankInfo RankPanel::withCurrentValues(PowerRankInfo own) const {
  const auto& role = proxy<RoleProxy>();
  own.name = role.getRoleName();
  own.level = role.getRoleAttrInt(PlayerPowerDefine::POWER_level);
  if (chosenType() == POWER) own.rankValue = role.getRoleAttrValue(PlayerPowerDefine::POWER_highestCapacity);
  if (chosenType() == HONOUR) own.rankValue = role.getRoleAttrValue(PlayerPowerDefine::POWER_honour);
  return own;
}

std::string RankPanel::valueText(int64_t value) const {
  const bool isLarge = chosenType() == POWER || chosenType() == KILLS;
  return isLarge ? StringUtils::formatNumberByK3(double(value)) : std::to_string(value);
}

void RankPanel::drawPlayer(PlayerLine& line, const PowerRankInfo& ranked) {
  const bool isOwn = isOwnEntry(ranked.playerId, ranked.name);
  const PowerRankInfo info = isOwn ? withCurrentValues(ranked) : ranked;
  ComponentUtils::renderPlace(line.medal, line.rank, info.rank);
  line.name.setText(info.name);
  ComponentUtils::colorByPlace(line.name, info.rank);
  line.third.setText(chosenType() == POPULARITY ? info.legionName : std::to_string(info.level));
  line.value.setText(valueText(info.rankValue));
  line.own.setVisible(isOwn);
  onTap(line.root, &RankPanel::onPlayer, info.playerId);
}

void RankPanel::drawPoint(PointLine& line, const WorldResRankInfo& point) {
  Row row = WorldLayout::Res{point.type, point.lv}.config();
  TextureManager::updateImageView(line.picture, ImagePaths::getWorldResourceUrl(row ? row.num("icon") : point.type));
  line.name.setText(row ? row.text("name") : TextWords::get(Words::level, point.lv));

  size_t shownHolders = 0;
  for (Text* holder : {&line.holder1, &line.holder2, &line.holder3}) {
    bool isUsed = shownHolders < point.rankPlayerInfos.size();
    holder->setVisible(isUsed);
    if (!isUsed) continue;

    const auto& player = point.rankPlayerInfos[shownHolders];
    ++shownHolders;
    const bool isOwn = isOwnEntry(player.playerId, player.name);
    holder->setText(isOwn ? proxy<RoleProxy>().getRoleName() : player.name);
    holder->setColor(isOwn ? ColorUtils::wordGoodColor : ColorUtils::wordYellowColor03);
    onTap(*holder, &RankPanel::onPlayer, player.playerId);
  }
}

// Some places of a ranking have no player behind them.
void RankPanel::onPlayer(Id playerId) {
  if (!playerId.isNoPlayer()) module().getPanel<UIWatchPlayerInfo>().ask(playerId);
}
