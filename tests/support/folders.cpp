#include "support/folders.h"

std::string inSource(const std::string& path) { return SOURCE_DIR "/" + path; }
std::string inBuild(const std::string& path) { return BUILD_DIR "/" + path; }
