// The chunks of all buildings. A chunk's record (Runtime/CityRender/ChunkInst.h) names a cell of the facade atlas; each
// side of an unsplit chunk shows that cell once, two storeys high, and the pieces of a split one their parts of it.
#pragma queue 1988
#pragma property _AtlasRows 1
#pragma property _FacadeMap white
#pragma property _FacadeEmi black
#pragma property _FacadeRM white
#include "Lit.glsl"

LINK highp vec3 position;
LINK mediump vec3 normal;
LINK highp vec2 within;          // the atlas cell: 0 to 1, to the right and up as seen from outside
LINKFLAT mediump vec4 paint;     // the building's colour; w: 1 where the windows are dark
LINKFLAT highp vec3 cell;        // column, row; the face: 0 facade, -1 its upper storey twice, 1 roof, 2 raw concrete
LINKFLAT mediump vec4 pane;      // the glass of the cell's windows; w: 1 where it has little else
LINKFLAT mediump float sleeper;  // scattered over the sides of all chunks
LINK highp vec3 gaze;            // from the eye, in the side's own measures: its width, its height, metres inwards

#ifdef VERTEX
uniform highp float _AtlasRows;
uniform sampler2D _FacadeMap, _FacadeEmi, _FacadeRM;

highp vec3 Turn(highp vec4 q, highp vec3 v) { return v + 2.0 * cross(q.xyz, cross(q.xyz, v) + q.w * v); }

void main() {
    position = inst0.xyz + Turn(inst1, vertexPosition * inst2.xyz);
    normal = Turn(inst1, vertexNormal);
    gl_Position = ToClip(position);

    highp vec3 part = mix(inst4.xyz, inst5.xyz, vertexPosition + 0.5);  // of the unsplit chunk
    highp float number = mod(inst0.w + 0.5, 100.0);
    cell = vec3(mod(floor(number), 4.0), floor(number / 4.0), 0.0);
    paint = vec4(inst3.rgb, step(99.5, inst0.w));
    pane = vec4(0.0);
    sleeper = 0.0;
    gaze = vec3(0.0, 0.0, 1.0);
    highp vec3 n = vertexNormal;
    if (abs(n.y) > 0.5) {
        within = part.xz;
        cell.z = n.y < 0.0 || inst4.w < -0.5 ? 2.0 : inst2.w > 0.5 ? 0.0 : 1.0;
        return;
    }
    // Left and right as someone sees them who stands before the wall.
    if (abs(n.x) > 0.5) within.x = n.x > 0.0 ? part.z : 1.0 - part.z;
    else within.x = n.z > 0.0 ? 1.0 - part.x : part.x;
    // A low chunk has one storey, the lower one.
    within.y = part.y * (inst2.y < 4.5 * (inst5.y - inst4.y) ? 0.5 : 1.0);
    // A side that lies within the unsplit chunk was never a wall.
    bool cut = n.x > 0.5 ? inst5.x < 0.999 : n.x < -0.5 ? inst4.x > 0.001 : n.z > 0.5 ? inst5.z < 0.999 : inst4.z > 0.001;
    cell.z = cut ? 2.0 : -max(inst4.w, 0.0);

    highp vec3 whole = inst2.xyz / (inst5.xyz - inst4.xyz), right = cross(n, vec3(0.0, 1.0, 0.0));
    highp vec3 look = position - _CameraPosition.xyz;
    gaze = vec3(dot(look, Turn(inst1, right)) / dot(abs(right), whole), dot(look, Turn(inst1, vec3(0.0, 1.0, 0.0))) / whole.y,
                -dot(look, normal));
    sleeper = fract(inst5.w + n.x * 0.37 + n.z * 0.71);
    highp vec2 middle = (vec2(cell.x, _AtlasRows - 1.0 - cell.y) + 0.5) * vec2(0.25, 1.0 / _AtlasRows);
    // Of the cell as a whole, without the rooms that are painted lit.
    vec3 mean = textureLod(_FacadeMap, middle, 8.0).rgb;
    float lit = min(dot(textureLod(_FacadeEmi, middle, 8.0).rgb, vec3(0.33)) / 0.6, 0.8);
    mean = max(mean - lit * vec3(0.59, 0.35, 0.15), 0.02);
    pane.rgb = mean / dot(mean, vec3(0.2126, 0.7152, 0.0722)) * vec3(0.12, 0.165, 0.2);
    pane.w = smoothstep(0.17, 0.38, textureLod(_FacadeRM, middle, 8.0).b / (1.0 - lit));
}
#endif

