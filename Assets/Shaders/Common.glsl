// What every shader stands on. A shader is one file, compiled once for each stage and each set of keywords:
//
//     #pragma queue 2000                   where its materials stand in the order of drawing, unless they say otherwise
//     #pragma property _Rough 0.8          a value's default, 1 to 4 numbers; "white" or "black" for a texture
//     #pragma property _Records 1 1        how instances can be told apart: 1 each begins with its matrix, 2 with its place, turn
//                                          and size; then 1 where the nearest may be drawn first
//     #pragma keywords _FLAT _TEX          switches of a material, defined as macros where they are on
//     #include "Common.glsl"
//     LINK vec2 uv;                        goes from the vertex to the fragment stage
//     #ifdef VERTEX
//     void main() { … gl_Position = ToClip(world); }
//     #endif
//     #ifdef FRAGMENT
//     void main() { fragment = …; }        linear colour
//     #endif
//
// Values of materials, draws and globals are plain uniforms with their names. The engine defines SHADOW where only depth
// is drawn, into shadow maps. The fragment stage is then left out, unless the file says `#pragma cutout`: such a file
// discards what is a hole. PASS is the number of a full-screen pass. QUICK is defined where the processor draws a game:
// what costs much and is hardly missed is left out then.

#ifdef VERTEX
#define LINK out
#define LINKFLAT flat out
#else
#define LINK in
#define LINKFLAT flat in
#endif

// The camera (or, in shadow maps, the sun's view).
layout(std140) uniform View {
    highp mat4 _WorldToClip;
    highp mat4 _WorldToCamera;    // x right, y up, z in front
    highp mat4 _CameraToWorld;
    highp vec4 _CameraPosition;   // w: 1 where the camera is orthographic
    highp vec4 _Projection;       // the projection's first and sixth number, near, far
    highp vec4 _Center;           // where the picture shows what lies straight ahead, from -1 to 1
    highp vec4 _TargetSize;       // width, height, 1 / width, 1 / height of what is drawn into
    highp vec4 _SunLight;         // linear colour times intensity; w: 1 where it casts shadows
    highp vec4 _SunDirection;     // towards the sun
    highp mat4 _WorldToShadow[2]; // to the cascades' texture coordinates and depth
    highp vec4 _ShadowSize;       // metres a pixel in cascade 0 and 1, 1 / resolution, 1 for soft edges
    highp vec4 _ShadowRange;      // where cascade 0 ends, where shadows end, number of cascades
};

#ifdef VERTEX

layout(location = 0) in highp vec3 vertexPosition;
layout(location = 1) in highp vec3 vertexNormal;
layout(location = 2) in highp vec2 vertexUv;
layout(location = 3) in highp vec4 vertexColor;  // linear; white where the mesh has none
layout(location = 4) in highp vec4 vertexData;   // the mesh's second channel
layout(location = 5) in highp vec4 vertexTangent;

// The instance's record, as many vectors as it has. For nodes and single meshes, and for all records that begin with a
// matrix, the first three are the rows of the matrix from the mesh to the world.
layout(location = 6) in highp vec4 inst0;
layout(location = 7) in highp vec4 inst1;
layout(location = 8) in highp vec4 inst2;
layout(location = 9) in highp vec4 inst3;
layout(location = 10) in highp vec4 inst4;
layout(location = 11) in highp vec4 inst5;
layout(location = 12) in highp vec4 inst6;
layout(location = 13) in highp vec4 inst7;
layout(location = 14) in highp vec4 inst8;

highp vec3 ToWorld(highp vec3 position) {
    highp vec4 p = vec4(position, 1.0);
    return vec3(dot(inst0, p), dot(inst1, p), dot(inst2, p));
}

// By the inverse transpose, so that normals stay upright on stretched meshes.
highp vec3 NormalToWorld(highp vec3 normal) {
    highp vec3 x = cross(inst1.xyz, inst2.xyz), y = cross(inst2.xyz, inst0.xyz), z = cross(inst0.xyz, inst1.xyz);
    highp vec3 turned = vec3(dot(x, normal), dot(y, normal), dot(z, normal)) * sign(dot(inst0.xyz, x));
    return turned * inversesqrt(max(dot(turned, turned), 1e-20));
}

highp vec4 ToClip(highp vec3 world) { return _WorldToClip * vec4(world, 1.0); }

// Corners of a camera-facing quad, -1 to 1; the engine draws four vertices without a mesh for each record.
highp vec2 QuadCorner() { return vec2(float(gl_VertexID >> 1), float(gl_VertexID & 1)) * 2.0 - 1.0; }

// A full-screen pass is one triangle that covers the target.
#ifdef PASS
out highp vec2 screenUv;
void main() {
    screenUv = vec2(float((gl_VertexID << 1) & 2), float(gl_VertexID & 2));
    gl_Position = vec4(screenUv * 2.0 - 1.0, 0.0, 1.0);
}
#endif

#else

#ifdef PASS
in highp vec2 screenUv;  // 0 to 1 from the lower left
#endif
#ifndef SHADOW
layout(location = 0) out highp vec4 fragment;
#endif

#endif

// Metres in front of the camera, from a value of the depth texture.
highp float LinearDepth(highp float depth) {
    if (_CameraPosition.w > 0.5) return mix(_Projection.w, _Projection.z, depth);
    return _Projection.z / max(depth, 1e-9);
}

// The place in the camera's space that the picture shows at uv, at a distance in front.
highp vec3 ViewPosition(highp vec2 uv, highp float linearDepth) {
    highp vec2 slope = (uv * 2.0 - 1.0 - _Center.xy) / _Projection.xy;
    return vec3(_CameraPosition.w > 0.5 ? slope : slope * linearDepth, linearDepth);
}
