#include "platform/scene/paint/look.h"

namespace paint {

std::span<const Look> buildingLooks() { return {}; }

}  // namespace paint
