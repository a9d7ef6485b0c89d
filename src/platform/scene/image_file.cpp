#include "platform/scene/image_file.h"

#include <SDL2/SDL_image.h>
#include <fmt/format.h>

#include "platform/core/clock.h"
#include "platform/core/files.h"
#include "platform/core/log.h"

namespace {

constexpr int kLongestSide = 8192;
constexpr int64_t kMostPixels = 4096 * 4096;

// What a file's first bytes tell. By itself the library would accept other kinds, too, which may unpack to gigabytes.
struct Header {
  enum Kind { NONE, PNG, WEBP, JPEG } kind = NONE;
  int width = 0, height = 0;
};

// Numbers of two bytes, with the larger or the smaller part first.
int bigEndian(const uint8_t* b) { return b[0] << 8 | b[1]; }
int littleEndian(const uint8_t* b) { return b[0] | b[1] << 8; }

Header headerOf(const std::vector<uint8_t>& bytes) {
  auto has = [&](size_t at, std::string_view text) { return std::memcmp(&bytes[at], text.data(), text.size()) == 0; };
  if (bytes.size() < 32) return {};

  if (has(0, "\x89PNG\r\n\x1a\n") && has(12, "IHDR")) {
    // Each side has four bytes. One that needs the upper two is too long anyway.
    if (bytes[16] > 0 || bytes[17] > 0 || bytes[20] > 0 || bytes[21] > 0) return {Header::PNG, 1 << 16, 1 << 16};
    return {Header::PNG, bigEndian(&bytes[18]), bigEndian(&bytes[22])};
  }

  if (has(0, "RIFF") && has(8, "WEBP")) {
    if (has(12, "VP8X")) {  // each side less 1, in three bytes
      const int width = 1 + littleEndian(&bytes[24]) + (bytes[26] << 16);
      const int height = 1 + littleEndian(&bytes[27]) + (bytes[29] << 16);
      return {Header::WEBP, width, height};
    }
    if (has(12, "VP8L")) {  // each side less 1, in 14 bits
      const int width = 1 + (littleEndian(&bytes[21]) & 0x3fff);
      const int height = 1 + ((littleEndian(&bytes[22]) >> 6 | bytes[24] << 10) & 0x3fff);
      return {Header::WEBP, width, height};
    }
    return {Header::WEBP, littleEndian(&bytes[26]) & 0x3fff, littleEndian(&bytes[28]) & 0x3fff};
  }

  if (!has(0, "\xff\xd8")) return {};
  // A JPEG is a row of segments: 0xff, the kind, two bytes for the length, and the content.
  for (size_t at = 2; at + 9 < bytes.size() && bytes[at] == 0xff; at += 2 + size_t(bigEndian(&bytes[at + 2]))) {
    const uint8_t kind = bytes[at + 1];
    // No length follows these kinds, so the library would read on at another place than this loop. No camera writes
    // them here.
    if (kind <= 0x01 || (kind >= 0xd0 && kind <= 0xd9) || kind == 0xff) return {};
    const bool isFrame = kind >= 0xc0 && kind <= 0xc2;
    if (isFrame) return {Header::JPEG, bigEndian(&bytes[at + 7]), bigEndian(&bytes[at + 5])};
    // These are frames, too, but no camera packs them like this, and they would keep the library busy for long.
    const bool isRareFrame = kind > 0xc4 && kind <= 0xcf;
    if (isRareFrame) return {};
  }
  return {};
}

// Why a picture with this header isn't read; empty when it is.
std::string faultIn(const Header& header, const std::string& path) {
  auto [kind, width, height] = header;
  if (width < 1 || height < 1) return "图片文件无法读取：" + path;
  const bool isTooLarge = width > kLongestSide || height > kLongestSide || int64_t(width) * height > kMostPixels;
  return isTooLarge ? fmt::format("图片太大：{} ({} x {})", path, width, height) : "";
}

// Keeps only what makes the picture: a few bytes of packed remarks unpack to as many megabytes, and nobody reads them.
void dropRemarks(std::vector<uint8_t>& png) {
  constexpr size_t signature = 8;       // bytes at the beginning of the file
  constexpr size_t chunkOverhead = 12;  // bytes of a chunk besides its content: length, kind and checksum

  size_t at = signature;
  size_t keptEnd = signature;  // the chunks to keep are moved together up to here
  while (at + chunkOverhead <= png.size()) {
    const size_t contentSize = size_t(bigEndian(&png[at])) << 16 | size_t(bigEndian(&png[at + 2]));
    std::string_view kind(reinterpret_cast<const char*>(&png[at + 4]), 4);
    if (contentSize > png.size() - at - chunkOverhead) break;
    const size_t size = contentSize + chunkOverhead;
    const bool isNeeded = std::isupper(uint8_t(kind[0])) || kind == "tRNS";
    if (isNeeded) {
      std::memmove(&png[keptEnd], &png[at], size);
      keptEnd += size;
    }
    at += size;
  }
  png.resize(keptEnd);
}

// A JPEG may come in passes, each over the whole picture. Photos have about ten, but thousands fit into a small file,
// and keep the library busy for long. The mark before each pass is counted wherever it stands, as the library may skip
// other bytes of a damaged file than we would. A film may follow the photo, and has such a mark by chance every 64 KB.
// So one mark is forgotten every 16 KB.
bool hasTooManyPasses(const std::vector<uint8_t>& jpeg) {
  constexpr size_t mostPasses = 64;
  constexpr size_t bytesPerPass = 16 << 10;
  size_t allForgotten = 0;  // the place in the file at which all marks so far are forgotten
  for (size_t at = 1; at < jpeg.size(); ++at) {
    const bool isMark = jpeg[at - 1] == 0xff && jpeg[at] == 0xda;
    if (!isMark) continue;
    allForgotten = std::max(allForgotten, at) + bytesPerPass;
    if (allForgotten - at > mostPasses * bytesPerPass) return true;
  }
  return false;
}

constexpr int64_t kLargestFile = 64 << 20;  // bytes

// The file's first bytes, `most` at most. None of a file that is too large.
std::vector<uint8_t> bytesOf(const std::string& path, int64_t most = kLargestFile) {
  std::vector<uint8_t> bytes;
  SDL_RWops* file = SDL_RWFromFile(path.c_str(), "rb");
  if (!file) return bytes;
  int64_t size = SDL_RWsize(file);
  if (size > 0 && size <= kLargestFile) {
    bytes.resize(size_t(std::min(size, most)));
    bytes.resize(SDL_RWread(file, bytes.data(), 1, bytes.size()));
  }
  SDL_RWclose(file);
  return bytes;
}

// Gives the library the file's bytes, but pretends that the file ends after two seconds of work: a small file may keep
// the library busy for minutes. The reader of PNGs ignores the end and unpacks whatever it gets. So it gets noise, in
// which it soon finds a fault.
struct Source {
  const std::vector<uint8_t>& bytes;
  size_t at = 0;
  uint32_t noise = 1;
  const double deadline = Clock::threadTime() + 2;

