#include "platform/scene/font.h"

#include <ft2build.h>

#include <array>
#include <cmath>
#include <filesystem>
#include <map>
#include <utility>

#include "platform/core/files.h"
#include "platform/core/log.h"
#include FT_FREETYPE_H
#include FT_ADVANCES_H

namespace {

// Instead of the file that a character is taken from:
constexpr int kBox = -1;    // no font has it
constexpr int kNoInk = -2;  // there is nothing to draw

// What stands in for the game's own fonts, best first. Since Debian 13, the first one is called Medium.
constexpr const char* kBrushFonts[] = {"lxgw-wenkai/LXGWWenKai-Bold.ttf", "lxgw-wenkai/LXGWWenKai-Medium.ttf",
                                       "lxgw-wenkai/LXGWWenKai-Regular.ttf", "arphic/ukai.ttc"};
constexpr const char* kPlainFonts[] = {
    "wqy/wqy-microhei.ttc",         "droid/DroidSansFallbackFull.ttf", "DroidSansFallback.ttf", "wqy/wqy-zenhei.ttc",
    "noto/NotoSansCJK-Regular.ttc", "NotoSansCJK-Regular.ttc",         "dejavu/DejaVuSans.ttf"};
constexpr const char* kFolders[] = {"/usr/share/fonts/truetype/", "/usr/share/fonts/opentype/",
                                    "/usr/local/share/fonts/", "/system/fonts/"};

// Each thread has its own library, as it has its own fonts.
FT_Library library() {
  struct Library {
    FT_Library handle = nullptr;
    Library() { FT_Init_FreeType(&handle); }
    ~Library() { FT_Done_FreeType(handle); }
  };
  thread_local Library ofThread;
  return ofThread.handle;
}

// Joiners, direction marks, variation selectors and control characters.
bool isUnseen(char32_t c) {
  return c < 32 || (c >= 0x7f && c < 0xa0) || c == 0xad || (c >= 0x200b && c < 0x2010) || (c >= 0x2028 && c < 0x202f) ||
         (c >= 0x2060 && c < 0x2070) || (c >= 0xfe00 && c < 0xfe10) || c == 0xfeff || c >= 0xe0000;
}

GlyphPicture emptyBox(int pixels, float advance) {
  const int lineWidth = std::max(1, pixels / 16);
  const int gap = std::max(1, pixels / 12);  // on the left and on the right
  const int width = std::max(3, int(float(pixels) * advance) - 2 * gap);
  const int height = pixels * 4 / 5;
  GlyphPicture box{gap, height, width, height, {}};
  box.covered.assign(size_t(width) * size_t(height), 0);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const bool isOnLine = x < lineWidth || y < lineWidth || x >= width - lineWidth || y >= height - lineWidth;
      if (isOnLine) box.covered[size_t(y * width + x)] = 255;
    }
  }
  return box;
}

}  // namespace

// Lays copies of the picture on each other, one for each pixel of a disc as large as the rim. Stroking the outlines
// instead would take most of the time in which a screen first opens.
GlyphPicture rimOf(const GlyphPicture& ink, float rim) {
  if (ink.covered.empty()) return {};
  const int reach = int(std::ceil(rim));
  GlyphPicture outline{ink.left - reach, ink.top + reach, ink.width + 2 * reach, ink.height + 2 * reach, {}};

  // With rows as long as the rim's, a step aside or down is one offset for all pixels: a loop that compilers vectorise.
  std::vector<uint8_t> rows(size_t(outline.width) * size_t(ink.height));
  for (int y = 0; y < ink.height; ++y)
    std::copy_n(ink.covered.data() + y * ink.width, ink.width, rows.data() + y * outline.width);
  outline.covered.resize(rows.size() + size_t(2 * reach * (outline.width + 1)));  // up to the end of the last copy

  for (int down = 0; down <= 2 * reach; ++down) {
    for (int right = 0; right <= 2 * reach; ++right) {
      const float distance = std::hypot(float(down - reach), float(right - reach));
      const float strength = std::clamp(rim + 1 - distance, 0.f, 1.f);  // less than 1 at the edge of the disc
      const auto strengthIn256ths = uint16_t(256 * strength);
      uint8_t* copy = outline.covered.data() + down * outline.width + right;
      if (strength == 1) {
        for (size_t i = 0; i < rows.size(); ++i) copy[i] = std::max(copy[i], rows[i]);
      } else if (strength > 0) {
        for (size_t i = 0; i < rows.size(); ++i)
          copy[i] = std::max(copy[i], uint8_t(uint16_t(rows[i] * strengthIn256ths) >> 8));
      }
    }
  }

  outline.covered.resize(size_t(outline.width) * size_t(outline.height));
  return outline;
}

struct Font::FontFiles {
  struct File {
    std::string path;
    FT_Face face = nullptr;
    bool wasOpened = false;  // if `face` is null then, the file is damaged
  };
  std::vector<File> files;
  bool isQuiet = false;  // for a worker: the main thread opens the same files, and reports what is wrong with them

  void add(const std::string& path) {
    std::error_code none;
    if (std::filesystem::is_regular_file(path, none)) files.push_back({path, nullptr, false});
  }

