#include "component/widget/rich_label.h"

#include "component/screen/texture_manager.h"
#include "framework/color_utils.h"
#include "platform/scene/frame_clip.h"
#include "platform/scene/panel.h"
#include "platform/scene/pictures.h"

namespace {

constexpr size_t kMostPieces = 500;
constexpr int kMostFrames = 60;
constexpr float kUnderlineHeight = 2;
// A server's notice may ask for more, or for what is no number.
constexpr float kLargestScale = 3;
constexpr float kLeastFrameTime = 1 / 60.f;  // s
constexpr int kLargestFont = 60;

// Gives a piece its own colour and size or, where it has none, those of the layout's text.
void dress(Text& piece, const RichText& look, const Text& place) {
  bool isShort = look.color.size() == 6 && look.color[0] == '#';  // some tables leave out a 0 of the blue
  std::string text = isShort ? look.color.substr(0, 5) + '0' + look.color[5] : look.color;
  Color color = colorFromText(text).value_or(place.color());

  using namespace ColorUtils::commonColor;
  bool isHeading = color == BiaoTi || color == FuBiaoTi;
  constexpr Color redInk{0xb2, 0x33, 0x22};  // of headings and warnings on paper
  // The text's own colour is shown as it is, and says what ground lies behind the text. A colour by setColor is shown
  // in a shade that can be read on that ground.
  piece.setOwnColor(place.ownColor());
  if (place.isOnPaper() && (isHeading || color == ColorUtils::wordRedColor)) {
    piece.setOwnColor(redInk);
  } else {
    piece.setColor(color);
  }

  piece.setFont(place.isOnPaper() && isHeading && look.size >= ColorUtils::tipSize24 ? Font::brush : Font::plain);
  piece.setFontSize(look.size > 0 ? float(std::min(look.size, kLargestFont)) : place.fontSize());
}

// Which part of a line's free room lies to its left.
float shareLeftOf(TextAlign align) {
  if (align == TextAlign::Left) return 0;
  return align == TextAlign::Center ? 0.5f : 1;
}

// The pictures name1.png, name2.png and so on.
std::vector<Frame> framesOf(const std::string& name) {
  std::vector<Frame> frames;
  while (frames.size() < kMostFrames) {
    Frame frame = SpriteFrames::find(name + std::to_string(frames.size() + 1) + ".png");
    if (!frame) break;
    frames.push_back(std::move(frame));
  }
  return frames;
}

}  // namespace

struct RichLabel::Line {
  struct Piece {
    Node* node;
    bool isUnderLine;
  };
  std::vector<Piece> pieces = {};
  float width = 0, height = 0;

  void add(Node& node, Size size, bool isUnderLine = false) {
    pieces.push_back({&node, isUnderLine});
    width += size.width;
    height = std::max(height, size.height);
  }
};

RichLabel::RichLabel(Node& place)
    : layoutText_(place.as<Text>()), root_(place.add<Node>()), wrapWidth_(layoutText_.area().width) {
  root_.setName("pieces");
}

template <class T>
T& RichLabel::nextOf(Pool<T>& pool) {
  if (pool.used == pool.all.size()) pool.all.push_back(&root_.add<T>());
  T& node = *pool.all[pool.used];
  ++pool.used;
  node.setVisible(true);
  return node;
}

void RichLabel::setString(const RichLabelLines& lines) {
  texts_.used = pictures_.used = clips_.used = underlines_.used = 0;
  layoutText_.setText("");

  std::vector<Line> laidOut;
  for (const RichLine& line : lines) {
    laidOut.emplace_back();
    for (const RichText& piece : line) {
      if (piece.img.empty()) {
        addText(laidOut, piece);
      } else {
        addPicture(laidOut, piece);
      }
    }
  }
  while (!laidOut.empty() && laidOut.back().pieces.empty()) laidOut.pop_back();

  const float blank = Font::lineHeight(layoutText_.fontSize());  // the height of an empty line
  for (Line& line : laidOut)
    if (line.pieces.empty()) line.height = blank;
  arrange(laidOut);

  auto hideRest = [](auto& pool) {
    for (size_t i = pool.used; i < pool.all.size(); ++i) pool.all[i]->setVisible(false);
  };
  hideRest(texts_);
  hideRest(pictures_);
  hideRest(clips_);
  hideRest(underlines_);
}

