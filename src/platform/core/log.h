// The client's log. A call below the level costs one comparison; text from outside is an argument, never a format.
//   logger::info("加载特效：{}", name);
#pragma once
#include <fmt/core.h>

#include <string_view>

enum class LogLevel { DEBUG, INFO, WARN, ERROR, FATAL };

namespace logger {

inline LogLevel level = LogLevel::DEBUG;

void write(LogLevel level, fmt::string_view format, fmt::format_args args);

template <class... A>
void log(LogLevel at, fmt::format_string<A...> format, const A&... args) {
  if (at >= level) write(at, format, fmt::make_format_args(args...));
}
template <class... A>
void debug(fmt::format_string<A...> format, const A&... args) {
  log(LogLevel::DEBUG, format, args...);
}
template <class... A>
void info(fmt::format_string<A...> format, const A&... args) {
  log(LogLevel::INFO, format, args...);
}
template <class... A>
void warn(fmt::format_string<A...> format, const A&... args) {
  log(LogLevel::WARN, format, args...);
}
template <class... A>
void error(fmt::format_string<A...> format, const A&... args) {
  log(LogLevel::ERROR, format, args...);
}
template <class... A>
void fatal(fmt::format_string<A...> format, const A&... args) {
  log(LogLevel::FATAL, format, args...);
}

}  // namespace logger
