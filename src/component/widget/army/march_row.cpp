#include "component/widget/army/march_row.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "component/widget/offer_button.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/proxy/world/world_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/button.h"
#include "platform/scene/text.h"

namespace {

bool isOnTheWay(March type) { return type == March::ATTACK || type == March::RETURN || type == March::GO_HELP; }

// The text that refuses a speed-up, or 0. Nobody may reach these wars sooner than the others; the way home can be sped
// up.
int whyNoSpeedUp(const TaskTeamInfo& team) {
  if (team.type != March::ATTACK) return 0;
  const MarchTarget to = team.targetType;
  if (to == MarchTarget::TOWN_PVP || to == MarchTarget::TOWN_PVE) return 471032;          // 前往城镇的部队无法加速
  if (to == MarchTarget::IMPERIAL_PVP || to == MarchTarget::IMPERIAL_PVE) return 550010;  // 前往皇城的部队无法加速
  return 0;
}

// The offer to call a team home from where it was sent. There is none while it marches: the same request would speed it
// up for gold. So the player has to wait, too, while the server may have sent it on already (isTurning). There is no
// question where nothing is lost.
std::optional<Offer> callHomeOffer(int64_t id, const Handler<void()>& onCalled) {
  auto& marches = proxy<MarchProxy>();
  const TaskTeamInfo* team = marches.find(id);
  if (!team || isOnTheWay(team->type)) return {};

  bool isBusy = marches.getMarchRemainTime(id) > 0;
  int question = 0;
  const bool hasRoom = marches.getGathered(*team) < team->load;
  if (team->type == March::GATHER && isBusy && hasRoom) question = 7067;  // 部队尚未满载，确定要召回吗？
  if (team->type == March::HELP_OTHER && isBusy) question = 7071;         // 确定要召回驻守的部队吗？
  if (team->type == March::LEGION_FIGHT) question = 7096;                 // 确定要从城镇召回部队吗？
  if (team->type == March::IMPERIAL_FIGHT) question = 7097;               // 确定要从皇城争霸中召回部队吗？

  auto callHome = [id, onCalled] {
    if (proxy<MarchProxy>().callHome(id)) onCalled();
  };
  return Offer{.key = {id, int(team->type), question},
               .content = question == 0 ? std::string() : TextWords::get(question),
               .onYes = handler(&marches, callHome),
               .whyNot = marches.isTurning(id) ? Words::underWay : 0};
}

}  // namespace

std::string MarchRow::stateOf(const TaskTeamInfo& team) {
  switch (team.type) {
    case March::ATTACK:
    case March::GO_HELP:
      return TextWords::get(7050);  // 行军中
    case March::RETURN:
      return TextWords::get(7051);  // 返回中
    case March::GATHER:
      return TextWords::get(proxy<MarchProxy>().getMarchRemainTime(team.id) > 0 ? 7052 : 7054);  // 采集中 / 采集完成
    case March::HELP_OTHER:
      return TextWords::get(7053);  // 驻守中
    case March::LEGION_FIGHT:
    case March::IMPERIAL_FIGHT:
      return TextWords::get(471025);  // 驻扎中
    default:
      return {};
  }
}

void MarchRow::draw(const TaskTeamInfo& team) {
  team_ = team;
  const March pictured = team.type == March::GO_HELP ? March::ATTACK : team.type;
  TextureManager::updateImageView(kind_, fmt::format("images/team/daily_{}.png", int(pictured)));

  std::string unnamed = team.targetType == MarchTarget::EMPTY ? TextWords::get(820) : stateOf(team);  // 空地
  std::string name = team.name.empty() ? unnamed : team.name;
  bool hasLevel = team.level >= 0 && (team.targetType == MarchTarget::PLAYER || team.targetType == MarchTarget::REBELS);
  if (hasLevel) name += " Lv" + std::to_string(team.level);
  name_.setText(name);
  name_.setColor(team.loyaltyCount > 0 ? WorldProxy::getColorValueByLoyalty(team.loyaltyCount) : name_.ownColor());
  posTxt_.setText(fmt::format("({},{})", team.place().x, team.place().y));

  speedBtn_.setVisible(isOnTheWay(team.type));
  backBtn_.setVisible(!isOnTheWay(team.type));
  offerOn(speedBtn_, this, &MarchRow::speedUpOffer, team.id);
  onGuardedTap(backBtn_, &MarchRow::onBack, team);
  onGuardedTap(retreatBtn_, &MarchRow::onRetreat, team);

  refresh();
}

