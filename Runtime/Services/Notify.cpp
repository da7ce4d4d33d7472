#include "Runtime/Services/Notify.h"

#include "Engine/Format.h"
#include "Engine/Store.h"

namespace vantorel {

void Notify::ChestReady(DateTime utc) { Store::SetText("vantorel.notify.chest", ToText(utc.ticks)); }

}  // namespace vantorel
