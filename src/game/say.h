// A short message that floats by, from the table of texts:
//
//   say(Words::bought);
//   say(366004, name, level);
//
// A function that answers no and tells the player why ends in OrSay. Without that ending it only looks.
#pragma once
#include "game/game_ui.h"
#include "game/text_words.h"

template <class... A>
void say(int textWord, const A&... arguments) {
  GameUi::current().showSysMessage(TextWords::get(textWord, arguments...));
}
