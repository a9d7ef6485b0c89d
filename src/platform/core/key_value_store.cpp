#include "platform/core/key_value_store.h"

#include <charconv>
#include <filesystem>
#include <map>

#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/per_run.h"
#include "platform/core/scheduler.h"

namespace {

// One line a setting: key, tab, value. Tabs, line breaks and backslashes in them are written \t, \n and \\.
std::string escaped(std::string_view text) {
  std::string out;
  for (char c : text) {
    size_t special = std::string_view("\t\n\\").find(c);
    if (special == std::string_view::npos)
      out += c;
    else
      out += {'\\', "tn\\"[special]};
  }
  return out;
}
std::string plain(std::string_view text) {
  std::string out;
  for (size_t i = 0; i < text.size(); ++i) {
    char c = text[i];
    if (c == '\\' && i + 1 < text.size()) c = text[++i] == 't' ? '\t' : text[i] == 'n' ? '\n' : text[i];
    out += c;
  }
  return out;
}

struct State : Owner {
  const std::string file = Files::writablePath() + "settings.store";
  std::map<std::string, std::string> all;
  bool changed = false;
  Scheduler::Id nextWrite = 0;

  State() {
    std::error_code error;
    uintmax_t size = std::filesystem::file_size(file, error);
    if (error) return;  // there is no file at the first start
    std::string text = Files::readFile(file);
    bool damaged = text.size() != size;
    for (std::string_view left = text; !left.empty();) {
      std::string_view line = left.substr(0, left.find('\n'));
      size_t tab = line.find('\t');
      if (line.size() == left.size() || tab == line.npos) {  // the line was cut off, or is no setting
        damaged = true;
      } else {
        all[plain(line.substr(0, tab))] = plain(line.substr(tab + 1));
      }
      left.remove_prefix(std::min(left.size(), line.size() + 1));
    }
    if (!damaged) return;
    logger::error("本地设置文件已损坏，另存为：{}.damaged", file);
    std::filesystem::rename(file, file + ".damaged", error);
    writeLater(0);
  }
  ~State() { write(); }

  void set(const std::string& key, const std::string& value) {
    auto [at, isNew] = all.try_emplace(key);
    if (!isNew && at->second == value) return;
    at->second = value;
    writeLater(0);
  }
  void writeLater(double seconds) {
    if (!std::exchange(changed, true)) nextWrite = Scheduler::add(handler(this, &State::write), seconds);
  }
  void write() {
    if (!std::exchange(changed, false)) return;
    Scheduler::remove(nextWrite);
    std::string text;
    for (auto& [key, value] : all) text += escaped(key) + '\t' + escaped(value) + '\n';
    if (Files::writeFile(file, text)) return;
    logger::error("本地设置无法写入：{}", file);
    writeLater(10);  // the disk may have room again by then
  }
};
PerRun<State> state;

}  // namespace

std::string KeyValueStore::getText(const std::string& key) {
  auto found = state->all.find(key);
  return found == state->all.end() ? "" : found->second;
}
void KeyValueStore::setText(const std::string& key, const std::string& value) { state->set(key, value); }

int64_t KeyValueStore::getInteger(const std::string& key, int64_t otherwise) {
  std::string text = getText(key);
  int64_t value = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  return error == std::errc() && end == text.data() + text.size() ? value : otherwise;
}
void KeyValueStore::setInteger(const std::string& key, int64_t value) { setText(key, std::to_string(value)); }

void KeyValueStore::remove(const std::string& key) {
  if (state->all.erase(key)) state->writeLater(0);
}
void KeyValueStore::flush() { state->write(); }