void MarchRow::refresh() {
  const auto& marches = proxy<MarchProxy>();
  int64_t left = marches.getMarchRemainTime(team_.id);
  bool gathers = team_.type == March::GATHER;
  bool moves = isOnTheWay(team_.type);
  progress_.setVisible(gathers || moves);
  std::string status = stateOf(team_);
  if (gathers && left > 0) status += " " + TimeUtils::getStandardFormatTimeString6(left, TimeUtils::SHORT);
  status_.setText(status);

  if (gathers) {
    int64_t gathered = marches.getGathered(team_);
    bar_.setProgress(gathered, team_.load);
    // As in 17.9K/18.0K: rounded down until the team is full.
    const std::string loaded = StringUtils::formatHeldAgainst(gathered, team_.load, StringUtils::formatNumberByK);
    barTxt_.setText(loaded + "/" + StringUtils::formatNumberByK(double(team_.load)));
  } else if (moves) {
    bar_.setProgress(team_.totalTime - left, team_.totalTime);
    barTxt_.setText(TimeUtils::getStandardFormatTimeString6(left, TimeUtils::SHORT));
  }

  constexpr float belowBar = 26, withoutBar = 50;
  status_.setY(progress_.isVisible() ? belowBar : withoutBar);

  constexpr float aboveRetreat = 94, middle = 65;
  retreatBtn_.setVisible(canRetreat(team_));
  speedBtn_.setY(retreatBtn_.isVisible() ? aboveRetreat : middle);
}

// A team that is near its target can't be called back.
bool MarchRow::canRetreat(const TaskTeamInfo& team) {
  if (team.type != March::ATTACK && team.type != March::GO_HELP) return false;
  constexpr int onlyRow = 1;
  Row rule = ConfigDataManager::find(ConfigData::WorldReCallTeamConfig, onlyRow);
  int64_t marched = team.totalTime - proxy<MarchProxy>().getMarchRemainTime(team.id);
  return team.totalTime > rule.num("minTime") && marched * 100 < int64_t(team.totalTime) * rule.num("percentage");
}

void MarchRow::onRetreat(const TaskTeamInfo& team) {
  const TaskTeamInfo* now = proxy<MarchProxy>().find(team.id);
  if (!now || !canRetreat(*now)) return say(Words::changedMeanwhile);
  proxy<MarchProxy>().retreat(team.id);
}

// The offer to arrive at once for gold, which holds as long as the team is on the same way.
std::optional<Offer> MarchRow::speedUpOffer(int64_t id) const {
  auto& marches = proxy<MarchProxy>();
  const TaskTeamInfo* team = marches.find(id);
  int64_t left = marches.getMarchRemainTime(id);
  if (!team || !isOnTheWay(team->type) || left == 0) return {};  // one that has arrived would be called home

  int64_t gold = TimeUtils::getTimeCost(left);
  return Offer{.key = {id, int(team->type)},
               .gold = gold,
               // 加速需要花费…元宝，是否加速？
               .content = TextWords::get(7055) + std::to_string(gold) + TextWords::get(7068),
               .onYes = handler(&marches, [id] { proxy<MarchProxy>().speedUp(id); }),
               .whyNot = marches.isTurning(id) ? Words::underWay : whyNoSpeedUp(*team)};
}

void MarchRow::callHome(const TaskTeamInfo& team, const Handler<void()>& onCalled) {
  Question::ask(handler([id = team.id, onCalled] { return callHomeOffer(id, onCalled); }));
}
