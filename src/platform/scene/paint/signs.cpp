#include "platform/scene/paint/look.h"

namespace paint {

std::span<const Look> signLooks() { return {}; }

}  // namespace paint
