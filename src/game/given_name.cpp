#include "game/given_name.h"

#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/filter_word_manager.h"
#include "game/say.h"
#include "game/sdk_manager.h"

namespace {

// Its letters alone, the Latin ones as capitals: signs between them make no other name of it.
std::string lettersOf(std::string_view name) {
  std::string letters;
  for (std::string_view one : StringUtils::separate(name)) {
    if (one.size() == 1 && std::isalnum(uint8_t(one[0]))) letters += char(std::toupper(one[0]));
    if (one >= "Ａ" && one <= "Ｚ") letters += char('A' + one.back() - "Ａ"[2]);
    if (one >= "ａ" && one <= "ｚ") letters += char('A' + one.back() - "ａ"[2]);
    if (one >= "㐀" && one <= "鿿") letters += one;
  }
  return letters;
}

// Whoever bears such a name is taken for the game's makers, who may ask for gold or passwords.
bool soundsOfficial(std::string_view name) {
  constexpr std::string_view titles[] = {"系统", "系統", "客服", "官方", "管理员", "管理員"}, master = "GM";
  const std::string letters = lettersOf(name);
  auto isLatin = [&letters](size_t at) { return at < letters.size() && std::isalpha(uint8_t(letters[at])); };
  for (size_t at = letters.find(master); at != letters.npos; at = letters.find(master, at + 1))
    if (!isLatin(at - 1) && !isLatin(at + master.size())) return true;  // and no part of a word
  return std::ranges::any_of(titles, [&](std::string_view title) { return letters.find(title) != letters.npos; });
}

}  // namespace

NameFault faultOf(std::string_view name, const NameLength& length) {
  bool isPlain = std::ranges::all_of(StringUtils::separate(name), &FilterWordManager::isAllowed);
  if (!isPlain || !StringUtils::checkStringValid(name)) return NameFault::SIGN;
  if (!StringUtils::checkStringSize(name, length.least, length.most)) return NameFault::LENGTH;
  return FilterWordManager::wordFilter(name) == name && !soundsOfficial(name) ? NameFault::NONE : NameFault::BANNED;
}

bool mayBeNamedOrSay(std::string_view name, const NameLength& length) {
  constexpr int wrongSign = 205;
  const std::string typed(name);
  const bool isDrawn = SDKManager::filterEmoji(typed) == typed;
  const NameFault fault = isDrawn ? faultOf(name, length) : NameFault::SIGN;
  if (fault == NameFault::SIGN) say(wrongSign);
  if (fault == NameFault::LENGTH) say(length.advice);
  if (fault == NameFault::BANNED)  // as the server would
    GameUi::current().showSysMessage(
        std::string(ConfigDataManager::find(ConfigData::ErrorCodeConfig, {{"code", "20008-2"}}).text("info")));
  return fault == NameFault::NONE;
}
