#include <array>

#include "Runtime/App/Col.h"
#include "Runtime/Sim/Dressing/LampTextures.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

const PDef& Sim::PK(const Prop* p) {
    static const std::array<PDef, PROP_KINDS> PKD = {{
        // v        r     h     bend   crush  shadow label
        {8000, 1, 4.5f, true, false, true},
        {15000, 1, 3.6f, true, false, true},
        {35000, 2.1f, 0.8f, false, true, true},
        {450000, 4.4f, 1.8f, false, true, true, "Bus"},
        {250000, 2.6f, 3, false, false, true, "Water tower"},
        {60000, 1.5f, 0.6f, false, false, false},
        {400000, 4, 4, false, false, true, "Billboard"},
        {2000000, 1.4f, 6, false, false, true, "Antenna"},
        {3000, 1.3f, 0.6f, false, true, false},
        {6000, 1.7f, 0.8f, false, true, true},
        {1500000, 5, 1, false, true, true, "Fountain"},
        {3000000, 1.6f, 2.5f, false, false, true, "Statue"},
        {1200000, 2.4f, 1.4f, false, false, true, "Searchlight"},
        {4000000, 5.5f, 1.9f, false, false, true, "Train car"},
        {600000, 5.5f, 1.6f, false, true, true, "Bridge"},
        {2000, 0.6f, 3, true, false, true},
        {120000, 5.5f, 0.6f, false, true, true, "Gondola"},
        {60000, 3.4f, 0.8f, false, true, true},
        {1500000, 10, 2.2f, false, true, true, "Water bus"},
        {200000, 6, 2, false, true, true, "Water-bus stop"},
        {400000, 1.5f, 1, false, true, true, "Wellhead"},
        {250000, 4.6f, 1.2f, false, true, true, "Fishing boat"},
    }};
    return PKD[static_cast<int>(p->k)];
}

void Sim::InitProps() {
    Soft = MakeSoft();
    headLampMat = UnlitMat("headlamp", {1, 1, 1, 1}, true, true, true);
    Color beam = Col::Hex("#ffeccc");
    beam.a = 0;
    headBeamMat = UnlitMat("headbeam", beam, true, false, true, BeamTex());
}
void Sim::PropsNear(const Vec3&, float, const std::function<void(Prop*)>&) {}
void Sim::Pay(Prop*, const std::optional<Vec3>&) {}
void Sim::PropFling(Prop*, float, float, float, float) {}
void Sim::PropBend(Prop*, const Vec3&, float) {}
void Sim::PropCrush(Prop*, const Vec3&) {}
void Sim::PropImpact(Prop*, const Vec3&, const Vec3&, bool) {}
std::vector<Prop*> Sim::RoofPropsOf(Building*) { return {}; }
void Sim::RideLean(Building*, const Doom&) {}
void Sim::FlingRoofPropsOver(Chunk*) {}
void Sim::UpdateProps(float) {}
void Sim::UpdateSearchlights(float) {}
void Sim::DrawProps() {}
void Sim::ResetProps() {}
void Sim::WriteProp(Prop*) {}
void Sim::PHashRemove(Prop*) {}
void Sim::TileProps(CityTile&) {}
void Sim::AppendProps(std::span<const std::shared_ptr<Prop>>) {}
void Sim::RemoveProps(std::span<const std::shared_ptr<Prop>>) {}
void Sim::MakePropKind(int, int) {}

}  // namespace vantorel
