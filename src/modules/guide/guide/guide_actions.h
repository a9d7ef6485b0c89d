// What a step of a guide does besides: "world;close BarrackModule PubModule".
#pragma once
#include <string_view>

void runGuideActions(std::string_view actions);
