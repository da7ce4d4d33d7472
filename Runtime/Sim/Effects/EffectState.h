// Everything that flies, burns and glows without being touched.
#pragma once

namespace vantorel {

struct EffectState {};

}  // namespace vantorel
