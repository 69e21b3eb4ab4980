//! shader "Things/Picture"
//! color   _Color 1 1 1 1
//! texture _MainTex white
//! color   _HazeColor 1 1 1 0
//! vector  _HazeRange 20 100 0 0
//! pass Surface
#include "Thing.part.glsl"

//! vertex
void main()
{
    PutThing(MeshPoint());
}

//! fragment
void main()
{
    Finish(_Color * tint * Sample_MainTex(uv));
}