  static Source& of(SDL_RWops* file) { return *static_cast<Source*>(file->hidden.unknown.data1); }
  static Sint64 size(SDL_RWops* file) { return Sint64(of(file).bytes.size()); }
  static Sint64 seek(SDL_RWops* file, Sint64 by, int whence) {
    Source& source = of(file);
    Sint64 start = whence == RW_SEEK_CUR ? Sint64(source.at) : 0;
    if (whence == RW_SEEK_END) start = size(file);
    source.at = size_t(std::clamp<Sint64>(start + by, 0, size(file)));
    return Sint64(source.at);
  }
  static size_t read(SDL_RWops* file, void* target, size_t itemSize, size_t count) {
    Source& source = of(file);
    if (itemSize == 0) return 0;
    if (Clock::threadTime() > source.deadline) source.at = source.bytes.size();
    const size_t wanted = itemSize * count;
    const size_t given = std::min(wanted, source.bytes.size() - source.at);
    auto* out = std::copy_n(source.bytes.data() + source.at, given, static_cast<uint8_t*>(target));
    for (size_t left = wanted - given; left > 0; --left) {
      source.noise = source.noise * 1103515245 + 12345;
      *out++ = uint8_t(source.noise >> 16);
    }
    source.at += given;
    return given / itemSize;
  }
};

// Multiplies each colour by alpha / 255, and rounds it; red and blue together.
void premultiply(Image& image) {
  uint32_t* end = image.row(image.height);
  for (uint32_t* at = image.row(0); at < end; ++at) {
    uint32_t c = *at;
    uint32_t a = c >> 24;
    if (a == 255) continue;
    uint32_t rb = (c & 0xff00ff) * a + 0x800080;
    uint32_t g = (c >> 8 & 0xff) * a + 0x80;
    rb = (rb + (rb >> 8 & 0xff00ff)) >> 8 & 0xff00ff;
    g = (g + (g >> 8)) >> 8;
    *at = rb | g << 8 | a << 24;
  }
}

// At its first picture, the library fills in a table of its decoders, without a lock. On ARM, a second thread could see
// the table marked as full before it sees what stands in it, and would crash. So it is filled before any picture.
void prepareLibrary() {
  [[maybe_unused]] static const int formats = IMG_Init(IMG_INIT_PNG | IMG_INIT_WEBP | IMG_INIT_JPG);
}

}  // namespace

std::string_view pictureStem(std::string_view name) {
  constexpr std::string_view packed = ".pvr.ccz";
  if (name.ends_with(packed)) return name.substr(0, name.size() - packed.size());
  size_t dot = name.rfind('.');
  return dot == name.npos || name.find('/', dot) != name.npos ? name : name.substr(0, dot);
}

std::string findImage(std::string_view name) {
  for (const char* ending : {".png", ".webp", ".jpg"})
    if (std::string path = Files::find(std::string(pictureStem(name)) + ending); !path.empty()) return path;
  return {};
}

