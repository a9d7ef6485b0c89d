// The client's log: the console and, once openFile() was called, a text file named after the day. A call below the level
// costs one comparison. Text from outside is an argument, never a format, and stays on its line.
//
//   logger::info("加载特效：{}", name);
//
// Messages are Chinese, since testers and operators read them, too. Only mistakes in our own code, layouts and tables
// are told in English: whoever reads about them mends them.
//
// Phones log only errors (app/game.cpp). So what their logs must show is logged as an error even if nothing is wrong:
// which screens open and close, how the link fares.
#pragma once
#include <fmt/core.h>

#include <string_view>

enum class LogLevel { Debug, Info, Warn, Error, Fatal };  // no capitals: phone builds define a macro DEBUG

namespace logger {

inline LogLevel level = LogLevel::Debug;

void setLevel(LogLevel to);  // the change itself is logged
// Opens the file in Files::publicPath(). It stays the same past midnight, until the client restarts.
void openFile();
void muteWhen(bool (*isMuted)());  // is asked for each record, which is dropped if it says yes

void write(LogLevel at, fmt::string_view format, fmt::format_args args);

template <class... A>
void log(LogLevel at, fmt::format_string<A...> format, const A&... args) {
  if (at >= level) write(at, format, fmt::make_format_args(args...));
}

template <class... A>
void debug(fmt::format_string<A...> format, const A&... args) {
  log(LogLevel::Debug, format, args...);
}

template <class... A>
void info(fmt::format_string<A...> format, const A&... args) {
  log(LogLevel::Info, format, args...);
}

template <class... A>
void warn(fmt::format_string<A...> format, const A&... args) {
  log(LogLevel::Warn, format, args...);
}

template <class... A>
void error(fmt::format_string<A...> format, const A&... args) {
  log(LogLevel::Error, format, args...);
}

template <class... A>
void fatal(fmt::format_string<A...> format, const A&... args) {
  log(LogLevel::Fatal, format, args...);
}

}  // namespace logger
