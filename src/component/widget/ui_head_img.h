// A player's head with its frame and pendant, in the holder that a layout keeps for it:
//
//   UIHeadImg& head = UIHeadImg::on(row.head);
//   head.updateData({.icon = info.iconId, .frameId = info.frameId, .playerId = info.playerId});
//   onGuardedTap(head.getButton(), &X::onHead, info.playerId);  // after each updateData: a new head takes no taps yet
//
// Pictures that players have uploaded are fetched when they are missing; the empty head stands in until they come.
#pragma once
#include <string>

#include "framework/id.h"
#include "platform/scene/node.h"

class Sprite;

struct HeadData {
  enum Kind {
    PLAYER,   // an unknown head is the usual one
    ANY,      // the picture of that number, whoever it shows
    MONSTER,  // what defends a city
  };
  // 0: the usual one. From CustomHeadManager::CUSTOM_HEAD_ID on: the picture that the player has uploaded.
  int icon = 0;
  int pendant = 0, frameId = 0;
  Id playerId = {};
  Kind kind = PLAYER;
  bool operator==(const HeadData&) const = default;
};

class UIHeadImg : public Owner {
 public:
  static constexpr int noticeHead = 999;  // the head of system notices
  static constexpr int nullHead = 9999;   // the empty head, as under a pendant that is shown alone

  static UIHeadImg& on(Node& holder) { return holder.getOrAttach<UIHeadImg>(); }
  void updateData(const HeadData& data);

  Node& getNode() const { return root_; }
  Node& getButton() const;         // the picture
  Node& getVipEffectNode() const;  // lies between head and pendant
  void setHeadTransparency();      // hides the plate and the rim
  void runPendantAction();         // the pendant grows and shrinks for ever
  void setResting(bool rests);     // true: stops its effects and its pendant while nobody sees them
  void updateVIPLevel(int level);  // 0: no mark

  explicit UIHeadImg(Node& holder);  // made by on()

 private:
  void draw();
  bool showUploaded(int head);
  void showPendant();
  void showFrame();
  void onUploadedPicture();
  void onLoadedPicture(bool isThere);

  Node& root_;
  Sprite& picture_;
  HeadData data_;
  std::string file_;  // the uploaded picture that is shown; empty for another one
  int cacheId_ = 0, frameId_ = 0;
  bool isDrawn_ = false, isBare_ = false, isResting_ = false;
  bool isPictureMissing_ = false;  // the uploaded one has yet to come
};
