#include "platform/core/key_value_store.h"

#include <charconv>
#include <filesystem>

#include "platform/core/characters.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"

namespace {

// One line a setting: key, tab, value. Tabs, line breaks and backslashes in them are written \t, \n and \\.
std::string escaped(std::string_view text) {
  constexpr std::string_view specials = "\t\n\\", letters = "tn\\";
  std::string out;
  for (char c : text) {
    const size_t special = specials.find(c);
    if (special == specials.npos) {
      out += c;
    } else {
      out += {'\\', letters[special]};
    }
  }
  return out;
}

std::string unescaped(std::string_view text) {
  std::string out;
  for (size_t i = 0; i < text.size(); ++i) {
    const bool isEscape = text[i] == '\\' && i + 1 < text.size();
    if (isEscape) ++i;
    if (isEscape && text[i] == 't') {
      out += '\t';
    } else if (isEscape && text[i] == 'n') {
      out += '\n';
    } else {
      out += text[i];
    }
  }
  return out;
}

std::string lineOf(const std::pair<const std::string, std::string>& setting) {
  return escaped(setting.first) + '\t' + escaped(setting.second) + '\n';
}

constexpr size_t kLargestFile = 4 << 20;  // bytes

// False when the file is damaged. There is none at the first start.
bool read(const std::string& file, std::map<std::string, std::string>& values) {
  std::error_code error;
  uintmax_t size = std::filesystem::file_size(file, error);
  if (error) return true;

  constexpr uintmax_t readable = 16 * kLargestFile;  // earlier clients have set no limit
  std::string text = size > readable ? "" : Files::readFile(file);
  text.resize(text.rfind('\n') + 1);  // a line without an end was cut off
  bool damaged = text.size() != size;

  for (std::string_view left = text; !left.empty();) {
    const std::string_view line = takeUntil(left, '\n');
    const size_t tab = line.find('\t');
    if (tab == line.npos) {
      damaged = true;
    } else {
      values[unescaped(line.substr(0, tab))] = unescaped(line.substr(tab + 1));
    }
  }
  return !damaged;
}

struct Settings : KeyValueStore {
  Settings() : KeyValueStore(Files::writablePath() + "settings.store") {}
};
struct Versions : KeyValueStore {
  Versions() : KeyValueStore(Files::writablePath() + "versions.store") {}
};
UntilRestart<Settings> settingsStore;
UntilRestart<Versions> versionsStore;

}  // namespace

KeyValueStore& KeyValueStore::settings() { return *settingsStore; }
KeyValueStore& KeyValueStore::versions() { return *versionsStore; }

KeyValueStore::KeyValueStore(const std::string& file) : file_(file) {
  const bool isGood = read(file, values_);
  if (isGood) return;
  logger::error("本地设置文件已损坏，另存为：{}.damaged", file);
  std::error_code error;
  std::filesystem::rename(file, file + ".damaged", error);
  writeLater(0);
}

void KeyValueStore::takeOver(const std::string& file, bool (*isWanted)(std::string_view key, std::string_view value)) {
  read(file, values_);
  std::erase_if(values_, [&](const auto& setting) { return !isWanted(setting.first, setting.second); });
  writeLater(0);
}

std::string KeyValueStore::getText(const std::string& key) const {
  auto found = values_.find(key);
  return found == values_.end() ? "" : found->second;
}

void KeyValueStore::setText(const std::string& key, const std::string& value) {
  auto [at, isNew] = values_.try_emplace(key);
  if (!isNew && at->second == value) return;
  at->second = value;
  unwritten_.insert(key);
  writeLater(0);
}

int64_t KeyValueStore::getInteger(const std::string& key, int64_t otherwise) const {
  std::string text = getText(key);
  int64_t value = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  return error == std::errc() && end == text.data() + text.size() ? value : otherwise;
}

void KeyValueStore::setInteger(const std::string& key, int64_t value) { setText(key, std::to_string(value)); }

void KeyValueStore::remove(const std::string& key) {
  if (values_.erase(key) == 0) return;
  unwritten_.insert(key);
  writeLater(0);
}

void KeyValueStore::dropLargest() {
  size_t size = 0;
  for (const auto& setting : values_) size += lineOf(setting).size();
  while (size > kLargestFile) {
    auto largest = std::ranges::max_element(values_, {}, [](const auto& setting) { return setting.second.size(); });
    logger::error("本地设置过大，丢弃{}：{}字节", largest->first, largest->second.size());
    size -= lineOf(*largest).size();
    unwritten_.insert(largest->first);
    values_.erase(largest);
  }
}

void KeyValueStore::writeLater(double seconds) {
  if (!nextWrite_) nextWrite_ = Scheduler::add(handler(this, &KeyValueStore::flush), seconds);
}

void KeyValueStore::flush() {
  if (!nextWrite_) return;
  Scheduler::remove(nextWrite_);
  nextWrite_ = 0;
  dropLargest();

  // What a second client has set or removed meanwhile stays, and counts here from the next start on.
  // If the file is gone or damaged, all that this client has is written.
  std::map<std::string, std::string> merged;
  const bool isGood = read(file_, merged);
  if (!isGood || merged.empty()) merged = values_;
  for (const std::string& key : unwritten_) {
    merged.erase(key);
    if (auto own = values_.find(key); own != values_.end()) merged.insert(*own);
  }

  std::string text;
  for (const auto& setting : merged) text += lineOf(setting);
  if (Files::writeFile(file_, text)) return unwritten_.clear();
  logger::error("本地设置无法写入：{}", file_);
  writeLater(10);  // the disk may have room again by then
}
