// Numbers as the player reads them and as stored texts hold them.
#pragma once
#include <optional>
#include <string>
#include <string_view>

// At most 14 significant digits, no trailing zeros: "12", "-5000", "0.5", "1e+20".
std::string numberText(double n);

// The number that a text holds: decimal or 0x..., white space around it. Nothing for any other text.
std::optional<double> textNumber(std::string_view text);

// Takes an unsigned number off the front of the text; nothing, and the text as it was, when there is none.
std::optional<double> takeNumber(std::string_view& text);
