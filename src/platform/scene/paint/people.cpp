#include "platform/scene/paint/look.h"

namespace paint {

std::span<const Look> peopleLooks() { return {}; }

}  // namespace paint
