// The game master's commands as text: "zb add 401 4012 10" gives 10 of item 4012, "zb add 407 110 1" a level. The
// first number is a kind of GamePowerConfig, the second a thing of that kind.
#pragma once
#include <string>
#include <string_view>
#include <vector>

using GmLines = std::vector<std::string>;

// A line that is not for the server: it drops the link.
inline constexpr std::string_view closeNetLine = "closeNet";

// What was typed behind a preset. Numbers are pairs, one line each: "4013 1 4014" with "zb add 401 " adds 1 of the
// first and 0, the server's usual count, of the second.
GmLines typedLines(std::string_view typed, const std::string& preset);
GmLines levelLines(int64_t level, int64_t change);  // empty if the lowest or highest level is reached already

// A file of commands below Files::writablePath(), one a line. "--" begins a comment.
class CommandFile {
 public:
  // A file that isn't there yet is created with this content.
  CommandFile(const char* name, const char* content) : name_(name), content_(content) {}

  std::string path() const;
  bool create() const;  // false when it was there, or can't be written
  GmLines lines() const;
  void edit() const;  // in the desktop's own editor

 private:
  const char* name_;
  const char* content_;
};
