// Street props.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/InstData.h"
#include "Runtime/Sim/Props/Prop.h"

namespace vantorel {

class Material;
class Texture;
struct InstData;
template <class T>
class InstanceBatch;

struct PropState {
    // A further batch of a kind: its lights, its glow on the ground, its picture. Instance i belongs to prop i.
    struct Extra {
        std::shared_ptr<InstanceBatch<InstData>> b;
        bool sig = false, atlas = false, lamp = false;
    };
    static constexpr int PROP_KINDS = static_cast<int>(PKind::COUNT);

    std::vector<std::shared_ptr<Prop>> props;
    std::vector<Prop*> drivers, roofProps;
    std::array<std::shared_ptr<InstanceBatch<InstData>>, PROP_KINDS> propBatch;  // none where a kind has no prop yet
    std::array<std::vector<Extra>, PROP_KINDS> extras;
    std::shared_ptr<Material> headLampMat, headBeamMat;
    std::shared_ptr<Texture> Soft;  // a soft disc

    struct PropWork;
    std::shared_ptr<PropWork> work;  // what only the props know
};

}  // namespace vantorel
