// Everything that buildings are made of. A record names a cell of the facade atlas; each side of an unsplit chunk shows
// that cell once, two storeys high, and what was cut or broken out of it shows its part. Sides that were never a wall
// show what lies behind: floors, and dark rooms between them.
//   plain   whole chunks (Runtime/CityRender/ChunkInst.h)
//   BRICK   the boxes that are left of a carved chunk, with the bite in them (PartInst.h)
//   JAGGED  broken pieces: rough, cut askew, with rods that stick out (FragInst.h)
#pragma queue 1988
#pragma property _Records 2 1
#pragma keywords BRICK JAGGED CUTAWAY
#pragma property _AtlasRows 1
#pragma property _FacadeMap white
#pragma property _FacadeEmi black
#pragma property _FacadeRM white
#pragma property _JSeg 2
#include "Lit.glsl"

LINK highp vec3 position;
LINK mediump vec3 normal;
LINK highp vec2 within;          // the atlas cell: 0 to 1, to the right and up as seen from outside
LINKFLAT mediump vec4 paint;     // the building's colour; w: 1 where the windows are dark
LINKFLAT highp vec4 cell;        // column, row; the side, see below; scattered over the sides of all chunks
LINKFLAT mediump vec4 pane;      // the glass of the cell's windows; w: 1 where it has little else; on top: see RoofOf
LINK highp vec3 still;           // where this place was before anything moved: stains and panes keep to it
LINKFLAT mediump vec3 front;     // the normal then
LINK highp vec3 view;            // from the eye, turned like the chunk
LINK highp vec3 indoors;         // metres from the lower corner of the unsplit chunk
LINKFLAT highp vec4 house;       // size of the unsplit chunk; w: scattered over all chunks
LINKFLAT mediump vec4 shell;     // thickness of its outer walls at -x, +x, -z, +z
#ifndef JAGGED
LINKFLAT highp vec3 tear;        // where this wall is torn off at rest, on both sides and above; far where it isn't
#endif
#ifdef BRICK
LINKFLAT highp vec4 hole, hole2;  // centre, as `indoors`, and radius; negative: burnt
#endif
#ifdef JAGGED
LINKFLAT mediump float masonry;  // how much of the wall's colour the broken sides have
#endif

// Sides, in cell.z: below 0 the cell's upper storey twice, 0 the cell.
const float ROOF = 1.0, RAW = 2.0, ROOMS = 3.0, FLOOR = 4.0, GLASS = 5.0, ROD = 6.0;

#ifdef VERTEX
uniform highp float _AtlasRows, _JSeg;
uniform sampler2D _FacadeMap, _FacadeEmi, _FacadeRM;

highp vec3 Turn(highp vec4 q, highp vec3 v) { return v + 2.0 * cross(q.xyz, cross(q.xyz, v) + q.w * v); }
highp vec3 TurnBack(highp vec4 q, highp vec3 v) { return Turn(vec4(-q.xyz, q.w), v); }
bool Has(highp float bits, float bit) { return mod(floor(bits / bit), 2.0) > 0.5; }

// Seen from above a town is its roofs: planted, decks of wood, white, dark, strewn with red gravel, and plain felt. Gives
// the tone, and how wide its sheets or planks are.
vec4 RoofOf(float chance) {
    if (chance < 0.12) return vec4(0.26, 0.43, 0.1, 100.0);
    if (chance < 0.2) return vec4(0.84, 0.47, 0.27, 0.5);
    vec3 tone = chance < 0.42 ? vec3(1.75, 1.72, 1.65) : chance < 0.6 ? vec3(0.52, 0.54, 0.6) : chance < 0.72 ? vec3(1.25, 0.88, 0.72) : vec3(1.0);
    return vec4(tone, 2.0);
}

#ifdef JAGGED
highp vec3 Scatter(highp vec3 p) {
    highp vec3 q = vec3(dot(p, vec3(12.9, 78.2, 37.7)), dot(p, vec3(39.3, 11.1, 83.2)), dot(p, vec3(73.2, 52.2, 9.2)));
    return fract(sin(q) * 437.585);
}

