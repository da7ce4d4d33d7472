/*
 * Holds one set for the whole program, made on first use.
 */
#include "Engine/Globals.h"

namespace vantorel {

Properties& Globals::All() {
    static Properties all;
    return all;
}

}  // namespace vantorel
