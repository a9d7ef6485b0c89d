#include "platform/core/log.h"

#include <fmt/format.h>

#include <cstdio>

void logger::write(LogLevel at, fmt::string_view format, fmt::format_args args) {
  static constexpr const char* names[] = {"DEBUG", "INFO", "WARN", "ERROR", "FATAL"};
  std::string line = fmt::vformat(format, args);
  for (char& c : line)
    if (static_cast<unsigned char>(c) < ' ' && c != '\t') c = ' ';
  std::fprintf(stderr, "%s %s\n", names[int(at)], line.c_str());
}
