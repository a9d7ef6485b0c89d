// All titles, or all head frames: first those that the player wears, then the others that he owns. The rest say how
// they are won.
#pragma once
#include "component/screen/page_of.h"
#include "game/proxy/player/honour_proxy.h"

class HonourPanel : public BasicPanel {
 public:
  enum Page { TITLES, FRAMES };
  void update() override;

 protected:
  HonourPanel(const PanelPlace& place, Page page);

 private:
  struct Line {
    Node& root;
    Node& icon = root.find("icon");
    Sprite& ribbon = root.find("ribbon");
    Text& name = root.find("nameTxt");
    Text& time = root.find("timeTxt");
    Text& info = root.find("infoTxt");
    Button& wear = root.find("wearBtn");
    Button& takeOff = root.find("takeOffBtn");
    Button& lacks = root.find("lacksBtn");
    int honourId = 0;
  };
  const HonourProxy& honourProxy() const;
  const std::map<int, Honour>& allHonours() const;
  void onShowHandler() override;
  void refresh();
  void drawHonour(Line& line, const Honour& honour);
  void drawTime(Line& line);
  void onPutOnOrOff(int id);

  Page page_;
  ListView& list_ = find("list");
};

using TitleSettingPanel = PageOf<HonourPanel, "TitleSettingPanel", HonourPanel::TITLES>;
using TopFramePanel = PageOf<HonourPanel, "TopFramePanel", HonourPanel::FRAMES>;