// What lies beyond a cut plane moves towards the centre until it lies on it.
highp vec3 Cut(highp vec3 p, highp vec4 plane) {
    highp float d = dot(plane.xyz, p);
    return d > plane.w ? p * (plane.w / d) : p;
}

// Walls stay flat; broken sides are dented, and what lies within a side shifts along it.
highp vec3 Jagged(highp vec3 v, highp vec3 size) {
    highp vec3 chance = Scatter(floor(v * _JSeg + _JSeg * 0.5 + 0.5) + inst6.x);
    highp vec3 edge = step(0.499, abs(v)), wall = mix(step(inst4.xyz, vec3(0.001)), step(0.999, inst5.xyz), step(0.0, v));
    highp vec3 dent = 0.6 * min(vec3(inst6.y), 0.16 * size) * chance * (1.0 - wall);
    highp vec3 p = v * size - edge * sign(v) * dent + (1.0 - edge) * (chance - 0.5) * 0.5 / _JSeg * size;
    return Cut(Cut(p, inst7), inst8);
}

// Rod `r` of up to three, out of one of the faces that the code names; along: 0 to 1.
highp vec3 Rod(highp float r, highp float along, highp vec2 around, highp vec3 size, out highp vec3 outward) {
    highp float code = max(inst6.z, 0.0), faces = floor(code / 4.0);
    outward = vec3(0.0, 1.0, 0.0);
    if (r > mod(code, 4.0) + 0.5) return vec3(0.0);
    highp vec3 chance = Scatter(vec3(r, 2.0 * r, inst6.x)), axis = vec3(0.0), bend = Scatter(vec3(inst6.x, r, 3.0)) - 0.5;
    int from = int(chance.z * 5.99);
    for (int i = 0; i < 6; ++i) {
        int face = (from + i) % 6;
        if (!Has(faces, exp2(float(face)))) continue;
        axis[face / 2] = face % 2 == 0 ? 1.0 : -1.0;
        break;
    }
    highp vec3 u = axis.yzx, v = axis.zxy;
    highp float reach = dot(abs(axis), size) * 0.5;
    outward = u * around.x + v * around.y;
    return axis * mix(0.4 * reach, reach + 0.5 + 0.7 * chance.x, along) + 0.7 * (chance - 0.5) * size * abs(u + v) +
           (bend - axis * dot(bend, axis)) * 0.5 * along * along + outward * 0.05;
}
#endif

