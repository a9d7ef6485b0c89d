#include "game/chat_text.h"

#include <fmt/format.h>

#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/value.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"

namespace {

struct Face {
  std::string code, picture;
};
UntilRestart<std::vector<Face>> faces;

const Face* faceAt(std::string_view text) {
  if (faces->empty()) {
    for (Row row : ConfigDataManager::table(ConfigData::ChatFaceConfig)) {
      faces->push_back(
          {std::string(row.text("faceinstead")), fmt::format("images/faceIcon/{}.png", row.num("iconID"))});
    }
  }

  for (const Face& face : *faces)
    if (text.starts_with(face.code)) return &face;
  return nullptr;
}

RichText plainText(std::string_view text) {
  RichText piece{std::string(text)};
  piece.meaning = piece.text;
  return piece;
}

RichText picture(const Face& face, float scale) {
  RichText piece = RichText::picture(face.picture, scale);
  piece.meaning = face.code;
  return piece;
}

double widthOf(const RichText& piece) {
  double width = piece.img.empty() ? 0 : 1;
  for (std::string_view character : StringUtils::separate(piece.text)) width += character.size() > 1 ? 1 : 0.5;
  return width;
}

// A piece of a notice as the server names its parts.
struct Segment {
  std::string txt, color, data, img, anim;
  int fontSize = 0, isUnderLine = 0, newline = 0;
  double scale = 1, dt = 0.1;
  FIELDS(txt, color, data, img, anim, fontSize, isUnderLine, newline, scale, dt)
};

RichText richText(const Segment& segment) {
  RichText piece{segment.txt, segment.fontSize};
  piece.color = segment.color.empty() || segment.color[0] == '#' ? segment.color : '#' + segment.color;
  piece.isUnderLine = segment.isUnderLine == 1;
  piece.meaning = segment.data;
  piece.scale = float(segment.scale);
  if (!segment.txt.empty()) return piece;

  if (!segment.img.empty()) {
    piece.img = segment.img;
  } else if (!segment.anim.empty()) {
    piece.img = segment.anim;
    piece.dt = float(segment.dt);
  } else if (segment.newline == 1) {
    piece.text.push_back('\n');
  }
  return piece;
}

// The elements of a notice. If it has named fields as well, its elements are stored as "1", "2" and so on.
std::vector<Value> elements(const Value& notice) {
  if (notice.is<Value::List>()) return notice.list();
  std::vector<Value> all;
  while (const Value& next = notice[std::to_string(all.size() + 1)]) all.push_back(next);
  return all;
}

}  // namespace

RichLine ChatText::getChatItem(std::string_view written, float faceScale) {
  const std::string text = StringUtils::inOneRow(StringUtils::formatShortContent(written, longest));

  std::string_view rest = text;
  RichLine line;
  while (!rest.empty()) {
    if (const Face* face = faceAt(rest)) {
      line.push_back(picture(*face, faceScale));
    } else {
      const size_t nextFace = rest.find('#', 1);
      line.push_back(plainText(rest.substr(0, nextFace)));
    }
    rest.remove_prefix(line.back().meaning.size());
  }
  return line;
}

RichLine ChatText::getNoticeParams(std::string_view text) {
  RichLine line;
  for (const Value& element : elements(unserialize(text))) line.push_back(richText(element.as<Segment>()));
  return line;
}

std::string ChatText::getNoticeText(std::string_view text) {
  Value notice = unserialize(text);
  if (!notice.isTable()) {
    logger::info("公告文本无法解析：{}", text);
    return std::string(text);
  }

  std::string words;
  for (const Value& element : elements(notice)) words += element["txt"].text();
  return words;
}

RichLine ChatText::cut(RichLine line, double width) {
  RichLine beginning;
  for (RichText& piece : line) {
    if (width <= 0) break;
    piece.text = StringUtils::formatShortContent(piece.text, width);
    width -= widthOf(piece);
    beginning.push_back(std::move(piece));
  }
  return beginning;
}
