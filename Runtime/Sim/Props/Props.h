// Street props.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "Runtime/Sim/Props/PropState.h"

namespace vantorel {

class Sim;
struct Building;
struct Chunk;
struct CityTile;

class Props : public PropState {
public:
    explicit Props(Sim& sim) : sim(sim) {}

    void InitProps();
    static const PDef& PK(const Prop* p);
    // Calls `fn` for every prop that stands within its own reach plus r of c; it may throw or remove them.
    void PropsNear(const Vec3& c, float r, const std::function<void(Prop*)>& fn);
    void PropFling(Prop* p, float vx, float vy, float vz, float spin);
    void PropBend(Prop* p, const Vec3& from, float amt);
    void PropCrush(Prop* p, const Vec3& from);
    void PropImpact(Prop* p, const Vec3& from, const Vec3& vel, bool hard);
    std::vector<Prop*> RoofPropsOf(Building* b);
    void RideLean(Building* b);
    void FlingRoofPropsOver(Chunk* c);
    void UpdateProps(float dt);
    void UpdateSearchlights(float dt);
    void DrawProps();
    void ResetProps();
    void WriteProp(Prop* p);
    void PHashRemove(Prop* p);
    // Of the endless city's tiles.
    void TileProps(CityTile& t);
    void AppendProps(std::span<const std::shared_ptr<Prop>> ps);
    void RemoveProps(std::span<const std::shared_ptr<Prop>> ps);
    void MakePropKind(int k, int cap);

private:
    void Pay(Prop* p, const std::optional<Vec3>& where = {});

    Sim& sim;
};

}  // namespace vantorel
