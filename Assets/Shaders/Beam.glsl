// Searchlights in the air: soft cones without an outline. The mesh is a tube around the beam; how much light a line of
// sight gathers follows from how near it passes to the beam's middle.
// Records: the matrix, whose y axis is the beam; colour, w: strength; radius at the lamp and at the end, fall-off.
#pragma queue 3000
#pragma property _Src 5
#pragma property _Dst 1
#pragma property _ZWrite 0
#pragma property _Cull 2
#include "Common.glsl"

LINK highp vec3 position;
LINKFLAT highp vec4 axis;  // the beam's direction, and its length
LINKFLAT highp vec3 lamp;
LINKFLAT mediump vec4 light;
LINKFLAT highp vec3 shape;

#ifdef VERTEX
void main() {
    highp vec3 along = vec3(inst0.y, inst1.y, inst2.y);
    axis = vec4(normalize(along), length(along));
    lamp = vec3(inst0.w, inst1.w, inst2.w);
    light = inst3;
    shape = inst4.xyz;
    highp float radius = mix(shape.x, shape.y, vertexPosition.y);
    position = ToWorld(vertexPosition * vec3(radius, 1.0, radius));
    gl_Position = ToClip(position);
}
#endif

#ifdef FRAGMENT
void main() {
    // Where the line of sight comes nearest to the beam's middle line.
    highp vec3 sight = normalize(position - _CameraPosition.xyz), from = position - lamp;
    highp float turned = dot(sight, axis.xyz), across = max(1.0 - turned * turned, 0.01);
    highp float along = (dot(axis.xyz, from) - turned * dot(sight, from)) / across;
    highp float t = clamp(along / axis.w, 0.0, 1.0);
    highp vec3 off = cross(sight, axis.xyz);
    highp float away = abs(dot(from, off)) * inversesqrt(max(dot(off, off), 1e-6));
    float part = float(away / mix(shape.x, shape.y, t)), core = max(1.0 - part * part, 0.0);
    // It spreads, and so grows dim; and it ends nowhere.
    float dim = pow(1.0 - float(t), float(shape.z)) / (1.0 + 2.0 * float(t));
    fragment = vec4(light.rgb, light.w * core * core * core * dim * min(inversesqrt(float(across)), 2.5));
}
#endif