void main() {
    highp vec3 size = inst2.xyz, local = vertexPosition * size, n = vertexNormal;
#ifdef JAGGED
    highp vec4 rest = vec4(inst6.x, 3.0, 2.0 * inst6.x, 0.0);
    bool rod = vertexData.x > 0.5;
    local = rod ? Rod(vertexData.x, vertexData.y, vertexData.zw, size, n) : Jagged(vertexPosition, size);
    masonry = inst6.w;
#elif defined(BRICK)
    highp vec4 rest = inst8;
    hole = inst6;
    hole2 = inst7;
#else
    highp vec4 rest = inst6;
#endif
    position = inst0.xyz + Turn(inst1, local);
    normal = Turn(inst1, n);
    gl_Position = ToClip(position);

    highp vec3 whole = size / max(inst5.xyz - inst4.xyz, vec3(0.0001));
    highp vec3 part = mix(inst4.xyz, inst5.xyz, local / max(size, vec3(0.0001)) + 0.5);  // of the unsplit chunk
    highp float number = mod(inst0.w + 0.5, 100.0);
    cell = vec4(mod(floor(number), 4.0), floor(number / 4.0), 0.0, 0.0);
    paint = vec4(inst3.rgb, step(99.5, inst0.w));
    pane = vec4(0.0);
    still = rest.xyz + local;
    front = n;
    indoors = part * whole;
    house = vec4(whole, inst5.w);
    view = TurnBack(inst1, position - _CameraPosition.xyz);
    bool massive = Has(rest.w, 32.0);
    // Sides within the unsplit chunk, and those where the house goes on, were never a wall.
    bvec4 cut = bvec4(inst4.x > 0.001 || Has(rest.w, 2.0), inst5.x < 0.999 || Has(rest.w, 1.0),
                      inst4.z > 0.001 || Has(rest.w, 8.0), inst5.z < 0.999 || Has(rest.w, 4.0));
    shell = mix(vec4(0.3), vec4(0.06), vec4(cut));
#ifdef JAGGED
    if (rod) {
        cell.z = ROD;
        return;
    }
    if (inst6.z < -0.5) cell.z = GLASS;
#endif
#ifndef JAGGED
    bool x = abs(n.x) < 0.5;
    highp vec3 low = rest.xyz - size * 0.5, high = rest.xyz + size * 0.5;
    highp vec3 gone = mod(floor(rest.w / (x ? vec3(128.0, 64.0, 1024.0) : vec3(512.0, 256.0, 1024.0))), 2.0);
    tear = mix(vec3(-1e5, 1e5, 1e5), x ? vec3(low.x, high.xy) : vec3(low.z, high.zy), massive ? vec3(0.0) : gone);
#endif
    if (abs(n.y) > 0.5) {
        within = part.xz;
        pane = RoofOf(inst3.w);
        bool torn = n.y < 0.0 ? true : inst5.y < 0.999 || Has(rest.w, 16.0);
        if (cell.z < 0.5) cell.z = n.y < 0.0 || inst4.w < -0.5 ? RAW : torn ? massive ? RAW : FLOOR : inst2.w > 0.5 ? 0.0 : ROOF;
        return;
    }
    // Left and right as someone sees them who stands before the wall.
    if (abs(n.x) > 0.5) within.x = n.x > 0.0 ? part.z : 1.0 - part.z;
    else within.x = n.z > 0.0 ? 1.0 - part.x : part.x;
    // A low chunk has one storey, the lower one.
    within.y = part.y * (whole.y < 4.5 ? 0.5 : 1.0);
    if (cell.z > 0.5) return;
    bool broken = n.x > 0.5 ? cut.y : n.x < -0.5 ? cut.x : n.z > 0.5 ? cut.w : cut.z;
#ifdef JAGGED
    cell.z = broken ? RAW : -max(inst4.w, 0.0);
#else
    cell.z = broken ? massive ? RAW : ROOMS : -max(inst4.w, 0.0);
#endif

    cell.w = fract(inst5.w + n.x * 0.37 + n.z * 0.71);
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

const float STOREY = 3.0, SLAB = 0.32;

// The light that comes out of a room of 4 m depth behind the wall. `p` is where the gaze meets the window.
float Room(highp vec2 p) {
    // In the side's own measures: its width, its height, metres inwards.
    highp vec3 right = cross(front, vec3(0.0, 1.0, 0.0));
    highp vec3 into = vec3(dot(view, right) / dot(abs(right), house.xyz), view.y / house.y, -dot(view, front));
    float sleeper = cell.w;
    highp vec3 way = vec3(into.x, into.y * 2.0, max(into.z, 0.001) / 4.0);
    highp vec3 start = vec3(p.x, fract(p.y * 2.0), 0.0);
    highp vec3 walls = mix(start, 1.0 - start, step(0.0, way)) / max(abs(way), 1e-5);
    highp float reach = min(min(walls.x, walls.y), walls.z);
    highp vec3 hit = start + way * reach;
    // A lamp under the ceiling; the floor is dark, and so is what stands before the far wall.
    float lamp = length(vec3((fract(hit.x * 3.0) - 0.5) * 0.8, (hit.y - 0.95) * 1.1, hit.z - 0.5));
    float light = 0.07 + 0.3 / (1.0 + 5.0 * lamp * lamp);
    if (reach == walls.y) light *= way.y > 0.0 ? 1.1 + 2.5 * (1.0 - smoothstep(0.1, 0.16, lamp)) : 0.4;
    if (reach == walls.z) {
        // Cupboards, shelves and sofas.
        float place = floor(float(hit.x) * 9.0 + 7.0 * sleeper);
        float high = fract(sin(place * 12.9898 + sleeper * 78.233) * 43758.5453);
        light *= 0.4 + 0.6 * smoothstep(0.0, 0.015, float(hit.y) - 0.6 * high + 0.12);
    }
    return light;
}

float Chance(highp vec2 p) { return fract(sin(dot(p, vec2(12.9898, 78.233))) * 43758.5453); }

// Broken walls and floors: what they are made of, in lumps.
vec3 Broken(vec4 coarse, vec4 fine, float wall) {
    return mix(_VantConcrete.rgb, paint.rgb * 1.1, wall) * (0.42 + 0.38 * fine.g + 0.3 * coarse.b) * (0.75 + 0.4 * fine.a);
}
highp vec2 Across(highp vec3 p) { return abs(front.y) > 0.5 ? p.xz : abs(front.x) > 0.5 ? p.zy : p.xy; }

// What people had under their feet.
vec3 Covering(highp vec3 p) {
    float kind = Chance(vec2(house.w * 40.0, floor(p.y / STOREY)));
    return kind < 0.35 ? vec3(0.23, 0.14, 0.08) : kind < 0.6 ? vec3(0.3, 0.29, 0.27) : kind < 0.8 ? vec3(0.12, 0.15, 0.2) : vec3(0.27, 0.1, 0.07);
}

// Looks from a torn side into the storey behind it: walls, floor and ceiling of the room, darker the deeper.
vec3 Inside(highp vec3 p, highp vec3 way) {
    highp float storey = floor(p.y / STOREY), ground = storey * STOREY;
    highp vec3 low = vec3(shell.x, ground + SLAB, shell.z), high = vec3(house.x - shell.y, ground + STOREY, house.z - shell.w);
    highp vec3 walls = max(mix(p - low, high - p, step(0.0, way)), 0.0) / max(abs(way), 1e-5);
    highp float reach = min(min(walls.x, walls.y), walls.z);
    highp vec3 hit = p + way * reach;
    float deep = float(reach * length(way));
    vec3 color = vec3(0.5, 0.46, 0.4) * (0.7 + 0.6 * Chance(vec2(storey, house.w * 9.0)));
    if (reach == walls.y) {
        color = way.y > 0.0 ? vec3(0.3) : Covering(p);
    } else {
        // Doors, shelves and wardrobes along the walls.
        highp float along = reach == walls.x ? hit.z : hit.x;
        float place = floor(float(along) * 0.9 + 5.0 * house.w), tall = Chance(vec2(place, storey + house.w));
        if (float(hit.y - ground) < SLAB + 2.2 * tall * tall) color *= vec3(0.42, 0.33, 0.26);
    }
    // Corners are darker, and little light gets far in.
    highp vec3 near = min(abs(hit - low), abs(high - hit));
    float corner = min(min(max(float(near.x), float(near.y)), max(float(near.y), float(near.z))), max(float(near.x), float(near.z)));
    return color * (0.55 + 0.45 * smoothstep(0.0, 0.7, corner)) * 0.62 * exp(-0.3 * deep);
}

// Whether a place on a torn side lies in a floor or in an outer wall.
bool Solid(highp vec3 p) {
    highp float y = mod(p.y, STOREY);
    return y < SLAB || p.x < shell.x || p.x > house.x - shell.y || p.z < shell.z || p.z > house.z - shell.w;
}

#ifdef BRICK
// Metres to the ragged edge of the nearest bites; negative inside. It goes on from block to block.
vec2 Edges(highp vec3 p) {
    if (hole.w == 0.0) return vec2(100.0);
    highp vec3 place = p + still - indoors;
    vec4 wide = texture(_VantNoise, (place.xy + place.zz * 0.7) / 26.0), fine = texture(_VantNoise, (place.xy + place.zz) / 5.0);
    vec2 away = vec2(length(p - hole.xyz), length(p - hole2.xyz));
    return away - abs(vec2(hole.w, hole2.w)) * (1.0 + 0.6 * wide.g) - 0.7 * fine.g;
}
float Edge(highp vec3 p) {
    vec2 edges = Edges(p);
    return min(edges.x, edges.y);
}
#endif

// Roofs, floors and what shows where a wall is torn off.
vec3 Bare(float side, float deep, vec4 noise, vec4 fine) {
    float stain = 0.82 + 0.22 * noise.g + 0.12 * fine.b;
    if (side > FLOOR - 0.5)  // a storey without what stood on it, under the dust of its walls
        return mix(Covering(indoors + vec3(0.0, 0.1, 0.0)), Broken(noise, fine, 0.2), smoothstep(0.2, 0.75, fine.g * 0.6 + noise.b * 0.5));
    if (side > ROOMS - 0.5) {
        highp vec3 start = indoors - front * deep;
        return Solid(start) ? Broken(noise, fine, 0.25) : Inside(start, view / max(length(view), 1e-4));
    }
    return _VantConcrete.rgb * (0.62 + 0.3 * fine.g) * stain;
}

vec3 Roof(vec4 noise, vec4 fine) {
    highp vec2 ground = still.xz;
    // Gravel and felt, a little of the building's own colour, patched over the years.
    vec3 color = mix(_VantRoof.rgb, _VantRoof.rgb * (0.35 + paint.rgb), 0.45) * (0.82 + 0.22 * noise.g + 0.12 * fine.b);
    color *= 0.95 + 0.1 * smoothstep(0.45, 0.6, noise.b);
    // Grey roofs are felt in sheets two metres wide, each a little its own grey, with lapped seams.
    float hue = max(_VantRoof.r, max(_VantRoof.g, _VantRoof.b)) - min(_VantRoof.r, min(_VantRoof.g, _VantRoof.b));
    if (hue < 0.08 && _VantRoof.g < 0.6) {
        color *= pane.rgb;
        highp vec2 sheet = ground / vec2(pane.w, 9.0);
        sheet.y += 0.37 * floor(sheet.x);
        float own = fract(sin(dot(floor(sheet), vec2(12.9898, 78.233))) * 43758.5453);
        vec2 size = vec2(pane.w, 9.0), lap = (0.5 - abs(fract(sheet) - 0.5)) * size, soft = fwidth(sheet) * size + 0.02;
        vec2 seam = (1.0 - smoothstep(vec2(0.05), 0.05 + soft, lap)) * clamp(0.12 / soft, 0.0, 1.0);
        color *= (0.9 + 0.2 * own) * (1.0 - 0.35 * max(seam.x, seam.y)) * (0.9 + 0.2 * fine.a);
        color *= mix(vec3(1.0), vec3(1.7, 1.3, 1.6), smoothstep(0.35, 0.65, noise.g * 0.5 + fine.b * 0.5) * step(5.0, pane.w));
    }
    return color;
}

void Wall(inout Surface s, float soot, vec4 noise, vec4 sky) {
    vec3 n = s.normal;
    highp vec2 across = vec2(abs(front.x) > abs(front.z) ? still.z : still.x, still.y);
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
    float grime = mix(0.86 + 0.2 * noise.g, 1.0, glass);
    grime *= mix(0.72, 1.0, smoothstep(0.0, 1.6, float(still.y))) * soot;

    // Where a lamp may burn, by day, in a dark building and on some floors it doesn't: then it is a window like others.
    float lamp = clamp(max(glow.r, max(glow.g, glow.b)) * 3.0, 0.0, 1.0);
    float asleep = step(fract(cell.w + floor(within.y * 2.0) * 0.43), 0.34);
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
    // Clouds stand in the panes, and wander from tower to tower.
    s.env *= mix(1.0, mix(0.5, 1.6, smoothstep(0.36, 0.62, sky.r * 0.65 + sky.g * 0.35)), glass * (1.0 - 0.6 * _VantEnv.z));
    if (glass * pane.w > 0.0) {
        highp vec2 number = floor(across / vec2(1.7, 3.0));
        vec2 lean = fract(sin(vec2(dot(number, vec2(12.9898, 78.233)), dot(number, vec2(39.346, 11.135)))) * 43758.5453) - 0.5;
        float size = clamp(1.6 - max(fwidth(across.x), fwidth(across.y)), 0.0, 1.0) * pane.w;
        s.normal = normalize(n + vec3(n.z, 0.0, -n.x) * lean.x * 0.03 * size + vec3(0.0, lean.y * 0.035 * size, 0.0));
    }
    // A wall that falls on its back would mirror nothing but the sky: dust and cracks leave its panes dull.
    float fallen = paint.w * smoothstep(0.12, 0.5, float(n.y));
    s.env *= 1.0 - 0.85 * fallen;
    s.metal *= 1.0 - 0.8 * fallen;
    s.rough = mix(s.rough, 0.7, fallen);
    if (lamp > asleep) {
        // From afar a room is a spot of light.
        float away = smoothstep(60.0, 160.0, float(distance(position, _CameraPosition.xyz)));
        float light = away < 1.0 ? mix(Room(within), 0.55, away) : 0.55;
        s.emission = glow * sqrt(glow) * clear * _VantWinCol.w * (1.0 - asleep) * light * (0.7 + 0.6 * noise.r);
    }
}

void main() {
#ifdef CUTAWAY
    CutAway(position);
#endif
    Surface s = NewSurface(vec3(0.5), position, normalize(normal));
    float side = cell.z, soot = 1.0;

#ifdef BRICK
    vec2 edges = Edges(indoors), radii = vec2(hole.w, hole2.w);
    float edge = min(edges.x, edges.y);
    vec2 burnt = mix(vec2(1.0), mix(vec2(0.1), vec2(1.0), smoothstep(vec2(0.0), 0.5 + 0.5 * abs(radii), edges)), step(radii, vec2(-0.001)));
    soot = min(burnt.x, burnt.y);
    // The bite goes through the wall: its broken edge, and the room behind it.
    highp vec3 into = view / max(abs(dot(view, front)), 1e-4), behind = indoors + into * (abs(front.y) > 0.5 ? SLAB : 0.3);
    highp vec2 torn = Across(behind);
    vec3 bitten = Broken(texture(_VantNoise, torn / 21.0), texture(_VantNoise, torn / 4.3), 0.5);
    if (Edge(behind) < 0.0 && mod(behind.y, STOREY) > SLAB) bitten = Inside(behind, into);
    bool open = edge < 0.0 && side < ROOF + 0.5;
    if (side < 0.5) soot *= mix(0.55, 1.0, smoothstep(0.0, 0.35, edge));
#endif

    // Software renderers take every way of an if, so all sides share their look-ups: stains a few metres wide, and grain.
    bool wall = side < 0.5, roof = !wall && side < 1.5;
#ifdef JAGGED
    bool lumps = side > 1.5;
    highp vec3 place = lumps ? indoors + still * 0.1 : still;
#else
    bool lumps = side > ROOMS - 0.5;
    highp vec3 place = lumps && side < FLOOR - 0.5 ? indoors : still;
#endif
    highp vec2 at = Across(place);
    vec4 noise = texture(_VantNoise, at * (wall ? vec2(1.0 / 37.0, 1.0 / 90.0) : vec2(lumps ? 1.0 / 21.0 : 1.0 / 46.0)));
    // Walls have a mirror's view of the sky instead of grain.
    highp vec3 mirrored = still + reflect(normalize(view), front) * 140.0;
    vec4 fine = texture(_VantNoise, wall ? vec2(mirrored.x + mirrored.z, mirrored.y * 1.6) / 900.0 : at * (lumps ? 1.0 / 4.3 : 1.0 / 9.0));
    float deep = 0.08;  // the partition before a room
#ifndef JAGGED
    // Beside what is gone a wall ends in a ragged edge, and one looks into the rooms behind it.
    float beside = float(min(min(at.x - tear.x, tear.y - at.x), tear.z - at.y));
    if (wall && beside < 0.6 * noise.a + 0.5 * fract(at.x + at.y + 3.0 * noise.b)) {
        wall = false;
        side = ROOMS;
        deep = 0.32;
    }
#endif
    if (wall) Wall(s, soot, noise, fine);
    if (roof) s.albedo = Roof(noise, fine) * soot;
#ifdef JAGGED
    if (lumps) {
        s.normal = FacetNormal(position);
        s.albedo = Broken(noise, fine, masonry);
        if (side > ROD - 0.5) {
            s.albedo = vec3(0.075, 0.045, 0.03);
            s.rough = 0.7;
        } else if (side > GLASS - 0.5) {
            s.normal = normalize(normal);
            s.albedo = paint.rgb * vec3(0.3, 0.42, 0.46);
            s.rough = 0.1;
            s.metal = 0.6;
            s.env = 1.5;
        }
    }
#else
    if (!wall && !roof) s.albedo = Bare(side, deep, noise, fine) * soot;
#endif

#ifdef BRICK
    if (open) s = NewSurface(bitten * soot, position, normalize(normal));
#endif
    fragment = vec4(Shade(s), 1.0);
}
#endif
