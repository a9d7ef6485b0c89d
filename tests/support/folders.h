// The folders that this program was built from and in. Only folders.cpp is compiled with their names, so that ccache can
// serve all other files to every checkout.
#pragma once
#include <string>

std::string inSource(const std::string& path);  // inSource("res/excelConfig")
std::string inBuild(const std::string& path);
