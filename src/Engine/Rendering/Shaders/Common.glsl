// Every shader starts with this: it places a mesh's points in the world, and writes the colour into the picture.

#ifdef VERTEX
#define BETWEEN out
#else
#define BETWEEN in
#endif

BETWEEN vec3 place;   // in the world
BETWEEN vec3 normal;  // in the world, not of length 1 between the points
BETWEEN vec4 tangent; // as in the mesh
BETWEEN vec2 uv;
BETWEEN vec2 uv2;
BETWEEN vec4 tint;    // colour of the point, white if the mesh has none

layout(std140) uniform CameraBlock
{
    mat4 _View;
    mat4 _Projection;
    mat4 _ViewProjection;
    vec4 _Eye;     // place of the camera with w = 1; without perspective the direction towards it with w = 0
    vec4 _Picture; // width and height in pixels, and 1 / them
    vec4 _Clock;   // seconds of the scaled clock, of the unscaled clock, length of the frame
};

uniform float _line; // how much there is of the outline: 1, and less on small things until they have none

// The factor by which an outline tints the colour of its surface. It fades to 1 along with the outline.
vec3 Lined(vec3 tint)
{
    return mix(vec3(1.0), tint, _line);
}

#ifdef VERTEX

layout(location = 0) in vec3 _meshPosition;
layout(location = 1) in vec3 _meshNormal;
layout(location = 2) in vec2 _meshUv;
layout(location = 3) in vec2 _meshUv2;
layout(location = 4) in vec4 _meshColor;
layout(location = 5) in vec4 _meshTangent;
layout(location = 6) in uvec4 _meshBones;
layout(location = 7) in vec4 _meshWeights;
layout(location = 8) in int _meshShapeRow;

#ifdef INSTANCED
uniform mat4 _World[32];
#else
uniform mat4 _World;
#endif

#ifdef SKINNED
layout(std140) uniform BoneBlock
{
    mat4 _bones[256];
};
#endif

#ifdef SHAPED
uniform sampler2D _shapeTexture;
uniform int _shapeRows;
uniform int _shapeCount;
uniform vec2 _shapes[128]; // number and weight of those in use
#endif

struct Point
{
    vec3 position;
    vec3 normal;
};

// The point of the mesh after blend shapes and bones, in the world.
Point MeshPoint()
{
    vec3 position = _meshPosition;
    vec3 direction = _meshNormal;
#ifdef SHAPED
    if (_meshShapeRow >= 0)
        for (int i = 0; i < _shapeCount; i++)
        {
            int texel = (int(_shapes[i].x) * _shapeRows + _meshShapeRow) * 2;
            position += _shapes[i].y * texelFetch(_shapeTexture, ivec2(texel & 2047, texel >> 11), 0).xyz;
            direction += _shapes[i].y * texelFetch(_shapeTexture, ivec2((texel + 1) & 2047, texel >> 11), 0).xyz;
        }
#endif
#ifdef SKINNED
    mat4 world = _bones[_meshBones.x] * _meshWeights.x + _bones[_meshBones.y] * _meshWeights.y
        + _bones[_meshBones.z] * _meshWeights.z + _bones[_meshBones.w] * _meshWeights.w;
    direction = mat3(world) * direction;
#else
#ifdef INSTANCED
    mat4 world = _World[gl_InstanceID];
#else
    mat4 world = _World;
#endif
    vec3 x = world[0].xyz, y = world[1].xyz, z = world[2].xyz;
    direction = mat3(cross(y, z), cross(z, x), cross(x, y)) * direction;
#endif
    return Point((world * vec4(position, 1.0)).xyz, normalize(direction));
}

// The height of a pixel in the world, at this depth.
float PixelAt(float depth)
{
    return 2.0 * _Picture.w / _Projection[1][1] * mix(1.0, depth, _Eye.w);
}

// Moves the point out for a line around a figure: thin from far away, never thick from near. It also moves a little away from
// the camera, and hardly towards it, so that lines inside of the figure stay thin. Thinner than a pixel they would break up.
Point Outlined(Point point, float width)
{
    float depth = (_View * vec4(point.position, 1.0)).z;
    width *= max(clamp(depth * 0.00105, 0.0006, 0.0022), 1.1 * PixelAt(depth)) * _line;
    vec3 toEye = normalize(_Eye.xyz - point.position * _Eye.w);
    // Only the part of the normal across the line of sight widens the outline. Where the normal leans along that line, this part is lengthened.
    float lean = dot(point.normal, toEye);
    vec3 across = point.normal - toEye * lean;
    point.position += (across / max(length(across), 0.6) + toEye * (min(lean, 0.4) - 0.2)) * width;
    return point;
}

void Put(Point point)
{
    place = point.position;
    normal = point.normal;
    tangent = _meshTangent;
    uv = _meshUv;
    uv2 = _meshUv2;
    tint = _meshColor;
    gl_Position = _ViewProjection * vec4(point.position, 1.0);
}

#else

out vec4 _result;

uniform vec2 _alphaTerms; // a factor, and what is added: a solid surface in a camera's picture has 0 and its opacity

// Ends the shader with a colour that is not multiplied by its alpha.
void Finish(vec4 color)
{
    float alpha = color.a * _alphaTerms.x + _alphaTerms.y;
    _result = vec4(color.rgb * alpha, alpha);
}

// Direction of length 1 from the surface to the camera.
vec3 ToEye()
{
    return normalize(_Eye.xyz - place * _Eye.w);
}

#endif

vec4 Multiplied(vec4 color)
{
    return vec4(color.rgb * color.a, color.a);
}

vec4 Divided(vec4 color)
{
    return vec4(color.rgb / max(color.a, 0.004), color.a);
}
