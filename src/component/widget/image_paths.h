// Names of pictures that follow from a table's row.
#pragma once
#include <string>

class ImagePaths {
 public:
  static std::string getWorldBuildingUrl(int icon);
  static std::string getWorldResourceUrl(int icon);  // a type of resource stands for its usual picture
  static std::string getHeroColorBgUrl(int color);
  static std::string getTreasureImgUrl(int typeId);         // the large picture
  static std::string getTreasureHighAttImgUrl(int typeId);  // for an attribute that purifying gives

  // Heroes to the waist and in small. Installations without the full set show a few heroes for all.
  static std::string getHeroHalfBodyUrl(int heroId);
  static std::string getHeroHalfHeadIconMiniUrl(int icon);
};
