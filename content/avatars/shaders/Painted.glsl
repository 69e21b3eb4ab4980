//! shader "BRELM/Toon/Avatar/AvatarToon Painted"
//! figure 3
//! texture _MainTex white
//! pass Surface mark=mark

//! vertex
void main()
{
    Point point = MeshPoint();
    // The edges of a drawn line move apart: thinner than a pixel, it would break into dots.
    float missing = 0.55 * PixelAt((_View * vec4(point.position, 1.0)).z) - 0.0005;
    point.position += point.normal * max(missing, 0.0) * _meshColor.a;
    Put(point);
}

//! fragment
void main()
{
    // White of the eye, lips and mouth: they have vertex colours, which no light changes.
    Finish(vec4(tint.rgb * Sample_MainTex(uv).rgb * _LightColor0.rgb, 1.0));
}
