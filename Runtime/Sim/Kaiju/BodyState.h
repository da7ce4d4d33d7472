// The kaiju's body: rig, materials, marks.
#pragma once

namespace vantorel {

struct BodyState {};

}  // namespace vantorel
