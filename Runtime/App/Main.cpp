#include "Engine/Log.h"

int main() {
    vantorel::Log::Info("[boot] nothing to play yet");
    return 0;
}
