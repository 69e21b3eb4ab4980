//! shader "BRELM/Toon/Avatar/FaceDecals"
//! texture _MainTex clear
//! float   _RenderResolutionX 512
//! float   _RenderResolutionY 512
//! texture _FaceDecalMaskTex white
//! texture _FaceDecalTex1 clear
//! float   _FaceDecalResolutionX1 1
//! float   _FaceDecalResolutionY1 1
//! vector  _FaceDecalUV1 1 1 0 0
//! float   _FaceDecalRotate1 0
//! texture _FaceDecalTex2 clear
//! float   _FaceDecalResolutionX2 1
//! float   _FaceDecalResolutionY2 1
//! vector  _FaceDecalUV2 1 1 0 0
//! float   _FaceDecalRotate2 0
//! texture _FaceDecalTex3 clear
//! float   _FaceDecalResolutionX3 1
//! float   _FaceDecalResolutionY3 1
//! vector  _FaceDecalUV3 1 1 0 0
//! float   _FaceDecalRotate3 0
//! texture _FaceDecalTex4 clear
//! float   _FaceDecalResolutionX4 1
//! float   _FaceDecalResolutionY4 1
//! vector  _FaceDecalUV4 1 1 0 0
//! float   _FaceDecalRotate4 0
//! texture _FaceDecalTex5 clear
//! float   _FaceDecalResolutionX5 1
//! float   _FaceDecalResolutionY5 1
//! vector  _FaceDecalUV5 1 1 0 0
//! float   _FaceDecalRotate5 0
//! texture _FaceDecalTex6 clear
//! float   _FaceDecalResolutionX6 1
//! float   _FaceDecalResolutionY6 1
//! vector  _FaceDecalUV6 1 1 0 0
//! float   _FaceDecalRotate6 0
//! texture _FaceDecalTex7 clear
//! float   _FaceDecalResolutionX7 1
//! float   _FaceDecalResolutionY7 1
//! vector  _FaceDecalUV7 1 1 0 0
//! float   _FaceDecalRotate7 0
//! texture _FaceDecalTex8 clear
//! float   _FaceDecalResolutionX8 1
//! float   _FaceDecalResolutionY8 1
//! vector  _FaceDecalUV8 1 1 0 0
//! float   _FaceDecalRotate8 0
//! texture _FaceDecalTex9 clear
//! float   _FaceDecalResolutionX9 1
//! float   _FaceDecalResolutionY9 1
//! vector  _FaceDecalUV9 1 1 0 0
//! float   _FaceDecalRotate9 0
//! texture _FaceDecalTex10 clear
//! float   _FaceDecalResolutionX10 1
//! float   _FaceDecalResolutionY10 1
//! vector  _FaceDecalUV10 1 1 0 0
//! float   _FaceDecalRotate10 0
//! texture _FaceDecalTex11 clear
//! float   _FaceDecalResolutionX11 1
//! float   _FaceDecalResolutionY11 1
//! vector  _FaceDecalUV11 1 1 0 0
//! float   _FaceDecalRotate11 0
//! texture _FaceDecalTex12 clear
//! float   _FaceDecalResolutionX12 1
//! float   _FaceDecalResolutionY12 1
//! vector  _FaceDecalUV12 1 1 0 0
//! float   _FaceDecalRotate12 0
//! texture _FaceDecalTex13 clear
//! float   _FaceDecalResolutionX13 1
//! float   _FaceDecalResolutionY13 1
//! vector  _FaceDecalUV13 1 1 0 0
//! float   _FaceDecalRotate13 0
//! texture _FaceDecalTex14 clear
//! float   _FaceDecalResolutionX14 1
//! float   _FaceDecalResolutionY14 1
//! vector  _FaceDecalUV14 1 1 0 0
//! float   _FaceDecalRotate14 0
//! texture _FaceDecalTex15 clear
//! float   _FaceDecalResolutionX15 1
//! float   _FaceDecalResolutionY15 1
//! vector  _FaceDecalUV15 1 1 0 0
//! float   _FaceDecalRotate15 0
//! pass First cull=off depth=off
//! pass Second cull=off depth=off blend=alpha
//! pass Third cull=off depth=off blend=alpha

//! fragment

// The texture coordinates of this point in a picture that is placed on the face. Larger tiles make it smaller, turns are degrees.
vec2 Placed(vec4 place, float turn, vec2 size)
{
    vec2 from = uv - 0.5 + place.zw;
    from.x *= _RenderResolutionX / _RenderResolutionY;
    float angle = radians(turn);
    from = mat2(cos(angle), -sin(angle), sin(angle), cos(angle)) * from;
    from.x *= size.y / size.x;
    return from * place.xy + 0.5;
}

vec4 Over(vec4 below, vec4 above)
{
    float alpha = above.a + below.a * (1.0 - above.a);
    return vec4((above.rgb * above.a + below.rgb * below.a * (1.0 - above.a)) / max(alpha, 0.001), alpha);
}

#define DECAL(k) { \
    vec2 at = Placed(_FaceDecalUV##k, _FaceDecalRotate##k, vec2(_FaceDecalResolutionX##k, _FaceDecalResolutionY##k)); \
    vec4 decal = Sample_FaceDecalTex##k(at); \
    decal.a *= mask * step(0.0, at.x) * step(at.x, 1.0) * step(0.0, at.y) * step(at.y, 1.0); \
    color = Over(color, decal); }

void main()
{
    float mask = Sample_FaceDecalMaskTex(uv).r;
    // A pass cannot read all textures at once, so each draws five over those of the last pass.
#ifdef PASS_FIRST
    vec4 color = Sample_MainTex(uv);
    DECAL(1) DECAL(2) DECAL(3) DECAL(4) DECAL(5)
#else
    vec4 color = vec4(0.0);
#endif
#ifdef PASS_SECOND
    DECAL(6) DECAL(7) DECAL(8) DECAL(9) DECAL(10)
#endif
#ifdef PASS_THIRD
    DECAL(11) DECAL(12) DECAL(13) DECAL(14) DECAL(15)
#endif
    Finish(color);
}
