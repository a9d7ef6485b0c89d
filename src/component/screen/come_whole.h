// What a tap or an answer brings into sight comes whole, not picture by picture: until all its pictures are there, or for
// a moment at most, the last frame stays on the screen.
#pragma once

void comeWhole();
