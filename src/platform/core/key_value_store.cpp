#include "platform/core/key_value_store.h"

#include <charconv>
#include <map>

#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/per_run.h"
#include "platform/core/scheduler.h"

namespace {

// One line a setting: key, tab, value; "\" writes a tab, a line break and itself.
std::string escaped(const std::string& text) {
  std::string out;
  for (char c : text) {
    if (c == '\n') out += "\\n";
    else if (c == '\t') out += "\\t";
    else if (c == '\\') out += "\\\\";
    else out += c;
  }
  return out;
}
std::string plain(std::string_view text) {
  std::string out;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '\\' || i + 1 == text.size()) out += text[i];
    else if (char c = text[++i]; c == 'n') out += '\n';
    else out += c == 't' ? '\t' : c;
  }
  return out;
}

struct State : Owner {
  std::map<std::string, std::string> all;
  bool changed = false;

  static std::string file() { return Files::writablePath() + "settings.store"; }

  State() {
    std::string text = Files::readFile(file());
    bool damaged = false;
    for (std::string_view left = text; !left.empty();) {
      size_t end = left.find('\n');
      std::string_view line = left.substr(0, end);
      size_t tab = line.find('\t');
      if (end == left.npos || tab == line.npos) damaged = true;
      else all[plain(line.substr(0, tab))] = plain(line.substr(tab + 1));
      left.remove_prefix(std::min(left.size(), line.size() + 1));
    }
    if (damaged) {
      logger::warn("本地设置文件已损坏，保留备份：{}", file());
      Files::writeFile(file() + ".damaged", text);
    }
  }
  ~State() { write(); }

  void set(const std::string& key, const std::string& value) {
    auto [at, isNew] = all.try_emplace(key);
    if (!isNew && at->second == value) return;
    at->second = value;
    later();
  }
  void later() {
    if (!std::exchange(changed, true)) next_ = Scheduler::add(handler(this, &State::write));
  }
  void write() {
    if (!std::exchange(changed, false)) return;
    Scheduler::remove(next_);
    std::string text;
    for (auto& [key, value] : all) text += escaped(key) + '\t' + escaped(value) + '\n';
    if (!Files::writeFile(file(), text)) logger::error("本地设置无法写入：{}", file());
  }

 private:
  Scheduler::Id next_ = 0;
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
  return error == std::errc() && end == text.data() + text.size() && !text.empty() ? value : otherwise;
}
void KeyValueStore::setInteger(const std::string& key, int64_t value) { state->set(key, std::to_string(value)); }
void KeyValueStore::remove(const std::string& key) {
  if (state->all.erase(key)) state->later();
}
void KeyValueStore::flush() { state->write(); }
