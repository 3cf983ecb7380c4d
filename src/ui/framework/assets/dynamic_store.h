// `DynamicStore`: the bundles of dynamic pictures, and the one dynamic atlas that shows them. The
// atlas is made when it is first needed, and ends with the release of a bundle that leaves it
// without widgets.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>

#include "core/singleton.h"
#include "ui/framework/assets/late_widgets.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIDynamicAtlas;
class UITexture;
class WWWLoader;

class DynamicStore : public Singleton<DynamicStore> {
public:
    ~DynamicStore();

    // Shows the picture, once its bundle is there, unless the widget names another by then or was
    // given one. Of the path only the last name counts. `fun` hears of the end, also of a failure:
    // after an outage the picture comes all the same.
    void GetDynamic(UITexture* uiTexture, const std::string& iconName,
                    const std::string& dynamicPath, voidDelegate fun, bool lossless);
    // For a widget that has its picture from the one that it was copied from: it is served anew.
    void adopt_copy(UITexture& uiTexture);
    void ReleaseDynamicAtlas(const std::string& name);
    void release_all();  // whoever shows them

    UIDynamicAtlas& DynamicAtlasController();

private:
    friend class Singleton<DynamicStore>;
    DynamicStore();

    void InstantiateDynamicResource(const std::shared_ptr<WWWLoader>& loader,
                                    const std::string& name);
    bool decode(const std::string& name, const std::string& iconName, bool lossless);
    void show(UITexture& uiTexture, const std::string& name, const std::string& iconName);

    Ref<UIDynamicAtlas> atlas_;
    LateWidgets late_;  // by the name of their bundle
    std::unordered_map<std::string, std::shared_ptr<WWWLoader>> DynamicBundleCacheMap;
};

}  // namespace client