Image readImage(const std::string& path, std::string& fault) {
  std::vector<uint8_t> bytes = bytesOf(path);
  const Header header = headerOf(bytes);
  fault = faultIn(header, path);
  if (!fault.empty()) return {};
  if (header.kind == Header::PNG) dropRemarks(bytes);

  SDL_Surface* read = nullptr;
  if (header.kind != Header::JPEG || !hasTooManyPasses(bytes)) {
    // In the order of Header::Kind.
    constexpr decltype(&IMG_LoadPNG_RW) readers[] = {nullptr, IMG_LoadPNG_RW, IMG_LoadWEBP_RW, IMG_LoadJPG_RW};
    Source source{bytes};
    SDL_RWops file{};
    file.size = &Source::size;
    file.seek = &Source::seek;
    file.read = &Source::read;
    file.hidden.unknown.data1 = &source;
    prepareLibrary();
    read = readers[header.kind](&file);
  }

  const bool isAsHeaderSays = read && read->w == header.width && read->h == header.height;
  Image image;
  if (isAsHeaderSays) {
    image = Image(read->w, read->h);
    SDL_Surface* target = surfaceOf(image);
    SDL_SetSurfaceBlendMode(read, SDL_BLENDMODE_NONE);
    SDL_BlitSurface(read, nullptr, target, nullptr);
    SDL_FreeSurface(target);
    if (header.kind != Header::JPEG) premultiply(image);  // a JPEG is opaque
  } else {
    fault = fmt::format("图片文件已损坏：{} ({})", path, SDL_GetError());
  }
  SDL_FreeSurface(read);
  return image;
}

Image readImage(const std::string& path) {
  std::string ignored;
  return readImage(path, ignored);
}

Size imageSize(const std::string& path) {
  constexpr int firstBytes = 256 << 10;  // enough for most photos; a few have megabytes of remarks before the size
  Header header = headerOf(bytesOf(path, firstBytes));
  if (header.kind == Header::NONE) header = headerOf(bytesOf(path));
  const std::string fault = faultIn(header, path);
  if (fault.empty()) return {float(header.width), float(header.height)};
  logger::error("{}", fault);
  return {};
}

Image thumbnail(const Image& image, int side) {
  int square = std::min(image.width, image.height);
  int left = (image.width - square) / 2;
  int top = (image.height - square) / 2;
  Image small(side, side);

  // Each pixel is the mean of those that it covers, if only in part. These are the first of them, and the one behind the
  // last.
  auto begin = [=](int at) { return int(int64_t(at) * square / side); };
  auto end = [=](int at) { return int((int64_t(at + 1) * square + side - 1) / side); };
  for (int y = 0; y < side; ++y) {
    int y1 = begin(y);
    int y2 = end(y);
    for (int x = 0; x < side; ++x) {
      int x1 = begin(x);
      int x2 = end(x);
      uint64_t rb = 0, ga = 0;  // two sums of 32 bits in each, enough for 2^24 pixels: red and blue, green and alpha
      for (int v = y1; v < y2; ++v) {
        const uint32_t* row = image.row(top + v) + left;
        for (int u = x1; u < x2; ++u) {
          uint64_t c = row[u];
          rb += (c & 0xff) | (c & 0xff0000) << 16;
          ga += (c >> 8 & 0xff) | (c & 0xff000000) << 8;
        }
      }

      uint64_t count = uint64_t(x2 - x1) * uint64_t(y2 - y1);
      auto mean = [=](uint64_t sum) { return uint32_t((sum + count / 2) / count); };
      small.row(y)[x] = mean(rb & ~0u) | mean(ga & ~0u) << 8 | mean(rb >> 32) << 16 | mean(ga >> 32) << 24;
    }
  }
  return small;
}

SDL_Surface* surfaceOf(const Image& image) {
  return SDL_CreateRGBSurfaceWithFormatFrom(image.pixels.get(), image.width, image.height, 32, image.width * 4,
                                            SDL_PIXELFORMAT_ABGR8888);
}

namespace {
bool write(const std::string& path, const Image& image, int (*writer)(SDL_Surface*, const char*, int),
           int quality = 0) {
  prepareLibrary();
  SDL_Surface* surface = surfaceOf(image);
  const bool isWritten = surface && writer(surface, path.c_str(), quality) == 0;
  SDL_FreeSurface(surface);
  return isWritten;
}
}  // namespace

bool writePng(const std::string& path, const Image& image) {
  Image straight(image.width, image.height);
  for (int i = 0; i < image.width * image.height; ++i) {
    uint32_t c = image.pixels[size_t(i)];
    uint32_t a = c >> 24;
    auto channel = [&](int shift) { return a ? std::min(255u, ((c >> shift & 255) * 255 + a / 2) / a) << shift : 0; };
    straight.pixels[size_t(i)] = channel(0) | channel(8) | channel(16) | a << 24;
  }
  return write(path, straight, [](SDL_Surface* s, const char* to, int) { return IMG_SavePNG(s, to); });
}

bool writeJpeg(const std::string& path, const Image& image, int quality) {
  return write(path, image, IMG_SaveJPG, quality);
}
