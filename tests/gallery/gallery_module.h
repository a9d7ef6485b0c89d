// Every widget of the toolkit in each of its states, for tests/scenarios/shared/gallery_*.txt.
#pragma once
#include "component/screen/module_registry.h"

namespace Modules {
inline constexpr ModuleName<> GalleryModule{"GalleryModule"};
inline constexpr ModuleName<> GalleryHeroModule{"GalleryHeroModule"};
inline constexpr ModuleName<> GalleryPreviewModule{"GalleryPreviewModule"};
inline constexpr ModuleName<> GallerySortieModule{"GallerySortieModule"};
}  // namespace Modules

void addGallery(ModuleRegistry& modules);
void addHeroGallery(ModuleRegistry& modules);
void addPreviewGallery(ModuleRegistry& modules);
void addSortieGallery(ModuleRegistry& modules);
