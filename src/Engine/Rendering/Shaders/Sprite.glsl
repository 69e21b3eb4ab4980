//! shader "Engine/Sprite"
//! color   _Color 1 1 1 1
//! texture _MainTex white soft
//! pass Surface cull=off blend=alpha

//! fragment
void main()
{
    Finish(_Color * tint * Sample_MainTex(uv));
}
