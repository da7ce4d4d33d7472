// Leafy crowns: bunches of leaves instead of a smooth ball, light that comes through them, a broken outline.
#pragma queue 1989
#pragma property _Records 1 1
#pragma property _Recv 1
#define CUTAWAY  // its gaps are holes anyway
#include "Lit.glsl"

LINK highp vec3 position;
LINK mediump vec3 normal;
LINK mediump vec4 color;   // w: the mesh's shading, brighter at the top and outside
LINK highp vec3 leaf;      // in the tree's own metres, so that leaves move with their tree
LINK mediump vec3 facing;  // the normal there
LINK highp vec2 frond;     // palms: 2 at the rib to 3 at the edge, and the place along it

#ifdef VERTEX
void main() {
    position = ToWorld(vertexPosition);
    normal = NormalToWorld(vertexNormal);
    color = vec4(inst3.rgb * vertexColor.rgb, vertexColor.g);
    leaf = vertexPosition + vec3(inst0.w, 0.0, inst2.w);
    facing = vertexNormal;
    frond = vertexUv;
    gl_Position = ToClip(position);
}
#endif

#ifdef FRAGMENT
uniform float _Recv;

// The noise on a surface of any direction.
vec4 Around(highp vec3 p, vec3 side) {
    return texture(_VantNoise, p.zy) * side.x + texture(_VantNoise, p.xz) * side.y + texture(_VantNoise, p.xy) * side.z;
}

void main() {
    CutAway(position);
    vec3 n = normalize(normal), toEye = normalize(_CameraPosition.xyz - position);
    vec3 side = facing * facing + 0.001;
    side /= side.x + side.y + side.z;
    float away = float(distance(position, _CameraPosition.xyz));
    // Bunches of half a metre; from near each falls apart into leaves.
    vec4 wide = Around(leaf / 11.0, side), fine = Around(leaf / 3.4 + 0.37, side);
    float near = 1.0 - smoothstep(25.0, 90.0, away), far = smoothstep(110.0, 240.0, away);
    float bunch = mix(wide.b * 0.5 + wide.a * 0.5, wide.a * 0.35 + fine.b * 0.35 + fine.a * 0.3, 0.25 + 0.55 * near);
    float tip = smoothstep(0.3, 0.68, bunch);  // 0 in the gaps between the leaves, 1 on the outermost

    if (frond.x > 1.5) {
        // Leaflets, slanting away from the rib.
        float across = frond.x - 2.0;
        highp float place = frond.y * 2.0 - across * 0.9;
        float gap = 0.22 + 0.3 * across, thin = smoothstep(0.34, 0.7, float(fwidth(place)));
        // Leaflets thinner than two pixels would only flicker: there the frond is whole, and darker instead.
        if (across > 0.12 && fract(place) > 1.0 - gap * (1.0 - thin)) discard;
        tip = (0.35 + 0.5 * tip) * (1.0 - 0.5 * gap * thin);
    } else if (dot(n, toEye) < 0.5 * (1.0 - tip) * (1.0 - far)) {
        discard;  // towards its outline the crown opens up
    }

    // Each bunch turns a little to its own side.
    n = normalize(n + (vec3(wide.b, fine.b, wide.g) - 0.5) * 1.2 * (1.0 - 0.6 * far));
    vec3 leaves = pow(max(color.rgb, 0.0), vec3(0.8));  // light that wanders through the crown brightens what is dark
    Surface s = NewSurface(leaves * mix(0.5 + 0.85 * tip, 1.0, 0.6 * far), position, n);
    s.occlusion = (0.6 + 0.4 * color.w) * mix(0.55 + 0.45 * tip, 0.9, far);
    s.rough = 0.8;
    s.receive = _Recv;
    // Leaves let light through: what the sun hits from behind glows.
    float through = clamp(dot(-toEye, _SunDirection.xyz) * 0.5 + 0.5, 0.0, 1.0);
    s.emission = s.albedo * _SunLight.rgb * 0.318310 * (0.14 + 0.5 * through * through * through) * color.w;
    fragment = vec4(Shade(s), 1.0);
}
#endif
