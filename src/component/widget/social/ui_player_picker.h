// Picks players by name: from the player's own legion, those he had to do with of late, his friends, and the cities
// that he has marked on the world map.
//
//   module().show<UIPlayerPicker>(PlayerChoice{.onChosen = handler(this, &X::onPlayers)});
//   void onPlayers(const std::vector<std::string>& names);                       // at least one
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/tab_strip.h"
#include "framework/id.h"

struct PlayerChoice {
  bool isSeveral = false;  // any number of players can be chosen, not only one
  Handler<void(const std::vector<std::string>&)> onChosen = {};
};

class UIPlayerPicker : public BasicPanel {
 public:
  static constexpr auto NAME = "UIPlayerPicker";
  explicit UIPlayerPicker(const PanelPlace& place);
  void setSubject(const PlayerChoice& subject);

 private:
  enum Tab { LEGION, RECENT, FRIENDS, CITIES };
  struct Player {
    Id id = {};
    std::string name = {};
    int icon = 0, pendant = 0;
    // Only members of the legion have a level and a power here.
    int level = 0;
    int64_t capacity = 0;
    bool isChosen = false;
  };
  struct Line {
    Node& root;
    Node& head = root.find("head");
    Text& name = root.find("nameTxt");
    Text& info = root.find("infoTxt");
    Node& mark = root.find("chooseBtn/img");
    Node& choose = root.find("chooseBtn");
  };

  void showTab();
  void load();  // the list of the tab, with nobody chosen
  void reload();
  void refresh();
  bool isAwaited() const;  // whether the list has yet to come from the server
  void draw(Line& line, const Player& player);
  void onChoose(const std::string& name);
  void onAll();
  void onSure();

  PlayerChoice subject_;
  std::vector<Player> players_;
  TabStrip& tabs_ = TabStrip::on(find("tabs"));
  ListView& list_ = find("listView");
  Node& allBtn_ = find("allBtn");
};
