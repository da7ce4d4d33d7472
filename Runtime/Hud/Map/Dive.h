// The map's camera, close above a town.
#pragma once

namespace vantorel {

class MapWorld;
struct MapSlot;

// Leads it there; 3 to 7 is a good rate.
void HoldOver(MapWorld& map, const MapSlot& town, float rate);

}  // namespace vantorel
