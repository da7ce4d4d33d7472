// Leafy crowns: bunches of leaves instead of a smooth ball, light that comes through them, a broken outline.
#pragma queue 1989
#pragma property _VantNoise white
#pragma property _Recv 1
#include "Lit.glsl"

LINK highp vec3 position;
LINK mediump vec3 normal;
LINK mediump vec4 color;  // w: the mesh's shading, brighter at the top and outside
LINK highp vec3 leaf;     // in the tree's own metres, so that leaves move with their tree

#ifdef VERTEX
void main() {
    position = ToWorld(vertexPosition);
    normal = NormalToWorld(vertexNormal);
    color = vec4(inst3.rgb * vertexColor.rgb, vertexColor.g);
    leaf = vertexPosition + vec3(inst0.w, 0.0, inst2.w);
    gl_Position = ToClip(position);
}
#endif

#ifdef FRAGMENT
uniform sampler2D _VantNoise;
uniform float _Recv;

void main() {
    vec3 n = normalize(normal), toEye = normalize(_CameraPosition.xyz - position);
    vec3 side = abs(n) + 0.001;
    side /= side.x + side.y + side.z;
    vec4 noise = texture(_VantNoise, leaf.zy / 9.0) * side.x + texture(_VantNoise, leaf.xz / 9.0) * side.y +
                 texture(_VantNoise, leaf.xy / 9.0) * side.z;
    float away = smoothstep(90.0, 260.0, float(distance(position, _CameraPosition.xyz)));
    float bunch = noise.b * 0.55 + noise.a * 0.45;

    // Towards its outline the crown opens up between the leaves.
    float facing = dot(n, toEye);
    if (away < 0.95 && facing < 0.42 * (bunch - 0.36) * (1.0 - away)) discard;

    // Each bunch turns a little to its own side.
    n = normalize(n + (vec3(noise.b, noise.a, noise.g) - 0.5) * 1.1 * (1.0 - 0.6 * away));
    vec3 leaves = pow(color.rgb, vec3(0.8));  // light that wanders through the crown brightens what is dark
    Surface s = NewSurface(leaves * mix(0.5 + bunch, 1.0, 0.5 * away), position, n);
    s.occlusion = 0.6 + 0.4 * color.w;
    s.rough = 0.8;
    s.receive = _Recv;
    // Leaves let light through: what the sun hits from behind glows.
    float through = pow(clamp(dot(-toEye, _SunDirection.xyz) * 0.5 + 0.5, 0.0, 1.0), 3.0);
    s.emission = s.albedo * _SunLight.rgb * 0.318310 * (0.14 + 0.5 * through) * color.w;
    fragment = vec4(Shade(s), 1.0);
}
#endif
