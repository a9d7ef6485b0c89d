// Picture files: png, jpg and webp.
#pragma once
#include <string>
#include <string_view>

#include "platform/scene/geometry.h"
#include "platform/scene/image.h"

struct SDL_Surface;

// A picture's name without its ending, since the same picture may be asked for with different ones.
std::string_view pictureStem(std::string_view name);
// The file of a picture whatever its ending: "x.png" serves for "x.pvr.ccz", too. Empty when there is none.
std::string findImage(std::string_view name);
// Empty for a file that is missing, damaged or larger than any device shows. Workers have no log, so it logs nothing.
Image readImage(const std::string& path);
Image readImage(const std::string& path, std::string& fault);  // `fault` gets what is wrong with the file
// The size that the file's first bytes tell; 0 x 0, with a log line, for what can't be a picture.
Size imageSize(const std::string& path);
SDL_Surface* surfaceOf(const Image& image);  // the same pixels, for SDL
// The middle of the picture, cut to a square and scaled to `side` pixels.
Image thumbnail(const Image& image, int side);
bool writePng(const std::string& path, const Image& image);
bool writeJpeg(const std::string& path, const Image& image, int quality);  // for an opaque picture; quality: up to 100
