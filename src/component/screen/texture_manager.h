// Puts pictures on widgets and notes which module shows them: a texture goes with the last module that uses it.
//
//   TextureManager::updateImageView(row.icon, "images/itemIcon/101.png");
//   TextureManager::updateImageViewFile(ground, "bg/team/teamSetBg.jpg");
//
// A picture belongs to the module in which its view stands, or to the one opened last if it stands in none yet.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/core/handler.h"
#include "platform/scene/geometry.h"

class Button;
class Node;
class Sprite;

class TextureManager {
 public:
  static constexpr const char* file_type = ".pvr.ccz";  // of atlases
  static constexpr const char* bg_type = ".webp";       // of full backgrounds
  static constexpr const char* missingImage = "images/itemIcon/101.png";

  // Pictures by name, nearly all from images/. Another one stands in for a picture that doesn't exist.
  // updateImageView returns the size of what is shown.
  static Size updateImageView(Sprite& view, const std::string& url, const std::string& standIn = missingImage);
  static std::shared_ptr<Sprite> createImageView(const std::string& url);
  static std::shared_ptr<Sprite> createScale9ImageView(const std::string& url, const Insets& caps);
  static void updateButtonNormal(Button& button, const std::string& url, const std::string& standIn = missingImage);
  static void updateButtonPressed(Button& button, const std::string& url, const std::string& standIn = missingImage);
  static void onUpdateSoldierImg(Sprite& view, int soldierType);

  // Plain files. One that was replaced on disk is loaded anew after its cache id was raised.
  static Size updateImageViewFile(Sprite& view, const std::string& path);
  static std::shared_ptr<Sprite> createImageViewFile(const std::string& path);
  static int getCacheId(const std::string& path);
  static void updeteCacheId(const std::string& path);

  // Notes that the module of a view, or else the top module, shows a texture.
  static void addTextureKey2TopModule(const std::string& key, const Node* view = nullptr);
  static void removeTextureForKey(const std::string& key);
  // Calls `load` and yields the keys of the textures that this has brought into the cache. If `belongs`, the top module
  // owns them.
  static std::vector<std::string> addDiffTextureKey(const std::function<void()>& load, bool belongs = true);
  // An effect's textures are new to the cache only once; their keys are remembered for every module that plays it later.
  static void addEffectTextureKeys(const std::string& effect, const std::vector<std::string>& keys,
                                   const Node* view = nullptr);
  // Loads textures in the background, then the frame files one by one, which say where pictures lie in them.
  static void preLoadImage(const std::vector<std::string>& textures, const std::vector<std::string>& frameFiles,
                           const Handler<void()>& done);
  static void writeCachedTextureInfo();  // into the log
};
