// The steps that expect something of the client.
#include <fmt/format.h>

#include <filesystem>
#include <set>

#include "component/screen/overlays.h"
#include "platform/core/files.h"
#include "play/client.h"
#include "play/play.h"
#include "play/widgets.h"
#include "play/words.h"
#include "support/folders.h"

namespace {

// The whole text, or a part of it behind "~".
bool matches(std::string_view text, std::string_view expected) {
  return expected.starts_with('~') ? text.find(expected.substr(1)) != text.npos : text == expected;
}

bool hasMatch(const std::vector<std::string>& texts, std::string_view expected) {
  return std::ranges::any_of(texts, [&](const std::string& text) { return matches(text, expected); });
}

bool isShown(const std::string& panel) { return Client::panel(panel) || Client::popup(panel); }

// Whether the source has a panel of this name, as a class or a NAME: the client only knows panels that it has built.
bool hasCode(const std::string& panel) {
  static std::set<std::string> known;
  if (known.contains(panel)) return true;

  const std::string declarations[] = {"class " + panel + ' ', "struct " + panel + ' ', "NAME = \"" + panel + '"'};
  for (const char* folder : {"src", "tests/gallery", "tests/play"}) {
    for (const auto& file : std::filesystem::recursive_directory_iterator(inSource(folder))) {
      if (!file.is_regular_file()) continue;
      const std::string code = Files::readFile(file.path().string());
      auto isInCode = [&code](const std::string& declaration) { return code.find(declaration) != code.npos; };
      if (!std::ranges::any_of(declarations, isInCode)) continue;
      known.insert(panel);
      return true;
    }
  }
  return false;
}

}  // namespace

const Play::Step Play::expectations[] = {{"shown", &Play::expectShown}, {"hidden", &Play::expectHidden},
                                         {"text", &Play::expectText},   {"message", &Play::expectMessage},
                                         {"sent", &Play::expectSent},   {"unsent", &Play::expectUnsent},
                                         {"asked", &Play::expectAsked}, {"unasked", &Play::expectUnasked}};

// What is expected may take a second, as the answer of a server or a panel that slides in does.
void Play::expect(Words& words) {
  const Words start = words;
  tryFor(1, [&] {
    words = start;
    carryOutOneOf(expectations, words);
  });
}

// ---- what the player sees

void Play::expectShown(Words& words) {
  Words wholeName = words;
  const std::string panel = words.takeWord("a panel");
  if (!isShown(panel)) throw Failed{panel + " shown", namesShown()};
  if (words.isAtEnd()) return;

  words = wholeName;
  expectSeen(findWidget(words));
}

void Play::expectHidden(Words& words) {
  Words wholeName = words;
  const std::string panel = words.takeWord("a panel");
  if (!words.isAtEnd()) {
    words = wholeName;
    if (hiddenPart(findWidget(words)).empty()) throw Failed{"a hidden widget", "it is seen"};
    return;
  }

  if (isShown(panel)) throw Failed{panel + " hidden", "it is shown"};
  if (!hasCode(panel)) throw Failed{panel + " hidden", "no panel has this name"};
}

void Play::expectText(Words& words) {
  const Node& widget = findWidget(words);
  const std::string text = textOf(widget);
  std::string all = allTextsOf(widget);
  if (all.empty()) all = text;

  const std::string expected = words.takeRest();
  if (!matches(text, expected) && !matches(all, expected)) throw Failed{expected, all.empty() ? "no text" : all};
}

void Play::expectMessage(Words& words) {
  const std::string expected = words.takeRest();
  for (const std::string& message : UISysMessage::takeShown()) messages_.push_back(message);
  if (!hasMatch(messages_, expected)) throw Failed{expected, joined(messages_)};
  messages_.clear();
}

// ---- what the client asks of the server and of the phone

void Play::expectSent(Words& words) {
  const int command = int(words.takeNumber("a command"));
  const std::string fields = words.isAtEnd() ? "{}" : words.takeRest();
  if (!server_.wasSent(command, fields)) throw Failed{fmt::format("{} {}", command, fields), joined(server_.sent())};
  server_.forgetSent();
}

void Play::expectUnsent(Words& words) {
  const int command = int(words.takeNumber("a command"));
  const std::string fields = words.isAtEnd() ? "{}" : words.takeRest();
  passTime(1);  // the message may be on its way
  if (server_.wasSent(command, fields)) throw Failed{"it not to be sent", joined(server_.sent())};
}

std::vector<std::string>& Play::phoneCalls() {
  if (!phone_) throw Failed{"a phone", "a desktop"};
  return phone_->calls;
}

void Play::expectAsked(Words& words) {
  std::vector<std::string>& calls = phoneCalls();
  const std::string expected = words.takeRest();
  if (!hasMatch(calls, expected)) throw Failed{expected, joined(calls)};
  calls.clear();
}

void Play::expectUnasked(Words& words) {
  const std::vector<std::string>& calls = phoneCalls();
  const std::string unexpected = words.takeRest();
  passTime(1);
  if (hasMatch(calls, unexpected)) throw Failed{"it not to be asked", joined(calls)};
}
