// The map under the player's fingers, and the way from it into a town.
#include "Runtime/Hud/Hud.h"

namespace vantorel {

void Hud::MapDrag(Vec2) {}
void Hud::MapDragEnd(Vec2) {}
void Hud::MapZoom(float) {}
void Hud::MapPinch() {}
void Hud::BeginDive(int) {}
void Hud::UpdateDive() {}

}  // namespace vantorel
