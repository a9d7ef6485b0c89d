// The tasks of a day: one of five that the player accepts, those of the day's activity with their boxes, and the
// military exploits with theirs.
#pragma once
#include "framework/table.h"
#include "server/world.h"

class DailyTasks {
 public:
  explicit DailyTasks(Player& player);
  void addTo(Json& list) const;  // adds the tasks with their figures to a list
  bool count();                  // counts what the player has done; true: something is new
  void login();
  void beginDay();  // offers other tasks, unless he has accepted one
  int getFinishedToday() const { return today().finished; }
  const std::vector<int>& getExploitBoxes() const { return today().exploitBoxes; }  // the boxes that he has taken

  Json reward(int typeId);           // takes a daily task's reward; null when it isn't finished
  Json change(const Json& request);  // accepts, gives up or finishes a daily task, or draws others
  Json takeBox();                    // takes the next box of the day's activity
  Json takeExploitBox(int id);
  std::vector<RewardItem> getWaiting() const;  // what is in the boxes that he could open now

 private:
  struct Task {
    int id = 0;
    int family = 0;      // TaskInfo::DAILY, ACTIVITY or EXPLOIT
    int goal = 0;        // the deed that counts
    int64_t before = 0;  // how often the deed had been done when the task began
    int64_t num = 0;     // how often it has been done since, up to what the task asks for
    int times = 0;       // how often an exploit was finished today
    int64_t doneAt = 0;  // and when it was finished last
    bool accepted = false;
    Row row() const;  // looked up each time: this world outlives the client's tables
  };
  struct Today {
    std::vector<Task> activity, exploits;
    int finished = 0;  // how many daily tasks have paid their reward
    int nextBox = 1;   // the next box of the day's activity
    std::vector<int> exploitBoxes;
  };
  Today& today() const;
  std::map<int, int64_t> deeds() const;  // how often the player has ever done each
  int64_t seen(int deed) const;          // how often it was done when deeds were looked at last
  void drawDaily();                      // offers other daily tasks
  int whyClosed(Row exploitBox) const;   // 0: the player can open it
  std::vector<RewardItem> giftsOf(Row exploitBox) const;
  RewardItem experience(int64_t amount) const;  // less while the rules for real names cut his income
  static Json info(const Task& task);
  Json infos(int family) const;

  Player& player_;
  std::map<int, int64_t> deeds_;
  std::vector<Task> daily_;
  int drawn_ = 0;  // how often daily tasks were drawn
};
