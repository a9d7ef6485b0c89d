// What a step of a guide does besides pointing at something: its columns `before` and `after` name actions, such as
// "world;close BarrackModule PubModule".
#pragma once
#include <string_view>

void runGuideActions(std::string_view actions);
