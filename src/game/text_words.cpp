#include "game/text_words.h"

#include <fmt/format.h>

#include "framework/config_data_manager.h"
#include "platform/core/fault.h"

std::string TextWords::format(int number, fmt::format_args values) {
  Row row = ConfigDataManager::find(ConfigData::TextWords, number);
  if (!row) {
    reportFault(fmt::format("no text {}", number));
    return std::to_string(number);
  }
  std::string_view text = row.text("text");
  try {
    return fmt::vformat(text, values);
  } catch (const fmt::format_error&) {
    reportFault(fmt::format("text {} has other placeholders than the code", number));
    return std::string(text);
  }
}
