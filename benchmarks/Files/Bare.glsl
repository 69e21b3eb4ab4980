//! shader "Benchmark/Bare"
//! pass Surface
//! pass Outline cull=front

//! vertex
void main()
{
#ifdef PASS_OUTLINE
    Put(Outlined(MeshPoint(), 1.0));
#else
    Put(MeshPoint());
#endif
}

//! fragment
void main()
{
#ifdef PASS_OUTLINE
    Finish(vec4(tint.rgb * 0.3, 1.0));
#else
    vec3 facing = normalize(normal);
    float lit = smoothstep(0.48, 0.52, dot(facing, normalize(vec3(0.4, 0.7, 0.8))) * 0.5 + 0.5);
    float rim = smoothstep(0.65, 0.75, 1.0 - max(dot(facing, ToEye()), 0.0)) * lit;
    Finish(vec4(tint.rgb * mix(vec3(0.62, 0.55, 0.72), vec3(1.0), lit) + rim * 0.18, 1.0));
#endif
}
