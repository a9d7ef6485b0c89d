// The folders that this program was built from and in. One small file names them, so that ccache serves every checkout.
#pragma once
#include <string>

std::string inSource(const std::string& path);  // inSource("res/excelConfig")
std::string inBuild(const std::string& path);
