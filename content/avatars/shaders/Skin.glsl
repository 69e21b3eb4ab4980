//! shader "BRELM/Toon/Avatar/AvatarToon Default"
//! figure 3
//! texture _MainTex white
//! texture _GradationMap1 white
//! color   _OutlineColor 0.66 0.4 0.4 1
//! float   _OutlineWidth 1
//! color   _RimColor 0.35 0.22 0.18 0.25
//! pass Surface mark=limb
//! pass Outline cull=front mark=over
#include "SkinSurface.part.glsl"
