#include "game/custom_head_manager.h"

#include "framework/timer_manager.h"
#include "framework/value.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/phone_event.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/sdk_manager.h"
#include "game/text_words.h"
#include "platform/core/clock.h"
#include "platform/core/files.h"
#include "platform/core/phone_bridge.h"

namespace {

// The seconds that a download or an upload may take: the phone doesn't tell of a download that has failed, nor always
// of an upload.
constexpr double kPatience = 20;

struct RoleSnapshotOfHead {
  CustomHeadState actorInfo;
  FIELDS(actorInfo)
};

std::string fileName(int headId, Id playerId) {
  return fmt::format("head{}-{}-{}.jpg", headId, GameConfig::run().serverId, playerId.text());
}

std::string ownFileName() { return fileName(CustomHeadManager::CUSTOM_HEAD_ID, GameConfig::run().actorid); }
std::string cached(const std::string& name) { return Files::publicPath() + "customHead/" + name; }

// The first packages for Android knew nothing of pictures. "10.28" was the first one that did.
bool isPhoneTooOld() {
  return runsOn(Phone::ANDROID) && GameConfig::build().mainVersion <= 10 && GameConfig::run().localVersion < 28;
}

// Screens go on showing the player's old picture until they are told.
void announceOwnPicture() {
  MsgCenter::sendNotification(AppEvent::CUSTOM_HEAD_FILE_UPDATE, cached(ownFileName()));
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_CUSTOM_HEAD);
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_HEAD);
}

}  // namespace

CustomHeadManager::CustomHeadManager() {
  onMessage<BEGIN_UPLOAD>(&CustomHeadManager::onTriggerNet140200Resp);
  onMessage<TELL_UPLOADED>(&CustomHeadManager::onTriggerNet140201Resp);
  onMessage<REVIEWED>(&CustomHeadManager::onTriggerNet140202Resp);

  MsgCenter::addEventListener(AppEvent::PHONE_UPLOAD_PIC_PROGRESS, handler(this, &CustomHeadManager::onUploadProgress));
  MsgCenter::addEventListener(AppEvent::PHONE_UPLOAD_PIC_RESULT, handler(this, &CustomHeadManager::onUploadResult));
  MsgCenter::addEventListener(AppEvent::PHONE_DOWNLOAD_PIC_SUCCESS, handler(this, &CustomHeadManager::onDownloaded));
}

void CustomHeadManager::afterInitSyncData(const Message& snapshot) {
  CustomHeadState state = fromSnapshot<RoleSnapshotOfHead>(snapshot).actorInfo;
  setCoolTime(state.customCoolTime);
  setStatus(state.customHeadStatus);
  reportUpload();
}

// ---- the own picture

void CustomHeadManager::onTriggerNet140200Resp(const UploadAnswer& answer) {
  setCoolTime(answer.customCoolTime);
  if (answer.rs != 0) return;

  GameUi::current().showMessageBox({.content = TextWords::get(142002),  // 请选择头像的来源
                                    .onOk = handler(this, [this] { showSelectPicUpload(ALBUM); }),
                                    .onCancel = handler(this, [this] { showSelectPicUpload(CAMERA); }),
                                    .okText = TextWords::get(142004),      // 相册
                                    .cancelText = TextWords::get(142003),  // 拍照
                                    .title = TextWords::get(142001),       // 上传头像
                                    .showCloseBtn = true});
}

// The player has uploaded the picture in order to wear it, so it is chosen as his head now, before its review.
void CustomHeadManager::onTriggerNet140201Resp(const UploadAnswer& answer) {
  setCoolTime(answer.customCoolTime);
  const bool isOwn = uploaded_ == ownFileName();
  uploaded_.clear();
  if (!isOwn || answer.rs != 0) return;

  say(142005);  // 上传成功，头像将在审核后显示
  announceOwnPicture();
  proxy<RoleProxy>().changeHead(CUSTOM_HEAD_ID);
}

void CustomHeadManager::onTriggerNet140202Resp(const Review& push) {
  setStatus(push.status);
  if (push.status == CustomHeadStatus::NORMAL) {
    Files::remove(cached(ownFileName()));
    announceOwnPicture();
  }

  const bool isRefused = push.status == CustomHeadStatus::NORMAL || push.status == CustomHeadStatus::ONCE_OWN;
  if (isRefused) say(142007);  // 您的头像审核状态已更新
}

void CustomHeadManager::setStatus(CustomHeadStatus status) {
  status_ = status;
  if (status == CustomHeadStatus::ONCE_OWN) downloadHeadPic(CUSTOM_HEAD_ID, GameConfig::run().actorid);
}

void CustomHeadManager::showSelectPicUpload(Source source) {
  if (isPhoneTooOld()) return say(142011);  // 当前版本不支持自定义头像，请更新游戏
  uploading_ = ownFileName();
  SDKManager::showSelectPicUpload(jsonEncode(Value::Map{{"headInfo", uploading_}, {"selectType", int(source)}}));
}

void CustomHeadManager::onUploadProgress(const std::string& percent) {
  if (uploading_ != ownFileName()) return;  // the upload is over, or another player has logged in
  GameUi::current().showLoading(TextWords::get(142008, percent));  // 正在上传：{}%
  TimerManager::addOnce(kPatience * 1000, handler(this, &CustomHeadManager::hideProgress));
}

void CustomHeadManager::hideProgress() { GameUi::current().hideLoading(); }

void CustomHeadManager::onUploadResult(const std::string& result) {
  const std::string file = std::exchange(uploading_, {});
  TimerManager::remove(handler(this, &CustomHeadManager::hideProgress));
  hideProgress();

  if (result == "success" && !file.empty()) {
    uploaded_ = file;
    reportUpload();
  } else if (file == ownFileName()) {
    say(142006);  // 上传失败，请重试
  }
}

void CustomHeadManager::reportUpload() {
  if (uploaded_ == ownFileName()) send<TELL_UPLOADED>();
}

// ---- everyone's pictures

// While a download is awaited, its file may be there but only half written.
std::string CustomHeadManager::getCustomHeadFile(int headId, Id playerId) const {
  const std::string name = fileName(headId, playerId);
  const std::string file = cached(name);
  auto download = downloads_.find(name);
  const bool isAwaited = download != downloads_.end() && !download->second.waiting.empty();
  const bool isReady = !playerId.isZero() && !isAwaited && Files::exists(file);
  return isReady ? file : "";
}

void CustomHeadManager::downloadHeadPic(int headId, Id playerId, const Handler<void()>& onArrived) {
  bool isOwn = playerId == GameConfig::run().actorid;
  if (isPhoneTooOld() || (isOwn && status_ == CustomHeadStatus::NORMAL)) return;

  std::string name = fileName(headId, playerId);
  Files::createFolder(cached(""));
  auto [download, isNew] = downloads_.try_emplace(name);
  auto& [askedAt, waiting] = download->second;
  std::erase_if(waiting, [&](const Handler<void()>& call) { return !call.alive() || call == onArrived; });
  if (onArrived) waiting.push_back(onArrived);

  if (!isNew && Clock::seconds() - askedAt < kPatience) return;
  askedAt = Clock::seconds();
  SDKManager::downloadHeadPic(name);
}

void CustomHeadManager::onDownloaded(const std::string& fileName) {
  auto arrived = downloads_.extract(fileName);
  if (fileName == ownFileName()) {
    send<TELL_DOWNLOADED>();
    announceOwnPicture();
  }

  if (!arrived.empty())
    for (const Handler<void()>& call : arrived.mapped().waiting) call();
}
