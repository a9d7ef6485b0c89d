// The catalogue of developer tests, sorted by what they show. Developers start a test by its name. Some names are
// misleading, so the text after each name says what the test shows.
#pragma once
#include "debug/test_panel.h"

inline DeveloperTest emptyTest(const char* name) { return {name, "空测试", {}}; }  // a name with no test behind it

std::vector<DeveloperTest> effectTests();
std::vector<DeveloperTest> figureTests();
std::vector<DeveloperTest> widgetTests();
std::vector<DeveloperTest> listTests();
std::vector<DeveloperTest> mapTests();
std::vector<DeveloperTest> toolTests();
std::vector<DeveloperTest> dataTests();
std::vector<DeveloperTest> textTests();
