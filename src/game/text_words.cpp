#include "game/text_words.h"

#include <fmt/format.h>

#include "framework/value.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/per_run.h"

namespace {

struct State {
  Value texts = jsonDecode(Files::read("excelConfig/TextWords.json"));
  Value errors = jsonDecode(Files::read("excelConfig/ErrorCodeConfig.json"));
};
PerRun<State> state;

}  // namespace

std::string TextWords::format(int number, fmt::format_args values) {
  std::string text = state->texts[std::to_string(number)].text();
  if (text.empty()) reportFault("no text " + std::to_string(number));
  try {
    return fmt::vformat(text, values);
  } catch (const fmt::format_error&) {
    reportFault("text " + std::to_string(number) + " has other placeholders than the code");
    return text;
  }
}

std::string TextWords::errorInfo(const std::string& key) { return state->errors[key].text(); }
