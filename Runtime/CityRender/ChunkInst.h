// The instance record of one building chunk, as the facade shader reads it.
#pragma once

#include "Runtime/CityRender/FacadeInst.h"

namespace vantorel {

struct ChunkInst : FacadeInst {
    Vec4 rest;  // its centre at rest: grime and panes keep to it when the chunk moves; w: Inner bits

    // Sides on which the house goes on: laid bare, they show rooms and floors instead of a facade or a roof.
    // Massive: there are no rooms in it. Torn times a side: it goes on there no more, and the walls end raggedly.
    enum Inner { PlusX = 1, MinusX = 2, PlusZ = 4, MinusZ = 8, Top = 16, Massive = 32, Torn = 64 };
};
static_assert(sizeof(ChunkInst) == 112);

}  // namespace vantorel
