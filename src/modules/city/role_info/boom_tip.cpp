#include "modules/city/role_info/boom_tip.h"

#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

namespace {

constexpr Color kPlain = ColorUtils::wordColorDark01;
constexpr Color kTitle = ColorUtils::wordColorDark02;
constexpr Color kGood = ColorUtils::wordColorDark03;
constexpr Color kBad = ColorUtils::wordColorDark04;

template <class... A>
RichText word(Color color, int text, const A&... values) {
  return {TextWords::get(text, values...), ColorUtils::tipSize20, color};
}

RichText number(Color color, int64_t value) { return {fmt::format(" {} ", value), ColorUtils::tipSize20, color}; }

void addLevel(RichLabelLines& lines, int caption, Row level, Color needColor) {
  // 下一等级：繁荣等级 4 （需要繁荣度 2400 ）
  lines.push_back({word(kTitle, caption), word(kPlain, 50042), number(kGood, level.num("boomlv")), word(kPlain, 50043),
                   number(needColor, level.num("numneed")), word(kPlain, 50044)});
  lines.push_back({word(kPlain, 50040), word(kGood, 50041, level.num("command"))});  // 等级效果：每个位置带兵+{}
}

}  // namespace

RichLabelLines boomTipLines() {
  const RoleProxy& role = proxy<RoleProxy>();
  int64_t boom = role.getRoleAttrValue(PlayerPowerDefine::POWER_boom);
  int64_t limit = role.getRoleAttrValue(PlayerPowerDefine::POWER_boomUpLimit);
  int level = role.getRoleAttrInt(PlayerPowerDefine::POWER_boomLevel);

  RichLabelLines lines{{word(kTitle, 50054), number(kGood, boom), word(kPlain, 50055, limit)}};  // 当前繁荣度： {} /{}
  int64_t secondsToFull = role.getBoomRemainTime();
  if (boom < limit && secondsToFull > 0)
    lines[0].push_back(word(kBad, 50056, TimeUtils::getStandardFormatTimeString8(secondsToFull)));  // （{}后恢复）

  constexpr int present = 5002300;  // 当前等级：
  addLevel(lines, present, ConfigDataManager::find(ConfigData::BoomLevelConfig, {{"boomlv", level}}), kGood);
  if (Row next = ConfigDataManager::find(ConfigData::BoomLevelConfig, {{"boomlv", level + 1}})) {
    addLevel(lines, 50038, next, kBad);  // 下一等级：
  } else {
    lines.push_back({word(kTitle, 50038), word(kPlain, 50039)});  // 下一等级：已达最高等级
  }

  bool isLow = role.getBoomState().isLow;
  lines.push_back({word(kTitle, 50047), isLow ? word(kBad, 50049) : word(kGood, 50048)});  // 城池状态：低迷 / 繁荣
  constexpr int consequences[] = {50050, 50051, 50052, 50053};  // 繁荣度低迷时： · 资源产量下降 and so on
  if (isLow)
    for (int text : consequences) lines.push_back({word(kBad, text)});
  return lines;
}
