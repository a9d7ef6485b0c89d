// What strengthens or weakens the player for a time, and what he can do about it.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/player/item_buff_proxy.h"

class GainModule : public BasicModule {
 public:
  GainModule();
};

class GainPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GainPanel";
  explicit GainPanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};

class GainInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GainInfoPanel";
  explicit GainInfoPanel(const PanelPlace& place);
  void update() override;

 private:
  struct Gain {
    enum Kind { BUFF, RUIN, NEW_ROLE } kind = BUFF;
    // A row of BuffMessageConfig. None for a new player's protection.
    Row row = {};
    std::optional<ItemBuffInfo> buff = {};  // none: nothing gives it now
    bool operator==(const Gain& other) const;
    int secondsLeft() const;   // 0: it isn't active now
    int totalSeconds() const;  // the seconds that fill the whole bar
    std::string text() const;
  };
  struct Line {
    Node& root;
    Node& icon = root.find("icon");
    Node& barPanel = root.find("timeBar");
    Text& info = root.find("infoTxt");
    ProgressBar& bar = root.find("timeBar/bar");
    Text& time = root.find("timeBar/num");
    Button& use = root.find("useBtn");
    Gain gain = {};
  };
  void onShowHandler() override { refresh(); }
  static std::vector<Gain> gains();
  void refresh();
  void drawGain(Line& line, const Gain& gain);
  void drawTime(Line& line);
  void showItemsToUse(int fillListType);  // fillListType: `type` in FillListConfig
  void showVipPage();
  void openWarehouse();

  std::vector<Gain> shownGains_;
  ListView& list_ = find("list");
};

class GainHonourPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GainHonourPanel";
  explicit GainHonourPanel(const PanelPlace& place);
  void update() override;

 private:
  struct Line {
    Node& root;
    Node& icon = root.find("icon");
    Node& barPanel = root.find("timeBar");
    Text& name = root.find("nameTxt");
    Text& layer = root.find("layerTxt");
    Text& info = root.find("infoTxt");
    ProgressBar& bar = root.find("timeBar/bar");
    Text& time = root.find("timeBar/num");
    ItemBuffInfo buff = {};
  };
  void onShowHandler() override;
  void drawHonour(Line& line, const ItemBuffInfo& buff);
  void drawTime(Line& line);
  ListView& list_ = find("list");
};
