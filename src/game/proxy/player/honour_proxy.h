// Titles and head frames. The player owns each for a time and wears it if he likes: several titles beside his name, one
// frame around his face.
#pragma once
#include "framework/config_data.h"
#include "game/proxy/basic_proxy.h"

namespace AppEvent {
// CHANGE: a title or frame was put on or taken off, or has run out. ADD_GOT: the server has sent a new list of those
// that the player owns.
inline constexpr Event<> PROXY_TITLE_CHANGE;
inline constexpr Event<> PROXY_TITLE_ADD_GOT;
inline constexpr Event<> PROXY_FRAME_CHANGE;
inline constexpr Event<> PROXY_FRAME_ADD_GOT;
}  // namespace AppEvent

struct Honour {
  int id = 0;    // its row in TitleConfig or HeadFrameConfig
  int time = 0;  // the seconds left when the server told it; 0: not owned
  int use = 0;   // 1: worn
  FIELDS(id, time, use)
};

class HonourProxy : public BasicProxy {
 public:
  int64_t getTimeLeft(int id) const { return getRemainTime(std::to_string(id)); }

  // What the server is asked, and what it tells by itself.
  enum Command {
    TITLES_CHANGED = 20800,
    PUT_ON_TITLE = 20802,
    PUT_ON_FRAME = 20805,
    FRAMES_CHANGED = 20806,
  };

 protected:
  HonourProxy(TableName table, Event<> changeEvent);
  void setOwned(const std::vector<Honour>& owned);  // all others of the table count as not owned from now on
  void setUse(int id, int use);
  std::vector<int> getWorn() const;
  std::map<int, Honour> honours_;  // by id; has every row of the table, owned or not

 private:
  void timeEndCall(int id);
  TableName table_;
  Event<> changeEvent_;
};

class TitleProxy final : public HonourProxy {
 public:
  TitleProxy();
  void initSyncData(const Message& snapshot) override;
  const std::map<int, Honour>& getTitleInfos() const { return honours_; }
  std::vector<int> getMyUsingTitle() const { return getWorn(); }
  bool putOnOrOff(int id);  // asks to put the title on, or to take it off if it is worn
};

class FrameProxy final : public HonourProxy {
 public:
  FrameProxy();
  void initSyncData(const Message& snapshot) override;
  const std::map<int, Honour>& getFrameInfos() const { return honours_; }
  int getMyUsingFrameId() const;  // 0: the player wears none
  bool putOnOrOff(int frameId);   // asks to put the frame on, or to take it off if it is worn
};
