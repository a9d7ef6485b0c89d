#pragma once
#include "platform/core/rich_text.h"

// What the city's prosperity is, what it gives and when it will be full.
RichLabelLines boomTipLines();
