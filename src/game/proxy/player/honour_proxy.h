// Titles and head frames. The player owns each for a time and wears it if he likes: several titles beside his name, one
// frame around his face.
#pragma once
#include "framework/config_data.h"
#include "game/proxy/basic_proxy.h"

namespace AppEvent {
inline constexpr Event<> PROXY_TITLE_CHANGE;   // worn, taken off, run out
inline constexpr Event<> PROXY_TITLE_ADD_GOT;  // what is owned has changed
inline constexpr Event<> PROXY_FRAME_CHANGE;
inline constexpr Event<> PROXY_FRAME_ADD_GOT;
}  // namespace AppEvent

struct Honour {
  int id = 0;    // of a row in its table
  int time = 0;  // seconds that were left when the server told; 0: not owned
  int use = 0;   // 1: worn
  FIELDS(id, time, use)
};

class HonourProxy : public BasicProxy {
 public:
  int64_t getTimeLeft(int id) const { return getRemainTime(std::to_string(id)); }

 protected:
  HonourProxy(TableName table, int command, Event<> changed);
  void setOwned(const std::vector<Honour>& owned);  // the table's other honours are not owned
  void setUse(int id, int use);
  std::vector<int> getWorn() const;
  std::map<int, Honour> honours_;  // a state for each row of the table

 private:
  void timeEndCall(const std::vector<int>& ids);
  TableName table_;
  int command_;  // tells the countdowns of this table apart from others; the server isn't asked
  Event<> changed_;
};

class TitleProxy final : public HonourProxy {
 public:
  TitleProxy();
  void initSyncData(const Message& snapshot) override;
  const std::map<int, Honour>& getTitleInfos() const { return honours_; }
  std::vector<int> getMyUsingTitle() const { return getWorn(); }
  bool putOnOrOff(int id);  // takes a title off if it is worn
};

class FrameProxy final : public HonourProxy {
 public:
  FrameProxy();
  void initSyncData(const Message& snapshot) override;
  const std::map<int, Honour>& getFrameInfos() const { return honours_; }
  int getMyUsingFrameId() const;  // 0: none
  bool putOnOrOff(int frameId);   // takes a frame off if it is worn
};
