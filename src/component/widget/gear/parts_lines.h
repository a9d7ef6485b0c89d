// What an ordnance part is worth, line by line, for a RichLabel. With `next`, another state of the part, the lines also
// say what would change.
#pragma once
#include "component/widget/item_look.h"
#include "game/proxy/gear/parts_proxy.h"
#include "platform/core/rich_text.h"

struct PartsLines {
  enum Order { REMOULD_FIRST, STRENGTHEN_FIRST };  // which of the two levels comes first
  static RichLabelLines of(const OrdnanceInfo& part, Order order, const OrdnanceInfo* next = nullptr);
};

IconOptions lookOf(const OrdnanceInfo& part);  // its icon, with its two levels in place of a count
