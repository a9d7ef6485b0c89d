// The text for a state or kind that the server names by a number: those of a subject follow each other in TextWords.
// One that the client doesn't know has none.
#pragma once
#include <string>

std::string stateText(int first, int state);
