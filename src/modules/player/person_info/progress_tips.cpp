#include "modules/player/person_info/progress_tips.h"

#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/building_config.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/city/role_info/boom_tip.h"

namespace {

using Power = PlayerPowerDefine;
namespace colours = ColorUtils::commonColor;
using ColorUtils::enoughColor;

template <class... A>
RichText word(Color colour, int text, const A&... values) {
  return {TextWords::get(text, values...), ColorUtils::tipSize20, colour};
}

int attr(int id) { return proxy<RoleProxy>().getRoleAttrInt(id); }

std::string nameOf(Row row) { return std::string(row.text("name")); }

int bonusOf(Row rank) {
  const auto& all = rank.cells<AttrCell>("activeadd");
  return all.empty() ? 0 : int(all[0].value);
}

RichLabelLines rankTip() {
  int rank = attr(Power::POWER_militaryRank);
  Row now = ConfigDataManager::find(ConfigData::MilitaryRankConfig, rank);
  Row next = ConfigDataManager::find(ConfigData::MilitaryRankConfig, rank + 1);

  RichLabelLines lines{
      {word(colours::FuBiaoTi, 50000), {nameOf(now), ColorUtils::tipSize20, colours::White}},  // 当前军衔：
      {word(colours::FuBiaoTi, 50001), word(colours::MiaoShu, 509, now.num("prestige"))},      // 每日声望：声望+{}
      {word(colours::FuBiaoTi, 50060), word(colours::MiaoShu, 50061, bonusOf(now))},  // 军衔加成：战功宝箱经验+{}%
  };
  if (!next) {
    lines.push_back({word(colours::FuBiaoTi, 50002), word(colours::White, 50007)});  // 下一军衔：已达最高军衔
    return lines;
  }

  // The row of a rank says what the next rank needs.
  int neededLevel = now.num("captainLv");
  int neededSilver = now.num("crysneed");
  bool hasLevel = attr(Power::POWER_level) >= neededLevel;
  bool hasSilver = proxy<RoleProxy>().getRoleAttrValue(Power::POWER_tael) >= neededSilver;

  // 下一军衔：
  lines.push_back({word(colours::FuBiaoTi, 50002), {nameOf(next), ColorUtils::tipSize20, colours::White}});
  // 每日声望：声望+{}
  lines.push_back({word(colours::FuBiaoTi, 50003), word(colours::MiaoShu, 509, next.num("prestige"))});
  // 军衔加成：战功宝箱经验+{}%
  lines.push_back({word(colours::FuBiaoTi, 50062), word(colours::MiaoShu, 50061, bonusOf(next))});
  lines.push_back(
      {word(colours::FuBiaoTi, 50004), word(enoughColor(hasLevel), 50005, neededLevel)});  // 晋升条件：主公等级达到{}级
  lines.push_back({word(enoughColor(hasSilver), 50006, neededSilver)});                    // 银两{}
  return lines;
}

RichLabelLines prosperityTip() {
  struct Part {
    int headingText, firstText, lastText;
  };
  constexpr int ruined = 50034;
  constexpr Part parts[] = {{50024, 50029, 50029},    // 繁荣度的上限
                            {50025, 50030, 50030},    // 繁荣度的恢复
                            {50026, 50031, 50033},    // 繁荣度的下降
                            {ruined, 50035, 50037}};  // 低迷的城池

  bool isRuined = proxy<RoleProxy>().getBoomState().isLow;
  RichLabelLines lines = boomTipLines();
  for (auto [heading, first, last] : parts) {
    if (heading == ruined && isRuined) continue;  // boomTipLines() says the same
    lines.push_back({{TextWords::get(heading), ColorUtils::tipSize24, colours::FuBiaoTi}});
    for (int text = first; text <= last; ++text) lines.push_back({word(colours::MiaoShu, text)});
  }
  return lines;
}

RichLabelLines commandTip() {
  int level = attr(Power::POWER_commandLevel);
  Row now = ConfigDataManager::find(ConfigData::CommandLvConfig, {{"commandlv", level}});
  Row next = ConfigDataManager::find(ConfigData::CommandLvConfig, {{"commandlv", level + 1}});

  RichLabelLines lines{{word(colours::MiaoShu, 50008)}};  // 提升统率，每支部队可带更多士兵
  if (!next) {
    lines.push_back({word(colours::FuBiaoTi, 50009), word(colours::MiaoShu, 50017)});  // 下一等级：统率已达最高等级
    return lines;
  }

  // The row of a level says what the next level needs, and the chance to reach it in thousandths.
  constexpr int perPercent = 10;
  int neededLevel = now.num("captainLv");
  int chance = now.num("rate") / perPercent;
  int tokens = proxy<ItemProxy>().getItemNumByType(PromotionProxy::COMMAND_TOKEN);
  bool hasLevel = attr(Power::POWER_level) >= neededLevel;

  lines.push_back({word(colours::FuBiaoTi, 50009), word(colours::MiaoShu, 50012, level + 1)});  // 下一等级：Lv.{}
  // 下级效果：每个位置带兵+{}
  lines.push_back({word(colours::FuBiaoTi, 50202), word(colours::MiaoShu, 50013, next.num("command"))});
  lines.push_back({word(colours::FuBiaoTi, 50010), word(colours::MiaoShu, 50014, chance)});  // 成功几率：{}%
  // 提升条件：主公等级达到{}级
  lines.push_back({word(colours::FuBiaoTi, 50011), word(enoughColor(hasLevel), 50015, neededLevel)});
  lines.push_back({word(enoughColor(tokens > 0), 50016, tokens)});  // 统率令1枚（拥有{}枚）
  return lines;
}

RichLabelLines prestigeTip() {
  return {{word(colours::MiaoShu, 50018)},   // 声望越高，可研究的科技等级越高
          {word(colours::FuBiaoTi, 50019)},  // 获得声望的途径：
          {word(colours::MiaoShu, 50020)},   // · 每日受封
          {word(colours::MiaoShu, 50021)},   // · 提升军衔，每日可得更多声望
          {word(colours::MiaoShu, 50022)}};  // · 攻占名城，参加各种活动
}

UITip::Content progressTip(Promotion::Kind kind) {
  switch (kind) {
    case Promotion::MILITARY_RANK:
      return {rankTip(), TextWords::get(Words::militaryRank)};
    case Promotion::PROSPERITY:
      return {prosperityTip(), TextWords::get(50205)};  // 繁荣度
    case Promotion::COMMAND:
      return {commandTip(), TextWords::get(50204)};  // 统率
    default:
      return {prestigeTip(), TextWords::get(50203)};  // 声望
  }
}

}  // namespace

void showProgressTip(Promotion::Kind kind) {
  UITip::show(handler([kind] { return progressTip(kind); }));
}
