#include "game/version_manager.h"

#include <fmt/core.h>

#include "framework/number_text.h"
#include "framework/value.h"
#include "platform/core/files.h"
#include "platform/core/http.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"

namespace {

struct VersionConfig {
  int mainVersion = 1, subVersion = 0;
  std::string versionName = "0.0.0.0";
  std::string incName = "著作权人及出版单位以本服公告为准\n";
  std::string isbnName = "批准文号及出版物号以本服公告为准";
  bool isShowFloatIcon = true, isShowRank = true, isShowCDKey = true;
  Value packageMap, moduleMap;
  bool isFromSafeAddress = false;
  FIELDS(mainVersion, subVersion, versionName, incName, isbnName, isShowFloatIcon, isShowRank, isShowCDKey, packageMap,
         moduleMap)
};

struct State {
  VersionConfig config;
  bool isLoaded = false;
  std::optional<VersionConfig> usual = {};  // the usual record, while a preview's takes its place
};
UntilRestart<State> state;

// Nothing if the map lacks the name. Nor does a version record from a safe address lead to an unsafe one.
template <class Info>
std::optional<Info> findRecord(const Value& map, std::string_view name) {
  auto info = map[name].as<std::optional<Info>>();
  if (!info || !state->config.isFromSafeAddress || isHttps(info->url)) return info;
  logger::error("更新包地址不安全：{}", info->url);
  return {};
}

std::string packageKey(std::string_view name) {
  return std::to_string(state->config.mainVersion) + "-" + std::string(name);
}

}  // namespace

bool VersionManager::loadServerVersion(std::string_view text, std::string_view url) {
  Value record = unserialize(text);
  if (!record.isTable()) {
    logger::error("服务器版本信息无法读取：{}", text.substr(0, 200));
    return false;
  }
  *state = {.config = record.as<VersionConfig>(), .isLoaded = true};
  state->config.isFromSafeAddress = isHttps(url);
  return true;
}

bool VersionManager::hasOtherFiles(std::string_view text) {
  const Value record = unserialize(text);
  auto filesOf = [](const VersionConfig& config) {
    return std::tie(config.mainVersion, config.subVersion, config.moduleMap);
  };
  return record.isTable() && filesOf(record.as<VersionConfig>()) != filesOf(state->config);
}

bool VersionManager::loadPreviewVersion(std::string_view text, std::string_view url) {
  VersionConfig usual = state->usual.value_or(state->config);
  if (!loadServerVersion(text, url)) return false;
  state->usual = usual;
  return true;
}

void VersionManager::endPreview() {
  if (state->usual) state->config = *state->usual;
  state->usual.reset();
}

bool VersionManager::isLoaded() { return state->isLoaded; }
int VersionManager::getMainVersion() { return state->config.mainVersion; }
int VersionManager::getSubVersion() { return state->config.subVersion; }
std::string VersionManager::getVersionName() { return state->config.versionName; }
std::string VersionManager::getIncName() { return state->config.incName; }

std::string VersionManager::getISBNName() {
  std::string line;
  for (char c : state->config.isbnName) line += c == '\n' ? "  " : std::string(1, c);
  return line;
}

std::string VersionManager::getVersionStr() { return getIncName() + getVersionName(); }

std::string VersionManager::getServerSrcVersion() {
  return std::to_string(getMainVersion()) + "." + std::to_string(getSubVersion());
}

std::string VersionManager::packageName(int installed) {
  constexpr int mostSteps = 5;  // there are packages from each of the last sub-versions
  int target = getSubVersion();
  bool isNear = installed <= target && target - installed <= mostSteps;
  return fmt::format("package-{}-{}", isNear ? installed : 0, target);
}

std::optional<PackageInfo> VersionManager::getPackageInfo(std::string_view name) {
  return findRecord<PackageInfo>(state->config.packageMap, packageKey(name));
}

bool VersionManager::checkDownloadFile(std::string_view name, const std::string& folder) {
  auto package = getPackageInfo(name);
  auto count = textNumber(Files::readFile(folder + "/" + packageKey(name) + ".txt"));
  return package && count && *count == package->fileNum;
}

std::optional<ModuleVersionInfo> VersionManager::getModuleVersionInfo(std::string_view moduleName) {
  return findRecord<ModuleVersionInfo>(state->config.moduleMap, moduleName);
}

bool VersionManager::isShowFloatIcon() { return state->config.isShowFloatIcon; }
bool VersionManager::isShowRank() { return state->config.isShowRank; }
bool VersionManager::isShowCDKey() { return state->config.isShowCDKey; }

void VersionManager::setToReviewed() {
  if (state->isLoaded) state->config.isShowFloatIcon = state->config.isShowRank = state->config.isShowCDKey = false;
}
