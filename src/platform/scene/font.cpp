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

// What stands in for the game's own fonts, best first.
constexpr const char* kBrushFonts[] = {"lxgw-wenkai/LXGWWenKai-Bold.ttf", "lxgw-wenkai/LXGWWenKai-Regular.ttf",
                                       "arphic/ukai.ttc"};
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
  thread_local Library own;
  return own.handle;
}

// Joiners, direction marks, variation selectors and control characters.
bool isUnseen(char32_t c) {
  return c < 32 || (c >= 0x7f && c < 0xa0) || c == 0xad || (c >= 0x200b && c < 0x2010) || (c >= 0x2028 && c < 0x202f) ||
         (c >= 0x2060 && c < 0x2070) || (c >= 0xfe00 && c < 0xfe10) || c == 0xfeff || c >= 0xe0000;
}

GlyphPicture emptyBox(int pixels, float advance) {
  int line = std::max(1, pixels / 16);
  int gap = std::max(1, pixels / 12);
  GlyphPicture box{gap, pixels * 4 / 5, std::max(3, int(float(pixels) * advance) - 2 * gap), pixels * 4 / 5, {}};
  box.covered.assign(size_t(box.width) * size_t(box.height), 0);
  for (int y = 0; y < box.height; ++y) {
    for (int x = 0; x < box.width; ++x)
      if (x < line || y < line || x >= box.width - line || y >= box.height - line)
        box.covered[size_t(y * box.width + x)] = 255;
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
      const float part = std::clamp(rim + 1 - std::hypot(float(down - reach), float(right - reach)), 0.f, 1.f);
      const auto share = uint16_t(256 * part);
      uint8_t* to = outline.covered.data() + down * outline.width + right;
      if (part == 1) {
        for (size_t i = 0; i < rows.size(); ++i) to[i] = std::max(to[i], rows[i]);
      } else if (part > 0) {
        for (size_t i = 0; i < rows.size(); ++i) to[i] = std::max(to[i], uint8_t(uint16_t(rows[i] * share) >> 8));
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
    bool isTried = false;  // to open it; if `face` is null then, the file is damaged
  };
  std::vector<File> all;
  bool isQuiet = false;  // for a worker: the main thread opens the same files, and reports what is wrong with them

  void add(const std::string& path) {
    std::error_code none;
    if (std::filesystem::is_regular_file(path, none)) all.push_back({path, nullptr, false});
  }

  void addSystem(const char* name) {
    for (const char* folder : kFolders) add(std::string(folder) + name);
  }

  // Null for a damaged file. Each is opened only when the fonts before it lack a character.
  FT_Face open(size_t i) {
    File& file = all[i];
    if (!file.isTried) {
      file.isTried = true;
      if (FT_New_Face(library(), file.path.c_str(), 0, &file.face) != 0 || !FT_IS_SCALABLE(file.face)) {
        if (!isQuiet) logger::error("字体文件无法读取：{}", file.path);
        if (file.face) FT_Done_Face(std::exchange(file.face, nullptr));
      }
    }
    return file.face;
  }

  ~FontFiles() {
    for (File& file : all)
      if (file.face) FT_Done_Face(file.face);
  }
};

static Font::ByName& fonts() {
  library();  // made first, so that it goes after the fonts
  thread_local Font::ByName all;
  return all;
}

void Font::closeAll() { fonts().clear(); }
void Font::useInThisThread(ByName all) { fonts() = std::move(all); }

Font::ByName Font::makeForWorker() {
  ByName all;
  for (std::string_view name : {plain, brush}) {
    auto font = std::unique_ptr<Font>(new Font(name));
    font->files_->isQuiet = true;
    all.emplace(name, std::move(font));
  }
  return all;
}

Font& Font::named(std::string_view name) {
  auto& all = fonts();
  auto found = all.find(name);
  if (found == all.end()) found = all.emplace(name, new Font(name)).first;
  return *found->second;
}

Font::Font(std::string_view name) : name_(name), files_(std::make_unique<FontFiles>()) {
  files_->add(Files::find(name));
  if (name == brush)
    for (const char* file : kBrushFonts) files_->addSystem(file);
  for (const char* file : kPlainFonts) files_->addSystem(file);
  if (files_->all.empty())
    logger::error("没有找到任何字体，文字显示为方框；请安装 fonts-lxgw-wenkai 和 fonts-wqy-microhei");
}

Font::~Font() = default;

// As layouts count on: at the usual size of 22 a line is 29 units high.
float Font::lineHeight(float fontSize) { return std::round(fontSize * 29 / 22); }
float Font::baseline(float fontSize) { return std::round(fontSize * 0.31f); }

const Font::Character& Font::look(char32_t c) {
  auto& page = pages_[c >> 8];
  if (!page) page.reset(new Character[256]);
  Character& found = page[c & 255];
  if (c == '\t') return found = {4 * advance(' '), kNoInk};
  if (isUnseen(c)) return found = {0, kNoInk};

  for (size_t i = 0; i < files_->all.size(); ++i) {
    FT_Face face = files_->open(i);
    FT_UInt glyph = face ? FT_Get_Char_Index(face, c) : 0;
    FT_Fixed advance = 0;
    if (!glyph || FT_Get_Advance(face, glyph, FT_LOAD_NO_SCALE, &advance) != 0) continue;
    return found = {std::clamp(float(advance) / float(std::max<int>(face->units_per_EM, 1)), 0.f, 4.f), int(i)};
  }

  constexpr char32_t firstChinese = 0x2e80;
  return found = {c < firstChinese ? 0.6f : 1.f, c == ' ' ? kNoInk : kBox};
}

GlyphPicture Font::draw(char32_t c, int pixels) {
  const Character& known = character(c);
  if (known.file == kNoInk) return {};
  if (known.file == kBox) return emptyBox(pixels, known.advance);

  FT_Face face = files_->open(size_t(known.file));
  FT_Set_Pixel_Sizes(face, 0, FT_UInt(pixels));

  // Light hinting moves strokes onto whole rows of pixels and leaves the widths alone. It takes longer than all the rest,
  // and only small print is clearer for it.
  const bool isSmallPrint = pixels < 32 && name_ != brush;
  const FT_Int32 hinting = isSmallPrint ? FT_LOAD_TARGET_LIGHT : FT_LOAD_NO_HINTING;
  if (FT_Load_Char(face, c, FT_LOAD_NO_BITMAP | FT_LOAD_RENDER | hinting) != 0) return {};

  const FT_Bitmap& from = face->glyph->bitmap;
  GlyphPicture picture{face->glyph->bitmap_left, face->glyph->bitmap_top, int(from.width), int(from.rows), {}};
  picture.covered.resize(size_t(from.width) * from.rows);
  for (size_t y = 0; y < from.rows; ++y) {
    std::copy_n(from.buffer + std::ptrdiff_t(y) * from.pitch, from.width,
                picture.covered.begin() + std::ptrdiff_t(y * from.width));
  }
  return picture;
}
