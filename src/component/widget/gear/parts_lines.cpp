#include "component/widget/gear/parts_lines.h"

#include <fmt/core.h>

#include "framework/color_utils.h"
#include "game/text_words.h"

namespace {

// "↑ 3" in green, "↓ 3" in red; nothing for no change.
void addChange(RichLine& line, int64_t change, const std::string& amount) {
  if (change > 0) line.push_back({"  ↑ " + amount, ColorUtils::wordColorDark03});
  if (change < 0) line.push_back({"  ↓ " + amount, ColorUtils::wordColorDark04});
}

RichLine level(int caption, int64_t now, int64_t next) {
  RichLine line{{TextWords::get(caption), ColorUtils::wordColorDark01},
                {std::to_string(now), ColorUtils::wordColorDark03}};
  addChange(line, next - now, std::to_string(std::abs(next - now)));
  return line;
}

}  // namespace

RichLabelLines PartsLines::of(const OrdnanceInfo& part, Order order, const OrdnanceInfo* next) {
  RichLabelLines lines{{{TextWords::get(8205) + std::to_string(part.strength), ColorUtils::wordOrangeColor}}};  // 强度
  auto bonuses = PartsProxy::getBonuses(part);
  auto nextBonuses = next ? PartsProxy::getBonuses(*next) : bonuses;

  for (const PartsBonus& bonus : bonuses) {
    const PartsBonus* nextBonus = lookUp(nextBonuses, bonus.kind, &PartsBonus::kind);
    RichLine line{{bonus.name() + " ", ColorUtils::wordColorDark01}, {bonus.text(), ColorUtils::wordColorDark03}};

    int64_t nextAmount = nextBonus ? nextBonus->amount : 0;
    int64_t change = nextAmount - bonus.amount;
    // Amounts are in hundredths. The strengthening page writes 90 of them as "0.90".
    const bool hasTwoDigits = order == STRENGTHEN_FIRST && !bonus.isRate();
    std::string written = hasTwoDigits ? fmt::format("{:.2f}", double(change) / 100) : bonus.text(std::abs(change));
    addChange(line, change, written);
    lines.push_back(line);
  }

  const OrdnanceInfo& nextPart = next ? *next : part;
  RichLine remould = level(8207, part.remoulv, nextPart.remoulv);       // 改造等级
  RichLine strengthen = level(8206, part.strgthlv, nextPart.strgthlv);  // 强化等级
  lines.push_back(order == REMOULD_FIRST ? remould : strengthen);
  lines.push_back(order == REMOULD_FIRST ? strengthen : remould);
  return lines;
}

IconOptions lookOf(const OrdnanceInfo& part) {
  return {.showNum = false, .strgthlv = part.strgthlv, .remoulv = part.remoulv, .isTouchable = false};
}
