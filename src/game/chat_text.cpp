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

RichText asWritten(std::string_view text) {
  RichText piece{std::string(text)};
  piece.data = piece.text;
  return piece;
}

// A piece of a notice as the server names its parts.
struct Segment {
  std::string txt, color, data, img, anim;
  int fontSize = 0, isUnderLine = 0, newline = 0;
  double scale = 1, dt = 0.1;
  FIELDS(txt, color, data, img, anim, fontSize, isUnderLine, newline, scale, dt)
};

RichText richText(const Segment& from) {
  RichText piece{from.txt, from.fontSize};
  piece.color = from.color.empty() || from.color[0] == '#' ? from.color : '#' + from.color;
  piece.isUnderLine = from.isUnderLine == 1;
  piece.data = from.data;
  piece.scale = float(from.scale);
  if (!from.txt.empty()) return piece;
  if (!from.img.empty()) {
    piece.img = from.img;
  } else if (!from.anim.empty()) {
    piece.img = from.anim;
    piece.dt = float(from.dt);
  } else if (from.newline == 1) {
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
  const std::string asSaid = StringUtils::inOneRow(StringUtils::formatShortContent(written, longest));
  std::string_view text = asSaid;
  RichLine line;
  while (!text.empty()) {
    size_t next = text.find('#', 1);
    if (const Face* face = text[0] == '#' ? faceAt(text) : nullptr) {
      line.push_back(RichText::picture(face->picture, faceScale));
      line.back().data = face->code;
      text.remove_prefix(face->code.size());
      if (text.empty() || text[0] == '#') continue;
      next = text.find('#');
    }
    line.push_back(asWritten(text.substr(0, next)));
    text.remove_prefix(line.back().text.size());
  }
  return line;
}

RichLine ChatText::getNoticeParams(std::string_view text) {
  RichLine line;
  for (const Value& element : elements(unserialize(text)))
    line.push_back(element.isTable() ? richText(element.as<Segment>()) : RichText());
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
  for (size_t i = 0; i < line.size(); ++i) {
    if (width <= 0) {
      line.resize(i);
      return line;
    }
    std::string& text = line[i].text;
    text = StringUtils::formatShortContent(text, width);
    if (!line[i].img.empty()) width -= 1;
    for (std::string_view character : StringUtils::separate(text)) width -= character.size() > 1 ? 1 : 0.5;
  }
  return line;
}
