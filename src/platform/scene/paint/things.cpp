#include "platform/scene/paint/look.h"

namespace paint {

std::span<const Look> thingLooks() { return {}; }

}  // namespace paint
