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

template <class... A>
RichText word(Color colour, int text, const A&... values) {
  return {TextWords::get(text, values...), ColorUtils::tipSize20, colour};
}

Color need(bool isMet) { return isMet ? colours::Green : colours::Red; }
int attr(int id) { return proxy<RoleProxy>().getRoleAttrInt(id); }

std::string name(Row row) { return std::string(row.text("name")); }

int bonusOf(Row rank) {
  const auto& all = rank.cells<AttrCell>("activeadd");
  return all.empty() ? 0 : int(all[0].value);
}

RichLabelLines rankTip() {
  int rank = attr(Power::POWER_militaryRank);
  Row now = ConfigDataManager::find(ConfigData::MilitaryRankConfig, rank);
  Row next = ConfigDataManager::find(ConfigData::MilitaryRankConfig, rank + 1);
  RichLabelLines lines{
      {word(colours::FuBiaoTi, 50000), {name(now), ColorUtils::tipSize20, colours::White}},
      {word(colours::FuBiaoTi, 50001), word(colours::MiaoShu, 509, now.num("prestige"))},
      {word(colours::FuBiaoTi, 50060), word(colours::MiaoShu, 50061, bonusOf(now))},
  };
  if (!next) {
    lines.push_back({word(colours::FuBiaoTi, 50002), word(colours::White, 50007)});
    return lines;
  }
  int silver = now.num("crysneed");
  lines.push_back({word(colours::FuBiaoTi, 50002), {name(next), ColorUtils::tipSize20, colours::White}});
  lines.push_back({word(colours::FuBiaoTi, 50003), word(colours::MiaoShu, 509, next.num("prestige"))});
  lines.push_back({word(colours::FuBiaoTi, 50062), word(colours::MiaoShu, 50061, bonusOf(next))});
  lines.push_back({word(colours::FuBiaoTi, 50004),
                   word(need(attr(Power::POWER_level) >= now.num("captainLv")), 50005, now.num("captainLv"))});
  lines.push_back({word(need(proxy<RoleProxy>().getRoleAttrValue(Power::POWER_tael) >= silver), 50006, silver)});
  return lines;
}

// Each heading is followed by its text. The last one is about ruins; if the city is one, boomTipLines() has told it.
RichLabelLines prosperityTip() {
  constexpr int ruined = 50034;
  bool isRuined = proxy<RoleProxy>().getBoomState().isLow;
  RichLabelLines lines = boomTipLines();
  for (auto [heading, first, last] :
       {std::tuple(50024, 50029, 50029), {50025, 50030, 50030}, {50026, 50031, 50033}, {ruined, 50035, 50037}}) {
    if (heading == ruined && isRuined) continue;
    lines.push_back({{TextWords::get(heading), ColorUtils::tipSize24, colours::FuBiaoTi}});
    for (int text = first; text <= last; ++text) lines.push_back({word(colours::MiaoShu, text)});
  }
  return lines;
}

RichLabelLines commandTip() {
  int level = attr(Power::POWER_commandLevel);
  Row now = ConfigDataManager::find(ConfigData::CommandLvConfig, {{"commandlv", level}});
  Row next = ConfigDataManager::find(ConfigData::CommandLvConfig, {{"commandlv", level + 1}});
  RichLabelLines lines{{word(colours::MiaoShu, 50008)}};
  if (!next) {
    lines.push_back({word(colours::FuBiaoTi, 50009), word(colours::MiaoShu, 50017)});
    return lines;
  }
  constexpr int perPercent = 10;  // the table counts in thousandths
  int tokens = proxy<ItemProxy>().getItemNumByType(PromotionProxy::COMMAND_TOKEN);
  lines.push_back({word(colours::FuBiaoTi, 50009), word(colours::MiaoShu, 50012, level + 1)});
  lines.push_back({word(colours::FuBiaoTi, 50202), word(colours::MiaoShu, 50013, next.num("command"))});
  lines.push_back({word(colours::FuBiaoTi, 50010), word(colours::MiaoShu, 50014, now.num("rate") / perPercent)});
  lines.push_back({word(colours::FuBiaoTi, 50011),
                   word(need(attr(Power::POWER_level) >= now.num("captainLv")), 50015, now.num("captainLv"))});
  lines.push_back({word(need(tokens > 0), 50016, tokens)});
  return lines;
}

RichLabelLines prestigeTip() {
  return {{word(colours::MiaoShu, 50018)},
          {word(colours::FuBiaoTi, 50019)},
          {word(colours::MiaoShu, 50020)},
          {word(colours::MiaoShu, 50021)},
          {word(colours::MiaoShu, 50022)}};
}

UITip::Told progressTip(Promotion::Kind kind) {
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
