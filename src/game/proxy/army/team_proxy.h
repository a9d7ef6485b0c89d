// The teams that are remembered for the player: one for each purpose, and four presets of his own. The server keeps
// them as they were saved. What is handed out here is what can be set up now: no more men than there are and than a
// post holds, and no adviser who has left or holds an office. Once the soldiers are back, they are in the team again.
#pragma once
#include "game/proxy/army/team_slot.h"
#include "game/proxy/basic_proxy.h"

enum class SavedTeam { DEFENCE = 2, ARENA, WORLD_BOSS, PVE = 6 };  // PVE: against the game, not against players

struct TeamInfo {
  int type = 0;  // SavedTeam, or the number of a preset
  std::string name = {};
  TeamSlots members_ = {};
  FIELDS(type, name, members_)
};

namespace AppEvent {
inline constexpr Event<> PROXY_DEFTEAM_UPDATE;       // saved teams have changed, or who can be in them
inline constexpr Event<SavedTeam> PROXY_TEAM_SAVED;  // the player has saved this team
inline constexpr Event<int> PROXY_SETTEAM_UPDATE;    // the preset of this number was saved
inline constexpr Event<int> PROXY_PRESET_RENAMED;    // likewise
}  // namespace AppEvent

class TeamProxy final : public BasicProxy {
 public:
  static constexpr int presets = 4;

  TeamProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  // The part of this team that can be set up now. With OR_SAME_KIND, an adviser who is busy or gone is replaced by a
  // free one of his kind and level, if there is one.
  enum class Adviser { OR_SAME_KIND, AS_CHOSEN };
  static TeamSlots setCheckExample(TeamSlots members, Adviser adviserChoice = Adviser::OR_SAME_KIND);

  TeamSlots getTeam(SavedTeam type) const;
  bool hasMen(SavedTeam type) const;   // some of its soldiers can go now
  bool isSaved(SavedTeam type) const;  // it was saved with soldiers, wherever they are now
  bool saveTeam(SavedTeam type, const TeamSlots& members, int64_t fight);  // only DEFENCE or ARENA
  void setWorldBossTeam(const TeamSlots& members) { teams_[SavedTeam::WORLD_BOSS] = members; }
  void resetWorldBossTeam() { teams_.erase(SavedTeam::WORLD_BOSS); }

  // The team of the last campaign or raid is offered for the next one, so every screen reports the teams that it sends.
  static bool isPve(int battleType);  // true also for 0: a march, or another fight whose kind isn't told
  void onFightUpdatePveTeam(int battleType, const TeamSlots& members);
  TeamSlots getPveTeamInfo() const { return getTeam(SavedTeam::PVE); }

  const std::map<int, TeamInfo>& getTeamDataMap() const { return presets_; }  // the presets as they were saved
  TeamSlots getPreset(int number) const;    // with the very adviser that the player chose for it
  bool savePreset(const TeamInfo& preset);  // false while an earlier request has no answer
  void renamePreset(int number, const std::string& name);

  // The team against a lord's city stays on the device until the city may be attacked again.
  TeamSlots getLordCityAttackTeam() const;
  void setLordCityAttackTeam(const TeamSlots& members) const;
  void resetLordCityAttackTeam() const;

  // What the server is asked.
  enum Command { SAVE_TEAM = 70001, SAVE_PRESET = 70002, RENAME_PRESET = 70003 };

 private:
  std::map<SavedTeam, TeamSlots> teams_;
  std::map<int, TeamInfo> presets_;
};
