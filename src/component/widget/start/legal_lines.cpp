#include "component/widget/start/legal_lines.h"

#include "framework/string_utils.h"
#include "game/text_words.h"
#include "game/version_manager.h"
#include "platform/scene/text.h"

void showLegalLines(Node& panel) {
  auto show = [&](const char* name, const std::string& line) {
    Text& text = panel.find(name);
    text.setText(std::string(StringUtils::trim(line)));  // the record's lines may end with a line break
  };

  // Once the version is known, its name stands behind the publisher's.
  const std::string publisher =
      VersionManager::isLoaded() ? VersionManager::getVersionStr() : VersionManager::getIncName();
  show("versionTxt", TextWords::get(116, publisher));  // {}
  show("isbnTxt", VersionManager::getISBNName());

  // 抵制不良游戏，拒绝盗版游戏。注意自我保护，谨防受骗上当。适度游戏益脑，沉迷游戏伤身。合理安排时间，享受健康生活。
  show("warnTxt", TextWords::get(132));
}
