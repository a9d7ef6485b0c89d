#include "component/widget/ui_head_img.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "framework/config_data_manager.h"
#include "game/custom_head_manager.h"
#include "platform/scene/action.h"
#include "platform/scene/image_file.h"
#include "platform/scene/layout.h"
#include "platform/scene/pictures.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

namespace {

constexpr float kLayoutSide = 100;  // units; the picture fills it
constexpr int kUploadSide = 200;    // pixels of an uploaded picture
constexpr int kUsualHead = 101, kOldNoticeHead = 1;
constexpr const char* kHeadFolder = "headIcon";

// Players upload photos of many megabytes: the worker alone reads them, and makes them small.
void loadPhoto(const std::string& file, const Handler<void(bool)>& done) {
  if (std::ranges::count(TextureCache::keys(), file) == 0) {
    auto texture = Texture::empty(kUploadSide, kUploadSide);
    texture->addPart(0, 0, [file] {
      const Image whole = readImage(file);
      return whole ? thumbnail(whole, kUploadSide) : Image();
    });
    TextureCache::add(file, texture);
  }
  TextureCache::preload(file, done);
}

int headOf(const HeadData& data) {
  int icon = data.icon;
  if (data.kind == HeadData::ANY) return icon;
  if (icon == 0) return kUsualHead;
  if (icon == kOldNoticeHead || icon == UIHeadImg::noticeHead) return UIHeadImg::noticeHead;
  if (icon == UIHeadImg::nullHead || icon >= CustomHeadManager::CUSTOM_HEAD_ID || data.kind == HeadData::MONSTER)
    return icon;
  return ConfigDataManager::find(ConfigData::HeadPortraitConfig, icon) ? icon : kUsualHead;
}

}  // namespace

UIHeadImg::UIHeadImg(Node& holder)
    : root_(holder.addChild(Layout::make("playerHead"))), picture_(root_.find("picture")) {
  NodeUtils::fitIntoParent(root_);
}

Node& UIHeadImg::getButton() const { return picture_; }
Node& UIHeadImg::getVipEffectNode() const { return root_.find("vipEffectNode"); }

void UIHeadImg::updateData(const HeadData& data) {
  // The cache id changes when the uploaded picture is replaced.
  bool isCurrent = file_.empty() || cacheId_ == TextureManager::getCacheId(file_);
  if (isDrawn_ && !isPictureMissing_ && isCurrent && data == data_) return;

  // A row that was used again must not open the player it showed before.
  if (!isDrawn_ || data.icon != data_.icon || data.playerId != data_.playerId) picture_.onTouch({});
  data_ = data;
  draw();
}

void UIHeadImg::draw() {
  isDrawn_ = true;
  isPictureMissing_ = false;
  int head = headOf(data_);
  bool hasPlate = head != nullHead && !isBare_;
  root_.find("plate")->setVisible(hasPlate);
  root_.find("rim")->setVisible(hasPlate);

  file_.clear();
  bool isUploadShown = false;
  if (head >= CustomHeadManager::CUSTOM_HEAD_ID) isUploadShown = showUploaded(head);
  if (!isUploadShown) {
    const char* folder = data_.kind == HeadData::MONSTER ? "monsterIcon" : kHeadFolder;
    const int painted = std::min(head, nullHead);  // the empty head in place of an uploaded one that isn't there yet
    TextureManager::updateImageView(picture_, fmt::format("images/{}/{}.png", folder, painted),
                                    fmt::format("images/{}/{}.png", kHeadFolder, kUsualHead));
  }
  picture_.setSize(kLayoutSide, kLayoutSide);

  showPendant();
  showFrame();
}

// ---- uploaded pictures

// False while the picture isn't there: this head hears when it comes, and draws whoever it shows by then.
bool UIHeadImg::showUploaded(int head) {
  if (data_.playerId.isZero()) return false;
  std::string file = proxy<CustomHeadManager>().getCustomHeadFile(head, data_.playerId);
  isPictureMissing_ = file.empty() || !TextureCache::isReady(file);
  if (file.empty()) {
    proxy<CustomHeadManager>().downloadHeadPic(head, data_.playerId, handler(this, &UIHeadImg::onUploadedPicture));
  } else if (isPictureMissing_) {
    loadPhoto(file, handler(this, &UIHeadImg::onLoadedPicture));
  }
  if (isPictureMissing_) return false;

  file_ = file;
  cacheId_ = TextureManager::getCacheId(file);
  TextureManager::updateImageViewFile(picture_, file);
  return true;
}

void UIHeadImg::onUploadedPicture() {
  if (isPictureMissing_) draw();
}

void UIHeadImg::onLoadedPicture(bool isThere) {
  if (isThere) onUploadedPicture();
}

// ---- what is worn

void UIHeadImg::showPendant() {
  Sprite& pendant = root_.find("pendant");
  Row row = data_.pendant > 0 ? ConfigDataManager::find(ConfigData::PendantConfig, data_.pendant) : Row();
  pendant.setVisible(bool(row));
  if (!row) return;

  TextureManager::updateImageView(pendant, fmt::format("images/headPendant/{}.png", row.num("icon")));
  const auto& offset = row.cells<int>("movexy");
  Vec2 move = offset.size() == 2 ? Vec2{float(offset[0]), float(offset[1])} : Vec2{};
  pendant.setPosition(root_.width() / 2 + move.x, root_.height() / 2 + pendant.height() + move.y);
}

void UIHeadImg::showFrame() {
  if (data_.frameId == frameId_) return;  // the same frame's light runs on
  frameId_ = data_.frameId;
  Sprite& frame = root_.find("headFrame");
  frame.removeChildren();
  frame.setVisible(frameId_ > 0);
  if (frameId_ <= 0) return;

  TextureManager::updateImageView(frame, fmt::format("images/frameIcon/{}.png", frameId_));
  Row row = ConfigDataManager::find(ConfigData::HeadFrameConfig, frameId_);
  if (std::string_view effect = row.text("effectFrame"); !effect.empty()) Effects::playInMiddle(effect, frame);
}

void UIHeadImg::setHeadTransparency() {
  isBare_ = true;
  root_.find("plate")->setVisible(false);
  root_.find("rim")->setVisible(false);
}

void UIHeadImg::runPendantAction() {
  Node& pendant = root_.find("pendant");
  if (pendant.hasActions()) return;
  pendant.run(act::forever(act::sequence(act::scaleTo(0.4f, 1.1f), act::scaleTo(0.4f, 1))));
}

void UIHeadImg::setResting(bool rests) {
  if (rests == isResting_) return;
  isResting_ = rests;
  Node& pendant = root_.find("pendant");
  if (rests) {
    Effects::pauseIn(root_);
    pendant.pause();
  } else {
    Effects::resumeIn(root_);
    pendant.resume();
  }
}

void UIHeadImg::updateVIPLevel(int level) {
  Node& mark = root_.find("vip");
  mark.setVisible(level > 0);
  if (level <= 0) return;
  Text& text = mark.find("txt");
  text.setText(fmt::format("V{}", level));
  mark.setSize(text.width() + 12, mark.height());
  text.setX(mark.width() / 2);
}
