// Tells the player a text of TextWords in a line over the screen, for a moment: say(3702), say(1238, level).
#pragma once
#include "game/game_ui.h"
#include "game/text_words.h"

template <class... A>
void say(int text, const A&... values) {
  GameUi::current().showSysMessage(TextWords::get(text, values...));
}
