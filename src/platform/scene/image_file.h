// Picture files: png, jpg and webp.
#pragma once
#include <string>

#include "platform/scene/texture.h"

// None for a file that is missing, damaged or larger than any device shows; a log line names it.
Image readImage(const std::string& path);
bool writePng(const std::string& path, const Image& image);
