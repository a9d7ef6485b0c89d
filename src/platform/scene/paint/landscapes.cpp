#include "platform/scene/paint/look.h"

namespace paint {

std::span<const Look> landscapeLooks() { return {}; }

}  // namespace paint
