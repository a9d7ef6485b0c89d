// The catalogue of developer tests, by what they show.
#pragma once
#include "debug/test_panel.h"

std::vector<DeveloperTest> effectTests();
std::vector<DeveloperTest> figureTests();
std::vector<DeveloperTest> widgetTests();
std::vector<DeveloperTest> listTests();
std::vector<DeveloperTest> mapTests();
std::vector<DeveloperTest> toolTests();
std::vector<DeveloperTest> dataTests();
std::vector<DeveloperTest> textTests();
