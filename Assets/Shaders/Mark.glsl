// For what lies flat on the ground: streets, lawns and fields are drawn up to half a metre above the height that the
// game reckons with.
#include "Lit.glsl"

#ifdef VERTEX
// The place itself, with the depth of the point on the same line of sight that lies a little higher.
highp vec4 ToClipOnGround(highp vec3 world) {
    highp vec3 toEye = normalize(_CameraPosition.xyz - world);
    highp vec4 clip = ToClip(world), lifted = ToClip(world + toEye * (0.55 / max(toEye.y, 0.1)));
    clip.z = lifted.z / lifted.w * clip.w;
    return clip;
}
#endif
