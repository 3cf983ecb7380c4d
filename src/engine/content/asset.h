// `Asset`: content that many share, such as a texture, a mesh, a text or a data record.
//
// Assets are taken from bundles (see `bundle.h`) or made at run time with `make<T>`. Nobody owns
// one: every `Ref` to it, wherever it is kept, counts as a use, and `unload_unused_assets` ends
// those that have no uses left (see `unused_assets.h`). An asset can also be destroyed outright.
//
// A data record is an asset whose described fields are its content:
//
//     class RainSettings : public engine::Asset {
//     public:
//         float amount = 1;
//         engine::Ref<engine::Texture> drops;
//         static void describe(engine::Describe<RainSettings>& c);   // stores both
//     };
//
// Once the class is listed (`Classes::add<RainSettings>()`), the file `rain.record.json` with
// `{"class": "RainSettings", "amount": 2, "drops": {"asset": "drops"}}` is one.
#pragma once

#include <functional>
#include <span>

#include "engine/object/field_type.h"
#include "engine/object/object.h"

namespace engine {

class Asset : public Object {
public:
    // Shows every reference that this asset holds. Those in described fields are found by
    // themselves; override this for others, and call the base. One that isn't shown keeps its
    // target from ever being unused.
    virtual void each_ref(const RefVisitor& visitor);

    // Shows the objects that live and end with this asset: itself, unless it is a whole tree.
    virtual void each_part(const std::function<void(Object&)>& visitor) { visitor(*this); }

    // What those get who take this asset from a bundle: itself, unless it stands for other objects.
    // Null when that has ended.
    virtual Object* taken() { return this; }

    // Nobody uses it any more, and it ends soon: whoever finds assets by name must forget it.
    virtual void hide() {}

    // Every asset there is, in no order.
    static std::span<Asset* const> all();

    static void describe(Describe<Asset>& c);

protected:
    Asset();
    ~Asset() override;

private:
    std::size_t place_;  // in `all`
};

}  // namespace engine
