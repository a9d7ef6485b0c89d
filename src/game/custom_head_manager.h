// Pictures that players have made of themselves. The phone's side lets the player choose one, uploads it, and fetches
// those of others into a folder; the server reviews them.
//
//   auto& heads = proxy<CustomHeadManager>();
//   std::string file = heads.getCustomHeadFile(iconId, playerId);
//   if (file.empty()) heads.downloadHeadPic(iconId, playerId, handler(this, &X::drawHead));
#pragma once
#include "game/proxy/basic_proxy.h"

// The state of the player's own picture.
enum class CustomHeadStatus {
  NORMAL = 0,  // he has none
  OWN = 1,
  FIRST_AUDIT = 2,  // his first one is under review
  AGAIN_AUDIT = 3,  // a new one is under review
  ONCE_OWN = 4,     // the new one was refused, the one before is back
};
struct CustomHeadState {
  CustomHeadStatus customHeadStatus{};
  int customCoolTime = 0;  // seconds until the next upload
  FIELDS(customHeadStatus, customCoolTime)
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_ROLE_CUSTOM_HEAD;       // the player's own picture has changed
inline constexpr Event<std::string> CUSTOM_HEAD_FILE_UPDATE;  // the path of a file that was replaced
}  // namespace AppEvent

class CustomHeadManager final : public BasicProxy {
 public:
  static constexpr int CUSTOM_HEAD_ID = 99999;  // icons with this number or a higher one are such pictures

  CustomHeadManager();
  void afterInitSyncData(const Message& snapshot) override;

  CustomHeadStatus getCustomHeadStatus() const { return status_; }
  int64_t getCustomHeadCoolTime() const { return getRemainTime("CustomHeadCoolTime"); }

  // Asks the server whether the player may upload a picture now. If so, he chooses one.
  void upload() { request<BEGIN_UPLOAD>(); }

  std::string getCustomHeadFile(int headId, Id playerId) const;  // empty while the picture isn't on the device
  void downloadHeadPic(int headId, Id playerId, const Handler<void()>& onArrived = {});

  struct UploadAnswer {
    int rs = 0, customCoolTime = 0;
    FIELDS(rs, customCoolTime)
  };
  void onTriggerNet140200Resp(const UploadAnswer& answer);
  void onTriggerNet140201Resp(const UploadAnswer& answer);

  struct Review {
    CustomHeadStatus status{};
    FIELDS(status)
  };
  void onTriggerNet140202Resp(const Review& push);

  // What the server is asked or told, and what it tells by itself.
  enum Command {
    BEGIN_UPLOAD = 140200,
    TELL_UPLOADED = 140201,
    REVIEWED = 140202,
    TELL_DOWNLOADED = 140203,
  };

 private:
  void setCoolTime(int seconds) { pushRemainTime("CustomHeadCoolTime", seconds); }
  void setStatus(CustomHeadStatus status);

  enum Source { ALBUM, CAMERA };  // numbered as the phone's side numbers them
  void showSelectPicUpload(Source source);
  void onUploadProgress(const std::string& percent);
  void hideProgress();
  void onUploadResult(const std::string& result);
  void onDownloaded(const std::string& fileName);
  void reportUpload();

  CustomHeadStatus status_ = CustomHeadStatus::NORMAL;
  // The player's file that the phone uploads, and the one that it has uploaded, until the server has heard of it. If he
  // has no link by then, or another player has logged in, the server is told after his next login.
  std::string uploading_, uploaded_;

  struct Download {
    double askedAt = 0;  // when the phone was asked for the picture, by Clock::seconds()
    std::vector<Handler<void()>> waiting = {};
  };
  std::map<std::string, Download> downloads_;  // those under way, by the picture's file name
};
