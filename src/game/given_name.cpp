#include "game/given_name.h"

#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/filter_word_manager.h"
#include "game/say.h"

namespace {

bool isLetter(std::string_view character) {
  if (character.size() == 1) return std::isalnum(uint8_t(character[0])) != 0;
  return character >= "㐀" && character <= "鿿";  // Chinese
}

// Other scripts and forms have letters that look like these: with them two players would seem to have the same name.
// And a colon in a name would make the chat look as if somebody else had spoken.
bool mayStandInName(std::string_view character) {
  constexpr std::string_view signs = "*?!.+-";
  return isLetter(character) || signs.find(character) != signs.npos;
}

// A name's letters alone: signs between them don't make it another name.
std::string lettersOf(std::string_view name) {
  std::string letters;
  for (std::string_view character : StringUtils::separate(name)) {
    if (!isLetter(character)) continue;
    const bool isAscii = character.size() == 1;
    letters += isAscii ? std::string(1, char(std::toupper(character[0]))) : std::string(character);
  }
  return letters;
}

// A player with such a name would be taken for the game's staff, and could ask others for gold or passwords.
bool soundsOfficial(std::string_view name) {
  constexpr std::string_view titles[] = {"系统", "系統", "客服", "官方", "管理员", "管理員"};
  constexpr std::string_view master = "GM";
  const std::string letters = lettersOf(name);

  auto isLatin = [&letters](size_t at) { return at < letters.size() && std::isalpha(uint8_t(letters[at])); };
  for (size_t at = letters.find(master); at != letters.npos; at = letters.find(master, at + 1)) {
    const bool isPartOfWord = (at > 0 && isLatin(at - 1)) || isLatin(at + master.size());
    if (!isPartOfWord) return true;
  }

  return std::ranges::any_of(titles, [&](std::string_view title) { return letters.find(title) != letters.npos; });
}

}  // namespace

NameFault faultOf(std::string_view name, const NameLength& length) {
  if (!std::ranges::all_of(StringUtils::separate(name), mayStandInName)) return NameFault::SIGN;
  if (!StringUtils::checkStringSize(name, length.least, length.most)) return NameFault::LENGTH;
  const bool hasBannedWord = FilterWordManager::wordFilter(name) != name;
  return hasBannedWord || soundsOfficial(name) ? NameFault::BANNED : NameFault::NONE;
}

bool mayBeNamedOrSay(std::string_view name, const NameLength& length) {
  const NameFault fault = faultOf(name, length);
  if (fault == NameFault::SIGN) say(205);  // 名字中不能有空格和特殊符号
  if (fault == NameFault::LENGTH) say(length.advice);
  if (fault == NameFault::BANNED) {  // the text that a refusal of the server would have
    Row refusal = ConfigDataManager::find(ConfigData::ErrorCodeConfig, {{"code", "20008-2"}});
    GameUi::current().showSysMessage(std::string(refusal.text("info")));
  }
  return fault == NameFault::NONE;
}
