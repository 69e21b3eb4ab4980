//! shader "Engine/Unlit"
//! color   _Color 1 1 1 1
//! texture _MainTex white
//! pass Surface

//! fragment
void main()
{
    Finish(_Color * tint * Sample_MainTex(uv));
}