#ifdef FRAGMENT
uniform highp float _AtlasRows;
uniform sampler2D _FacadeMap, _FacadeEmi, _FacadeRM;

// The light that comes out of a room of 4 m depth behind the wall. `p` is where the gaze meets the window.
float Room(highp vec2 p, highp vec3 into) {
    highp vec3 way = vec3(into.x, into.y * 2.0, max(into.z, 0.001) / 4.0);
    highp vec3 start = vec3(p.x, fract(p.y * 2.0), 0.0);
    highp vec3 walls = mix(start, 1.0 - start, step(0.0, way)) / max(abs(way), 1e-5);
    highp float reach = min(min(walls.x, walls.y), walls.z);
    highp vec3 hit = start + way * reach;
    // A lamp under the ceiling; the floor is dark, and so is what stands before the far wall.
    float lamp = length(vec3((fract(hit.x * 3.0) - 0.5) * 0.8, (hit.y - 0.95) * 1.1, hit.z - 0.5));
    float light = 0.07 + 0.3 / (1.0 + 5.0 * lamp * lamp);
    if (reach == walls.y) light *= way.y > 0.0 ? 1.1 + 2.5 * smoothstep(0.16, 0.1, lamp) : 0.4;
    if (reach == walls.z) {
        // Cupboards, shelves and sofas.
        float place = floor(float(hit.x) * 9.0 + 7.0 * sleeper);
        float high = fract(sin(place * 12.9898 + sleeper * 78.233) * 43758.5453);
        light *= 1.0 - 0.6 * smoothstep(0.015, 0.0, float(hit.y) - 0.6 * high + 0.12);
    }
    return light;
}

