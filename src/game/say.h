// A short message that floats by, from the table of texts:
//
//   say(541);
//   say(366004, name, level);
#pragma once
#include "game/game_ui.h"
#include "game/text_words.h"

template <class... A>
void say(int textWord, const A&... arguments) {
  GameUi::current().showSysMessage(TextWords::get(textWord, arguments...));
}
