#include "game/local_db_manager.h"

#include "framework/message.h"
#include "game/game_config.h"
#include "platform/core/files.h"
#include "platform/core/key_value_store.h"

namespace {

std::string storedKey(std::string_view key, LocalDBManager::Scope scope) {
  const RunState& run = GameConfig::run();
  std::string role = scope == LocalDBManager::ROLE ? std::to_string(run.serverId) + run.actorid.text() : "";
  return fmt::format("L{}{}", role, key);
}

// Settings that do no harm even if another app has written them: at worst a sound or a guide is missing. A wrong server
// is still one of the list, and the player sees its name; the first guide only goes on if the game server says that it
// isn't over.
bool isHarmless(std::string_view key, std::string_view value) {
  constexpr std::string_view guide = "guide", digits = "0123456789";
  size_t at = key.rfind(guide);
  bool isShownGuide = at != key.npos && key.find_first_not_of(digits, at + guide.size()) == key.npos;
  // As earlier clients wrote it. 104 is GuideManager::EndGuideId.
  bool isFirstGuide = key.ends_with("guideSnapshot") && value.starts_with("104-");
  constexpr std::array forAll{"LBackGroundMusic", "LkeySoundEffect", "LlastLoginServer"};
  return std::ranges::count(forAll, key) > 0 || isShownGuide || isFirstGuide;
}

}  // namespace

void LocalDBManager::moveOutOfPublicPath() {
  const std::string name = "settings.store";
  const std::string old = Files::publicPath() + name;
  const std::string own = Files::writablePath() + name;
  if (old == own || !Files::exists(old)) return;

  if (!Files::exists(own)) KeyValueStore::settings().takeOver(old, &isHarmless);
  KeyValueStore::settings().flush();
  Files::remove(old);
  Files::remove(old + ".damaged");
}

void LocalDBManager::set(std::string_view key, const std::string& value, Scope scope) {
  KeyValueStore::settings().setText(storedKey(key, scope), value);
  KeyValueStore::settings().flush();
}

std::optional<std::string> LocalDBManager::getValueForKey(std::string_view key, Scope scope) {
  std::string value = KeyValueStore::settings().getText(storedKey(key, scope));
  return value.empty() ? std::nullopt : std::optional(value);
}

bool LocalDBManager::writeProtobuf(const std::string& path, const Message& message) {
  return Files::writeFile(path, message.bytes());
}

Message LocalDBManager::readProtobuf(const std::string& path, const std::string& type) {
  return Files::exists(path) ? Message(type, Files::readFile(path)) : Message();
}
