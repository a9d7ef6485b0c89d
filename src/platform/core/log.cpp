#include "platform/core/log.h"

#define SPDLOG_COMPILED_LIB
#define SPDLOG_SHARED_LIB
#include <spdlog/logger.h>
#include <spdlog/sinks/rotating_file_sink.h>
#include <spdlog/sinks/stdout_sinks.h>

#include <filesystem>
#include <set>

#include "platform/core/clock.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"

namespace fs = std::filesystem;

namespace {

constexpr auto kFileName = "bwqGame_";  // the day follows
constexpr const char* kLevelNames[] = {"DEBUG", "INFO", "WARN", "ERROR", "FATAL"};

struct State {
  spdlog::logger out{"", std::make_shared<spdlog::sinks::stderr_sink_st>()};
  bool (*isMuted)() = [] { return false; };

  State() {
    out.set_pattern("%c %v");
    out.set_level(spdlog::level::trace);  // logger::level decides
    out.flush_on(spdlog::level::trace);   // a crash must not swallow its reason
  }
};
UntilRestart<State> state;

// A line break or an escape sequence in a name that a player chose must not look like a record of ours.
void keepOnLine(std::string& text) {
  for (size_t i = 0; i < text.size(); ++i) {
    auto c = static_cast<unsigned char>(text[i]);
    bool isLongControl = i > 0 && text[i - 1] == '\xc2' && c < 0xa0;  // U+0080 to U+009F, in two bytes
    if ((c < ' ' && c != '\t') || c == 0x7f) text[i] = ' ';
    if (isLongControl) text[i - 1] = text[i] = ' ';
  }
}

// Makes room for a new file: those of the latest days stay.
void dropOldFiles() {
  constexpr size_t mostFiles = 10;
  std::error_code ignored;
  std::set<std::string> byDay;
  for (const auto& entry : fs::directory_iterator(Files::publicPath(), ignored))
    if (entry.path().filename().string().starts_with(kFileName)) byDay.insert(entry.path().string());
  while (byDay.size() >= mostFiles) {
    Files::remove(*byDay.begin());
    byDay.erase(byDay.begin());
  }
}

}  // namespace

void logger::setLevel(LogLevel to) {
  warn("Logger: changing loglevel from {} to {}", kLevelNames[int(level)], kLevelNames[int(to)]);
  level = to;
}

void logger::openFile() {
  std::time_t now = Clock::now();
  char day[] = "2000_01_01.txt";
  std::strftime(day, sizeof day, "%Y_%m_%d.txt", std::localtime(&now));

  try {
    constexpr size_t largestFile = 8 << 20;  // bytes
    constexpr size_t olderParts = 1;         // a file that has become too large is kept, and a new one begun
    dropOldFiles();
    using Sink = spdlog::sinks::rotating_file_sink_st;
    auto file = std::make_shared<Sink>(Files::publicPath() + kFileName + day, largestFile, olderParts);
    file->set_pattern("%c %v");
    state->out.sinks().push_back(file);
  } catch (const spdlog::spdlog_ex& e) {
    error("日志文件无法打开：{}", e.what());
  }
}

void logger::muteWhen(bool (*isMuted)()) { state->isMuted = isMuted; }

void logger::write(LogLevel at, fmt::string_view format, fmt::format_args args) {
  if (state->isMuted()) return;

  std::string text = kLevelNames[int(at)];
  try {
    text += ' ' + fmt::vformat(format, args);
  } catch (const std::exception& e) {
    text += std::string(" Error formatting log message: ") + e.what();
  }
  keepOnLine(text);

  using Time = spdlog::log_clock::time_point;
  const std::chrono::duration<double> now(Clock::preciseNow());
  state->out.log(Time(std::chrono::duration_cast<Time::duration>(now)), {}, spdlog::level::info, text);
}