void RichLabel::addText(std::vector<Line>& lines, const RichText& piece) {
  for (std::string_view rest = piece.text; !rest.empty() && texts_.used < kMostPieces;) {
    if (rest.front() == '\n') {
      lines.emplace_back();
      rest.remove_prefix(1);
      continue;
    }

    Line& last = lines.back();
    Text& text = nextOf(texts_);
    dress(text, piece, layoutText_);

    std::string_view words = rest.substr(0, rest.find('\n'));
    float room = wrapWidth_ - last.width;
    const bool mayCutWords = last.width == 0;  // a word that is too long even for a line of its own
    if (wrapWidth_ > 0) words = words.substr(0, Text::bytesThatFit(words, text.fontSize(), room, mayCutWords));
    rest.remove_prefix(words.size());

    text.setText(words);
    if (wrapWidth_ > 0 && text.width() > room)  // it is wider by the spaces at its end
      text.setText(words.substr(0, words.find_last_not_of(' ') + 1));
    last.add(text, text.size(), piece.isUnderLine);
    if (!rest.empty() && rest.front() != '\n') lines.emplace_back();
  }
}

// A picture that doesn't exist is left out.
void RichLabel::addPicture(std::vector<Line>& lines, const RichText& piece) {
  Pool<Sprite>& pool = piece.dt > 0 ? clips_ : pictures_;
  if (pool.used == kMostPieces) return;

  Sprite& picture = nextOf(pool);
  if (piece.dt > 0) {
    picture.stopActions();
    std::vector<Frame> frames = framesOf(piece.img);
    picture.setFrame(frames.empty() ? Frame() : frames[0]);
    if (!frames.empty()) picture.run(act::forever(act::frames(std::move(frames), std::max(piece.dt, kLeastFrameTime))));
  } else {
    constexpr auto noStandIn = "";
    TextureManager::updateImageView(picture, piece.img, noStandIn);
  }
  if (!picture.frame()) {
    --pool.used;
    return;
  }

  picture.setAnchor(0, 0);
  const float scale = piece.scale < kLargestScale ? std::max(piece.scale, 0.f) : kLargestScale;
  picture.setScale(scale);
  Size size{picture.width() * scale, picture.height() * scale};
  if (wrapWidth_ > 0 && lines.back().width + size.width > wrapWidth_ && !lines.back().pieces.empty())
    lines.emplace_back();
  lines.back().add(picture, size);
}

void RichLabel::arrange(const std::vector<Line>& lines) {
  Size block;
  for (const Line& line : lines) block = {std::max(block.width, line.width), block.height + line.height};
  realWidth_ = block.width;
  if (wrapWidth_ > 0) block.width = wrapWidth_;

  float y = block.height;
  for (const Line& line : lines) {
    float x = (block.width - line.width) * shareLeftOf(layoutText_.align());
    y -= line.height;
    for (auto [node, isUnderLine] : line.pieces) {
      node->setPosition(x, y);
      float width = node->width() * node->scale();
      if (isUnderLine) {
        Panel& stroke = nextOf(underlines_);
        stroke.setSize(width, kUnderlineHeight);
        stroke.setBackground(static_cast<Text*>(node)->color(), 255);
        stroke.setPosition(x, y);
      }
      x += width;
    }
  }

  const float fit = layoutText_.maxWidth() > 0 ? std::min(1.f, layoutText_.maxWidth() / std::max(1.f, block.width)) : 1;
  root_.setScale(fit);
  realWidth_ *= fit;
  layoutText_.setArea({block.width * fit, block.height * fit});
}
