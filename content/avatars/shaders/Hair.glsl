//! shader "BRELM/Toon/Avatar/AvatarToon Hair"
//! figure 3
//! queue 2100
//! pass Surface mark=unmark
//! pass Outline cull=front mark=unmark
#include "HairSurface.part.glsl"