void main() {
    vec3 n = normalize(normal);
    Surface s = NewSurface(vec3(0.5), position, n);

    highp vec2 across = vec2(abs(n.x) > abs(n.z) ? position.z : position.x, position.y);
    if (cell.z > 0.5) {
        highp vec2 ground = abs(n.y) > 0.5 ? position.xz : across;
        vec4 noise = texture(_VantNoise, ground / 46.0), fine = texture(_VantNoise, ground / 9.0);
        float stain = 0.82 + 0.22 * noise.g + 0.12 * fine.b;
        if (cell.z > 1.5) {
            s.albedo = _VantConcrete.rgb * (0.62 + 0.3 * fine.g) * stain;
        } else {
            // Gravel and felt, a little of the building's own colour, patched over the years.
            s.albedo = mix(_VantRoof.rgb, _VantRoof.rgb * (0.35 + paint.rgb), 0.45) * stain;
            s.albedo *= 0.95 + 0.1 * smoothstep(0.45, 0.6, noise.b);
            // Grey roofs are felt in sheets two metres wide, each a little its own grey, with lapped seams.
            float hue = max(_VantRoof.r, max(_VantRoof.g, _VantRoof.b)) - min(_VantRoof.r, min(_VantRoof.g, _VantRoof.b));
            if (hue < 0.08 && _VantRoof.g < 0.6) {
                highp vec2 sheet = ground / vec2(2.0, 9.0);
                sheet.y += 0.37 * floor(sheet.x);
                float own = fract(sin(dot(floor(sheet), vec2(12.9898, 78.233))) * 43758.5453);
                vec2 lap = (0.5 - abs(fract(sheet) - 0.5)) * vec2(2.0, 9.0), soft = fwidth(sheet) * vec2(2.0, 9.0) + 0.02;
                vec2 seam = (1.0 - smoothstep(vec2(0.05), 0.05 + soft, lap)) * clamp(0.12 / soft, 0.0, 1.0);
                s.albedo *= (0.9 + 0.2 * own) * (1.0 - 0.35 * max(seam.x, seam.y)) * (0.9 + 0.2 * fine.a);
            }
        }
        fragment = vec4(Shade(s), 1.0);
        return;
    }

    // The cell's edges must not take in their neighbours when the atlas is seen small.
    highp vec2 dx = dFdx(within), dy = dFdy(within);
    highp float texel = clamp(max(length(dx), length(dy)) * 0.5, 0.5 / 256.0, 0.25);
    highp vec2 inside = clamp(within, texel, 1.0 - texel);
    if (cell.z < -0.5) inside.y = 0.5 + clamp(mod(within.y, 0.5), texel, 0.5 - texel);
    highp vec2 scale = vec2(0.25, 1.0 / _AtlasRows);
    highp vec2 uv = (vec2(cell.x, _AtlasRows - 1.0 - cell.y) + inside) * scale;
    dx *= scale;
    dy *= scale;
    vec3 wall = textureGrad(_FacadeMap, uv, dx, dy).rgb;
    vec3 glow = textureGrad(_FacadeEmi, uv, dx, dy).rgb;
    vec3 rm = textureGrad(_FacadeRM, uv, dx, dy).rgb;

    float glass = 1.0 - smoothstep(0.16, 0.3, rm.g);
    // Towers of glass are one sheet that mirrors the sky, and not a shaded pane for each storey.
    wall = mix(wall, pane.rgb * 1.35, 0.8 * glass * pane.w * (1.0 - clamp(max(glow.r, glow.b) * 3.0, 0.0, 1.0)));
    // Rain and soot on what isn't glass.
    vec4 noise = texture(_VantNoise, across * vec2(1.0 / 37.0, 1.0 / 90.0));
    float grime = mix(0.86 + 0.2 * noise.g, 1.0, glass);
    grime *= mix(0.72, 1.0, smoothstep(0.0, 1.6, float(position.y)));

    // Where a lamp may burn, by day, in a dark building and on some floors it doesn't: then it is a window like others.
    float lamp = clamp(max(glow.r, max(glow.g, glow.b)) * 3.0, 0.0, 1.0);
    float asleep = step(fract(sleeper + floor(within.y * 2.0) * 0.43), 0.34);
    asleep = lamp * max(max(asleep, paint.w), 1.0 - clamp(_VantWinCol.w * 0.8, 0.0, 1.0));
    wall = mix(wall, mix(vec3(0.024, 0.031, 0.041), pane.rgb * 1.35, pane.w), asleep);
    rm.gb = mix(rm.gb, mix(vec2(0.16, 0.55), vec2(0.06, 0.9), pane.w), asleep);
    glass = max(glass, asleep);
    // Grilles, bars and blinds stand dark before the light.
    float clear = clamp(dot(wall, vec3(0.2126, 0.7152, 0.0722)) / 0.4, 0.0, 1.0);

    s.albedo = wall * paint.rgb * grime;
    s.rough = max(rm.g, 0.06);
    s.metal = rm.b;
    // The panes of glass towers hang a little aslant, so that they glitter instead of being one mirror.
    s.env = 1.6 * glass + s.metal;
    if (glass * pane.w > 0.0) {
        highp vec2 number = floor(across / vec2(1.7, 3.0));
        vec2 lean = fract(sin(vec2(dot(number, vec2(12.9898, 78.233)), dot(number, vec2(39.346, 11.135)))) * 43758.5453) - 0.5;
        float size = clamp(1.6 - max(fwidth(across.x), fwidth(across.y)), 0.0, 1.0) * pane.w;
        s.normal = normalize(n + vec3(n.z, 0.0, -n.x) * lean.x * 0.05 * size + vec3(0.0, lean.y * 0.06 * size, 0.0));
    }
    if (lamp > asleep) {
        // From afar a room is a spot of light.
        float away = smoothstep(60.0, 160.0, float(distance(position, _CameraPosition.xyz)));
        float light = away < 1.0 ? mix(Room(within, gaze), 0.55, away) : 0.55;
        s.emission = glow * sqrt(glow) * clear * _VantWinCol.w * (1.0 - asleep) * light * (0.7 + 0.6 * noise.r);
    }
    fragment = vec4(Shade(s), 1.0);
}
#endif