  void addSystemFont(const char* name) {
    for (const char* folder : kFolders) add(std::string(folder) + name);
  }

  // Null for a damaged file. Each is opened only when the fonts before it lack a character.
  FT_Face open(size_t i) {
    File& file = files[i];
    if (file.wasOpened) return file.face;
    file.wasOpened = true;
    const bool isReadable = FT_New_Face(library(), file.path.c_str(), 0, &file.face) == 0;
    if (isReadable && FT_IS_SCALABLE(file.face)) return file.face;
    if (!isQuiet) logger::error("字体文件无法读取：{}", file.path);
    if (file.face) FT_Done_Face(std::exchange(file.face, nullptr));
    return nullptr;
  }

  ~FontFiles() {
    for (File& file : files)
      if (file.face) FT_Done_Face(file.face);
  }
};

static Font::ByName& fontsOfThread() {
  library();  // made first, so that it is destroyed after the fonts
  thread_local Font::ByName fonts;
  return fonts;
}

void Font::closeAll() { fontsOfThread().clear(); }
void Font::useInThisThread(ByName fonts) { fontsOfThread() = std::move(fonts); }

Font::ByName Font::makeForWorker() {
  ByName fonts;
  for (std::string_view name : {plain, brush}) {
    auto font = std::unique_ptr<Font>(new Font(name));
    font->files_->isQuiet = true;
    fonts.emplace(name, std::move(font));
  }
  return fonts;
}

Font& Font::named(std::string_view name) {
  auto& fonts = fontsOfThread();
  auto found = fonts.find(name);
  if (found == fonts.end()) found = fonts.emplace(name, new Font(name)).first;
  return *found->second;
}

Font::Font(std::string_view name) : name_(name), files_(std::make_unique<FontFiles>()) {
  files_->add(Files::find(name));
  if (name == brush)
    for (const char* file : kBrushFonts) files_->addSystemFont(file);
  for (const char* file : kPlainFonts) files_->addSystemFont(file);
  if (files_->files.empty())
    logger::error("没有找到任何字体，文字显示为方框；请安装 fonts-lxgw-wenkai 和 fonts-wqy-microhei");
}

Font::~Font() = default;

// As layouts count on: at the usual size of 22 a line is 29 units high.
float Font::lineHeight(float fontSize) { return std::round(fontSize * 29 / 22); }
float Font::baseline(float fontSize) { return std::round(fontSize * 0.31f); }

const Font::Character& Font::addCharacter(char32_t c) {
  auto& page = pages_[c >> 8];
  if (!page) page.reset(new Character[256]);
  Character& added = page[c & 255];
  added = findCharacter(c);
  return added;
}

Font::Character Font::findCharacter(char32_t c) {
  if (c == '\t') return {4 * advance(' '), kNoInk};
  if (isUnseen(c)) return {0, kNoInk};

  for (size_t i = 0; i < files_->files.size(); ++i) {
    FT_Face face = files_->open(i);
    FT_UInt glyph = face ? FT_Get_Char_Index(face, c) : 0;
    FT_Fixed advance = 0;
    const bool hasGlyph = glyph && FT_Get_Advance(face, glyph, FT_LOAD_NO_SCALE, &advance) == 0;
    if (!hasGlyph) continue;
    const auto fontSize = float(std::max<int>(face->units_per_EM, 1));
    return {std::clamp(float(advance) / fontSize, 0.f, 4.f), int(i)};
  }

  constexpr char32_t firstChinese = 0x2e80;
  return {c < firstChinese ? 0.6f : 1.f, c == ' ' ? kNoInk : kBox};
}

GlyphPicture Font::draw(char32_t c, int pixels) {
  const auto [advance, file] = character(c);
  if (file == kNoInk) return {};
  if (file == kBox) return emptyBox(pixels, advance);

  FT_Face face = files_->open(size_t(file));
  FT_Set_Pixel_Sizes(face, 0, FT_UInt(pixels));

  // Light hinting moves strokes onto whole rows of pixels and leaves the widths alone. It takes longer than all the rest,
  // and only small print is clearer for it.
  const bool isSmallPrint = pixels < 32 && name_ != brush;
  const FT_Int32 hinting = isSmallPrint ? FT_LOAD_TARGET_LIGHT : FT_LOAD_NO_HINTING;
  if (FT_Load_Char(face, c, FT_LOAD_NO_BITMAP | FT_LOAD_RENDER | hinting) != 0) return {};

  const FT_Bitmap& bitmap = face->glyph->bitmap;
  GlyphPicture picture{face->glyph->bitmap_left, face->glyph->bitmap_top, int(bitmap.width), int(bitmap.rows), {}};
  picture.covered.resize(size_t(bitmap.width) * bitmap.rows);
  for (size_t y = 0; y < bitmap.rows; ++y) {
    std::copy_n(bitmap.buffer + std::ptrdiff_t(y) * bitmap.pitch, bitmap.width,
                picture.covered.begin() + std::ptrdiff_t(y * bitmap.width));
  }
  return picture;
}
